"""Legs, handles and the small things that stand about in a lived-in room."""
from kit import *
from vessels import vessel


def turned(m, x, y, high, color, thick=.1, **how):
    r = thick / 2
    m.lathe([(r * .75, 0), (r * .6, high * .1), (r * 1.15, high * .3), (r * .65, high * .5), (r, high * .8), (r, high)], (x, y, 0), color, sides=6, **how)


def legs(m, s, wide, deep, high, thick=.09):
    """Four legs in the manner of a style, their outer sides `wide` and `deep` apart."""
    w, d = wide / 2 - thick / 2, deep / 2 - thick / 2
    if s.leg == 'crossed':
        for x in (-w, w):
            for side in (-1, 1):
                m.beam((x + side * .012, side * d, 0), (x + side * .012, -side * d, high), (thick * .8, thick), s.second, vary=.06)
        return m.beam((-w, 0, high / 2), (w, 0, high / 2), thick * .7, s.second, vary=0)
    for x in (-w, w):
        for y in (-d, d):
            if s.leg == 'turned':
                turned(m, x, y, high, s.second, thick * 1.15, turn=(0, s.crooked, 0))
            else:
                m.box((thick, thick, high), (x, y, 0), s.second, vary=.06)


def mug(m, x, y, z, color='light wood', size=1):
    vessel(m, [(.045 * size, 0), (.055 * size, .11 * size)], (x, y, z), color, sides=6)
    m.tube([(x + .05 * size, y, z + .03 * size), (x + .095 * size, y, z + .055 * size), (x + .05 * size, y, z + .09 * size)], .018 * size, color, sides=3, vary=0)


def jar(m, x, y, z, color, lid='light wood', size=1):
    vessel(m, [(.055 * size, 0), (.07 * size, .05 * size), (.065 * size, .13 * size), (.045 * size, .16 * size)], (x, y, z), color, sides=5)
    m.box((.09 * size, .09 * size, .035 * size), (x, y, z + .15 * size), lid, vary=0, bevel=0)


def bottle(m, x, y, z, color, size=1):
    vessel(m, [(.045 * size, 0), (.045 * size, .16 * size), (.017 * size, .21 * size), (.017 * size, .28 * size)], (x, y, z), color, sides=5)


def books(m, x, y, z, colors, deep=.16, lean=True):
    """A row of books from x to the right; the last one leans on the others."""
    for i, color in enumerate(colors):
        wide, high = .045 + .012 * (i % 3), .2 + .03 * (i * 5 % 4)
        last = lean and i == len(colors) - 1
        m.box((wide, deep, high), (x + wide / 2 + (.035 if last else 0), y + .006 * (i % 2) + .01 * last, z), color, vary=0, bevel=0, turn=(0, -13 if last else 0, 0))
        x += wide + .004


def candle(m, x, y, z, high=.12):
    m.lathe([(.05, 0), (.06, .02)], (x, y, z), 'dark gold', sides=6, vary=0)
    m.lathe([(.022, .02), (.02, high)], (x, y, z), 'light plaster', sides=5, vary=0)
    m.berry((.022, .05), (x, y, z + high + .025), 'light orange', vary=0)


def ring(m, x, y, z, radius, thick, color, sides=10):
    """A disc seen from the front: a wheel, a plate, a barrel's head."""
    with m.at(x, y, z):
        m.skin([[(radius * math.cos(a), v, radius * math.sin(a)) for a in (math.tau * i / sides for i in range(sides))] for v in (-thick, 0)], color, vary=0)
