"""The two trucks. Both roll on the same tyres."""
from _cars import *

wheel_file('truck_plane_tire', .48, .36, yaw=0, rim='light red', hub='light plaster', lugs=True)


def on_tyres(x, front, rear, height, size=1):
    def draw(m):
        for side in (-1, 1):
            for y in (front, rear):
                with m.at(side * x, y, height):
                    wheel(m, .48 * size, .36 * size, rim='light red', hub='light plaster', lugs=True)
    return draw


@model(FOLDER + 'truck_plane', 2500, yaw=-90, grounded=False, along=on_tyres(1.1, -1.85, 1.95, .48))
def tilt_truck(m):
    """A canvas truck with patched sides; a child has nailed a windmill to its roof, and it never came off again."""
    green, cream, canvas = ('dark grass', 'grass'), ('plaster', 'light plaster'), ('dark plaster', 'plaster')
    with m.trim():
        m.box((.9, 5.7, .26), (0, .2, .5), ('dark soil', 'dark stone'), vary=0)
        for y in (-1.85, 1.95):
            m.beam((-1.05, y, .48), (1.05, y, .48), .16, 'dark stone', vary=0)
    hull(m, [(-3, (.46, .52, .38), (.66, 1, 1.3)), (-2.88, (.56, .62, .46), (.6, 1.04, 1.42)), (-1.7, (.72, .8, .58), (.56, 1.08, 1.54))], green)
    hull(m, [(-1.76, (.96, 1.02, .96), (.6, 1.1, 1.44)), (-.62, (.96, 1.02, .96), (.6, 1.1, 1.44))], green)
    base, top = (.94, -1.7, -.62, 1.4), (.84, -1.42, -.66, 2.08)
    cabin(m, base, top, green, bow=.12, cut=.1)
    windows(m, base, top, cut=.1)
    for side in (-1, 1):
        fender(m, side * 1.04, -1.85, .58, .46, green, first=0, last=182, height=.48)
        with m.trim():
            m.box((.34, 1.1, .07), (side * .96, -1, .54), 'dark stone', vary=0)
            fender(m, side * 1.08, 1.95, .56, .42, 'dark stone', first=20, last=160, height=.48, steps=4)
        lamp(m, side * .78, -2.78, 1.08, .18)
        with m.trim():
            m.beam((side * .46, -2.6, 1.02), (side * .74, -2.56, 1.06), .06, 'dark stone', vary=0)
    grille(m, .72, .56, -3.06, .98, bars=6)
    with m.trim():
        m.box((2.3, 3.5, .14), (0, 1.32, .98), ('wood', 'light wood'), vary=0, bevel=.03)
        for side in (-1, 1):
            for i in range(3):
                m.box((.07, 3.46, .17), (side * 1.12, 1.32, 1.13 + .19 * i), ('wood', 'light wood'), vary=.08, bevel=0)
            for y in (-.3, .9, 2.1, 2.98):
                m.box((.06, .09, .66), (side * 1.17, y, 1.04), 'dark stone', vary=0, bevel=0)
        arch = [(-1.12, 1.6), (-1.14, 2.06), (-.98, 2.48), (-.56, 2.74), (0, 2.82), (.56, 2.74), (.98, 2.48), (1.14, 2.06), (1.12, 1.6)]
        sag = [(-.36, 1), (.2, .965), (.76, 1), (1.32, .965), (1.88, 1), (2.44, .965), (3, 1)]
        rings = [[(x * k, y, 1.6 + (z - 1.6) * k) for x, z in arch] for y, k in sag]
        m.skin(rings[::-1], canvas, vary=0)
        for side, y, z, color in ((1, .5, 1.84, 'light water'), (-1, 1.7, 1.78, 'light red'), (1, 2.3, 1.88, 'light gold')):
            m.box((.03, .4, .34), (side * 1.125, y, z), color, vary=0, turn=(12 * side, 0, 0), bevel=0)
        m.box((2.2, .07, .5), (0, 3.1, 1.1), ('wood', 'light wood'), vary=0, bevel=.02)
        with m.at(.5, -1.1, 2.18):  # the windmill
            m.beam((0, 0, 0), (0, 0, .44), .04, 'light wood', vary=0)
            for i, color in enumerate(('ripe red', 'light gold', 'water', 'light plaster')):
                a = math.pi / 2 * i + .3
                c, s = math.cos(a), math.sin(a)
                m.add([(0, -.05, .44), (.26 * c, -.05, .44 + .26 * s), (.24 * c - .13 * s, -.05, .44 + .24 * s + .13 * c)], [range(3)], color, vary=0, leafy=True)
        m.box((2.3, .2, .2), (0, -3, .56), CHROME, vary=0, bevel=.05)
        m.box((2.1, .12, .14), (0, 3.1, .7), 'dark stone', vary=0, bevel=.02)
    tail(m, .9, 3.15, .92, size=.16)
    doors(m, 1.04, -.8, 1.28, mirror=(1.24, -1.6, 1.74))


@model(FOLDER + 'heavy_duty_truck', 2500, scale=5.5, grounded=False, along=on_tyres(.99, -1.54, 1.65, .495))
def stone_truck(m):
    """Half a cab under the brow of its tub. What it carries is a heap of the valley's rocks; a thistle has come along."""
    gold, iron = ('dark gold', 'gold'), ('dark soil', 'dark stone')
    with m.trim():
        m.box((1, 5, .32), (0, .1, .52), iron, vary=0)
        for y in (-1.54, 1.65):
            m.beam((-.95, y, .5), (.95, y, .5), .18, 'dark stone', vary=0)
    hull(m, [(-2.7, (.86, .92, .84), (.62, .96, 1.3)), (-2.56, (.9, .98, .9), (.56, 1, 1.38)), (-1.2, (.9, .98, .9), (.56, 1, 1.38))], gold)
    base, top = (.84, -2.34, -1.14, 1.32), (.78, -2.16, -1.14, 2.02)
    cabin(m, base, top, gold, bow=.04, cut=.07)
    windows(m, base, top, cut=.07, back=False)
    # The tub: its floor rises to the rear, its brow shields the cab.
    for side in (-1, 1):
        for thin, outline in ((0, [(-1.04, .9), (2.1, .84), (2.78, 1.36), (2.62, 1.9), (-1.06, 2.04)]), (.012, [(-1, 1.71), (-1, 2.026), (-2.52, 2.31), (-2.52, 2.2)])):
            m.skin([[(side * x, y, z) for y, z in outline] for x in (1.02 + thin, 1.12 - thin)], gold, vary=0)
        with m.trim():
            for y in (-.5, .5, 1.5):
                m.box((.1, .13, .92), (side * 1.14, y, .94), ('dark gold', 'dark gold'), vary=0, bevel=0)
    m.skin([[(x, y, z) for y, z in ((-1, .92), (2.1, .86), (2.7, 1.34), (2.66, 1.42), (2.06, .98), (-.94, 1.04), (-1, 1.78), (-2.5, 2.28), (-2.5, 2.2), (-1.06, 1.7))]
            for x in (-1.04, 1.04)], gold, vary=0)
    with m.trim():
        with m.part('Load'):
            for x, y, z, size in ((-.45, -.3, 1.1, 1.1), (.46, -.1, 1.05, 1.05), (-.3, .8, 1.1, 1.3), (.52, 1, 1, 1), (0, 1.7, 1.05, 1), (.1, .3, 1.6, .95), (-.58, 1.6, 1.05, .7)):
                m.rock((size, size * .95, size * .95), (x, y, z), ('dark stone', 'light stone') if x < .4 else ('stone', 'light stone'))
            m.tube([(.5, .62, 1.9), (.54, .6, 2.3)], .04, 'grass', sides=4, vary=0)
            m.ball((.17, .17, .17), (.54, .6, 2.36), 'light plum', vary=0)
        for side in (-1, 1):
            m.beam((side * .34, .2, .8), (side * .34, 1.1, .94), .12, CHROME, vary=0)
        for y in (-.19, .19):  # a ladder up to the stones
            m.beam((1.2, y, .56), (1.2, y, 1.98), .05, 'dark stone', vary=0, bevel=0)
        for i in range(4):
            m.beam((1.2, -.19, .64 + .36 * i), (1.2, .19, .64 + .36 * i), .04, 'dark stone', vary=0, bevel=0)
        m.box((2.3, .26, .3), (0, -2.76, .5), iron, vary=0, bevel=.05)
        for x in (-.8, -.4, 0, .4, .8):
            m.box((.18, .03, .2), (x, -2.9, .55), 'light gold', vary=0, turn=(0, 24, 0), bevel=0)
        m.lathe([(.09, 0), (.1, .16), (0, .2)], (.5, -2.3, 2.3), 'orange', sides=7, vary=0)
    for side in (-1, 1):
        lamp(m, side * .68, -2.76, 1.04, .16)
        fender(m, side * .98, -1.54, .58, .42, gold, first=8, last=172, height=.5, steps=5)
    grille(m, .74, .4, -2.8, 1.04, bars=4, across=True)
    tail(m, .8, 2.64, 1.2, size=.16, plate=False)
    doors(m, 1, -1.5, 1.16, mirror=(1.18, -2.2, 1.66))
