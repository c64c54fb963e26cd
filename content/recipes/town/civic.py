"""City hall, church and fountain: what the square looks at."""
from _street import before
from kit import *

ROOF, STONE = ('blue', 'blue'), ('stone', 'light stone')


def column(m, at, height, thick=.34):
    m.lathe([(thick * .8, 0), (thick * .52, .25), (thick * .46, height - .35), (thick * .75, height)], at,
            ('light stone', 'light plaster'), sides=7, vary=.02, caps=False)


def clock(m, at, size):
    """A face with two hands, looking to the front."""
    x, y, z = at
    m.lathe([(size * .58, 0), (size * .58, .14), (0, .14)], (x, y + .02, z), ('dark gold', 'gold'), sides=9, turn=(90, 0, 0))
    with m.part('Clock', glow=True):
        m.lathe([(size * .47, 0), (0, .01)], (x, y - .13, z), 'light plaster', sides=9, turn=(90, 0, 0), caps=False)
    for along, up in ((0, .37), (.24, .12)):  # the hands, one face each
        tip, side = Vector((along, 0, up)) * size, Vector((-up, 0, along)).normalized() * .06
        m.add([Vector((x, y - .16, z)) + p for p in (side * -1, tip, side)][::-1], [range(3)], 'dark wood', leafy=True)


def flag(m, at, color):
    x, y, z = at
    m.tube([(x, y, z), (x, y, z + 2.4)], .08, 'light wood', sides=4)
    m.add([(x, y, z + 2.3), (x + .7, y + .12, z + 2.2), (x + 1.3, y - .05, z + 2.05), (x + .7, y + .12, z + 1.5),
           (x, y, z + 1.55)], [(0, 4, 3, 1), (1, 3, 2)], color, leafy=True)


@model('assets/models/town/city_hall', 3400)
def city_hall(m):
    for i, (w, d) in enumerate(((21, 12.6), (20.4, 12))):
        m.box((w, d, .25), (0, .5, .25 * i), STONE, vary=.04)
    for i in range(4):  # the stairs
        m.box((6.8 - .3 * i, .8, .2), (0, -7.5 + .5 * i, .2 * i - .05), STONE, vary=.05)
    m.box((6.4, 2.4, .76), (0, -5.3, 0), STONE, vary=0)
    for side in (-1, 1):
        with m.at(side * 6.1, 1, .5):
            m.box((7.4, 8.6, 6.6), (0, 0, 0), ('plaster', 'light plaster'), vary=0)
            m.box((7.7, 8.9, .24), (0, 0, 3.3), 'light stone', vary=0)
            m.box((7.9, 9.1, .34), (0, 0, 6.5), 'light stone', vary=0, bevel=.06)
            m.hip((7.6, 8.8), (0, 0, 6.86), 3, ROOF, rows=3, top=(3, 0))
            for x in (-3.62, 3.62):
                for i in range(0 if m.far else 3):  # corner stones
                    m.box((.7, .2, .6), (x, -4.28, .2 + 2.1 * i), 'light stone')
            for x in (-2, 0, 2):
                m.window(.95, 1.7, (x, -4.3, 1), 'light wood', shutters='blue' if x == 0 else None)
                m.window(.95, 1.5, (x, -4.3, 4.2), 'light wood', flowers=x == 0)
            with m.at(turn=90 * side):
                for y in (-2.2, 2.2):
                    for z in (1, 4.2):
                        m.window(1.1, 1.6, (y, -3.7, z), 'light wood')
            with m.at(turn=180):
                for x in (-2, 2):
                    m.window(1.2, 1.6, (x, -4.3, 4.2), 'light wood', bars=False)
        flag(m, (side * 9.2, -4.6, 6.9), ('ripe red', 'light red') if side < 0 else ('dark gold', 'gold'))
    with m.at(0, .4, .5):  # the middle with its porch
        m.box((5.4, 9.4, 7.4), (0, 0, 0), ('plaster', 'light plaster'), vary=0)
        m.house(6.6, 2.6, .55, 1.7, 'light plaster', at=(0, -5.3, 5))
        m.roof([(0, 7.4), (3.3, 5.65), (3.75, 5.42)], 3, ['blue'], at=(0, -5.4, 0), row=1.1, piece=1.5, trim='light stone')
        m.lathe([(.55, 0), (.4, .15), (0, .18)], (0, -6.6, 6.1), ('dark gold', 'gold'), sides=10, turn=(90, 0, 0))
        for x in (-2.8, -1.05, 1.05, 2.8):
            with before(m):
                column(m, (x, -6.2, .25), 4.75)
        m.box((2.1, .1, 3.1), (0, -4.82, .2), 'dark wood', vary=0)
        for x in (-.5, .5):
            m.box((.9, .08, 2.8), (x, -4.94, .25), ('blue', 'water'), vary=.05)
            m.ball((.12, .12, .12), (x * .3, -5, 1.5), 'gold')
    with m.at(0, .6, 7.4):  # the clock tower
        m.box((4.4, 4.4, 5.2), (0, 0, 0), ('plaster', 'light plaster'), taper=.05, vary=0)
        m.box((4.9, 4.9, .3), (0, 0, .5), 'light stone', vary=0, bevel=.05)
        m.box((4.8, 4.8, .35), (0, 0, 5), 'light stone', vary=0, bevel=.06)
        for turn in (0, 90, 180, 270):
            with m.at(turn=turn):
                clock(m, (0, -2.14, 3.1), 2.3)
                m.box((.4, .4, 2), (2, -2, 5.3), 'light plaster', vary=0)
                m.box((4.2, .3, .5), (0, -2, 5.3), 'light plaster', vary=0)
        m.lathe([(.7, 0), (.55, .3), (.42, .85), (0, 1)], (0, 0, 5.9), ('dark gold', 'gold'), sides=8)
        m.box((4.9, 4.9, .3), (0, 0, 7.2), 'light stone', vary=0, bevel=.05)
        m.hip((4.4, 4.4), (0, 0, 7.5), 3.8, ROOF, rows=5, over=.5)
        m.tube([(0, 0, 11.1), (0, 0, 12.9)], .12, 'dark gold', sides=5)
        m.ball((.5, .5, .5), (0, 0, 11.8), 'gold', fine=True)
        m.add([(0, 0, 12.8), (1.1, 0, 12.6), (0, 0, 12.3)], [range(3)], 'gold', leafy=True)


@model('assets/models/town/church', 3000)
def church(m):
    """The nave runs back from the door; the bell tower stands beside it."""
    m.foot(9, 14, height=.5)
    m.house(9, 14, 5, 4.2, ('plaster', 'light plaster'))
    m.roof([(0, 9.3), (4.5, 5.05), (5.1, 4.5)], 14.9, ['red', 'red', 'brick'], row=1.15, piece=1.55, trim='dark wood')
    for side in (-1, 1):
        with m.at(side * 4.5, turn=90 * side):
            for y in (-4.6, -1.5, 1.6, 4.7):
                arched(m, (y, 0, 1.5), .9, 2)
                m.box((.6, .7, 3.4), (y + 1.55, 0, 0), STONE, taper=.25)
    with m.at(0, -7):
        m.box((2.6, .1, 3.3), (0, -.1, 0), STONE, vary=0)
        for x in (-.55, .55):
            m.box((1, .04, 2.7), (x, -.2, .1), ('dark wood', 'wood'))
        m.prism([(-1.35, 3.2), (1.35, 3.2), (0, 4.3)], .5, (0, -.26, 0), 'light stone')
        m.box((3, 1.4, .2), (0, -.6, 0), STONE)
        m.lathe([(1, 0), (1, .18), (0, .18)], (0, 0, 6.2), 'dark wood', sides=10, turn=(90, 0, 0))
        with m.part('Windows', glow=True):
            petals = ['light red', 'gold', 'light water', 'gold', 'plum', 'gold', 'light water', 'gold', 'light red', 'gold']
            m.lathe([(.8, 0), (.8, .02), (0, .02)], (0, -.19, 6.2), petals, sides=10, turn=(90, 0, 0), vary=0)
    with m.at(-6.2, -3.6):
        m.box((4.2, 4.2, 9.5), (0, 0, 0), ('stone', 'light stone'), taper=.06, vary=0)
        for z in (3.2, 6.4):
            m.box((4.4, 4.4, .28), (0, 0, z), 'light stone', vary=0)
        for turn in (0, 90, 180, 270):
            with m.at(turn=turn):
                arched(m, (0, -2.02, 3.9), .7, 1.4)
                m.box((.6, .6, 2.2), (1.75, -1.75, 9.5), 'light stone', vary=0)
        m.lathe([(.8, 0), (.6, .35), (.45, .95), (0, 1.1)], (0, 0, 10), ('dark gold', 'gold'), sides=8)
        m.box((4.5, 4.5, .35), (0, 0, 11.6), 'light stone', vary=0, bevel=.06)
        m.hip((4.2, 4.2), (0, 0, 11.9), 5.6, ('red', 'red'), rows=7)
        m.ball((.4, .4, .4), (0, 0, 17.5), 'gold', fine=True)
        m.beam((0, 0, 17.5), (0, 0, 18.9), .12, 'gold')
        m.beam((-.4, 0, 18.4), (.4, 0, 18.4), .12, 'gold')


def arched(m, at, width, height):
    """A tall window with a pointed head, on a front wall."""
    x, y, z = at
    with m.part('Windows', glow=True):
        outline = [(-width / 2, 0), (width / 2, 0), (width / 2, height * .7), (0, height), (-width / 2, height * .7)]
        m.add([(x + u, y - .05, z + v) for u, v in outline], [range(5)], ('dark water', 'gold'), vary=.08)
    if not m.far:
        w = width / 2 + .14
        m.prism([(-w, -.14), (w, -.14), (w, height * .72), (0, height + .22), (-w, height * .72)], .1, (x, y - .03, z),
                'light stone', vary=0)


# A quarter of the pool's edge, from +x to +y; the game lays its water inside (see the fountain's node).
LOBE = [(1.9724, 0), (1.9251, .7445), (1.5367, .8415), (1.1025, 1.1029), (.7441, 1.9255)]


def basin(m, profile, colors, floor):
    """A wall along the pool's edge: profile is (how far outside the edge, height), from the outer foot to the inner one.
    The floor lies at its end."""
    edge = LOBE + [(0, 2.0042)] + [(-x, y) for x, y in LOBE[::-1]]
    edge += [(-x, -y) for x, y in edge[1:-1]]
    count, points = len(edge), []
    for out, z in profile:
        for i, (x, y) in enumerate(edge):
            before, after = Vector(edge[i - 1]), Vector(edge[(i + 1) % count])
            way = (after - before).normalized()
            points.append((x + way.y * out, y - way.x * out, z))
    for ring, color in zip(range(len(profile) - 1), colors):
        faces = [(ring * count + i, ring * count + (i + 1) % count, (ring + 1) * count + (i + 1) % count, (ring + 1) * count + i) for i in range(count)]
        m.add(points, faces, color)
    inner = points[-count:]
    m.add([(0, 0, inner[0][2]), *inner], [(0, i + 1, (i + 1) % count + 1) for i in range(count)], floor, vary=0)


@model('assets/models/town/fountain', 1100)
def fountain(m):
    """The pool's water stands 0.32 m high and falls from four mouths at 2.39 m; the game makes both."""
    m.lathe([(2.75, 0), (2.75, .1), (2.62, .14), (0, .14)], (0, 0, 0), [('dark stone', 'stone'), ('stone', 'light stone')], sides=20)
    stone, rim = ('stone', 'light stone'), ('light stone', 'light plaster')
    basin(m, [(.26, .1), (.2, .36), (.32, .42), (.32, .54), (.02, .54), (-.02, .2)], (stone, stone, rim, rim, stone), 'dark water')
    m.lathe([(.62, .15), (.5, .5), (.3, .62), (.24, 1.5), (.36, 1.8), (.3, 2.0), (.24, 2.2), (.42, 2.42), (.42, 2.52), (.1, 2.62), (0, 2.62)],
            (0, 0, 0), STONE, sides=12, caps=False)
    for i in range(4):  # the mouths
        with m.at(turn=i * 90):
            m.box((.3, .34, .1), (0, -.34, 2.34), rim, bevel=.03)
            if not m.far:
                m.ball((.2, .2, .2), (0, -.44, 2.42), ('dark gold', 'gold'))
    ears = m.some(range(9))  # the village's wheat, in gold
    for i in ears:
        m.leaf((0, 0, 2.56), .8, .16, ('dark gold', 'gold'), heading=i * 360 / len(ears), lift=78, droop=46, blunt=.2)
