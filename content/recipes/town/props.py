"""What stands about in the streets."""
from _street import *


@model('assets/models/town/lamp', 300)
def lamp(m):
    """Its bulb hangs 3.4 m above the ground, on the side of +x."""
    m.lathe([(.26, 0), (.2, .35), (.09, .45), (.07, 3.5)], (0, 0, 0), ('blue', 'blue'), sides=7, caps=False)
    m.tube(arc((0, 0, 3.4), (.75, 0, 3.85), .28, 3), .09, 'blue', sides=4)
    with m.at(.75, 0):
        m.lathe([(.3, 3.72), (.06, 3.95), (0, 3.95)], (0, 0, 0), ('blue', 'blue'), sides=7)
        with m.part('Bulb', glow=True):
            m.lathe([(.1, 3.28), (.21, 3.5), (.2, 3.72)], (0, 0, 0), ('light gold', 'light plaster'), sides=7, vary=0)


@model('assets/models/town/bench', 120)
def bench(m):
    """Seat 0.46 m high, open to the front."""
    for x in (-.75, .75):
        m.box((.12, .5, .42), (x, 0, 0), 'dark stone')
        m.beam((x, .2, .4), (x, .34, .98), (.1, .1), 'dark stone')
    for y in (-.14, .1):
        m.box((1.9, .21, .07), (0, y, .41), 'light wood')
    for z in (.62, .84):
        m.box((1.9, .07, .16), (0, .24 + .1 * (z - .5), z), 'light wood', turn=(-12, 0, 0))


@model('assets/models/town/flower_pot', 250, many=True)
def flower_pot(m):
    m.lathe([(.24, 0), (.34, .4), (.38, .42), (.38, .52), (0, .5)], (0, 0, 0), ('brick', 'light brick'), sides=8)
    m.ball((.62, .62, .45), (0, 0, .62), ('dark grass', 'grass'), rough=.1)
    for i in m.some(range(9)):
        m.berry((.17, .15), spiral(i, .26 - .015 * i, .7 + .025 * i), ('light red', 'gold', 'light plaster')[i % 3])


@model('assets/models/town/flower_bed', 300, many=True)
def flower_bed(m):
    """A round bed with a stone rim, 3 m across."""
    m.lathe([(1.5, 0), (1.46, .28), (1.24, .28), (1.2, .16), (0, .24)], (0, 0, 0), [STONE, ('stone', 'light stone')], sides=12)
    m.lathe([(1.22, .14), (0, .34)], (0, 0, 0), ('grass', 'dark grass'), sides=10, caps=False)
    colors = ('light red', 'gold', 'light plaster', 'light plum')
    wide = max(.2, 1.5 * m.far)  # fewer from far away, so larger ones
    for i in m.some(range(25)):
        out = 1.08 * math.sqrt((i + .5) / 25)
        m.berry((wide, wide), spiral(i, out, .4 + .16 * (1 - out)), colors[int(out * 3.2) % 4], vary=.1)


@model('assets/models/town/hedge', 200, many=True)
def hedge(m):
    """2.4 m along x, 0.9 m high."""
    side = [(-.27, 0), (-.35, .08), (-.35, .66), (-.2, .84), (.2, .84), (.35, .66), (.35, .08), (.27, 0)]
    m.skin([[(x, y, z) for y, z in side] for x in (-1.2, 1.2)], ('dark grass', 'grass'), vary=0)
    for x, y, luck in scatter(9, 2.1, .5, apart=.3, seed=2):
        at, colors = (x, y, .82 - .3 * abs(y)), ('grass', 'light grass')
        if m.far:  # tufts as wide as the near ones: one stands before a hedge while it changes
            rim = [(.29 * math.cos(a), .26 * math.sin(a), -.05) for a in (math.tau * (k + luck) / 5 for k in range(5))]
            m.add([*rim, (0, 0, .16)], [(k, (k + 1) % 5, 5) for k in range(5)], colors, at=at, vary=0, fade=[.5] * 5 + [.9])
        else:
            m.ball((.42, .42, .3), at, colors, rough=.15, vary=0)


@model('assets/models/town/notice_board', 300)
def notice_board(m):
    for x in (-1, 1):
        m.box((.16, .16, 2.1), (x, 0, 0), 'dark wood')
    m.planks((2, .1, 1.1), (0, 0, .8), 'light wood')
    m.house(2.7, .7, .02, .4, 'red', at=(0, 0, 2.05))
    for x, z, color in ((-.6, 1.1, 'light plaster'), (-.05, 1.25, 'light gold'), (.5, 1, 'light plaster'), (.62, 1.45, 'light water')):
        m.add([(x - .18, -.07, z), (x + .18, -.07, z + .02), (x + .17, -.07, z + .42), (x - .19, -.07, z + .4)], [range(4)], color)


@model('assets/models/town/well', 700)
def well(m):
    m.lathe([(1, 0), (1, .8), (1.08, .85), (1.08, 1), (.78, 1), (.78, .5), (0, .5)], (0, 0, 0), [STONE, ('dark stone', 'stone'), STONE],
            sides=10)
    m.lathe([(.76, .6), (0, .6)], (0, 0, 0), 'dark water', sides=8, caps=False)
    for x in (-.95, .95):
        m.box((.16, .16, 2.3), (x, 0, 0), 'dark wood')
    m.beam((-1.1, 0, 1.75), (1.1, 0, 1.75), .16, 'light wood')
    with m.at(turn=90):
        m.roof([(0, 3.1), (1.1, 2.2)], 2.7, ['brick', 'light brick'], row=.6, piece=.9, trim='dark wood')
    m.tube([(.1, 0, 1.7), (.1, 0, 1.3)], .04, 'light wood', sides=3)
    m.lathe([(.14, 0), (.19, .3), (0, .3)], (.1, 0, 1.02), 'wood', sides=7)


@model('assets/models/town/cart', 500)
def cart(m):
    """A hay cart, its shafts resting on the ground."""
    m.planks((1.4, 2.6, .1), (0, 0, .75), 'light wood', board=.35)
    for x in (-.72, .72):
        m.box((.08, 2.6, .45), (x, 0, .8), 'wood')
        m.beam((x * .8, -1.2, .75), (x * .8, -2.7, .12), .1, 'dark wood')
        with m.at(x * 1.2, .2, .62):
            m.lathe([(.62, -.05), (.62, .06), (.5, .06), (.5, -.05)], (0, 0, 0), 'dark wood', sides=12, turn=(0, 90, 0), caps=False)
            for i in range(0 if m.far else 3):
                a = math.pi * i / 3
                m.beam((0, .55 * math.cos(a), .55 * math.sin(a)), (0, -.55 * math.cos(a), -.55 * math.sin(a)), .07, 'light wood')
    m.ball((1.5, 2.3, 1.3), (0, .1, 1.15), ('dark gold', 'gold'), rough=.08, fine=True)


@model('assets/models/town/barrel', 200)
def old_barrel(m):
    barrel(m, (0, 0, 0))


@model('assets/models/town/crate', 200)
def crate(m):
    """A harvest crate of slats, open at the top."""
    if m.far:
        return m.box((.8, .8, .6), (0, 0, 0), 'light wood')
    m.box((.7, .7, .08), (0, 0, .03), 'wood')
    for turn in (0, 90, 180, 270):
        with m.at(turn=turn):
            m.box((.11, .11, .62), (-.31, -.31, 0), 'wood', vary=.2)
            for z in (.03, .23, .43):
                m.box((.75, .05, .17), (.025, -.375, z), 'light wood', vary=.2)


@model('assets/models/town/bunting', 250)
def bunting(m):
    """Little flags on a rope between two masts, 12 m apart along x; the rope sags to 4.1 m."""
    for x in (-6, 6):
        m.lathe([(.24, 0), (.1, .3), (.07, 5.2)], (x, 0, 0), ('wood', 'light wood'), sides=6, caps=False)
        m.berry((.26, .3), (x, 0, 5.3), 'gold')
    rope = arc((-6, 0, 5), (6, 0, 5), -.9, 12)
    for a, b in zip(rope, rope[1:]):
        m.add([a, b, b + Vector((0, 0, .05)), a + Vector((0, 0, .05))], [range(4)], 'dark wood', leafy=True)
    for i, (a, b) in enumerate(zip(rope, rope[1:])):
        m.add([a.lerp(b, .12), a.lerp(b, .5) - Vector((0, .04, .62)), a.lerp(b, .88)], [range(3)],
              ('ripe red', 'gold', 'light water', 'light plaster')[i % 4], leafy=True)


@model('assets/models/town/bulb_string', 600)
def bulb_string(m):
    """Lamps on a wire between two poles, 12 m apart along x; it sags to 3.9 m."""
    for x in (-6, 6):
        m.lathe([(.22, 0), (.09, .3), (.07, 5)], (x, 0, 0), ('dark wood', 'wood'), sides=6, caps=False)
        m.berry((.2, .24), (x, 0, 5.1), 'dark gold')
    wire = arc((-6, 0, 4.9), (6, 0, 4.9), -1, 12)
    for a, b in zip(wire, wire[1:]):
        m.add([a, b, b + Vector((0, 0, .05)), a + Vector((0, 0, .05))], [range(4)], 'dark soil', leafy=True)
    with m.part('Bulb', glow=True):
        for spot in wire[1:-1]:
            m.ball((.24, .24, .3), spot - Vector((0, 0, .2)), ('light gold', 'light plaster'), vary=0)


@model('assets/models/town/billboard', 500)
def billboard(m):
    """Two posts, a wooden frame around a face of 5 x 2.8 m whose foot is 1.9 m up, and a narrow roof."""
    for x in (-2.1, 2.1):
        m.box((.3, .3, 5), (x, .22, 0), ('dark wood', 'wood'))
        m.beam((x, .3, 2.6), (x, 1.5, .05), .16, 'dark wood')
        m.lathe([(.42, 0), (.36, .3), (0, .3)], (x, .22, 0), STONE, sides=7)
    m.box((5.3, .12, 3.1), (0, .06, 1.75), 'wood')
    for x in (-2.6, 2.6):
        m.box((.22, .26, 3.2), (x, -.03, 1.7), 'light wood')
    for z in (1.68, 4.7):
        m.box((5.5, .32, .22), (0, -.03, z), 'light wood')
    m.house(5.9, .9, .02, .38, 'blue', at=(0, 0, 4.95))


@model('assets/models/town/signpost', 200)
def signpost(m):
    """Its words are in the settings of its place."""
    m.box((.2, .2, 3.4), (0, 0, 0), 'dark wood', bevel=.03)
    for z, turn in ((2.9, 135), (2.5, 0), (2.5, 180), (2.1, 90), (2.1, -90)):
        with m.at(z=z, turn=turn):
            m.prism([(.05, 0), (1.5, 0), (1.72, .17), (1.5, .34), (.05, .34)], .08, (0, -.14, 0), 'light wood', vary=.1)


@model('assets/models/town/square_pattern', 900)
def square_pattern(m):
    """Light stones laid into the paving of the square, 36 x 42 m: a frame within a frame, and rings around the fountain,
    4 m behind its middle."""
    def stone(spots, color):
        m.add(spots, [range(4)], color, vary=.12, fade=[m.luck.uniform(.2, 1)] * 4)
    def band(a, b, wide, long, color=('stone', 'light stone')):
        a, b = Vector((*a, .03)), Vector((*b, .03))
        side = (b - a).cross(Vector((0, 0, 1))).normalized() * wide / 2
        count = 1 if m.far else max(1, round((b - a).length / long))
        for i in range(count):
            c, d = a.lerp(b, i / count), a.lerp(b, (i + 1) / count)
            stone([c + side, d + side, d - side, c - side], color)
    def frame(x, low, high, wide, long):
        half = wide / 2
        for side in (-x, x):
            band((side, low - half), (side, high + half), wide, long)
        for y in (low, high):
            band((half - x, y), (x - half, y), wide, long)
    def ring(near, far, color, sides=24):
        for i in range(sides):
            a, b = (math.tau * k / sides for k in (i, i + 1))
            stone([(r * math.cos(t), 4 + r * math.sin(t), .04) for r, t in ((near, a), (far, a), (far, b), (near, b))], color[i % len(color)])
    frame(17.6, -20.6, 20.6, .8, 1.9)
    frame(10.9, -9, 17, .5, 1.5)
    light = ('stone', 'light stone')
    ring(3.3, 4.1, [light])
    ring(4.5, 5.1, [('brick', 'light brick'), ('plaster', 'light plaster')])
    ring(5.1, 5.7, [('plaster', 'light plaster'), ('brick', 'light brick')])
    ring(6.1, 6.6, [light])
    for i in range(8):
        a = math.tau * (i + .5) / 8
        band((6.6 * math.cos(a), 4 + 6.6 * math.sin(a)), (9.2 * math.cos(a), 4 + 9.2 * math.sin(a)), .5, .9)


@model('assets/models/town/town_gate', 900)
def town_gate(m):
    """Where a road enters the town: 9.4 m between the piers, 5 m under the beam."""
    for x in (-5.5, 5.5):
        with m.at(x):
            m.box((1.9, 1.9, .5), (0, 0, 0), ('dark stone', 'stone'), vary=0, bevel=.08)
            m.box((1.5, 1.5, 4.9), (0, 0, .4), STONE, taper=.08, vary=0)
            m.box((1.7, 1.7, .25), (0, 0, 5.2), 'light stone', vary=0, bevel=.05)
            m.hip((1.5, 1.5), (0, 0, 5.5), 1.7, ('red', 'red'), rows=3, over=.3)
            m.box((.1, .5, .1), (0, -.95, 3.5), 'dark wood')
            with m.part('Bulb', glow=True):
                m.lathe([(.12, 2.95), (.2, 3.1), (.18, 3.4), (0, 3.5)], (0, -1.15, 0), ('light gold', 'light plaster'), sides=7, vary=0)
            m.lathe([(.26, 3.42), (0, 3.66)], (0, -1.15, 0), 'blue', sides=7)
            for i in m.some(range(6)):
                m.ball((.6, .5, .5), (-.9 + .36 * i, -1.1 + .1 * (i % 2), .2), ('dark grass', 'grass'), rough=.12)
    with before(m):  # whoever drives is followed from the height of the beam
        m.beam((-5.2, 0, 5.3), (5.2, 0, 5.3), (.4, .5), ('dark wood', 'wood'), bevel=.06)
        m.tube(arc((-4.8, 0, 5.4), (4.8, 0, 5.4), 1.2, 8), .28, 'light wood', sides=6)
        for x in (-3, 3):
            m.box((.2, .2, 1), (x, 0, 5.4), 'light wood')
        m.lathe([(.95, 0), (.95, .3), (0, .3)], (0, .15, 6.2), ('dark wood', 'wood'), sides=14, turn=(90, 0, 0))
    with m.part('Fades_Sign', glow=True):  # the town's ear of wheat, on both sides
        for face in (-1, 1):
            for i in range(3):
                for side in (-1, 1):
                    m.berry((.26, .5), (side * .22, face * .2, 5.9 + .28 * i), ('gold', 'light gold'), turn=(0, side * 32, 0))
            m.berry((.26, .5), (0, face * .2, 6.75), ('gold', 'light gold'))
