"""Herbs, flowers and mushrooms of the garden, knee-high: none may be taken for its neighbour."""
from _grow import *
from kit import *

ROOT = 'assets/On_build/decoration/vegetation/'


def herb(name, budget=250):
    return model(ROOT + name, budget, scale=3, many=True)


@herb('Plant_01')
def clover(m):
    for i, (x, y, luck) in enumerate(m.some(scatter(10, .46, .46, apart=.1, seed=3))):
        h = .14 + .12 * luck
        stem(m, (x * .7, y * .7, 0), (x, y, h))
        four = i == 4  # the lucky one
        for k in range(4 if four else 3):
            m.leaf((x, y, h), .1, .1, ('grass', 'light grass') if not four else ('light grass', 'light gold'), heading=k * (90 if four else 120) + 40 * i, lift=12, droop=10, blunt=.8)


@herb('Plant_02')
def plantain(m):
    rosette(m, 9, .32, .13, MID, lift=25, droop=45, blunt=.15)
    for i in range(4):
        x, y, _ = spiral(i, .09, 0)
        stem(m, (0, 0, 0), (x, y, .4 + .05 * i))
        m.berry((.045, .16), (x, y, .46 + .05 * i), ('light soil', 'light wood'))


@herb('Plant_03')
def dill(m):
    for i in range(5):
        x, y, _ = spiral(i, .035 * i, 0)
        h = .78 - .08 * i
        stem(m, (x * .5, y * .5, 0), (x * 1.5, y * 1.5, h), .016)
        for k in range(5):
            a = k * 1.257
            m.leaf((x * 1.5, y * 1.5, h), .12, .07, ('light grass', 'light gold'), heading=k * 72, lift=45, droop=30, blunt=1)
        m.leaf((x, y, h * .45), .2, .05, LIGHT, heading=i * 137, lift=40, droop=20, blunt=.1)


def spikes(m, count, height, colors, leaf, spread=.2, dots=5):
    for i in range(count):
        a, r = i * 2.4, spread * math.sqrt((i + .3) / count)
        x, y, h = r * math.cos(a), r * math.sin(a), height * (1 - .25 * r / spread)
        stem(m, (x * .6, y * .6, 0), (x, y, h))
        for k in range(dots if not m.far else 2):
            m.berry((.055 - .006 * k, .075), (x + .008 * (-1) ** k, y, h * .66 + h * .36 * k / dots), colors[k % len(colors)])
        m.leaf((x * .6, y * .6, .03), h * .42, .05, leaf, heading=math.degrees(a), lift=58, droop=45, blunt=.1)


@herb('Plant_04')
def sage(m):
    rosette(m, 10, .28, .1, ('dark grass/stone', 'light grass/light stone'), lift=30, droop=30, blunt=.2)
    spikes(m, 4, .6, ('plum', 'light plum'), ('grass/stone', 'light grass/light stone'), .12, 4)


@herb('Plant_04.2', 250)
def lavender(m):
    spikes(m, 7, .52, ('light plum', 'plum/blue'), ('grass/stone', 'light grass/light stone'), .24, 3)


@herb('Plant_05')
def dandelion(m):
    rosette(m, 9, .28, .08, MID, lift=15, droop=25, blunt=.3)
    for i in range(3):
        x, y, _ = spiral(i, .1, 0)
        stem(m, (0, 0, 0), (x, y, .28 + .06 * i))
        m.lathe([(.03, 0), (.085, .04), (0, .06)], (x, y, .27 + .06 * i), ('gold', 'light gold'), sides=7, caps=False)


@herb('Plant_05.2')
def blowballs(m):
    """A week later. Nobody can pass without blowing."""
    rosette(m, 8, .26, .08, LIGHT, lift=15, droop=25, blunt=.3)
    for i in range(3):
        x, y, _ = spiral(i, .12, 0)
        h = .36 + .07 * i
        stem(m, (0, 0, 0), (x, y, h))
        m.ball((.16, .16, .16), (x, y, h + .05), ('light stone', 'light plaster'))
    for x, y, h in ((.2, -.1, .62), (.26, .02, .72)):
        m.leaf((x, y, h), .06, .05, 'light plaster', heading=30, lift=60, droop=0, blunt=1)


@herb('Plant_09')
def burdock(m):
    rosette(m, 8, .42, .26, ('dark grass', 'grass'), lift=42, droop=60, blunt=.2)
    stem(m, (0, 0, 0), (.03, 0, .6), .03, 'red/grass')
    for i in range(4):
        m.ball((.08, .08, .08), (.07 * math.cos(i * 1.9), .07 * math.sin(i * 1.9), .52 + .05 * i), ('dark grass', 'light plum'))


@herb('Plant_09.2')
def rhubarb(m):
    for i in m.some(range(7)):
        a = i * 2.4
        tip = (.17 * math.cos(a), .17 * math.sin(a), .26 + .03 * i)
        m.tube([(0, 0, 0), tip], .035, ('ripe red', 'light red'), sides=4, caps=False)
        m.leaf(tip, .34, .28, MID, heading=math.degrees(a), lift=35, droop=65, blunt=.3)


def pairs(m, stems, rows, height, leaf, color, top=None):
    for i in range(stems):
        x, y, _ = spiral(i, .11 * (i > 0), 0)
        h = height * (1 - .12 * i)
        stem(m, (x * .7, y * .7, 0), (x, y, h), .018, 'dark grass')
        for r in m.some(range(rows)):
            for side in (0, 180):
                m.leaf((x * .9, y * .9, h * (.25 + .7 * r / rows)), leaf * (1 - .45 * r / rows), leaf * .5, color, heading=side + 90 * (r % 2) + i * 30, lift=28, droop=50, blunt=.05)
        if top:
            m.berry((.06, .14), (x, y, h + .04), top)


@herb('Plant_10')
def nettle(m):
    pairs(m, 3, 5, .7, .2, ('dark grass', 'grass'))


@herb('Plant_10.2', 250)
def mint(m):
    pairs(m, 5, 3, .42, .17, ('grass/water', 'light grass'), ('light plum', 'light pink'))


@herb('Plant_11')
def thistle(m):
    for i in range(3):
        x, y, _ = spiral(i, .1 * i, 0)
        h = .72 - .13 * i
        stem(m, (0, 0, 0), (x, y, h), .022, 'dark grass')
        m.lathe([(.03, 0), (.075, .05), (.05, .1)], (x, y, h), ('dark grass', 'light grass'), sides=6)
        m.lathe([(.045, .09), (.1, .17)], (x, y, h), ('plum', 'light plum'), sides=6)
        for k in range(4):
            m.leaf((x * (.3 + .15 * k), y * (.3 + .15 * k), h * (.2 + .17 * k)), .2, .06, ('dark grass/stone', 'light grass'), heading=k * 137 + i * 60, lift=30, droop=-15, blunt=.02)


@herb('Plant_12')
def cattail(m):
    for i in range(5):
        x, y, _ = spiral(i, .02 + .05 * i, 0)
        h = .95 - .09 * i
        stem(m, (x * .6, y * .6, 0), (x, y, h), .016)
        if i % 2 == 0:
            m.berry((.08, .26), (x, y, h * .82), ('dark wood', 'wood'))
    rosette(m, 9, .75, .05, MID, lift=72, droop=35, blunt=.1, spread=12)


# Flowers

def flowers(m, count, height, head, leaf=MID, spread=.2, blade=.06):
    """`count` stems that each carry what head(at, number) makes."""
    for i in range(count):
        a, r = i * 2.4, spread * math.sqrt((i + .4) / count)
        x, y, h = r * math.cos(a), r * math.sin(a), height * (1 - .09 * (i * 3 % 5))
        stem(m, (x * .5, y * .5, 0), (x, y, h), .018)
        head((x, y, h), i)
        m.leaf((x * .5, y * .5, 0), h * .6, blade, leaf, heading=math.degrees(a), lift=65, droop=50, blunt=.1)


@herb('Flower_01', 250)
def daisies(m):
    flowers(m, 5, .45, lambda at, i: bloom(m, at, .19, 'light plaster', 'gold', 6, lift=15))


@herb('Flower_02', 250)
def tulip_bed(m):
    flowers(m, 6, .46, lambda at, i: bell(m, at, .15, (('dark ripe red', 'ripe red'), ('gold', 'light gold'), ('dark pink', 'light pink'))[i % 3]), ('grass/water', 'light grass/light water'), blade=.09)


@herb('Flower_03', 250)
def poppies(m):
    def head(at, i):
        if i == 4:  # one is over already
            return m.berry((.07, .09), at, ('grass', 'light soil'))
        m.lathe([(.02, 0), (.1, .05), (.12, .1)], at, ('ripe red', 'light red'), sides=6, caps=False, leafy=True)
        m.berry((.05, .05), (at[0], at[1], at[2] + .04), 'dark soil', vary=0)
    flowers(m, 5, .52, head, MID, .21)


@herb('Flower_04', 250)
def bluebells(m):
    for i in range(4):
        a = i * 1.57
        x, y = .07 * math.cos(a), .07 * math.sin(a)
        line = [(x * .4, y * .4, 0), (x, y, .42), (x * 2.2, y * 2.2, .56), (x * 3.3, y * 3.3, .5)]
        m.tube(line, .016, 'grass', sides=3, caps=False)
        for k, t in enumerate((1.9, 3.2)):
            bell(m, (x * t, y * t, .5 - .1 + .02 * (k == 1)), .09, ('blue', 'plum/light water'), sides=4, flip=True)
    rosette(m, 6, .35, .05, MID, lift=55, droop=60)


@herb('Flower_05', 250)
def rose(m):
    def head(at, i):
        m.lathe([(.03, 0), (.09, .05), (.08, .11), (.03, .12)], at, (('dark pink', 'light pink'), ('red', 'light red'))[i % 2], sides=6)
        m.berry((.06, .06), (at[0], at[1], at[2] + .12), ('dark pink', 'red')[i % 2], vary=0)
    for i in range(2):
        m.ball((.34, .34, .26), (.07 * math.cos(i * 2.1), .1 * math.sin(i * 2.1), .13), ('dark grass', 'grass'), rough=.1)
    flowers(m, 4, .42, head, ('dark grass', 'grass'), .2)


@herb('Flower_06', 250)
def iris(m):
    def head(at, i):
        for k in range(3):
            m.leaf(at, .15, .09, ('plum', 'light plum'), heading=k * 120 + i * 40, lift=70, droop=-20, blunt=.4, vary=0)
            m.leaf(at, .15, .08, ('light gold', 'plum'), heading=k * 120 + 60 + i * 40, lift=10, droop=80, blunt=.7, vary=0)
    flowers(m, 4, .6, head, ('grass/water', 'light grass'), .17)
    rosette(m, 7, .5, .055, ('grass/water', 'light grass'), lift=72, droop=15, blunt=.05, spread=10)


# Mushrooms

def mushroom(m, x, y, high, r, cap, foot=('plaster', 'light plaster'), shape='dome', lean=0):
    m.lathe([(r * .36, 0), (r * .25, high)], (x, y, 0), foot, sides=6, caps=False, turn=(0, lean, 0))
    x += high * math.sin(math.radians(lean))
    hat = {'dome': [(r * .9, -.02), (r, .04 * r / .12), (r * .66, r * .62), (0, r * .8)],
           'bell': [(r * .85, -high * .34), (r, -high * .2), (r * .6, r * .8), (0, r * 1.1)],
           'funnel': [(r * .25, -r * .7), (r, r * .25), (0, -r * .1)],
           'flat': [(r * .96, -.01), (r, r * .08), (r * .4, r * .26), (0, r * .34)]}[shape]
    m.lathe([(q, high + z) for q, z in hat], (x, y, 0), cap, sides=7, vary=.05)
    return x, y, high, r


@herb('Mushroom_01')
def toadstools(m):
    for x, y, h, r in ((0, 0, .34, .17), (.19, -.08, .2, .1), (-.15, -.1, .13, .075)):
        x, y, z, r = mushroom(m, x, y, h, r, ('ripe red', 'ripe red'), lean=4)
        for i in range(5 if h > .3 else 3):
            a = i * 2.1 - 1.8
            m.berry((.05, .045), (x + r * .62 * math.cos(a), y + r * .62 * math.sin(a), z + r * .6), 'light plaster', vary=0)


@herb('Mushroom_02')
def penny_buns(m):
    """A snail found them first."""
    for x, y, h, r in ((-.06, 0, .2, .19), (.16, .05, .13, .12)):
        mushroom(m, x, y, h, r, ('wood', 'light soil'), ('light wood', 'light plaster'))
    m.ball((.09, .05, .09), (.06, -.2, .05), ('light soil', 'light gold'))
    m.tube([(0, -.2, .015), (.12, -.2, .015), (.145, -.2, .055)], .03, 'light wood', sides=4)


@herb('Mushroom_03')
def chanterelles(m):
    for i, (x, y, luck) in enumerate(scatter(5, .4, .36, apart=.14, seed=8)):
        mushroom(m, x, y, .12 + .1 * luck, .07 + .04 * luck, ('gold', 'light gold'), ('gold', 'light gold'), 'funnel', 6 - 12 * luck)


@herb('Mushroom_04')
def ink_caps(m):
    for i, (x, y) in enumerate(((0, 0), (.12, .05), (-.1, .07), (.04, -.13))):
        mushroom(m, x, y, .42 - .06 * i, .07, ('dark stone', 'light plaster'), shape='bell', lean=x * 40)


@herb('Mushroom_05')
def parasol(m):
    """High enough for a mouse to wait out the rain."""
    x, y, z, r = mushroom(m, 0, 0, .52, .27, ('light soil', 'light wood'), ('light wood', 'light plaster'), 'flat', 3)
    for i in range(6):
        m.box((.07, .05, .02), (.17 * math.cos(i), .17 * math.sin(i), z + .055), 'wood', vary=0, bevel=0)
    m.lathe([(.08, .36), (.06, .4)], (.02, 0, 0), 'light plaster', sides=6, vary=0)
    mushroom(m, .2, -.12, .2, .08, ('wood', 'light soil'))
    m.ball((.1, .06, .07), (-.12, -.06, .035), 'stone')
    m.berry((.04, .04), (-.17, -.06, .06), 'light stone', vary=0)
    m.tube([(-.08, -.06, .03), (.0, -.1, .02)], .012, 'pink', sides=3)


@herb('Mushroom_06', 250)
def shelf_fungus(m):
    """On what is left of a birch."""
    m.lathe([(.17, 0), (.13, .1), (.12, .5), (.07, .58)], (0, 0, 0), ('plaster', 'light plaster'), sides=7)
    for i in range(3):
        m.box((.1, .02, .025), (.125 * math.sin(i * 2), -.125, .12 + .16 * i), 'dark stone', vary=0, bevel=0)
    for i in range(5):
        a, z, r = i * 1.35 + 3.4, .1 + .09 * i, .14 - .012 * i
        x, y = .12 * math.cos(a), .12 * math.sin(a)
        m.lathe([(r * .7, -.015), (r, .01), (0, .05)], (x, y, z), (('dark orange', 'light orange'), ('orange', 'light gold'))[i % 2], sides=7)
