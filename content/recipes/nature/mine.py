"""Timber and lanterns of the mines: frames for the ways into the rock, and a lantern on its stand for the halls."""
from kit import *

TIMBER = ('dark wood', 'wood')
FOLDER = 'assets/models/nature/'


def lantern(m, at, size=1.):
    """Hangs down from a point."""
    x, y, z = at
    m.beam((x, y, z), (x, y, z - .22 * size), .03 * size, 'dark stone', vary=0)
    m.lathe([(.17 * size, z - .3 * size), (.05 * size, z - .2 * size), (0, z - .2 * size)], (x, y, 0), ('dark stone', 'dark stone'), sides=6)
    m.lathe([(0, z - .68 * size), (.15 * size, z - .68 * size), (.15 * size, z - .62 * size)], (x, y, 0), ('dark stone', 'dark stone'), sides=6)
    with m.part('Bulb', glow=True):
        m.lathe([(.11 * size, z - .63 * size), (.13 * size, z - .46 * size), (.1 * size, z - .3 * size)], (x, y, 0), ('light gold', 'light plaster'), sides=6, vary=0)


def frame(m, half, high, thick):
    for side in (-1, 1):
        m.beam((side * (half + .1), 0, -.1), (side * (half - .08), 0, high + .05), (thick, thick), TIMBER)
        m.beam((side * half, 0, high * .66), (side * half * .5, 0, high), (thick * .7, thick * .7), TIMBER)
    m.box((2 * half + 1.1, thick * 1.15, thick * 1.1), (0, 0, high), TIMBER, turn=(0, 1.5, 0))


@model(FOLDER + 'mine_frame', 300)
def mine_frame(m):
    """A way 3.2 m wide and 2.8 m high."""
    frame(m, 1.6, 2.62, .3)
    lantern(m, (.2, -.1, 2.62))


@model(FOLDER + 'mine_gate', 420)
def mine_gate(m):
    """Wide enough for a truck: 8 m, and 5.4 m high."""
    frame(m, 4, 5, .48)
    for side in (-1, 1):
        m.beam((side * 2.1, 0, 5), (side * 2.1, 0, 5.9), (.3, .3), TIMBER)
        lantern(m, (side * 2.6, -.2, 5), 1.6)
    m.planks((3.2, .12, .8), (0, -.3, 5.1), 'light wood')


@model(FOLDER + 'mine_lantern', 300)
def mine_lantern(m):
    """Its light hangs 1.9 m above the ground, on the side of +x."""
    for x, y in ((.34, 0), (-.2, .3), (-.2, -.3)):
        m.beam((x, y, 0), (0, 0, 1.1), .08, TIMBER)
    m.beam((0, 0, .95), (0, 0, 2.4), .1, TIMBER)
    m.beam((-.1, 0, 2.3), (.55, 0, 2.42), .08, TIMBER)
    lantern(m, (.48, 0, 2.4), 1.2)
