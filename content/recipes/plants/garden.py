"""Pots, bushes, grass and bamboo for the garden."""
from _grow import *
from crowns import clump
from kit import *

ROOT, SHRUBS = 'assets/On_build/decoration/vegetation/', 'assets/models/decor/vegetation/'


def flowerpot(name):
    return model(ROOT + name, 250, scale=3)


def cushion(m, z, r, colors, count=7, green=('dark grass', 'grass'), x=0, y=0, high=.8):
    """A green mound full of blossoms."""
    m.ball((2 * r, 2 * r, 2 * r * high), (x, y, z + r * .3), green, rough=.08)
    for i in range(count):
        a, up = i * 2.4, .15 + .8 * i / count
        flat = math.sqrt(1 - up * up * .9)
        m.berry((r * .42, r * .34), (x + r * 1.02 * flat * math.cos(a), y + r * 1.02 * flat * math.sin(a), z + r * (.3 + high * up)), colors[i % len(colors)])


@flowerpot('FlowerPot_01')
def geranium(m):
    z = pot(m, 'rim', .26, .34)
    cushion(m, z + .06, .25, ('light red', 'ripe red'), 9)


@flowerpot('FlowerPot_02')
def half_barrel(m):
    m.lathe([(.26, 0), (.34, .2), (.32, .36), (.28, .36), (.28, .31)], (0, 0, 0), ['wood', 'light wood'], sides=9)
    for z in (.07, .27):
        m.lathe([(.3 + .06 * (z > .1), z), (.32 + .045 * (z > .1), z + .04)], (0, 0, 0), 'dark stone', sides=9, caps=False, vary=0)
    m.lathe([(.3, .31), (0, .33)], (0, 0, 0), SOIL, sides=8, caps=False, vary=0)
    for i in range(6):
        x, y, _ = spiral(i, .07 + .03 * i, 0)
        stem(m, (x * .5, y * .5, .3), (x, y, .68 - .03 * i))
        m.berry((.16, .1), (x, y, .7 - .03 * i), ('light plaster', 'light gold')[i % 2])
    rosette(m, 8, .3, .09, MID, lift=45, at=(0, 0, .32))


@flowerpot('FlowerPot_03')
def boot(m):
    """Its brother was lost in the bog."""
    leather = ('dark wood', 'light soil')
    m.lathe([(.13, .05), (.14, .3), (.17, .5), (.14, .5), (.13, .44)], (0, .08, 0), leather, sides=8, caps=False)
    m.lathe([(.15, .43), (0, .45)], (0, .08, 0), SOIL, sides=8, caps=False, vary=0)
    m.ball((.28, .46, .24), (0, -.06, .14), leather)
    m.box((.28, .5, .05), (0, -.04, 0), 'dark soil', vary=0)
    for z in (.24, .31, .38):
        m.box((.12, .03, .02), (0, -.075 - .02 * z, z), 'light gold', vary=0, bevel=0, turn=(0, 12, 0))
    cushion(m, .5, .19, ('light gold', 'light orange'), 7, y=.08)


@flowerpot('FlowerPot_04')
def leaky_can(m):
    tin = ('water', 'light water')
    m.lathe([(.2, 0), (.21, .34), (.18, .34), (.18, .29)], (0, 0, 0), tin, sides=8, caps=False)
    m.lathe([(.19, .28), (0, .3)], (0, 0, 0), SOIL, sides=8, caps=False, vary=0)
    m.beam((.18, 0, .08), (.42, 0, .42), .05, tin, vary=0)
    m.beam((.41, 0, .41), (.46, 0, .46), .11, 'gold', vary=0)
    m.tube([(-.2, 0, .08), (-.36, 0, .2), (-.2, 0, .34)], .04, tin, sides=4, vary=0)
    cushion(m, .34, .2, ('light plum', 'plum', 'light gold'), 8)


@flowerpot('FlowerPot_05')
def window_box(m):
    m.box((.7, .26, .24), (0, 0, .05), ('light water/plaster', 'light plaster'))
    for x in (-.26, .26):
        m.box((.09, .2, .06), (x, 0, 0), 'wood', vary=0)
    heart = [(0, .08), (.06, .14), (.04, .19), (0, .17), (-.04, .19), (-.06, .14)]
    m.add([(x, -.132, z) for x, z in heart], [range(6)], 'light red', leafy=True, vary=0)
    for i in range(3):
        cushion(m, .26, .13, (('light red',), ('light plaster',), ('pink',))[i], 4, x=-.22 + .22 * i)
    for i in range(5):
        m.leaf((-.28 + .14 * i, -.12, .28), .2, .08, LIGHT, heading=-90, lift=20, droop=110, blunt=.1)


@flowerpot('FlowerPot_06')
def tower(m):
    """Three pots on one stick, each tipped another way."""
    for i, (r, z, x, lean) in enumerate(((.25, 0, 0, 0), (.18, .3, .05, 16), (.12, .56, -.03, -18))):
        m.lathe([(r * .68, 0), (r, r * 1.1), (r * .8, r)], (x, 0, z), CLAY, sides=6, turn=(0, lean, 0))
        for k in range(4):
            a = k * 1.57 + i
            m.berry((.12, .1), (x + r * .8 * math.cos(a), r * .8 * math.sin(a), z + r * 1.2), (('light gold',), ('light plum',), ('light red',))[i][0])
        m.ball((r * 1.5, r * 1.5, r * .7), (x, 0, z + r * 1.05), ('dark grass', 'light grass'))


@flowerpot('FlowerPot_07')
def urn(m):
    m.lathe([(.2, 0), (.2, .05), (.08, .1), (.08, .18), (.24, .32), (.3, .46), (.27, .46)], (0, 0, 0), ('stone', 'light stone'), sides=9)
    rosette(m, 9, .5, .055, ('grass/water', 'light grass'), lift=65, droop=40, at=(0, 0, .45), blunt=.03)
    cushion(m, .42, .19, ('light pink', 'light plaster'), 7)


def bush_model(name, budget=250):
    return model(SHRUBS + name, budget, scale=1.5, many=True)


@bush_model('bush')
def bush(m):
    for i in range(4 if m.far else 8):
        a, r = i * 2.4, .28 * (i > 0)
        s = (.72 if m.far else .62) - .03 * i
        clump(m, (r * math.cos(a), r * math.sin(a), .5 - .035 * i), (s, s, s * .95), 0, .85, LIGHT)


@bush_model('flower_bush')
def hydrangea(m):
    for i in range(4):
        a, r = i * 2.4, .2 * (i > 0)
        clump(m, (r * math.cos(a), r * math.sin(a), .34), (.6, .6, .62), 0, .8, ('dark grass', 'grass'))
    for i in range(8):
        a, up = i * 2.4, .95 - .1 * i
        r = .42 * math.sqrt(1 - up * up * .9)
        m.ball((.24, .24, .2), (r * math.cos(a), r * math.sin(a), .38 + .36 * up), (('blue/light water', 'light water'), ('light plum', 'light pink'))[i % 2], rough=.06)


@bush_model('spherical_bush')
def box_ball(m):
    """Clipped round, but for the hole where the wren lives."""
    m.tube([(0, 0, 0), (0, 0, .2)], .1, 'wood', sides=5)
    m.ball((.88, .88, .84), (0, 0, .52), LIGHT, fine=True, rough=.02)
    m.lathe([(.09, 0), (.09, .01)], (.1, -.41, .6), 'dark soil', sides=6, vary=0, turn=(78, 0, 10))
    m.berry((.08, .07), (.1, -.43, .585), ('light soil', 'light wood'))


def shrub(name, budget=150):
    return model(SHRUBS + name, budget, scale=1.5, many=True)


@shrub('fern', 200)
def fern(m):
    for i in m.some(range(9)):
        a = i * 2.4
        for r0, r1, w in ((.0, .16, .06), (.16, .33, .16)):
            m.leaf((r0 * math.cos(a), r0 * math.sin(a), .3 * (r0 > 0)), .36 if r0 == 0 else .34, w, LIGHT, heading=i * 137.5, lift=62 if r0 == 0 else 30, droop=20 if r0 == 0 else 75, blunt=1 if r0 == 0 else .02)
    for i in range(2):
        line = [(0, 0, 0), (.05 - .1 * i, .03, .4), (.1 - .2 * i, .03, .5), (.13 - .26 * i, .03, .43), (.08 - .16 * i, .03, .41)]
        m.tube(line, .025, 'light grass', sides=3)


@shrub('flowering_plant', 200)
def foxglove(m):
    rosette(m, 8, .34, .12, MID, lift=35, droop=55, blunt=.15)
    for i in range(2):
        x, h = .1 - .17 * i, .95 - .2 * i
        stem(m, (0, 0, 0), (x, 0, h), .02)
        for k in range(7):
            a, s = k * 2.4, .11 - .009 * k
            m.berry((s, s * 1.15), (x * (.5 + .07 * k) + .05 * math.cos(a), .05 * math.sin(a), h * (.45 + .075 * k)), (('dark pink', 'light pink'), ('plum', 'light plum'))[i])


@shrub('plant_leaf')
def hosta(m):
    for i in m.some(range(12)):
        a = i * 2.4
        tip = (.09 * math.cos(a), .09 * math.sin(a), .14 + .022 * i)
        m.leaf(tip, .36 - .012 * i, .22, ('dark grass/water', 'light gold/light grass'), heading=math.degrees(a), lift=38 + 2 * i, droop=60, blunt=.05)


def tuft(m, blades, spread, height, color, width=.06, lift=72, droop=45, seed=1):
    for x, y, luck in m.some(scatter(blades, spread, spread, apart=.035, seed=seed)):
        m.leaf((x * .6, y * .6, 0), height * (.7 + .45 * luck), width, color, heading=math.degrees(math.atan2(y, x)) + 50 * luck, lift=lift, droop=droop, blunt=.05)


@shrub('grass_new', 80)
def young_grass(m):
    tuft(m, 18, .5, .26, ('grass', 'light grass/light gold'), .055, lift=66, droop=20, seed=4)


@shrub('grass_tuft', 100)
def pampas(m):
    tuft(m, 14, .3, .65, ('grass', 'light grass'), .05, droop=85, seed=5)
    for i in range(3):
        x, y, _ = spiral(i, .12, 0)
        stem(m, (0, 0, 0), (x, y, .72 - .08 * i), .014, 'light grass')
        m.berry((.09, .3), (x * 1.15, y * 1.15, .82 - .08 * i), ('light wood', 'light plaster'))


def bamboo(m, canes, color, leaves):
    for i, (x, y, h) in enumerate(canes):
        joints = 3
        for k in range(joints):
            m.lathe([(.028, h * k / joints), (.038, h * (k + 1) / joints)], (x + .02 * k * x, y, 0), color, sides=5, vary=.08)
        for k in range(leaves):
            m.leaf((x, y, h * (.55 + .45 * k / max(1, leaves - 1))), .32, .075, LIGHT, heading=i * 80 + k * 137, lift=35, droop=70, blunt=.02)


@shrub('bamboo_01', 250)
def green_bamboo(m):
    bamboo(m, [(0, 0, 1.9), (.13, .06, 1.5), (-.12, .08, 1.65), (.04, -.13, 1.2)], ('grass', 'light grass'), 5)


@shrub('bamboo_02', 250)
def gold_bamboo(m):
    """Cut once, and grown thick: short canes with open ends, new leaves beside them."""
    bamboo(m, [(0, .02, 1.25), (.12, .05, .85), (-.12, .02, 1), (.03, -.13, .6)], ('dark gold', 'light gold'), 3)
    rosette(m, 12, .42, .07, LIGHT, lift=50, droop=70, blunt=.02)


def lawn(name, budget=100):
    return model(ROOT + name, budget, many=True)


@lawn('Grass_02')
def meadow(m):
    tuft(m, 13, .42, .3, ('grass', 'light grass'), .045, seed=6)
    for i in range(3):
        x, y, _ = spiral(i, .12, 0)
        stem(m, (x, y, 0), (x * 1.2, y * 1.2, .3 + .03 * i), .01)
        m.berry((.065, .05), (x * 1.2, y * 1.2, .32 + .03 * i), ('light plaster', 'light gold', 'light plum')[i])


@lawn('Grass_03')
def sedge(m):
    tuft(m, 18, .3, .42, ('dark grass', 'grass'), .03, lift=76, droop=70, seed=7)


@lawn('grass_03.2')
def bent_grass(m):
    """All blades lie the way the wind went."""
    for x, y, luck in m.some(scatter(18, .36, .3, apart=.04, seed=9)):
        m.leaf((x - .1, y, 0), .4 + .15 * luck, .035, ('grass', 'light gold/light grass'), heading=-35 + 70 * luck, lift=80, droop=55, blunt=.05)
