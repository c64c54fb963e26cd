"""What tractor and harvester pull or push. Its front looks to the machine's front, its origin is where it is hitched;
`rotor` turns while it works. What works two cells reaches from -1.25 to 3.75 m."""
from _vehicle import *

BLUE, GOLD, IRON, STEEL = ('blue', 'water'), ('dark gold', 'gold'), ('dark soil', 'dark stone'), ('stone', 'light stone')
LEFT, RIGHT = -1.25, 3.75
MIDDLE, WIDE = (LEFT + RIGHT) / 2, RIGHT - LEFT


def implement(name, scale=3):
    return model(FOLDER + 'farm_blue/' + name, 1200, scale=scale)


def drawbar(m, y, z, half=.42):
    """The triangle by which the tractor pulls; its tip is in front."""
    with m.trim():
        for side in (-1, 1):
            m.beam((0, -.36, .5), (side * half, y, z), .09, GOLD, vary=0)
        m.beam((0, -.34, .82), (0, y, z + .12), .07, GOLD, vary=0)
        m.beam((0, -.34, .46), (0, -.34, .86), .1, IRON, vary=0)


@implement('Disk_Harrow_Tractor')
def harrow(m):
    """Discs under a gold frame, and on it the stone that grandfather tied there to make them bite."""
    with m.part('rotor', pivot=(0, .3, .32)):
        m.beam((-1.18, .3, .32), (1.18, .3, .32), .09, 'dark stone', vary=0, bevel=0)
        for i in range(9):
            x, n = -1.12 + 2.24 * i / 8, 6 if m.far else 12
            rim = [(.32 * (1 if k % 2 else .88), math.tau * k / n) for k in range(n)]
            m.skin([[(x - .03, .3 + r * math.cos(a), .32 + r * math.sin(a)) for r, a in rim], [(x + .03, .3 + r * .5 * math.cos(a), .32 + r * .5 * math.sin(a)) for r, a in rim]],
                   STEEL, vary=0)
    for y in (.04, .62):
        m.box((2.5, .12, .12), (0, y, .74), BLUE, vary=0, bevel=.02)
    for x in (-1.17, 0, 1.17):
        m.box((.12, .66, .12), (x, .33, .742), BLUE, vary=0, bevel=.02)
        m.beam((x, .3, .78), (x, .3, .34), .07, IRON, vary=0)
    drawbar(m, .04, .8)
    with m.trim():
        m.box((1.1, .62, .05), (0, .34, .86), ('wood', 'light wood'), vary=0, bevel=0)
        m.rock((.72, .5, .42), (.04, .34, 1.04), ('dark stone', 'light stone'))
        m.tube([(-.44, .34, .86), (-.34, .34, 1.18), (.04, .34, 1.3), (.42, .34, 1.18), (.5, .34, .86)], .045, 'light gold', sides=4, vary=0)
        for i in range(0 if m.far else 11):  # the comb that smooths behind them
            m.beam((-1.15 + .23 * i, .62, .76), (-1.15 + .23 * i, .84, .04), .03, 'dark stone', vary=0, bevel=0)


@implement('Blue_Rotary_Tiller')
def tiller(m):
    """A long blue back over a hundred claws; two small wheels keep it from eating the whole field."""
    with m.part('rotor', pivot=(MIDDLE, .3, .36)):
        m.beam((LEFT + .12, .3, .36), (RIGHT - .12, .3, .36), .12, 'dark stone', vary=0, bevel=0)
        for i in m.some(range(22)):
            x = LEFT + .25 + (WIDE - .5) * i / 21
            for k in range(2):
                a = i * .8 + math.pi * k
                c, s = math.cos(a), math.sin(a)
                m.skin([[(x + t, .3 + u * c - v * s, .36 + u * s + v * c) for u, v in ((.04, -.05), (.26, -.05), (.34, .1), (.04, .05))] for t in (-.02, .02)],
                       STEEL, vary=0)
    hood = [(-.2, .34), (-.16, .62), (.04, .84), (.4, .88), (.68, .7), (.8, .3), (.76, .28), (.62, .62), (.38, .78), (.06, .74), (-.1, .56), (-.14, .34)]
    for a, b in zip(range(5), range(1, 6)):  # the back, plate by plate
        m.skin([[(x, *hood[k]) for k in (a, b, 11 - b, 11 - a)] for x in (LEFT + .02, RIGHT - .02)], BLUE, vary=0)
    with m.trim():
        for x in (LEFT + .04, RIGHT - .04):
            m.skin([[(x + t, y, z) for y, z in ((-.22, .16), (-.2, .64), (.04, .9), (.42, .94), (.72, .74), (.86, .16))] for t in (-.05, .05)], GOLD, vary=0)
        m.box((.5, .5, .26), (0, .16, .84), IRON, vary=0, bevel=.04)
        for x in (1.2, 2.4, 3.5):
            m.box((.09, .86, .06), (x, .25, .87), GOLD, vary=0, bevel=0)
        m.box((4, .1, .1), (1.5, .1, .92), GOLD, vary=0, bevel=.02)
        for x in (-.85, 3.35):
            m.beam((x, .7, .7), (x, 1.08, .22), .07, 'dark stone', vary=0)
            with m.at(x, 1.1, .2):
                wheel(m, .2, .13, rim='light gold', hub='dark gold')
    drawbar(m, .1, .92, half=.3)


@implement('Agricultural_Planter')
def planter(m):
    """Six hoppers in a row, each with its seed painted on the lid. One lid is open, and a sparrow knows it."""
    with m.part('rotor', pivot=(MIDDLE, .78, .26)):
        m.beam((LEFT + .1, .78, .26), (RIGHT - .1, .78, .26), .07, 'dark stone', vary=0, bevel=0)
        for i in range(6):
            x, sides = LEFT + .42 + .833 * i, 10
            m.skin([[(x + t, .78 + r * math.cos(a), .26 + r * math.sin(a)) for a in (math.tau * k / sides for k in range(sides))] for t, r in ((-.08, .2), (0, .26), (.08, .2))],
                   ('gold', 'light gold') if i % 2 else GOLD, vary=0)
    m.box((WIDE - .04, .16, .16), (MIDDLE, .12, .6), BLUE, vary=0, bevel=.03)
    with m.trim():
        m.box((WIDE - .3, .1, .1), (MIDDLE, .66, .56), IRON, vary=0, bevel=0)
    for i, seed in enumerate(('orange', 'ripe red', 'light gold', 'light grass', 'light plum', 'light plaster')):
        x = LEFT + .42 + .833 * i
        m.skin([[(x + u * w, .38 + v * d, z) for u, v in ((-1, -1), (1, -1), (1, 1), (-1, 1))] for z, w, d in ((.62, .12, .12), (.86, .3, .27), (1.24, .32, .29))], BLUE, vary=0)
        with m.trim():
            if i == 4:  # the open one
                m.box((.5, .46, .02), (x, .38, 1.235), seed, vary=0, bevel=0)
                m.box((.68, .05, .6), (x, .7, 1.22), GOLD, vary=0, turn=(-14, 0, 0), bevel=0)
                m.ball((.13, .2, .13), (x - .2, .1, 1.32), ('light wood', 'wood'), vary=0)
                m.ball((.1, .1, .1), (x - .2, .18, 1.41), 'dark wood', vary=0)
                m.lathe([(.02, 0), (0, .05)], (x - .2, .225, 1.41), 'gold', turn=(-90, 0, 0), sides=4, vary=0)
            else:
                m.box((.7, .64, .07), (x, .38, 1.235), GOLD, vary=0, bevel=.02)
                m.box((.34, .3, .03), (x, .38, 1.29), seed, vary=0, bevel=0)
            m.beam((x, .38, .66), (x, .5, .1), .08, 'dark stone', vary=0, bevel=0)
            m.skin([[(x + t, .3, .3), (x + t, .6, .24), (x + t, .5, .0), (x + t, .34, .04)] for t in (-.03, .03)], STEEL, vary=0)
            m.beam((x, .16, .62), (x, .8, .3), .05, IRON, vary=0, bevel=0)
    drawbar(m, .12, .68)


@implement('Excavator_Bucket')
def scoop(m):
    """A scoop as wide as two beds. Its broom sweeps in what it clears, and has swept up a boot."""
    back, lip, y0 = .02, .03, -.5
    shell = [(-1.5, lip), (-.6, .02), (-.28, .16), (-.2, .5), (-.34, .78), (-.42, .76), (-.3, .5), (-.36, .24), (-.62, .1), (-1.5, lip + .03)]
    for k in range(4):
        m.skin([[(x, *shell[i]) for i in (k, k + 1, 8 - k, 9 - k)] for x in (LEFT + .03, RIGHT - .03)], GOLD, vary=0)
    for x in (LEFT + .05, RIGHT - .05):
        m.skin([[(x + t, y, z) for y, z in ((-1.44, .02), (-.6, .0), (-.24, .14), (-.16, .5), (-.3, .82), (-.6, .8), (-1, .5))] for t in (-.05, .05)], GOLD, vary=0)
    with m.trim():
        for i in range(0 if m.far else 12):
            x = LEFT + .24 + (WIDE - .48) * i / 11
            m.skin([[(x - .08, -1.44, z), (x + .08, -1.44, z), (x + .03, -1.68, z), (x - .03, -1.68, z)] for z in (.02, .07)], STEEL, vary=0)
        for side in (-1, 1):  # the arms, along the bonnet
            m.beam((side * .62, -.24, .52), (side * .72, .28, .96), (.12, .16), BLUE, vary=0)
            m.beam((side * .72, .24, .94), (side * .72, 1.5, .86), (.12, .16), BLUE, vary=0)
            m.beam((side * .62, -.3, .74), (side * .72, .5, 1), .06, STEEL, vary=0)
            m.beam((side * .72, 1.5, .92), (side * .5, 1.5, .62), .12, IRON, vary=0)
        for x in (LEFT + .05, RIGHT - .05):
            m.beam((x, -.5, .74), (x, -1.1, .84), .08, IRON, vary=0)
        m.skin([[(x, y, z) for x, y in ((2.7, -.86), (2.86, -.86), (2.86, -.7), (2.7, -.7))] for z in (.14, .5)], ('dark wood', 'wood'), vary=0)  # the boot
        m.box((.15, .3, .13), (2.78, -.92, .12), 'dark wood', vary=0, bevel=.03)
    with m.part('rotor', pivot=(MIDDLE, -1.1, .84)):
        m.beam((LEFT + .1, -1.1, .84), (RIGHT - .1, -1.1, .84), .14, ('wood', 'light wood'), vary=0, bevel=0)
        for i in range(6):
            x = MIDDLE + (WIDE - .5) * ((i + .5) / 6 - .5)
            for k in range(5):  # bundles of straw, each row a little further round
                a = i * .42 + math.tau * k / 5
                c, s = math.cos(a), math.sin(a)
                m.skin([[(x + t, -1.1 + r * c - v * s, .84 + r * s + v * c) for t, v in ((-w, -d), (w, -d), (w, d), (-w, d))] for r, w, d in ((.05, .3, .02), (.4, .39, .06))],
                       ('light wood', 'light gold') if (i + k) % 2 else ('dark gold', 'gold'), vary=.06)


@implement('Blue_Harvest_Header', scale=3.5)
def header(m):
    """The reel bows the wheat to the knives. A field mouse has its nest in the corner, and is never cut."""
    trough = [(-.62, .06), (-.1, .04), (.22, .2), (.3, .6), (.26, 1), (.18, 1), (.2, .6), (.12, .26), (-.12, .12), (-.62, .1)]
    for k in range(4):
        m.skin([[(x, *trough[i]) for i in (k, k + 1, 8 - k, 9 - k)] for x in (LEFT + .03, RIGHT - .03)], BLUE, vary=0)
    for x in (LEFT + .06, RIGHT - .06):
        m.skin([[(x + t, y, z) for y, z in ((-1.5, .06), (.22, .02), (.34, .6), (.3, 1.06), (-.2, 1.02), (-.9, .56))] for t in (-.06, .06)], BLUE, vary=0)
        with m.trim():
            m.beam((x, .2, 1.04), (x, -.74, 1.06), (.08, .12), GOLD, vary=0)
    with m.trim():
        for i in range(0 if m.far else 16):
            x = LEFT + .3 + (WIDE - .6) * i / 15
            m.skin([[(x - .07, -.6, z), (x + .07, -.6, z), (x, -.86, z)] for z in (.06, .1)], STEEL, vary=0)
        m.beam((LEFT + .1, -.02, .34), (RIGHT - .1, -.02, .34), .3, STEEL, vary=0, bevel=.08)
        for i in m.some(range(10)):  # the screw, running to the throat
            x = LEFT + .3 + (WIDE - .6) * i / 9
            lean = .12 if x < 0 else -.12
            m.skin([[(x + t + lean * math.sin(a), -.02 + .22 * math.cos(a), .34 + .22 * math.sin(a)) for a in (math.tau * k / 8 for k in range(8))] for t in (-.015, .015)],
                   GOLD, vary=0)
        m.box((1.3, .24, .6), (0, .3, .34), IRON, vary=0, bevel=.04)
        m.ball((.2, .2, .13), (3.5, -.1, 1.04), ('dark gold', 'light gold'), vary=0)
    with m.part('rotor', pivot=(MIDDLE, -.72, 1.06)):
        m.beam((LEFT + .08, -.72, 1.06), (RIGHT - .08, -.72, 1.06), .1, 'dark stone', vary=0, bevel=0)
        for k in range(5):
            a = math.tau * k / 5 + .3
            c, s = .56 * math.cos(a), .56 * math.sin(a)
            m.beam((LEFT + .18, -.72 + c, 1.06 + s), (RIGHT - .18, -.72 + c, 1.06 + s), (.05, .12), GOLD, vary=0, bevel=0)
            for x in (LEFT + .24, MIDDLE, RIGHT - .24):
                m.beam((x, -.72, 1.06), (x, -.72 + c, 1.06 + s), .05, ('ripe red', 'light red'), vary=0, bevel=0)
            for i in range(0 if m.far else 9):
                x = LEFT + .45 + (WIDE - .9) * i / 8
                m.add([(x - .02, -.72 + c, 1.06 + s), (x + .02, -.72 + c, 1.06 + s), (x, -.72 + c * 1.06, .86 + s)], [(0, 1, 2)], STEEL, vary=0, leafy=True)
