"""Three rock gardens with ledges for a little waterfall each. The ledges stand where the game lets the water fall."""
from kit import *

FOLDER = 'assets/models/farm/Props/decoration/yd_waterfall_0'
STONES = (('dark stone', 'stone'), ('stone', 'light stone'), ('dark stone', 'stone'))


def pool(m, size, wide, deep, ahead):
    """A dry basin among stones; `size` brings the game's measures to metres."""
    a, b, y = wide * size, deep * size, -ahead * size
    m.add([(a * math.cos(t), y + b * math.sin(t), .05) for t in (math.tau * i / 12 for i in range(12))], [range(12)], ('dark stone', 'dark soil'), vary=0)
    count = round((a + b) * 4)
    for i in range(count):
        t = math.tau * i / count
        if math.sin(t) > .55:
            continue  # the falls stand there
        big = .5 + .2 * (i * 7 % 5) / 4
        m.rock((big * 1.25, big, big * .8), (a * 1.12 * math.cos(t), y + b * 1.14 * math.sin(t), 0), STONES[i % 3], rough=.14)


def ledges(m, size, tiers):
    """Flat stones one above the other in a heap of boulders; tiers are (height, toward the front, width)."""
    for i, (high, ahead, wide) in enumerate(tiers):
        y, z, w = -ahead * size, high * size, wide * size
        m.ball((w * 1.7, 1.7, z * 1.3), (0, y + .95, z * .36), STONES[i % 3], rough=.12)
        m.box((w * .95, .8, z - .1), (0, y + .6, 0), STONES[i % 3], bevel=0)
        m.box((w * 1.15, .95, .16), (0, y + .45, z - .16), ('stone', 'light stone'), bevel=.05, vary=.04)
        for side in (-1, 1):
            m.ball((1.05 + .1 * i, 1.25, z * 1.12 + .5), (side * (w * .5 + .42), y + .75 + .12 * side, z * .44), STONES[(i + side) % 3], rough=.17)


def green(m, places):
    for k, (x, y, z) in enumerate(places):
        for i in m.some(range(5)):
            m.leaf((x, y, z), .55, .12, ('dark grass', 'light grass'), heading=72 * i + 20 * k, lift=60, droop=70)


@model(FOLDER + '1', 800, scale=3.5)
def steps(m):
    """Four steps in a heap of boulders, ferns between them."""
    pool(m, 3.5, .26, .2, .34)
    ledges(m, 3.5, [(.84, -.24, .26), (.58, -.06, .32), (.34, .12, .36), (.16, .26, .3)])
    green(m, [(-1, .3, 1.1), (1.05, -.1, .8), (.5, 1.5, 1.9)])


@model(FOLDER + '2', 800, scale=4.5)
def tall(m):
    """As the first, but a small mountain, with a bonsai that holds on to its top."""
    pool(m, 4.5, .24, .18, .3)
    ledges(m, 4.5, [(.82, -.28, .24), (.6, -.1, .3), (.38, .08, .34), (.18, .22, .28)])
    m.tube([(.75, 1.7, 3.2), (1, 1.5, 3.8), (.8, 1.3, 4.2)], (.2, .1), ('dark wood', 'wood'), sides=5)
    for x, y, z, s in ((.75, 1.25, 4.35, 1.1), (1.25, 1.5, 4.05, .8), (.3, 1.4, 4.1, .7)):
        m.ball((s, s * .9, s * .5), (x, y, z), ('dark grass', 'light grass'), rough=.12)
    green(m, [(-1.25, .5, 1.4), (1.35, -.2, 1)])


@model(FOLDER + '3', 800, scale=6.5)
def spouts(m):
    """A garden wall of field stones with three spouts over a long basin."""
    size = 6.5
    pool(m, size, .42, .16, .18)
    top = .26 * size
    for row, (z, high) in enumerate(((0, .62), (.58, .6), (1.14, .5))):
        for i in range(6):
            x = -2.6 + i * 1.04 + (.25 if row % 2 else 0)
            m.box((1.02, .85, high), (x, .52, z), STONES[(i + row) % 3], bevel=0, vary=.1)
    m.box((6.1, 1.05, .16), (0, .52, top - .06), ('stone', 'light stone'), bevel=.05, vary=.03)
    for x in (-.28 * size, 0, .28 * size):
        m.box((.8, .42, .12), (x, -.02, top - .12), 'light stone', bevel=0, vary=0)
        for side in (-1, 1):
            m.box((.09, .4, .2), (x + side * .4, -.05, top - .14), 'stone', vary=0, bevel=0)
    for x in (-.92, .92):
        m.lathe([(.24, 0), (.34, .12), (.3, .3), (.36, .34)], (x, .6, top + .1), ('brick', 'light brick'), sides=8)
        m.ball((.62, .6, .5), (x, .6, top + .6), ('dark grass', 'light grass'), rough=.14)
    green(m, [(-2.9, -.1, .1), (2.9, -.1, .1)])
