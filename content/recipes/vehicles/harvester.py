"""The harvester."""
from _vehicle import *


def its_wheels(m):
    """Those of the catalog's list, for the picture alone."""
    for side in (-1, 1):
        for x, y, z, r, w, lugs in ((1.37, -1.54, .55, .58, .32, False), (1.51, 1.54, .66, .7, .47, True)):
            with m.at(side * x, y, z):
                wheel(m, r, w, rim='light gold', hub='dark gold', lugs=lugs)


@model(FOLDER + 'farm_blue/Blue_Harvester', 2500, scale=5.5, yaw=90, grounded=False, along=its_wheels)
def harvester(m):
    """A blue whale of the fields: the farmer rides on its neck under a parasol, and grain heaps up on its back."""
    blue, gold, iron = ('blue', 'water'), ('dark gold', 'gold'), ('dark soil', 'dark stone')
    with m.trim():
        m.box((1.5, 4, .4), (0, .2, .48), iron, vary=0)
        m.beam((-1.3, -1.54, .55), (1.3, -1.54, .55), .2, 'dark stone', vary=0)
        m.beam((-1.4, 1.54, .66), (1.4, 1.54, .66), .24, 'dark stone', vary=0)
    rows = [(.42, 1.1, .84, 2.2), (.56, 1.22, .8, 2.36), (1.7, 1.24, .8, 2.36), (2.4, 1.14, .9, 2.06), (2.84, .9, 1.04, 1.5)]
    hull(m, [(y, (w * .94, w, w * .8), (low, (low + high) / 2, high)) for y, w, low, high in rows], blue)
    hull(m, [(-2.1, (.74, .8, .7), (.72, .98, 1.2)), (-1.96, (.84, .9, .8), (.66, 1, 1.3)), (.5, (.96, 1.02, .9), (.66, 1.06, 1.4))], blue)
    with m.trim():
        m.box((1.9, 1.5, .08), (0, -.3, 1.38), ('dark stone', 'stone'), vary=0)
        open_seat(m, -.25, 1.46)
        for side in (-1, 1):  # the railing and the parasol
            m.tube([(side * .9, .36, 1.42), (side * .9, .36, 2.04), (side * .9, -.86, 2.04), (side * .9, -.96, 1.42)], .05, gold, sides=5, vary=0)
            for i in range(4):
                m.box((.34, .1, .05), (side * 1.16, -.62, .52 + .26 * i), 'dark stone', vary=0, bevel=0)
            m.beam((side * 1.3, -.62, .5), (side * 1.0, -.62, 1.5), .05, gold, vary=0)
        m.beam((.5, .34, 1.4), (.42, .2, 3.55), .06, 'light wood', vary=0)
        sides = 10
        for i in range(sides):
            a, b = (math.tau * k / sides for k in (i, i + 1))
            color = ('gold', 'light gold') if i % 2 else ('plaster', 'light plaster')
            tip, rim = (.42, .14, 3.63), [(.3 + 1.02 * math.cos(t), .0 + 1.02 * math.sin(t), 3.23) for t in (a, b)]
            m.add([*rim, tip], [(0, 1, 2)], color, vary=0, leafy=True)
        # Its tank with the grain, which the game lowers as far as it is empty, and the spout that unloads it.
        m.box((1.7, 1.1, .04), (0, 1.13, 2.35), 'dark stone', vary=0, bevel=0)
        with m.part('Grain'):
            m.skin([[(x * w, 1.13 + y * d, z) for x, y in ((-1, -.7), (-.8, -1), (.8, -1), (1, -.7), (1, .7), (.8, 1), (-.8, 1), (-1, .7))]
                    for w, d, z in ((.86, .56, 2.3), (.86, .56, 2.62), (.6, .36, 2.8), (.2, .1, 2.9))], ('dark gold', 'light gold'), vary=0)
        m.tube([(1, .9, 1.5), (1.16, .94, 2.5), (1.26, 1.3, 2.72), (1.34, 2.9, 2.78), (1.4, 3.12, 2.6)], (.24, .2), gold, sides=7, vary=0)
        for side in (-1, 1):
            for i in range(3):
                m.box((.03, .64, .08), (side * 1.235, 1.5, 1.2 + .2 * i), 'dark water', vary=0, bevel=0)
            with m.part('Taillights'):
                m.box((.16, .05, .14), (side * .7, 2.84, 1.26), 'light red', vary=0, bevel=0)
        m.tube([(-.8, 1.9, 2.3), (-.8, 1.9, 2.86), (-.8, 2, 3)], (.13, .15), 'dark stone', sides=7, vary=0)
        # The throat that takes in what the header cuts.
        m.skin([[(x, -1.9, .5), (x, -1.9, 1.06), (x, -2.4, .86), (x, -2.4, .44)] for x in (-.5, .5)], iron, vary=0)
        m.box((1.2, .1, .52), (0, -2.4, .4), 'dark stone', vary=0, bevel=.02)
    for side in (-1, 1):
        m.box((.1, 1.3, .42), (side * .92, 1.13, 2.26), ('blue', 'blue'), vary=0, bevel=.02)
        m.box((1.9, .1, .42), (0, 1.13 + side * .61, 2.26), ('blue', 'blue'), vary=0, bevel=.02)
    for side in (-1, 1):
        fender(m, side * 1.36, -1.54, .7, .4, blue, first=20, last=165, height=.55, steps=5)
        fender(m, side * 1.5, 1.54, .82, .54, blue, first=15, last=165, height=.66, steps=6)
        m.box((.5, .5, .07), (side * 1, -1.54, 1.14), blue, vary=0, bevel=0)
        m.box((.3, .7, .07), (side * 1.2, 1.54, 1.34), blue, vary=0, bevel=0)
        lamp(m, side * .6, -2.14, 1.08, .17, ring=gold)
