"""Fast small cars of which there is one colour only: theirs."""
from _cars import *


@small_car(5)
def bee(m):
    """Black stripes over gold, two feelers in front, two small wings behind."""
    gold, black = ('gold', 'light gold'), 'dark soil'
    rows = [(-1.95, .3, .56, .78), (-1.75, .62, .42, .94), (-1.3, .78, .38, 1.06), (-.7, .84, .36, 1.14), (0, .86, .36, 1.18), (.7, .84, .36, 1.2),
            (1.2, .78, .4, 1.18), (1.65, .62, .46, 1.06), (1.98, .3, .58, .86)]
    hood = [(y, (w * .9, w, w * .62), (low, (low + high) / 2, high)) for y, w, low, high in rows]
    hull(m, hood, gold)
    for a, b in ((2, 3), (5, 6), (7, 8)):  # the belts, a little proud of the body
        first, last = rows[a], rows[b]
        mid = [tuple(p + (q - p) * t for p, q in zip(first, last)) for t in (.1, .62)]
        with m.trim():
            hull(m, [(y, (w * .9 + .015, w + .015, w * .62 + .015), (low - .01, (low + high) / 2, high + .015)) for y, w, low, high in mid], black)
    base, top = (.66, -.72, 1.12, 1.1), (.5, -.32, .7, 1.54)
    cabin(m, base, top, gold, bow=.12)
    windows(m, base, top)
    underside(m, -1.25, 1.2)
    with m.trim():
        m.box((.94, .3, .03), (0, .2, 1.655), black, vary=0, bevel=.01)
        for side in (-1, 1):
            m.tube(arc((side * .22, -1.1, 1.06), (side * .42, -1.75, 1.62), .12), .035, black, sides=4, vary=0)
            m.berry((.13, .13), (side * .42, -1.76, 1.55), black, vary=0)
            m.skin([[(side * x, y, z + t) for x, y, z in ((.16, 1.3, 1.14), (.5, 1.35, 1.38), (.84, 1.66, 1.5), (.8, 2, 1.48), (.44, 1.95, 1.32), (.18, 1.6, 1.14))]
                    for t in (0, .045)], ('light water', 'light plaster'), vary=0)
            m.lathe([(.05, 0), (.07, .2), (0, .2)], (side * .22, 1.85, .52), CHROME, turn=(-90, 0, 0), sides=6, vary=0)
    for side in (-1, 1):
        fender(m, side * .84, -1.25, .43, .32, gold, height=.38, steps=6)
        fender(m, side * .84, 1.2, .45, .32, gold, height=.38, steps=6)
        lamp(m, side * .46, -1.94, .78, .19, ring=black)
    with m.trim():
        m.tube([(-.22, -1.96, .6), (-.1, -2, .55), (.1, -2, .55), (.22, -1.96, .6)], .05, black, sides=5, vary=0)  # it smiles
    tail(m, .42, 1.82, .8, plate=False)
    doors(m, .87, .45, .96)
    wheels(m, .38, .26, (.86, -1.25), (.86, 1.2), rim='gold', hub=black)


@small_car(7)
def drop(m):
    """A violet drop, running out into a fin: the wind made it, they say, and one Sunday of polishing."""
    plum, pale = ('plum', 'light plum'), ('stone', 'light plaster')
    rows = [(-2, .34, .3, .52, .8), (-1.86, .56, .5, .42, .94), (-1.3, .76, .62, .38, 1.06), (-.5, .84, .66, .36, 1.12), (.5, .82, .6, .36, 1.12),
            (1.2, .72, .44, .4, 1.02), (1.75, .5, .24, .46, .82), (2.15, .16, .08, .54, .64)]
    hood = [(y, (w * .92, w, c), (low, low + (high - low) * .42, high)) for y, w, c, low, high in rows]
    hull(m, hood, plum)
    base, top = (.66, -.86, 1.5, 1.06), (.5, -.28, .56, 1.52)
    cabin(m, base, top, plum, bow=.09, cut=.12)
    windows(m, base, top, cut=.12)
    m.skin([[(x, y, z) for y, z in ((.5, 1.5), (1.3, 1.46), (2.05, 1.24), (2.32, .94), (2.1, .6), (1.2, .9))] for x in (-.035, .035)], plum, vary=0)
    underside(m, -1.3, 1.15, half=.45)
    for side in (-1, 1):
        fender(m, side * .8, -1.3, .46, .4, plum, first=0, last=185, height=.38)
        # Skirts over the rear wheels, a chrome comet on each.
        m.skin([[(side * x, y, z) for y, z in ((.52, .34), (.62, .62), (.86, .84), (1.2, .9), (1.6, .78), (2, .5), (2.05, .34))] for x in (.6, 1)], plum, vary=0)
        with m.trim():
            m.skin([[(side * x, y, z) for y, z in ((.7, .56), (.78, .64), (1.86, .52), (.78, .49))] for x in (.99, 1.02)], pale, vary=0)
            m.skin([[(side * x, y, z) for y, z in ((-1, .98), (-.9, 1.02), (.4, .96), (-.9, .94))] for x in (.76, .85)], pale, vary=0)
        lamp(m, side * .56, -1.96, .78, .15)
    grille(m, .44, .24, -2.04, .62, bars=4, across=True)
    with m.trim():
        m.lathe([(.03, 0), (.035, .1), (0, .34)], (0, -1.86, .97), pale, turn=(68, 0, 0), sides=6, vary=0)
    bumper(m, .84, -2.1, .44, .09, bow=.24)
    tail(m, .38, 1.9, .6, size=.1, plate=False)
    doors(m, .85, .2, .9)
    wheels(m, .38, .24, (.82, -1.3), (.84, 1.15), rim='light plaster', hub='light plum')


@small_car(10)
def racer(m):
    """Green, with a seven on its side: a cigar between four free wheels, and a laurel wreath on the nose."""
    green, white = ('dark grass', 'grass'), ('plaster', 'light plaster')
    rows = [(-2.14, .2, .46, .7), (-1.95, .34, .42, .82), (-1.2, .46, .38, .94), (-.3, .58, .36, 1.02), (.6, .6, .36, 1.02), (1.3, .48, .4, .94), (1.95, .2, .5, .74)]
    hull(m, [(y, (w * .9, w, w * .55), (low, (low + high) / 2, high)) for y, w, low, high in rows], green)
    base, top = (.44, -.5, .86, .94), (.34, -.12, .5, 1.4)
    cabin(m, base, top, green, bow=.07, cut=.09)
    windows(m, base, top, cut=.09)
    m.skin([[(x * (1 - t * .6), y, z) for x in (.2, -.2) for y, z in (((.6, 1), (1.7, .8)) if x > 0 else ((1.7, .8), (.6, 1)))] if not t else
            [(.06, .62, 1.46), (.03, 1.3, 1.16), (-.03, 1.3, 1.16), (-.06, .62, 1.46)] for t in (0, 1)], green, vary=0)
    with m.trim():
        for side in (-1, 1):
            for y, r in ((-1.3, .38), (1.25, .44)):
                m.beam((side * .3, y, r), (side * .86, y, r), .07, CHROME, vary=0)
                m.beam((side * .34, y + .3, r + .16), (side * .8, y, r + .04), .05, CHROME, vary=0)
            m.tube([(side * .4, -.8, .72), (side * .66, -.7, .64), (side * .72, 1.7, .58), (side * .74, 1.95, .6)], (.1, .12), CHROME, sides=6, vary=0)
            with m.at(side * .585, .18, .72, turn=90 * side):
                m.lathe([(.27, 0), (.27, .04), (0, .04)], (0, 0, 0), white, turn=(90, 0, 0), sides=14, vary=0)
                m.prism([(-.04, -.17), (.03, -.17), (.12, .12), (.12, .17), (-.12, .17), (-.12, .1), (.04, .1)], .02, (0, -.06, 0), 'dark soil', vary=0)
            m.beam((side * .3, 1.75, .7), (side * .46, 1.95, 1.22), .05, 'dark stone', vary=0)
            m.box((.04, .44, .26), (side * .86, 1.98, 1.14), white, vary=0, bevel=0)
        ring = [Vector((.22 * math.cos(a), -1.72 - .1 * math.sin(a), .98 + .2 * math.sin(a))) for a in (math.tau * i / 10 for i in range(11))]
        m.tube(ring, .08, ('grass', 'light grass'), sides=4, vary=0, caps=False)
        m.box((.06, .05, .1), (0, -1.64, .74), 'gold', vary=0, bevel=0)
    m.box((1.7, .36, .05), (0, 1.98, 1.22), green, vary=0, turn=(-8, 0, 0), bevel=.015)
    m.box((1.5, .3, .05), (0, -2.1, .42), green, vary=0, bevel=.015)
    for side in (-1, 1):
        lamp(m, side * .42, -1.98, .66, .11)
        with m.trim():
            m.beam((side * .2, -1.8, .62), (side * .42, -1.84, .66), .04, 'dark stone', vary=0)
    grille(m, .3, .2, -2.19, .6, bars=3)
    tail(m, .14, 1.92, .62, size=.09, plate=False)
    wheels(m, (.38, .44), .3, (.88, -1.3), (.88, 1.25), rim='light gold', hub='dark grass')


@small_car(11)
def triple(m):
    """Three of everything: lamps, pipes, wings. Its owner could never decide."""
    orange, white, dark = ('orange', 'light orange'), 'light plaster', 'dark stone'
    hood = [(-2.1, (.74, .8, .68), (.42, .54, .64)), (-1.9, (.78, .84, .72), (.38, .58, .74)), (-.6, (.8, .88, .72), (.36, .7, .98)),
            (1.2, (.8, .9, .74), (.36, .78, 1.06)), (1.98, (.78, .86, .72), (.46, .78, 1.02))]
    hull(m, hood, orange)
    base, top = (.7, -.72, 1.15, .94), (.54, -.02, .74, 1.4)
    cabin(m, base, top, orange, bow=.06)
    windows(m, base, top)
    underside(m, -1.32, 1.25)
    for x in (-.4, 0, .4):
        stripe(m, hood[1:3], x - .07, x + .07, white)
        lamp(m, x * 1.35, -2.15, .53, .1)
    with m.trim():
        for x in (-.3, 0, .3):
            m.lathe([(.07, 0), (.1, .3), (.07, .3), (0, .22)], (x, 1.9, .62), CHROME, turn=(-90, 0, 0), sides=8, vary=0)
        for side in (-1, 1):
            m.skin([[(side * x, y, z) for y, z in ((1.35, 1), (1.85, 1), (2.2, 1.74), (1.92, 1.74))] for x in (.68, .735)], dark, vary=0)
    for i in range(3):
        m.box((1.9 - .2 * i, .34, .055), (0, 1.72 + .13 * i, 1.24 + .24 * i), orange if i != 1 else white, vary=0, turn=(-8, 0, 0), bevel=.015)
    for side in (-1, 1):
        fender(m, side * .84, -1.32, .44, .36, orange, first=5, last=185, height=.36, steps=6)
        fender(m, side * .86, 1.25, .48, .38, orange, first=0, last=180, height=.4, steps=6)
        with m.trim():
            for i in range(3):
                m.box((.03, .06, .26), (side * .9, .42 + .13 * i, .66), dark, vary=0, turn=(20, 0, 0), bevel=0)
    with m.trim():
        m.box((1.56, .22, .07), (0, -2.1, .36), dark, vary=0, bevel=.02)
    tail(m, .6, 1.98, .86, plate=False)
    doors(m, .9, .18, .9, mirror=(1, -.5, 1.12))
    wheels(m, (.38, .42), .32, (.88, -1.32), (.88, 1.25), rim=white, hub='orange')
