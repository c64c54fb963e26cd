"""Arches over a path, and the two wings of the gate that hangs in them. An arch is 3 m wide, a wing 1.2 m; for a plot's
own gate both are stretched."""
from kit import *

FOLDER = 'assets/models/farm/Props/Arch_0'


@model(FOLDER + '1', 750)
def roses(m):
    """Two posts and a bow of wood, overgrown by roses."""
    for side in (-1, 1):
        m.box((.42, .42, .16), (side * 1.3, 0, 0), ('dark stone', 'stone'), bevel=.04)
        for y in (-.14, .14):
            m.box((.13, .13, 2.15), (side * 1.3, y, .1), ('wood', 'light wood'), bevel=.025)
        for z in (.55, 1.1, 1.65):
            m.box((.07, .3, .06), (side * 1.3, 0, z), 'light wood', vary=0)
    bow = [(-1.3 * math.cos(t), 2.2 + .72 * math.sin(t)) for t in (math.pi * i / 6 for i in range(7))]
    for y in (-.14, .14):
        for (x0, z0), (x1, z1) in zip(bow, bow[1:]):
            m.beam((x0, y, z0), (x1, y, z1), .11, 'light wood', vary=.04)
    for i, (x, z) in enumerate(bow[1:-1]):
        m.box((.07, .46, .07), (x, 0, z + .03), 'wood', vary=0)
    spots = [(-1.34, .9), (-1.3, 1.6), (-1.22, 2.4), (-.8, 2.85), (-.1, 3), (.6, 2.92), (1.1, 2.6), (1.32, 1.9)]
    for i, (x, z) in enumerate(spots):
        m.ball((.5, .46, .36), (x, .02 * (-1) ** i, z), ('dark grass', 'light grass'), rough=.15)
        for k in m.some(range(2)):
            m.berry((.19, .18), (x + .15 * (k * 2 - 1), -.24, z + .06 * (-1) ** (i + k)), ('light red', 'pink', 'light red')[(i + k) % 3], vary=0)


@model(FOLDER + '2', 500)
def roofed(m):
    """Posts of brick under a little tiled roof, a lantern hook between them."""
    for side in (-1, 1):
        m.box((.5, .56, .2), (side * 1.25, 0, 0), ('dark stone', 'stone'), bevel=.04)
        for i in range(4):
            m.box((.4 - .02 * (i % 2), .44 - .02 * (i % 2), .46), (side * 1.25, 0, .2 + .46 * i), ('brick', 'light brick'), vary=.08, bevel=.03)
        m.box((.5, .54, .12), (side * 1.25, 0, 2.04), 'light stone', bevel=.03)
        m.beam((side * 1.2, 0, 2.1), (side * .62, 0, 2.52), .1, 'dark wood', vary=0)
    m.box((3, .2, .2), (0, 0, 2.42), ('wood', 'light wood'), bevel=.04)
    for side in (-1, 1):
        for row in range(3):
            y, z = side * (.52 - .17 * row), 2.58 + .14 * row
            m.beam((-1.5, y, z), (1.5, y, z), (.24, .08), ('blue', 'water')[row % 2], vary=.05, bevel=0)
    m.beam((-1.5, 0, 3.02), (1.5, 0, 3.02), .12, 'dark wood')
    m.beam((0, 0, 2.44), (0, 0, 2.2), .03, 'dark stone', vary=0)
    m.lathe([(.05, 1.98), (.1, 2.02), (.1, 2.14), (.03, 2.2)], (0, 0, 0), 'gold', sides=6, vary=0)


def wing(m, side):
    """One wing of the gate; it hangs on its outer edge, to which `side` points."""
    tall = [1.2, 1.27, 1.36, 1.47, 1.6]  # toward the hinge
    for i, high in enumerate(tall):
        m.box((.215, .06, high), (side * (-.48 + .24 * i), 0, .12), ('wood', 'light wood'), vary=.12, bevel=.012)
        m.berry((.12, .1), (side * (-.48 + .24 * i), 0, .14 + high), 'light wood', vary=0)
    for z in (.32, 1.05):
        m.box((1.2, .07, .13), (0, .055, z), 'dark wood', vary=0, bevel=0)
        m.box((.3, .03, .06), (side * .42, -.045, z + .035), 'dark stone', vary=0, bevel=0)  # its hinges
    m.beam((side * -.5, .06, 1.06), (side * .5, .06, .4), (.11, .05), 'dark wood', vary=0)
    m.lathe([(.05, 0), (.05, .03)], (side * -.5, -.05, .86), 'gold', sides=6, turn=(90, 0, 0), vary=0)


@model(FOLDER + '3', 300)
def left(m):
    wing(m, -1)


@model(FOLDER + '4', 300)
def right(m):
    wing(m, 1)
