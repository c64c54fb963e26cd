"""The town's ordinary houses: one way of building, many faces."""
from _street import *

CLAY, SLATE, STRAW = ['brick', 'brick', 'light brick'], ['blue', 'blue', 'dark water'], [('dark gold', 'light wood')]


def home(m, width, depth, floors, wall, roof, frame='light wood', door=('blue', 'water'), timbered=False, porch=False,
         along=True, shutters=None, seed=1):
    """`along`: the ridge runs along the street, else a gable looks at it."""
    m.luck.seed(seed)
    high, rise = 2.8 * floors + .3, .42 * (depth if along else width)
    span, length = (depth, width) if along else (width, depth)
    m.foot(width, depth, height=.45)
    turn, spot = (90 if along else 0), width * .24 * (1 if seed % 2 else -1)
    m.house(span, length, high, rise, wall, turn=turn)
    out = .5
    with m.at(turn=turn):
        # Without a bend: from afar its two planes leave dark dots between them.
        m.roof([(0, high + rise + .06), (span / 2 + out, high + .06 - out * 2 * rise / span)], length + 1, roof,
               row=1.15, piece=1.6, trim=TIMBER if timbered else frame, thick=.2 if roof is STRAW else .12)
    front, bands = -depth / 2, (2.9,) if floors > 1 else ()
    shopdoor(m, (-spot, front, .2), color=door, frame=frame)
    for floor in range(floors):
        places = (spot,) if floor == 0 else (-width * .24, width * .24)
        for x in places:
            m.window(1.15, 1.25, (x, front, 1 + 2.8 * floor), frame, shutters=shutters, flowers=floor == floors - 1)
    if not along:
        m.window(.8, .9, (0, front, high + rise * .25), frame)
    for side in (-1, 1):
        with m.at(side * width / 2, turn=90 * side):
            m.window(1.1, 1.2, (depth * .2 * side, 0, 1), frame)
            if floors > 1:
                m.window(1.1, 1.2, (-depth * .2 * side, 0, 3.8), frame)
            if timbered:
                timber(m, depth, high, (0, 0, 0), floors=bands, braces=False)
    with m.at(turn=180):
        for x in (-width * .22, width * .22):
            m.window(1.1, 1.2, (x, front, 1 + 2.8 * (floors - 1)), frame, bars=False)
        if timbered:
            timber(m, width, high, (0, front, 0), floors=bands, braces=False)
    if timbered:
        timber(m, width, high, (0, front, 0), floors=bands, braces=floors > 1)
    chimney(m, (spot * .9, depth * .16, high + rise * .35), rise * .65 + .9)
    if porch:
        with m.at(-spot, front):
            m.box((2.5, 1.7, .2), (0, -.8, 0), STONE)
            with before(m):
                for x in (-1, 1):
                    m.box((.18, .18, 2.5), (x, -1.4, 0), frame)
                m.skin([[(x, .1, 3.05), (x, -1.8, 2.45), (x, -1.8, 2.62), (x, .1, 3.22)][::-1] for x in (1.35, -1.35)], roof[0])
    m.flare(.09, 8)


KINDS = [
    dict(width=7.2, depth=6, floors=1, wall=WALL, roof=STRAW, frame='dark wood', timbered=True, porch=True),
    dict(width=6.4, depth=6.6, floors=2, wall=('light gold', 'light plaster'), roof=CLAY, along=False, shutters='dark grass', seed=2,
         door=('dark grass', 'grass')),
    dict(width=7.6, depth=6.2, floors=2, wall=WALL, roof=SLATE, frame='dark wood', timbered=True, seed=3, door=('red', 'light red')),
    dict(width=6.2, depth=6.8, floors=2, wall=('light brick', 'light brick'), roof=SLATE, frame='light plaster', along=False, seed=4),
    dict(width=7.4, depth=6, floors=1, wall=('light water', 'light plaster'), roof=CLAY, frame='light plaster', porch=True,
         shutters='blue', seed=5),
    dict(width=8.6, depth=6.6, floors=2, wall=('dark plaster', 'light plaster'), roof=CLAY, seed=6, porch=True, shutters='brick',
         door=('dark wood', 'wood')),
]
for number, kind in enumerate(KINDS, 1):
    model(f'assets/models/town/house_{number}', 2000)(lambda m, kind=kind: home(m, **kind))
