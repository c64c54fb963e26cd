"""The farm's five lamps. Each has its bulb on the axis, at the height where the catalog puts the light."""
from kit import *

FOLDER = 'assets/models/farm/Buildings/'
IRON, STONE, WARM = ('dark stone', 'stone'), ('stone', 'light stone'), ('gold', 'light gold')


def ring(radius, z, sides, turn=0):
    return [(radius * math.cos(a), radius * math.sin(a), z) for a in (math.radians(turn) + math.tau * i / sides for i in range(sides))]


def lantern(m, z, wide, high, color, roof):
    """A lantern of four panes around the height z, its bulb inside shining through."""
    low = z - high / 2
    m.lathe([(wide * .3, low - .1), (wide * .62, low - .02), (wide * .62, low + .02)], (0, 0, 0), color, sides=4, vary=0)
    for x, y, _ in ring(wide * .58, 0, 4, 45):
        m.beam((x * .95, y * .95, low), (x * 1.1, y * 1.1, low + high), .035, color, vary=0)
    m.lathe([(wide * .85, low + high), (wide * .8, low + high + .03), (wide * .18, low + high + wide * .55), (0, low + high + wide * .75)],
            (0, 0, 0), roof, sides=4, vary=0)
    with m.part('Bulb', glow=True):
        m.lathe([(0, low + .02), (wide * .4, low + high * .3), (wide * .44, low + high * .7), (wide * .2, low + high)], (0, 0, 0), WARM, sides=6, vary=0)


@model(FOLDER + 'steampunk_lamp', 400, scale=1.4)
def path(m):
    """A copper lantern on a pipe, with a pressure gauge nobody needs."""
    m.lathe([(.2, 0), (.2, .1), (.12, .2), (.06, .26)], (0, 0, 0), IRON, sides=8)
    m.tube([(0, 0, .2), (0, 0, 1.2), (0, 0, 2.34)], (.09, .07), ('dark orange', 'dark gold'), sides=6, vary=0)
    for z in (.62, 1.45, 2.2):
        m.lathe([(.07, z), (.075, z + .03), (.07, z + .06)], (0, 0, 0), 'gold', sides=8, vary=0)
    m.tube([(.03, 0, .7), (.17, 0, .78), (.17, 0, 1.3), (.03, 0, 1.42)], .045, ('dark orange', 'orange'), sides=5, vary=0)
    with m.at(0, -.055, 1.05):
        m.skin([[(r * math.cos(a), y, r * math.sin(a)) for a in (math.tau * i / 8 for i in range(8))] for r, y in ((.085, 0), (.085, -.05))], 'light plaster', vary=0)
        m.beam((0, -.055, 0), (.04, -.055, .045), .014, 'ripe red', vary=0)
    lantern(m, 2.6, .3, .36, ('dark orange', 'dark gold'), ('dark grass/water', 'water'))


@model(FOLDER + 'street_lamp_small', 400, scale=1.5)
def street(m):
    """A wooden post under a little roof, its lantern hanging between two braces; a bird has moved in above."""
    m.box((.42, .42, .14), (0, 0, 0), STONE, bevel=.04)
    for side in (-1, 1):
        m.beam((side * .15, 0, .1), (side * .33, 0, 2.95), (.1, .12), ('dark wood', 'wood'), bevel=.02)
    m.beam((-.5, 0, 2.9), (.5, 0, 2.9), (.12, .12), 'wood', bevel=.025)
    for z in (.8, 1.6):
        m.beam((-.2 - z * .05, 0, z), (.2 + z * .05, 0, z), (.07, .06), 'light wood', vary=0)
    for side in (-1, 1):
        m.skin([[(0, y, 3.3), (side * .56, y, 2.98), (side * .56, y, 3.05), (0, y, 3.38)] for y in (-.3, .3)], ('red', 'light red'), vary=0)
    m.beam((0, 0, 2.88), (0, 0, 2.68), .03, 'dark stone', vary=0)
    lantern(m, 2.4, .27, .32, IRON, ('blue', 'water'))
    m.ball((.2, .2, .12), (.36, -.1, 3), ('dark gold', 'light wood'), rough=.1)
    m.berry((.09, .1), (.36, -.14, 3.1), 'light red')


@model(FOLDER + 'old_style_lamp', 400, scale=2.6)
def classic(m):
    """Cast iron as in the square of town: a fluted post, two arms for flower baskets."""
    m.lathe([(.34, 0), (.32, .18), (.18, .34), (.09, .88)], (0, 0, 0), ('dark water', 'blue'), sides=7)
    m.lathe([(.1, .85), (.065, 4.82)], (0, 0, 0), ('blue', 'blue'), sides=7, vary=0, caps=False)
    for z in (1.6, 4.5):
        m.lathe([(.08, z), (.13, z + .05), (.08, z + .1)], (0, 0, 0), 'dark gold', sides=6, vary=0, caps=False)
    for side in (-1, 1):
        m.tube([(0, 0, 3.5), (side * .4, 0, 3.75), (side * .62, 0, 3.6)], .05, 'blue', sides=4, vary=0)
        m.lathe([(.05, 3), (.26, 3.25)], (side * .62, 0, 0), ('dark wood', 'light wood'), sides=6)
        m.beam((side * .62, 0, 3.2), (side * .62, 0, 3.6), .025, 'dark gold', vary=0)
        m.ball((.5, .5, .3), (side * .62, 0, 3.28), ('dark grass', 'light grass'), rough=.12)
        for i in range(2):
            a = i * 3.14 + .5
            m.berry((.14, .14), (side * .62 + .19 * math.cos(a), .19 * math.sin(a), 3.38), ('light red', 'pink')[i % 2])
    lantern(m, 5.2, .5, .62, ('dark water', 'blue'), ('dark water', 'blue'))
    m.berry((.1, .16), (0, 0, 5.98), 'gold', vary=0)


@model(FOLDER + 'mobile_lighting_tower', 1200, scale=4.725)
def tower(m):
    """A lattice mast on a cart: four lamps that turn night into noon, and a flag to find it by day."""
    m.box((2.6, 2, .3), (0, 0, .55), ('dark orange', 'orange'), bevel=.06)
    for x in (-.85, .85):
        for y in (-1.05, 1.05):
            with m.at(x, y, .45, turn=90):
                m.skin([[(s, r * math.cos(a), r * math.sin(a)) for a in (math.tau * i / 10 for i in range(10))] for r, s in ((.45, -.12), (.45, .12))], ('dark soil', 'dark stone'))
                m.skin([[(s, r * math.cos(a), r * math.sin(a)) for a in (math.tau * i / 8 for i in range(8))] for r, s in ((.2, -.15), (.2, .15))], 'light stone', vary=0)
    m.box((1, .9, .8), (-.72, 0, .85), ('dark grass', 'grass'), bevel=.08)  # its engine
    for i in range(4):
        m.box((.6, .02, .05), (-.72, -.46, 1.05 + .12 * i), 'dark grass', vary=0)
    m.tube([(-1.05, .2, 1.6), (-1.05, .2, 2), (-1.2, .2, 2.1)], .1, 'dark stone', sides=6)
    for x, y in ((-1.9, -1.9), (1.9, -1.9), (1.9, 1.9), (-1.9, 1.9)):  # legs that keep it upright
        m.beam((x * .5, y * .45, .8), (x, y, .12), .14, 'dark stone')
        m.box((.4, .4, .1), (x, y, 0), 'stone', vary=0)
    rise = [(.85, .55), (5.5, .46), (10.5, .38), (15.5, .3), (20.2, .24)]
    for (z0, a), (z1, b) in zip(rise, rise[1:]):
        for k in range(4):
            sx, sy = ((-1, -1), (1, -1), (1, 1), (-1, 1))[k]
            tx, ty = ((-1, -1), (1, -1), (1, 1), (-1, 1))[(k + 1) % 4]
            m.beam((sx * a, sy * a, z0), (sx * b, sy * b, z1), .11, 'light stone', vary=0)
            mid = (z0 + z1) / 2
            half = (a + b) / 2
            m.beam((sx * a, sy * a, z0), (tx * half, ty * half, mid), .06, 'stone', vary=0)
            m.beam((tx * half, ty * half, mid), (sx * b, sy * b, z1), .06, 'stone', vary=0)
            m.beam((sx * b, sy * b, z1), (tx * b, ty * b, z1), .08, 'orange', vary=0)
    m.box((2.4, .3, .16), (0, 0, 20.2), ('orange', 'orange'), vary=0)
    for x in (-.8, .8):
        for turn in (0, 180):
            with m.at(x, 0, 20.98, turn=turn):
                m.skin([[(sx * w, y, sz * h) for sx, sz in ((-1, -1), (1, -1), (1, 1), (-1, 1))] for w, h, y in ((.3, .25, -.1), (.62, .5, -.5))], ('dark stone', 'stone'), vary=0)
                with m.part('Bulb', glow=True):
                    m.add([(sx * .56, -.51, sz * .45) for sx, sz in ((-1, -1), (1, -1), (1, 1), (-1, 1))], [range(4)], 'light gold', vary=0, leafy=True)
        m.beam((x, 0, 20.3), (x, 0, 20.9), .12, 'dark stone', vary=0)
    m.beam((0, 0, 20.3), (0, 0, 22.6), .07, 'light plaster', vary=0)
    m.add([(0, 0, 22.5), (.9, .1, 22.25), (0, 0, 21.95)], [range(3)], 'light red', vary=0, leafy=True)


@model(FOLDER + 'fantasy_lamp', 1200, scale=12)
def beacon(m):
    """The farm's landmark, 45 m up: a lighthouse whose lantern is a golden bud, with a string of lights wound around it."""
    wide = [(0, 3), (2, 2.35), (8, 1.85), (18, 1.5), (30, 1.25), (40, 1.15), (42, 1.5)]

    def radius(z):
        for (z0, a), (z1, b) in zip(wide, wide[1:]):
            if z0 <= z <= z1:
                return a + (b - a) * (z - z0) / (z1 - z0)
        return 1.2
    m.lathe([(3.5, 0), (3.4, .5), (2.9, .75)], (0, 0, 0), [STONE, ('dark stone', 'stone')], sides=12)
    bands = [0, 4, 10, 16, 22, 28, 34, 40]
    for i, (z0, z1) in enumerate(zip(bands, bands[1:])):
        m.lathe([(radius(z0), z0), (radius(z1), z1)], (0, 0, 0), ('plaster', 'light plaster') if i % 2 else ('blue', 'water'), sides=10, caps=False, vary=0)
        m.lathe([(radius(z1), z1 - .25), (radius(z1) + .16, z1), (radius(z1), z1 + .25)], (0, 0, 0), 'dark gold', sides=10, caps=False, vary=0)
    m.prism([(-.7, 0), (.7, 0), (.7, 1.8), (.45, 2.3), (0, 2.5), (-.45, 2.3), (-.7, 1.8)], .5, (0, -2.75, .5), ('light stone', 'light stone'), vary=0)
    m.prism([(-.5, 0), (.5, 0), (.5, 1.7), (0, 2.1), (-.5, 1.7)], .5, (0, -2.8, .5), ('dark brick', 'red'), vary=0)
    m.berry((.14, .14), (.3, -2.85, 1.4), 'gold', vary=0)
    with m.part('Windows', glow=True):
        for i in range(6):
            a, z = i * 2.1 + .6, 6.5 + i * 5.6
            r = radius(z) + .05
            side, up = (-math.sin(a) * .32, math.cos(a) * .32), .9
            m.add([(r * math.cos(a) + side[0] * u, r * math.sin(a) + side[1] * u, z + v) for u, v in ((-1, 0), (1, 0), (1, up), (0, up + .35), (-1, up))],
                  [range(5)], ('gold', 'light gold'), leafy=True, vary=0)
        for i in m.some(range(14)):
            a, z = i * .95 + 1.2, 4.6 + i * 2.5
            m.berry((.3, .4), ((radius(z) + .2) * math.cos(a), (radius(z) + .2) * math.sin(a), z), ('light gold', 'light orange')[i % 2], vary=0)
    m.lathe([(1.1, 39.9), (2.5, 42.2), (2.6, 42.5), (1.4, 42.55)], (0, 0, 0), ('dark gold', 'gold'), sides=12, vary=0)
    for x, y, _ in ring(2.35, 0, 8):
        m.beam((x, y, 42.4), (x, y, 43.3), .09, 'light plaster', vary=0, bevel=0)
    m.lathe([(2.3, 43.25), (2.42, 43.33), (2.3, 43.42)], (0, 0, 0), 'light plaster', sides=8, vary=0, caps=False)
    with m.part('Bulb', glow=True):
        m.lathe([(.5, 42.6), (1.25, 43.8), (1.4, 45), (1, 46.3), (.3, 47.2)], (0, 0, 0), WARM, sides=8, vary=0)
    for x, y, _ in ring(1, 0, 4, 45):
        m.tube([(x * 1.1, y * 1.1, 42.5), (x * 1.65, y * 1.65, 45), (x * .9, y * .9, 47.2)], .14, 'blue', sides=4, vary=0)
    m.lathe([(2.1, 46.9), (2, 47.1), (.9, 49), (0, 52)], (0, 0, 0), ('red', 'light red'), sides=10, vary=0)
    m.ball((.5, .5, .5), (0, 0, 52), 'gold', vary=0)
