"""What many things of the yard are built with."""
from kit import *

PROPS = 'assets/models/farm/Props/'
STRAW, IRON, STONE = ('dark gold', 'light gold'), ('dark stone', 'stone'), ('stone', 'light stone')


def disc(m, at, radius, thick, color, sides=10, inner=0):
    """A wheel that rolls along x, its middle at `at`."""
    with m.at(*at):
        rings = [[(r * math.cos(a), y, r * math.sin(a)) for a in (math.tau * i / sides for i in range(sides))] for r, y in
                 (((inner, -thick / 2), (radius, -thick / 2), (radius, thick / 2), (inner, thick / 2)) if inner else ((radius, -thick / 2), (radius, thick / 2)))]
        m.skin((rings + rings[:1])[::-1] if inner else rings, color, caps=not inner, vary=.04)


def wheel(m, x, y, radius, s):
    """Spokes, rim and hub."""
    disc(m, (x, y, radius), radius, .09, s.wood, 10, radius * .78)
    for i in range(0 if m.far else 3):
        a = i * math.pi / 3 + .3
        m.beam((x - radius * .85 * math.cos(a), y, radius - radius * .85 * math.sin(a)), (x + radius * .85 * math.cos(a), y, radius + radius * .85 * math.sin(a)), .045, s.second, vary=0)
    disc(m, (x, y, radius), radius * .2, .16, s.iron, 6)


def staves(m, at, foot, belly, high, colors, hoops, sides=10, open_top=False):
    """A barrel, a tub or a bucket of staves under iron hoops."""
    profile = [(foot, 0), (belly, high / 2), (foot, high)] if belly else [(foot * .84, 0), (foot, high)]

    def radius(z):
        if not belly:
            return foot * (.84 + .16 * z / high)
        return belly - (belly - foot) * abs(2 * z / high - 1)
    if open_top:
        r = profile[-1][0]
        m.lathe([*profile, (r * .86, high), (r * .84, high * .75)], at, colors, sides=sides, vary=.06)
    else:
        m.lathe(profile, at, colors, sides=sides, vary=.06)
        m.lathe([(foot * .97, high - .002), (foot * .9, high + .012), (0, high + .012)], at, colors[0], sides=sides, vary=0, caps=False)
    for z in hoops:
        m.lathe([(radius(z - .025) + .012, z - .025), (radius(z + .025) + .012, z + .025)], at, IRON, sides=sides, caps=False, vary=0)


def flames(m, at, size):
    with m.part('Fire', glow=True):
        for i in range(4):
            a, h = i * 2.4, size * (1 - .17 * i)
            r = size * .16 * (i > 0)
            m.lathe([(size * .09, 0), (size * .17, h * .3), (0, h)], (at[0] + r * math.cos(a), at[1] + r * math.sin(a), at[2]), ('light gold', 'dark orange') if i else ('light gold', 'orange'), sides=5, vary=0, turn=(8 * math.sin(a), 8 * math.cos(a), 0))


def wares(m, x, y, z, wide, deep, colors, size=.12, count=8):
    """Fruit or the like, heaped in a box of this size."""
    if m.far:  # fewer and larger
        count, size = (count + 1) // 2, size * 1.4
    for px, py, luck in scatter(count, wide - size, deep - size, apart=size * .7, seed=count):
        m.berry((size, size), (x + px, y + py, z + size * .25 * luck), colors[int(luck * 97) % len(colors)])
