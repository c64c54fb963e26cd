"""What rises by the water: a cliff with a spring on it, the lookout from which one sees it all, and the bridge."""
from kit import *

STONE = (('dark stone', 'stone'), ('stone', 'light stone'), ('dark stone', 'stone'), ('dark soil/dark stone', 'stone'))
GRASS, WOOD = ('dark grass', 'grass'), ('dark wood', 'wood')
LIP = 12.2  # where the water falls


def pillar(m, x, y, wide, high, i):
    """A column of rock with two ledges, and grass where one could stand."""
    turn, lean = 37 * i, 3 * (-1) ** i
    profile = [(wide * .62, -2), (wide * .58, high * .42), (wide * .5, high * .45), (wide * .49, high * .8), (wide * .42, high * .83), (wide * .4, high), (0, high)]
    m.lathe(profile, (x, y, 0), STONE[i % 4], sides=6 + i % 2, turn=(0, lean, turn), vary=.08, caps=False)
    if i % 3:
        m.ball((wide * .78, wide * .74, .5), (x, y, high), GRASS, rough=.12)


@model('assets/models/nature/Cliff_fall', 2600)
def cliff_fall(m):
    """24 m wide; water leaves it 12.2 m up at the front and lands 3 m before it."""
    with m.part('Stream'):
        m.add([(-1.9, -2.6, LIP), (1.9, -2.6, LIP), (2.1, 3, LIP + .1), (1.2, 7, LIP + .2), (-1.4, 7, LIP + .2), (-2.1, 3, LIP + .1)], [range(6)],
              ('water', 'light water'), vary=0)
    m.lathe([(4.2, -2), (3.7, 5), (3.3, 5.4), (3.1, LIP - .1), (0, LIP - .1)], (0, .8, 0), STONE[0], sides=8, vary=.04, caps=False)
    m.lathe([(5, -1), (4.4, 7), (3.4, LIP - .05), (0, LIP - .05)], (0, 5.5, 0), STONE[2], sides=8, vary=.04, caps=False)
    front = ((-4.6, -.6, 4.4, 13.6), (4.7, -.2, 4.6, 13.1), (-8, .9, 4.6, 10.4), (8.2, 1, 4.4, 11.2), (-11, 2.4, 3.8, 6.6), (11, 2.6, 3.6, 7.2),
             (-3.6, -3, 2.8, 5.2), (4.1, -2.8, 2.6, 6.6), (-6.6, -2.2, 3, 3.4), (7, -1.8, 2.8, 3.9))
    back = ((-5, 5, 5.4, 13.9), (5.2, 5.4, 5.2, 13.4), (-9, 6, 4.8, 9), (9.2, 6.4, 4.6, 9.4), (0, 9.6, 6.6, 10.6))
    for i, (x, y, wide, high) in enumerate(front + back):
        pillar(m, x, y, wide, high, i)
    for i, (x, y, size) in enumerate(((-1.9, -4.4, 1.5), (2.4, -4.8, 1.2), (-4.9, -5, 1.9), (5.6, -4.6, 1.7), (-9.5, -1.6, 2), (10, -1.4, 1.8))):
        m.rock((size * 1.3, size, size), (x, y, -.6), STONE[i % 4], rough=.16)
    for x, y, z, s in ((-4.4, -.4, 13.7, 1), (5, .2, 13.2, 1.2), (-8.2, 1.2, 10.5, .9), (8.6, 1.4, 11.3, 1)):
        m.tube([(x, y, z), (x + .2, y - .1, z + 1.1 * s), (x + .6, y - .3, z + 1.9 * s)], (.24, .14), WOOD, sides=5)
        for k, (dx, dy, dz) in enumerate(((.6, -.4, 2.1), (-.2, .1, 1.8), (1.1, .2, 1.7))):
            m.ball((1.7 * s, 1.5 * s, 1.1 * s), (x + dx, y + dy, z + dz * s), GRASS if k else ('grass', 'light grass'), rough=.14)


@model('assets/models/nature/Lookout', 1400)
def lookout(m):
    """A platform 5.2 m up on four trunks, open to the sky, with a rail and a ladder at the front."""
    high, half = 5.2, 1.75
    for x in (-1, 1):
        for y in (-1, 1):
            m.tube([(x * 2.1, y * 2.1, -.6), (x * 1.62, y * 1.62, high), (x * 1.58, y * 1.58, high + 1.25)], (.34, .22), WOOD, sides=6)
        m.beam((x * 2.0, -1.95, .9), (x * 1.7, 1.7, high - .7), (.14, .14), 'wood')
        m.beam((x * 2.0, 1.95, .9), (x * 1.7, -1.7, high - .7), (.14, .14), 'wood')
    m.beam((-1.95, 2.0, .9), (1.7, 1.7, high - .7), (.14, .14), 'wood')
    for y in (-1.5, 0, 1.5):
        m.beam((-1.95, y, high - .24), (1.95, y, high - .24), (.2, .2), 'dark wood')
    m.planks((2 * half + .3, 2 * half + .3, .14), (0, 0, high - .14), 'light wood', board=.42)
    for z in (.5, 1):
        for side in (-1, 1):
            m.beam((side * half, -half, high + z), (side * half, half, high + z), (.1, .12), 'light wood')
            m.beam((side * half, -half, high + z), (side * .55, -half, high + z), (.1, .12), 'light wood')
        m.beam((-half, half, high + z), (half, half, high + z), (.1, .12), 'light wood')
    for side in (-1, 1):
        m.box((.12, .12, 1.1), (side * .55, -half, high), 'wood')
    # the ladder leans on the platform's edge
    for x in (-.42, .42):
        m.beam((x, -half - .36, -.4), (x, -half - .2, high + .9), (.1, .12), 'light wood')
    rungs = 15
    for i in range(rungs):
        z = .3 + i * (high - .3) / (rungs - 1)
        m.beam((-.42, -half - .34 + .14 * z / high, z), (.42, -half - .34 + .14 * z / high, z), (.07, .07), 'wood')
    # a flag tells the wind, and a telescope looks over the rail
    m.tube([(-1.58, 1.58, high + 1.2), (-1.58, 1.58, high + 3.9)], .09, 'light wood', sides=5)
    m.add([(-1.58, 1.58, high + 3.8), (-.85, 1.7, high + 3.72), (-.1, 1.5, high + 3.5), (-.85, 1.7, high + 3.05), (-1.58, 1.58, high + 3.05)],
          [(0, 4, 3, 1), (1, 3, 2)], ('red', 'light red'), leafy=True)
    m.tube([(.9, 1.35, high + 1.25), (.9, 1.95, high + 1.42)], (.09, .13), ('dark gold', 'gold'), sides=7)
    m.tube([(.9, 1.5, high), (.9, 1.5, high + 1.28)], .06, 'dark wood', sides=4)


@model('assets/models/nature/Bridge', 1500)
def bridge(m):
    """36 m from left to right over the river, for people and wagons. One walks and drives on its very boards.
    It stands on the river's bed, 3 m below the meadow."""
    half, wide, piece = 18, 3, .9

    def floor(x):  # its ends lie just under the meadow
        return 4.23 - 1.35 * (x / half) ** 2

    count = 8 if m.far else round(2 * half / piece)
    for i in range(count):
        a, b = (2 * half * k / count - half for k in (i, i + 1))
        m.add([(x, y, floor(x) - low) for x in (a, b) for y in (-wide, wide) for low in (0, .2)],
              [(0, 4, 6, 2), (1, 5, 4, 0), (2, 6, 7, 3)], ('wood', 'light wood'), vary=.24, fade=[.7] * 8)
    spans = [half * (k / 4 - 1) for k in range(9)]
    m.add([(x, y, floor(x) - .2) for x in spans for y in (-wide, wide)],
          [(2 * k, 2 * k + 1, 2 * k + 3, 2 * k + 2) for k in range(8)], 'dark wood', vary=0)
    for side in (-1, 1):
        for a, b in zip(spans[1:-1], spans[2:-1]):
            m.beam((a, side * 2.6, floor(a) - .4), (b, side * 2.6, floor(b) - .4), (.3, .42), WOOD, bevel=0)
        for x in (-10.5, -3.5, 3.5, 10.5):
            m.tube([(x, side * 2.75, 0), (x, side * 2.6, floor(x) - .3)], (.46, .38), WOOD, sides=6)
        posts = [half * .94 * (k / 4 - 1) for k in range(9)]
        for k, x in enumerate(posts):
            thick, high = (.34, 1.35) if k in (0, 8) else (.2, 1.1)
            m.box((thick, thick, high + .3), (x, side * 2.86, floor(x) - .3), 'wood', bevel=0, taper=.12)
        for high, thick in ((1, .17), (.5, .12)):
            for a, b in zip(posts, posts[1:]):
                m.beam((a, side * 2.86, floor(a) + high), (b, side * 2.86, floor(b) + high), (thick, thick), 'light wood', bevel=0)
    for x in (-10.5, -3.5, 3.5, 10.5):
        m.beam((x, -2.7, floor(x) - .62), (x, 2.7, floor(x) - .62), (.3, .3), 'dark wood', bevel=0)
