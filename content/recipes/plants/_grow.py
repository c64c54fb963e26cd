"""Leaves, blossoms and pots that all plants share."""
from kit import *

DARK, MID, LIGHT = ('dark grass', 'grass'), ('grass', 'light grass'), ('dark grass', 'light grass')
CLAY, SOIL = ('brick', 'light brick'), 'dark soil'


def rosette(m, count, length, width, color, lift=55, droop=70, at=(0, 0, 0), blunt=.1, spread=30, turn=0):
    """Leaves around one heart; the inner ones, made last, stand steeper by `spread`."""
    for i in m.some(range(count)):
        up = i / count
        m.leaf(at, length * (1 - .35 * up), width, color, heading=i * 137.5 + turn, lift=lift + spread * up, droop=droop, blunt=blunt, vary=.12)


def stem(m, a, b, thick=.015, color='grass', rise=0):
    m.tube(arc(a, b, rise, 2) if rise else [a, b], thick, color, sides=3, caps=False, vary=0)


def bloom(m, at, size, petals, heart, count=5, lift=25):
    """An open blossom."""
    for i in range(count):
        m.leaf(at, size * .55, size * .42, petals, heading=i * 360 / count, lift=lift, droop=40, blunt=.6, vary=.05)
    m.berry((size * .3, size * .22), (at[0], at[1], at[2] + size * .08), heart, vary=0)


def bell(m, at, size, color, sides=5, flip=False):
    """A cup, or hanging."""
    profile = [(size * .14, 0), (size * .42, size * .4), (size * .44, size)]
    if flip:
        profile = [(r, size - z) for r, z in profile[::-1]]
    m.lathe(profile, at, color, sides=sides, vary=.05)


def pot(m, kind, r, high, color=CLAY, sides=8):
    """Stands on the ground and is filled with soil; answers the height of that."""
    if kind == 'rim':
        m.lathe([(r * .68, 0), (r * .9, high * .72), (r, high * .74), (r, high), (r * .85, high), (r * .83, high * .92)], (0, 0, 0), color, sides=sides, caps=False, vary=0)
    elif kind == 'round':
        m.lathe([(r * .55, 0), (r, high * .45), (r * .95, high * .7), (r * .72, high), (r * .66, high * .9)], (0, 0, 0), color, sides=sides, caps=False, vary=0)
    elif kind == 'square':
        m.lathe([(r * .85, 0), (r * 1.15, high), (r * .98, high), (r * .96, high * .92)], (0, 0, 0), color, sides=4, caps=False, vary=0)
    elif kind == 'basket':
        for i in range(4):
            m.lathe([(r * (.8 + .05 * i), high * i / 4), (r * (.87 + .05 * i), high * (i + .5) / 4), (r * (.82 + .05 * i), high * (i + 1) / 4)], (0, 0, 0), color, sides=8, caps=False)
    elif kind == 'legs':
        for i in range(3):
            a = i * 2.094 + .5
            m.beam((r * 1.05 * math.cos(a), r * 1.05 * math.sin(a), 0), (r * .7 * math.cos(a), r * .7 * math.sin(a), high * .6), r * .16, 'light wood', vary=0)
        m.lathe([(0, high * .35), (r * .8, high * .38), (r, high * .6), (r, high), (r * .9, high), (r * .88, high * .94)], (0, 0, 0), color, sides=sides, caps=False, vary=0)
    if kind == 'basket':
        r *= 1.08
    m.lathe([(r * .9, high * .9), (0, high * .93)], (0, 0, 0), SOIL, sides=4 if kind == 'square' else sides, caps=False, vary=0)
    return high * .9
