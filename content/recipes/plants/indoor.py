"""House plants, each with a pot and an outline of its own, and the office's tall ones."""
from _grow import *
from kit import *

ROOT = 'assets/models/farm/Props/plants/'


def plant(name, budget=300):
    return model(ROOT + name, budget)


@plant('SM_Plants_Plant_01')
def monstera(m):
    z = pot(m, 'rim', .19, .28)
    for i in m.some(range(9)):
        a, h = i * 2.4, .32 + .055 * i
        r = .3 - .018 * i
        tip = (r * math.cos(a), r * math.sin(a), z + h)
        stem(m, (0, 0, z), tip, .02, 'dark grass')
        side, out = (-math.sin(a), math.cos(a)), (math.cos(a), math.sin(a))
        points = [(tip[0] + out[0] * u + side[0] * v, tip[1] + out[1] * u + side[1] * v, tip[2] - .5 * max(0, u) + .02) for u, v in
                  ((-.05, 0), (-.1, .1), (.02, .16), (.04, .07), (.12, .13), (.14, .05), (.24, 0), (.14, -.05), (.12, -.13), (.04, -.07), (.02, -.16), (-.1, -.1))]
        m.add(points, [(0, 1, 2, 3), (3, 4, 5), (0, 3, 5, 6, 7, 9), (7, 8, 9), (9, 10, 11, 0)], LIGHT, leafy=True, fade=[.35 + .07 * i] * 12)


@plant('SM_Plants_Plant_04')
def swords(m):
    z = pot(m, 'square', .2, .26, ('light plaster', 'light plaster'))
    for i in range(9):
        x, y, _ = spiral(i, .035 * i ** .6, 0)
        m.leaf((x, y, z), .85 - .05 * i, .075, ('dark grass', 'light gold/light grass'), heading=i * 137, lift=86 - i, droop=6 + i, blunt=.05)


@plant('SM_Plants_Plant_05')
def cactus(m):
    """With two arms, one of them waving; somebody knitted it a hat."""
    z = pot(m, 'rim', .18, .24, ('light red', 'light orange'))
    green = ('dark grass', 'grass')
    m.lathe([(.09, z), (.11, z + .2), (.1, z + .55), (.05, z + .64), (0, z + .66)], (0, 0, 0), green, sides=8)
    m.tube([(.07, 0, z + .22), (.22, 0, z + .25), (.24, 0, z + .48)], (.1, .08), green, sides=6)
    m.tube([(-.07, 0, z + .34), (-.19, 0, z + .37), (-.21, 0, z + .53)], (.09, .07), green, sides=6)
    m.lathe([(.085, z + .6), (.085, z + .64), (.05, z + .73), (0, z + .75)], (0, 0, 0), 'red', sides=8, vary=0)
    m.berry((.07, .07), (0, 0, z + .78), 'light plaster', vary=0)


@plant('SM_Plants_Plant_06')
def rubber_tree(m):
    z = pot(m, 'basket', .18, .26, ['light wood', 'wood'])
    m.tube([(0, 0, z), (.03, 0, z + .5), (0, 0, z + 1)], (.04, .02), 'wood', sides=4)
    for i in m.some(range(14)):
        m.leaf((0, 0, z + .25 + .055 * i), .34 - .01 * i, .17, ('dark grass', 'dark grass/grass') if i % 3 else ('red/dark grass', 'grass'), heading=i * 137.5, lift=35 + 2 * i, droop=40, blunt=.25)


@plant('SM_Plants_Plant_07')
def trailing(m):
    """On a high stool, and almost down again."""
    for i in range(3):
        a = i * 2.094
        m.beam((.22 * math.cos(a), .22 * math.sin(a), 0), (.1 * math.cos(a), .1 * math.sin(a), .72), .035, 'wood', vary=0)
    m.lathe([(.2, .7), (.2, .75)], (0, 0, 0), 'light wood', sides=8, vary=0)
    with m.at(z=.75):
        z = pot(m, 'round', .16, .2, ('water', 'light water'))
    for k in range(5):
        a, low = k * 1.257, .7 - .13 * (k * 2 % 5)
        line = [(r * math.cos(a), r * math.sin(a), h) for r, h in ((.08, .95), (.2, .97), (.25, .75), (.23, low - .35))]
        m.tube(line, .014, 'grass', sides=3, caps=False)
        for i in range(4):
            h = .98 - (1.3 - low) * i / 3.4
            m.leaf(((.21 + .02 * (i % 2)) * math.cos(a), .22 * math.sin(a), h), .13, .09, LIGHT, heading=math.degrees(a) + (-55 if i % 2 else 55), lift=-10, droop=40, blunt=.1)


@plant('SM_Plants_Plant_10')
def boston_fern(m):
    z = pot(m, 'legs', .15, .42, ('light plaster', 'light plaster'))
    rosette(m, 22, .62, .1, LIGHT, lift=50, droop=95, at=(0, 0, z), blunt=.05, spread=35)


@plant('SM_Plants_Plant_12')
def palm(m):
    z = pot(m, 'basket', .19, .28, ['dark gold', 'light gold'])
    m.lathe([(.06, z), (.045, z + .28), (.055, z + .32), (.035, z + .58), (.05, z + .62)], (0, 0, 0), ('wood', 'light wood'), sides=6)
    rosette(m, 13, .62, .12, LIGHT, lift=35, droop=85, at=(0, 0, z + .6), blunt=.02, spread=45)


@plant('SM_Plants_Plant_15')
def aloe(m):
    z = pot(m, 'round', .19, .2, ('blue', 'water'))
    for i in range(13):
        m.leaf((0, 0, z), .36 - .01 * i, .075, ('grass/water', 'light grass/light water'), heading=i * 137.5, lift=35 + 4 * i, droop=-12, blunt=.05)
    stem(m, (0, 0, z), (.05, 0, z + .6), .02)
    for i in range(5):
        m.berry((.05, .08), (.05 + .02 * math.cos(i * 2.4), .025 * math.sin(i * 2.4), z + .46 + .045 * i), ('orange', 'light orange'))


@plant('SM_Plants_Plant_17')
def round_cacti(m):
    """A family of three in one bowl."""
    z = pot(m, 'rim', .25, .15, ('light brick', 'light brick'))
    for x, y, r, flower in ((-.08, .05, .125, 'pink'), (.11, .02, .085, 'light gold'), (.0, -.13, .06, 'light red')):
        m.lathe([(r * .7, z - .01), (r, z + r * .7), (r * .85, z + r * 1.5), (0, z + r * 1.85)], (x, y, 0), [('grass', 'light grass'), ('dark grass', 'grass')] * 4, sides=8, vary=0)
        bloom(m, (x, y, z + r * 1.8), r * .95, flower, 'gold', 4)


@plant('SM_Plants_Plant_20')
def orchid(m):
    z = pot(m, 'round', .13, .2, ('plum', 'light plum'))
    rosette(m, 5, .26, .1, MID, lift=25, droop=50, at=(0, 0, z), blunt=.3)
    for side, top in ((1, .62), (-.8, .5)):
        line = [(0, 0, z), (side * .05, 0, z + top * .7), (side * .16, -.02, z + top), (side * .3, -.04, z + top * .92)]
        m.tube(line, .014, 'grass', sides=3, caps=False)
        for i in range(3):
            x = side * (.09 + .09 * i)
            at = Vector((x, -.05 - .01 * i, z + top * (1 - .04 * i) - .03))
            m.add([at] + [at + Vector((r * math.cos(a), -.02, r * math.sin(a))) for a, r in ((math.pi * k / 5 + .314, .07 if k % 2 else .03) for k in range(10))],
                  [(0, k + 1, (k + 1) % 10 + 1) for k in range(10)], ('light pink', 'light plaster'), leafy=True, vary=0)
            m.berry((.03, .03), (at.x, at.y - .01, at.z), 'plum', vary=0)


@plant('SM_Plants_Plant_21')
def bonsai(m):
    """Older than the house. A pebble and a bench make it a landscape."""
    m.lathe([(.24, 0), (.31, .12), (.28, .12), (.27, .1)], (0, 0, 0), ('dark water', 'blue'), sides=8, caps=False, vary=0)
    m.lathe([(.275, .105), (0, .13)], (0, 0, 0), 'dark grass', sides=8, caps=False, vary=0)
    m.tube([(-.08, 0, .1), (.05, 0, .24), (-.06, 0, .38), (.08, 0, .52)], (.1, .04), ('dark wood', 'wood'), sides=5)
    m.tube([(.0, 0, .28), (.2, 0, .36)], (.045, .025), 'wood', sides=4)
    for x, z, s in ((.09, .57, .3), (-.14, .45, .24), (.24, .4, .22)):
        m.ball((s, s * .9, s * .45), (x, 0, z), LIGHT, rough=.08)
    m.rock((.1, .08, .08), (.16, -.12, .11), 'light stone')


@plant('SM_Plants_Plant_22')
def lucky_bamboo(m):
    z = pot(m, 'square', .16, .18, ('ripe red', 'light red'))
    for i, (x, y, h) in enumerate(((0, 0, .85), (-.07, .03, .62), (.06, .05, .7), (.03, -.07, .5))):
        m.lathe([(.024, z), (.024, z + h * .48), (.03, z + h * .5), (.024, z + h * .52), (.022, z + h)], (x, y, 0), ('grass', 'light grass'), sides=4, vary=.08)
        rosette(m, 5, .26, .05, LIGHT, lift=40, droop=60, at=(x, y, z + h - .03), turn=i * 50)


@plant('SM_Plants_Plant_23')
def lemon_tree(m):
    z = pot(m, 'rim', .2, .28, CLAY)
    m.tube([(0, 0, z), (.02, 0, z + .3), (0, 0, z + .6)], (.045, .03), 'wood', sides=5)
    m.ball((.56, .56, .5), (0, 0, z + .76), ('dark grass', 'grass'), fine=True, rough=.07)
    for i in range(7):
        a, h = i * 2.4, .62 + .05 * i
        m.berry((.085, .11), (.26 * math.cos(a), .26 * math.sin(a), z + h), ('gold', 'light gold'), vary=0)


@plant('SM_Plants_Plant_24')
def peace_lily(m):
    z = pot(m, 'legs', .18, .36, ('water/light water', 'light water'))
    rosette(m, 13, .36, .13, ('dark grass', 'grass'), lift=50, droop=60, at=(0, 0, z), blunt=.1, spread=25)
    for i in range(4):
        a, h = i * 1.7, .46 + .05 * i
        x, y = .13 * math.cos(a), .13 * math.sin(a)
        stem(m, (0, 0, z), (x, y, z + h), .014)
        m.leaf((x, y, z + h - .03), .2, .11, 'light plaster', heading=math.degrees(a), lift=75, droop=25, blunt=.05, vary=0)
        m.berry((.03, .1), (x * 1.15, y * 1.15, z + h + .05), 'gold', vary=0)


@plant('SM_Plants_Plant_25')
def bird_flower(m):
    """Its blossoms look like birds that look out of the window."""
    z = pot(m, 'basket', .2, .3, ['dark wood', 'wood'])
    for i in range(7):
        a = i * 2.4
        tip = (.1 * math.cos(a), .1 * math.sin(a), z + .35 + .06 * i)
        stem(m, (0, 0, z), tip, .024, 'grass')
        m.leaf(tip, .46, .17, LIGHT, heading=math.degrees(a), lift=72, droop=40, blunt=.1)
    for side in (-1, 1):
        x, y, h = side * .2, -.1, z + .72 + .08 * side
        stem(m, (0, 0, z), (x, y, h), .02)
        m.beam((x, y, h), (x + side * .19, y - .03, h + .03), .035, 'red/grass', vary=0)
        for k in range(3):
            m.leaf((x + side * .03, y, h + .01), .18, .06, ('dark orange', 'light orange'), heading=0 if side > 0 else 180, lift=95 - 22 * k, droop=5, blunt=.05, vary=0)
        m.leaf((x + side * .05, y, h + .01), .13, .035, 'blue', heading=0 if side > 0 else 180, lift=30, droop=0, blunt=.05, vary=0)


WHITE, GREY = ('light plaster', 'light plaster'), ('dark stone', 'stone')


@plant('office/Plant_01')
def dragon_tree(m):
    z = pot(m, 'square', .21, .45, GREY)
    for x, y, h, t in ((-.05, 0, .85, 0), (.07, .03, .5, 60)):
        m.tube([(x, y, z), (x * 1.6, y, z + h)], (.045, .035), ('light wood', 'wood'), sides=5)
        rosette(m, 13, .34, .055, ('dark grass', 'light grass'), lift=20, droop=45, at=(x * 1.6, y, z + h), spread=65, turn=t)


@plant('office/Plant_02')
def two_balls(m):
    """Clipped on the first of each month."""
    z = pot(m, 'square', .22, .36, WHITE)
    m.tube([(0, 0, z), (0, 0, z + .9)], .04, 'wood', sides=4)
    m.ball((.46, .46, .44), (0, 0, z + .3), LIGHT, fine=True, rough=.03)
    m.ball((.32, .32, .3), (0, 0, z + .82), LIGHT, fine=True, rough=.03)


@plant('office/Plant_03')
def cone(m):
    z = pot(m, 'rim', .22, .34, ('dark water', 'blue'))
    for i in range(5):
        r = .25 - .043 * i
        m.lathe([(r * .75, z + .02 + i * .21), (r, z + .07 + i * .21), (r * .7, z + .21 + i * .21), (0 if i == 4 else r * .5, z + .25 + i * .21)], (.015 * math.cos(i * 1.9), .015 * math.sin(i * 1.9), 0), LIGHT, sides=7, caps=False, vary=.05)


@plant('office/Plant_04')
def braided_fig(m):
    z = pot(m, 'round', .22, .34, WHITE)
    for k in range(2):
        m.tube([(.04 * math.cos(math.pi * (i + k)), .025 * (-1) ** (i // 2 + k), z + i * .15) for i in range(5)], .045, ('light wood', 'wood'), sides=4)
    for i in range(6):
        a = i * 2.4
        s = .34 - .015 * i
        m.ball((s, s, s * .8), (.15 * math.cos(a) * (i < 5), .15 * math.sin(a) * (i < 5), z + .72 + .05 * i), LIGHT, rough=.1)


@plant('office/Plant_05')
def feather(m):
    z = pot(m, 'legs', .2, .5, ('dark gold', 'gold'))
    for k in range(5):
        a = k * 1.257
        tip = (.24 * math.cos(a), .24 * math.sin(a), z + .5 + .04 * k)
        stem(m, (0, 0, z), tip, .022, 'grass')
        for i in range(6):
            t = .4 + .14 * (i // 2 * 2)
            m.leaf((tip[0] * t, tip[1] * t, z + (tip[2] - z) * t), .13, .07, ('dark grass', 'grass'), heading=math.degrees(a) + (65 if i % 2 else -65), lift=45, droop=25, blunt=.2)


@plant('office/Plant_06')
def banana(m):
    z = pot(m, 'basket', .21, .38, ['light wood', 'light gold'])
    m.lathe([(.06, z), (.04, z + .45)], (0, 0, 0), ('grass', 'light grass'), sides=6)
    rosette(m, 8, .78, .22, MID, lift=58, droop=75, at=(0, 0, z + .42), blunt=.15, spread=25)


@plant('office/Plant_07')
def divider(m):
    """A trough that keeps two desks apart."""
    m.box((.6, .26, .4), (0, 0, .04), ('light wood', 'light wood'), bevel=.015)
    m.box((.54, .2, .06), (0, 0, 0), 'dark stone', bevel=0)
    m.box((.52, .2, .02), (0, 0, .43), SOIL, bevel=0, vary=0)
    for i in range(12):
        x = -.23 + .042 * i
        m.leaf((x, .05 * (i % 3 - 1), .44), .62 - .12 * (i * 5 % 4) / 3, .07, ('dark grass', 'light gold/light grass'), heading=i * 97, lift=85, droop=8, blunt=.05)


@plant('office/Plant_08')
def hanging_garden(m):
    """A ladder with three little pots; the lowest one gets all the water."""
    for side in (-1, 1):
        m.beam((side * .26, -.14, 0), (side * .17, .02, 1.25), .04, 'light wood', vary=0)
        m.beam((side * .26, .2, 0), (side * .17, .02, 1.22), .035, 'wood', vary=0)
    for i, (z, w) in enumerate(((.22, .5), (.6, .44), (.98, .38))):
        m.box((w, .24 - .03 * i, .03), (0, .0, z), 'light wood', vary=0)
        with m.at((-.06, .07, 0)[i], -.01, z + .03):
            top = pot(m, ('rim', 'round', 'rim')[i], .085, .12, (CLAY, WHITE, ('water', 'light water'))[i], sides=5)
            rosette(m, (9, 7, 8)[i], (.26, .2, .17)[i], (.06, .05, .09)[i], (LIGHT, MID, ('dark grass', 'grass'))[i], lift=(40, 70, 45)[i], droop=(110, 20, 60)[i], at=(0, 0, top))


@plant('office/Vase_01')
def tulips(m):
    m.lathe([(.09, 0), (.15, .16), (.13, .3), (.07, .4), (.1, .46)], (0, 0, 0), [('water', 'light water'), ('light water', 'light plaster')] * 5, sides=10, vary=0)
    for i in range(6):
        a = i * 2.4
        r = .05 + .03 * i
        tip = (r * math.cos(a), r * math.sin(a), .86 - .035 * i)
        stem(m, (0, 0, .42), tip, .016)
        bell(m, tip, .11, ('light red', 'light gold', 'pink')[i % 3], sides=4)
        if i % 2:
            m.leaf((0, 0, .42), .38, .06, MID, heading=math.degrees(a), lift=75, droop=50, blunt=.05)


@plant('office/Vase_02')
def blossom_twigs(m):
    """A floor vase with gold in its cracks."""
    m.lathe([(.13, 0), (.22, .25), (.2, .48), (.08, .72), (.07, .8), (.11, .86)], (0, 0, 0), ('dark water', 'blue'), sides=9, vary=0)
    m.tube([(.16, -.17, .2), (.05, -.215, .3), (.09, -.19, .42), (-.02, -.16, .54)], .016, 'light gold', sides=3, vary=0)
    for k in range(3):
        a = k * 2.1
        line = [(0, 0, .8), (.1 * math.cos(a), .1 * math.sin(a), 1.1), (.2 * math.cos(a + .3), .2 * math.sin(a + .3), 1.45 - .07 * k)]
        m.tube(line, (.022, .01), 'dark wood', sides=3, caps=False)
        for i in range(5):
            t = i / 4
            at = Vector(line[1]).lerp(Vector(line[2]), t)
            m.berry((.085, .075), (at.x + .03 * (-1) ** i, at.y, at.z), ('light pink', 'light plaster', 'pink')[i % 3], vary=0)
