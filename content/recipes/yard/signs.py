"""Signposts, none of which agrees with another."""
from _yard import *
from kit import *
from styles import style


def board(m, s, z, side, long=.72, high=.2, lean=0, color=None, turn=0):
    """An arrow on the post, pointing left (-1) or right."""
    with m.at(0, 0, 0, turn=turn):
        w = long / 2
        shape = [(-w, -high / 2), (w - high / 2, -high / 2), (w, 0), (w - high / 2, high / 2), (-w, high / 2), (-w + .05, 0)]
        shape = [(x * side, y) for x, y in (shape if side > 0 else shape[::-1])]
        m.prism(shape, .055, (side * .16, -.125, z), color or s.wood, turn=(0, lean, 0))
        for i in range(3):  # the writing, worn by rain
            m.box((.1 + .03 * (i % 2), .01, .03), (side * .16 - .2 + .17 * i, -.13, z - .015 - .01 * i * math.sin(math.radians(lean)) * 8), 'dark soil', vary=0, bevel=0, turn=(0, lean, 0))


def post(m, s, high, thick=.12):
    m.beam((0, 0, 0), (.0, .0, high), thick, s.second)
    for x, y in ((.13, -.05), (-.11, .1), (-.06, -.13)):
        m.rock((.2, .18, .14), (x, y, 0), 'stone')


def sign(name):
    return model(PROPS + name, 300)


@sign('Pointer_01')
def single(m):
    s = style('')
    post(m, s, 1.45)
    board(m, s, 1.22, 1, lean=-4)


@sign('Pointer_02')
def double(m):
    s = style('')
    post(m, s, 1.75)
    board(m, s, 1.5, 1, lean=5)
    board(m, s, 1.2, -1, .62, lean=6, color=s.second)
    m.ball((.2, .24, .12), (0, 0, 1.78), ('dark gold', 'light wood'), rough=.1)  # a nest on top


@sign('Pointer_03')
def hanging(m):
    s = style('')
    post(m, s, 2, .13)
    m.beam((-.08, 0, 1.86), (.85, 0, 1.9), .09, s.second)
    m.beam((0, 0, 1.45), (.42, 0, 1.85), .06, s.second)
    for x in (.24, .72):
        m.beam((x, 0, 1.62), (x, 0, 1.86), .022, s.iron, vary=0)
    m.planks((.66, .05, .42), (.48, 0, 1.2), s.wood, board=.22)
    m.ball((.2, .05, .2), (.48, -.03, 1.4), ('ripe red', 'light red'))
    m.leaf((.48, -.05, 1.5), .12, .06, 'light grass', heading=0, lift=50, droop=20)


@sign('Pointer_04')
def notices(m):
    """Lost: one goat. Found: one goat."""
    s = style('')
    for x in (-.5, .5):
        m.box((.1, .1, 1.5), (x, 0, 0), s.second)
    m.planks((1, .05, .72), (0, 0, .7), s.wood, board=.25)
    for side in (-1, 1):
        m.skin([[(0, y, 1.76), (side * .72, y, 1.48), (side * .72, y, 1.54), (0, y, 1.83)] for y in (-.2, .2)], ('brick', 'light brick'), vary=0)
    for x, z, w, h, c, t in ((-.27, .95, .26, .32, 'light plaster', 4), (.08, 1.08, .22, .2, 'light gold', -7), (.28, .82, .24, .28, 'light plaster', 6), (-.02, .78, .18, .2, 'light pink', -3)):
        m.box((w, .012, h), (x, -.034, z), c, vary=0, turn=(0, t, 0), bevel=0)
        m.berry((.035, .035), (x, -.045, z + h - .03), 'ripe red', vary=0)


@sign('fantasy/Pointer_01')
def crooked(m):
    s = style('fv_')
    m.tube([(0, 0, 0), (.06, 0, .6), (-.05, 0, 1.2), (.04, 0, 1.75)], (.15, .1), s.second, sides=6)
    board(m, s, 1.5, 1, .7, lean=-9)
    board(m, s, 1.18, -1, .6, lean=-7, color=('water', 'light water'))
    m.lathe([(.17, 1.7), (.15, 1.74), (.05, 1.95), (.09, 2.12)], (.04, 0, 0), ('dark plum', 'plum'), sides=7, turn=(0, 0, 0))


@sign('fantasy/Pointer_02')
def many_ways(m):
    """Home, sea, moon, and the way you came."""
    s = style('fv_')
    post(m, s, 2.25)
    for i, (z, side, long, lean, color) in enumerate(((2, 1, .7, -6, s.wood), (1.74, -1, .78, 5, ('red', 'light red')), (1.48, 1, .56, 7, ('water', 'light water')), (1.22, -1, .62, -8, s.wood))):
        board(m, s, z, side, long, .19, lean, color, turn=(0, 12, -20, 8)[i])
    m.berry((.16, .2), (0, 0, 2.35), 'gold', vary=0)


@sign('fantasy/Pointer_03')
def lantern_sign(m):
    """The innkeeper lights it before the fog comes."""
    s = style('fv_')
    m.tube([(0, 0, 0), (-.05, 0, 1.2), (.05, 0, 2), (.35, 0, 2.3), (.62, 0, 2.2)], (.16, .08), s.second, sides=6)
    m.beam((.6, 0, 2.2), (.6, 0, 2), .025, s.iron, vary=0)
    m.lathe([(.13, 1.96), (.02, 2.06)], (.6, 0, 0), s.iron, sides=6, vary=0)
    m.lathe([(.11, 1.68), (.1, 1.73)], (.6, 0, 0), s.iron, sides=6, vary=0)
    with m.part('Bulb', glow=True):
        m.lathe([(.07, 1.73), (.09, 1.84), (.08, 1.96)], (.6, 0, 0), ('gold', 'light gold'), sides=6, vary=0)
    board(m, s, 1.5, -1, .74, .24, 5)
    board(m, s, 1.15, 1, .6, .2, -6, ('dark plum', 'light plum'))
    for i in range(5):
        m.leaf((.02, -.08, .25 + .2 * i), .22, .14, ('dark grass', 'light grass'), heading=-90 + 70 * (-1) ** i, lift=10, droop=50)
