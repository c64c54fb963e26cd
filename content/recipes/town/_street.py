"""Pieces that the town's shops and workshops share. The front looks to -y, as everywhere in the kit."""
from contextlib import contextmanager

from kit import *

STONE, WALL, TIMBER = ('stone', 'light stone'), ('plaster', 'light plaster'), 'dark wood'


@contextmanager
def before(m):
    """What stands free before a house and may hide the player there: posts, awnings, a porch. Each is a part that the
    game lets the view pass, see game/common/free_front.h."""
    with m.part(f'Fades_{sum(name.startswith("Fades") for name in m.parts)}'):
        yield


def awning(m, *cloth, **how):
    """Striped cloth over a shop front, hung at `at` and sloping down toward the street."""
    with before(m):
        striped(m, *cloth, **how)


def striped(m, width, deep, at, colors, high=.75, scallop=.3):
    x, y, z = at
    count = max(3, round(width / .7)) | 1
    for i in range(count):
        a, b = (x + width * (k / count - .5) for k in (i, i + 1))
        low = z - high
        strip = [(a, y, z), (a, y - deep, low), (b, y - deep, low), (b, y, z)]
        m.add(strip, [range(4)], colors[i % 2], vary=.03, leafy=True)
        if not m.far:
            middle = (a + b) / 2
            flap = [(a, y - deep, low), (a, y - deep, low - scallop * .6), (middle, y - deep, low - scallop),
                    (b, y - deep, low - scallop * .6), (b, y - deep, low)]
            m.add(flap, [range(5)], colors[i % 2], vary=.03, leafy=True)


def board(m, width, height, at, color=('dark wood', 'wood')):
    """A sign's wooden board on a front wall; what the sign shows is put on it by the caller."""
    x, y, z = at
    m.box((width, .16, height), (x, y, z), color, bevel=.05)
    m.box((width + .2, .24, .14), (x, y, z + height - .04), 'light wood', vary=0)


def showcase(m, width, height, at, color='light wood', glass=('dark water', 'light water')):
    """A large shop window on the outside of a wall."""
    m.window(width, height, at, color, glass=glass, bars=False)
    x, y, z = at
    for i in range(1, 0 if m.far else round(width / 1.3)):
        m.box((.08, .12, height), (x - width / 2 + i * width / round(width / 1.3), y, z), color, vary=0)


def shopdoor(m, at, width=1.2, height=2.2, color=('blue', 'water'), frame='light wood'):
    x, y, z = at
    if m.far:
        w = width / 2 + .1
        return m.add([(x - w, y - .05, z), (x + w, y - .05, z), (x + w, y - .05, z + height), (x - w, y - .05, z + height)], [range(4)], color)
    m.box((width + .35, .22, height + .2), (x, y, z), frame, vary=0)
    m.box((width, .32, height), (x, y, z), color, vary=.04)
    with m.part('Windows', glow=True):
        w, low, high = width * .32, z + height * .5, z + height * .88
        m.add([(x + u * w, y - .18, v) for u, v in ((-1, low), (1, low), (1, high), (-1, high))], [range(4)], ('dark water', 'light water'))
    m.ball((.1, .1, .1), (x + width * .38, y - .2, z + height * .42), 'gold')


def timber(m, width, height, at, floors=(2.9,), braces=True, color=TIMBER, thick=.24):
    """Posts, bands and slanted braces on a front wall."""
    x, y, z = at
    if m.far:
        return
    for side in (-1, 1):
        m.box((thick, thick * .9, height), (x + side * (width / 2 - thick * .42), y, z), color, vary=.05)
    for level in (*floors, height - thick * .5):
        m.box((width - thick, thick * .7, thick), (x, y, z + level - thick * .55), color, vary=.05)
    if braces:
        for side in (-1, 1):
            low, high = z + floors[-1], z + height
            m.beam((x + side * width * .46, y, low), (x + side * width * .28, y, high), (thick * .7, thick * .6), color)


def crates(m, at, fruit=('ripe red', 'light red'), turn=0):
    """A tilted box of fruit, as it stands before a greengrocer's."""
    with m.at(*at, turn=turn):
        m.box((.8, .6, .3), (0, 0, 0), 'light wood', vary=.1)
        for i in range(0 if m.far else 6):
            m.berry((.26, .24), (-.25 + .25 * (i % 3), -.13 + .26 * (i // 3), .32), fruit)


def barrel(m, at, size=1):
    with m.at(*at, size=size):
        m.lathe([(.28, 0), (.38, .32), (.38, .62), (.28, .94), (0, .94)], (0, 0, 0), ['wood', 'light wood', 'wood'], sides=8)
        if not m.far:
            for z in (.18, .68):
                m.lathe([(.37, 0), (.39, .1)], (0, 0, z), 'dark stone', sides=8, caps=False)


def chimney(m, at, height, color=('dark stone', 'stone'), thick=.9):
    m.box((thick, thick, height), at, color, bevel=.08, vary=.04)
    m.box((thick + .22, thick + .22, .2), (at[0], at[1], at[2] + height - .1), 'light stone', bevel=.05, vary=0)
