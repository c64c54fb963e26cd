"""Stairs and ladders. One goes up from the front to the back. Steps are at most 0.25 m high and closed, for they are
walked on as they are drawn."""
from kit import *

HOUSE = 'assets/models/farm/Buildings/'


def flight(m, steps, rise, run, width, at, body, tread, turn=0, solid=False):
    """Steps from `at` toward the back; solid down to the ground, or with a sloping underside."""
    with m.at(*at, turn=turn):
        outline = [(0, 0)]
        for i in range(steps):
            outline += [(i * run, (i + 1) * rise), ((i + 1) * run, (i + 1) * rise)]
        outline += [(steps * run, 0)] if solid else [(steps * run, steps * rise - .26), (run * .9, 0)]
        if m.far:
            outline = [(0, 0), (0, rise), (steps * run, steps * rise), (steps * run, 0 if solid else steps * rise - .26)] + ([] if solid else [(run, 0)])
            m.skin([[(x, y, max(z, 0)) for y, z in outline] for x in (-width / 2, width / 2)], body, vary=0)
            return
        n = len(outline)
        tops = range(1, 2 * steps, 2)  # left open: a board lies there
        m.add([(x, y, max(z, 0)) for x in (-width / 2, width / 2) for y, z in outline],
              [range(n), range(n, 2 * n)[::-1]] + [(k, k + n, (k + 1) % n + n, (k + 1) % n) for k in range(n) if k not in tops], body, vary=0)
        for i in range(steps):  # its edge is rounded over the front
            y, z, w = i * run, (i + 1) * rise, width / 2
            rows = (y, z - .05), (y - .02, z - .02), (y - .012, z), (y + run, z)
            m.add([(x, a, b) for a, b in rows for x in (-w, w)], [(0, 1, 3, 2), (2, 3, 5, 4), (4, 5, 7, 6)], tread, vary=.06)


def rail(m, x, steps, rise, run, color, posts, at=(0, 0, 0), turn=0, high=.9, thick=.07, bars=0):
    """Its posts have no body in the game, so that nobody bumps into one who walks along a wall."""
    with m.at(*at, turn=turn):
        a, b = (x, run * .4, rise + high), (x, (steps - .4) * run, steps * rise + high)
        for i in range(posts):
            t = i / (posts - 1)
            y = a[1] + (b[1] - a[1]) * t
            low = rise * (int(y / run) + .8)
            with m.part('Posts'):
                m.box((thick, thick, a[2] + (b[2] - a[2]) * t - low + (.08 if i in (0, posts - 1) else -.02)), (x, y, low), color, vary=0, bevel=0)
        m.beam(a, b, (thick * .9, thick * 1.1), color, vary=0, bevel=0)
        for k in range(0 if m.far else bars):
            drop = high * (k + 1) / (bars + 1)
            m.beam((a[0], a[1], a[2] - drop), (b[0], b[1], b[2] - drop), thick * .45, color, vary=0, bevel=0)


def inside(number, budget=400):
    return model(f'{HOUSE}cozy/SM_Walls_Stairs_{number:02}', budget, center=True)


RISE = 3 / 13


@inside(1)
def pine(m):
    """Pine between two rails."""
    run, wood = .38, ('wood', 'light wood')
    flight(m, 13, RISE, run, 2.4, (0, 0, 0), ('dark wood', 'wood'), 'light wood')
    for side in (-1, 1):
        m.beam((side * 1.21, .05, .1), (side * 1.21, 13 * run - .02, 2.9), (.08, .3), wood, vary=0, bevel=0)
        rail(m, side * 1.21, 13, RISE, run, wood, 5, bars=1, thick=.06)


@inside(2)
def runner(m):
    """White sides, dark treads and a red runner held by brass rods."""
    run = .38
    flight(m, 13, RISE, run, 2.46, (0, 0, 0), ('plaster', 'light plaster'), 'soil')
    for i in range(0 if m.far else 13):
        z = (i + 1) * RISE
        m.add([(x, y, h) for y, h in ((i * run - .03, z - RISE + .01), (i * run - .03, z + .012), ((i + 1) * run - .03, z + .012)) for x in (-.55, .55)],
              [(0, 1, 3, 2), (2, 3, 5, 4)], 'red', vary=.03)
    for side in (-1, 1):
        rail(m, side * 1.2, 13, RISE, run, ('light plaster', 'light plaster'), 5, thick=.09, high=.92)
        m.berry((.16, .16), (side * 1.17, run * .4, RISE + 1.06), 'gold', vary=0)


@inside(3)
def turning(m):
    """Stone, once around a pillar: it needs the least room."""
    steps, wide, tall = 13, 1.25, 3.9
    m.lathe([(.16, 0), (.13, .2), (.13, tall - .15), (.18, tall)], (0, 0, 0), ('stone', 'light stone'), sides=8, vary=0)
    sweep = 300 / steps
    for i in range(steps):
        a, b = (math.radians(-110 + sweep * k) for k in (i, i + 1))
        z = (i + 1) * RISE
        low = max(0, z - RISE - .12)

        def square(t):  # out to the sides of a square, so that it fits a corner
            r = wide / max(abs(math.cos(t)), abs(math.sin(t)))
            r = min(r, wide * 1.2)
            return r * math.cos(t), r * math.sin(t)
        foot = [(.08 * math.cos(a), .08 * math.sin(a)), square(a), square((a + b) / 2), square(b), (.08 * math.cos(b), .08 * math.sin(b))]
        m.skin([[(min(max(x, -wide), wide), min(max(y, -wide), wide), h) for x, y in foot] for h in (low, z)], ('stone', 'light stone') if i % 2 else ('dark plaster', 'light stone'), vary=.05)


@inside(4)
def landing(m):
    """Two flights with a landing between them, and a plant on it."""
    run, wood, white = .3, ('soil', 'light soil'), ('light water/light plaster', 'light plaster')
    flight(m, 6, RISE, run, 1.2, (.65, 0, 0), white, wood[1], solid=True)
    top = RISE * 7
    m.box((2.5, 1.2, top), (0, 6 * run + .6, 0), white, vary=0, bevel=0)
    m.box((2.5, 1.2, .02), (0, 6 * run + .6, top), wood, vary=0, bevel=0)
    with m.at(-.65, 6 * run, top, turn=180):
        flight(m, 6, RISE, run, 1.2, (0, 0, 0), white, wood[1])
    rail(m, .08, 6, RISE, run, wood, 3, thick=.08)
    with m.at(-.65, 6 * run, top, turn=180):
        rail(m, .54, 6, RISE, run, wood, 3, thick=.08)
    if not m.far:
        m.lathe([(.13, 0), (.18, .3)], (1, 2.75, top), ('brick', 'light brick'), sides=7)
        for i in range(6):
            m.leaf((1, 2.75, top + .28), .5, .14, ('dark grass', 'light grass'), heading=i * 60, lift=60, droop=70)


# Up to a foundation: 2 m wide, 1.6 m deep, exactly 1 m high.

def outside(path, tall, budget=400):
    k = 1 / tall
    return model(HOUSE + 'diy/' + path, budget, scale=(2.4 * k, k, 1.2 * k), center=True)


def steps(m, colors, cheek, tread, caps=True, count=5, cheeks=.18):
    """Steps between two cheeks that end as low posts."""
    run, rise = 1.6 / count, 1 / count
    for i in range(count):
        m.box((2 - 2 * cheeks + .02, 1.6 - i * run, rise - (.05 if tread else 0)), (0, .8 + i * run / 2, i * rise), colors[i % len(colors)] if isinstance(colors, list) else colors,
              vary=.04, bevel=0)
        if tread:
            m.box((2 - 2 * cheeks + .02, run + .04, .05), (0, i * run + run / 2 - .02, (i + 1) * rise - .05), tread, vary=.04, bevel=.012)
    for side in (-1, 1):
        x = side * (1 - cheeks / 2)
        m.skin([[(x + s * cheeks / 2, y, z) for y, z in ((.02, 0), (.02, .3), (.3, .42), (1.3, .99), (1.6, .99), (1.6, 0))] for s in (-1, 1)], cheek, vary=0)
        if caps:
            m.box((cheeks + .01, .3, .06), (x, .15, .3), tread or cheek, vary=0, bevel=.015)


def pot(m, x, y, z, flower):
    if not m.far:
        m.lathe([(.06, 0), (.1, .16)], (x, y, z), ('brick', 'light brick'), sides=6)
        m.ball((.2, .2, .16), (x, y, z + .2), ('dark grass', 'light grass'), rough=.12)
        for i in range(3):
            m.berry((.07, .07), (x + .06 * math.cos(i * 2.1), y + .06 * math.sin(i * 2.1), z + .28), flower, vary=0)


@outside('stone_stair_house', .830078)
def fieldstone(m):
    """Rough steps, moss in their corners."""
    steps(m, [('dark stone', 'stone'), ('stone', 'light stone'), ('stone', 'stone')], ('dark stone', 'stone'), None, caps=False, cheeks=.26)
    for side in (-1, 1):
        for y, z in ((.3, .3), (.85, .62), (1.35, .86)):
            m.ball((.3, .42, .22), (side * .87, y, z), ('stone', 'light stone'), rough=.12)
    for x, y, z in ((-.6, .36, .21), (.5, .68, .41), (-.3, 1.3, .81)):
        m.ball((.24, .12, .06), (x, y, z), ('dark grass', 'light grass'), rough=.15)


@outside('stairs/staircase_brick', .9746)
def brick(m):
    steps(m, [('dark brick', 'brick'), ('brick', 'light brick')], ('dark brick', 'brick'), 'light stone')
    pot(m, .91, .15, .36, 'light gold')


@outside('stairs/staircase_beige', .9707)
def beige(m):
    steps(m, ('dark plaster', 'plaster'), ('plaster', 'light plaster'), 'light wood')
    pot(m, -.91, .15, .36, 'light red')


@outside('stairs/staircase_blue', .9707)
def blue(m):
    """Every riser has a tile of its own."""
    steps(m, ('light plaster', 'light plaster'), ('blue', 'water'), 'blue')
    for i in range(0 if m.far else 5):
        for k in range(5):
            x = -.62 + .31 * k
            m.add([(x + u * .07, i * .32 - .006, i * .2 + .08 + v * .055) for u, v in ((0, -1), (1, 0), (0, 1), (-1, 0))], [range(4)], ('water', 'light gold', 'light water')[(i + k) % 3], vary=0)


@outside('stairs/staircase_white', .8535)
def white(m):
    steps(m, ('plaster', 'light plaster'), ('light plaster', 'light plaster'), 'light stone')
    for side in (-1, 1):
        m.ball((.2, .2, .2), (side * .9, .15, .45), ('plaster', 'light plaster'), vary=0)


@outside('stairs/staircase_deluxe', .9121)
def deluxe(m):
    """Marble with a carpet, two lions asleep beside it."""
    steps(m, ('light stone', 'light plaster'), ('light stone', 'light plaster'), 'light plaster', cheeks=.24)
    for i in range(0 if m.far else 5):
        y, z = i * .32, (i + 1) * .2
        m.add([(x, a, h) for a, h in ((y - .046, z - .2 + .006), (y - .046, z + .004), (y + .274, z + .004)) for x in (-.4, .4)], [(0, 1, 3, 2), (2, 3, 5, 4)], ('dark ripe red', 'ripe red'), vary=0)
    for side in (-1, 1):
        m.ball((.2, .3, .16), (side * .88, .2, .42), ('dark gold', 'gold'), vary=0)
        m.ball((.17, .15, .16), (side * .88, .06, .47), ('dark gold', 'light gold'), vary=0)


@outside('stairs/wooden_stair_premium', .9043)
def wooden(m):
    """Thick planks on beams."""
    steps(m, ('dark wood', 'wood'), ('dark wood', 'wood'), 'light wood', cheeks=.12)


def ladder(number, tall, budget=400):
    return model(f'assets/models/farm/Props/dungeon/WoodStairs_{number:02}', budget, scale=100, center=True)


def rungs(m, tall, width, color, lean, step=.25, mended=-1):
    count = int((tall - .3) / step)
    for side in (-1, 1):
        m.beam((side * width / 2, 0, 0), (side * width / 2 * .94, lean, tall), (.08, .1), color, vary=0)
    for i in range(count):
        z = .25 + i * step
        y, w = lean * z / tall, width * (1 - .06 * z / tall)
        if i == mended:  # somebody fell here once
            m.beam((-w / 2, y, z), (w / 2, y, z - .02), (.06, .06), 'light wood', vary=0, bevel=0)
            for x in (-w * .36, w * .36):
                m.beam((x - .07, y, z), (x + .07, y, z - .01), .085, 'light plaster', vary=0, bevel=0)
        else:
            m.beam((-w / 2, y, z), (w / 2, y, z), (.055, .05), color, vary=.08, bevel=0)


@ladder(1, 3.2)
def plain_ladder(m):
    """From one storey to the next; one rung is mended."""
    rungs(m, 3.2, .62, ('wood', 'light wood'), .3, mended=4)


@ladder(2, 3.3)
def library_ladder(m):
    """Broad steps and a rail, for those who carry something."""
    tall, lean = 3.3, .55
    for side in (-1, 1):
        m.beam((side * .42, 0, 0), (side * .42, lean, tall), (.07, .2), ('soil', 'light soil'), vary=0)
        m.tube([(side * .47, -.16, .7), (side * .47, lean * .9 - .18, tall - .1), (side * .47, lean, tall)], .045, 'dark gold', sides=5, vary=0)
    for i in range(12):
        z = .25 + .25 * i
        m.box((.8, .2, .045), (0, lean * z / tall - .02, z), ('soil', 'light wood'), vary=.05, bevel=0)


@ladder(3, 4.3)
def long_ladder(m):
    """From the ground beside a foundation up to the first floor; a lantern hangs halfway."""
    rungs(m, 4.3, .66, ('dark wood', 'wood'), .42, mended=-1)
    for z in (.12, 4.05):
        for side in (-1, 1):
            m.box((.1, .13, .1), (side * .33 * (1 - .06 * z / 4.3), .42 * z / 4.3, z), 'dark stone', vary=0, bevel=0)
    m.lathe([(.05, 0), (.07, .03), (.07, .16), (.03, .22)], (.43, .16, 1.9), ('dark gold', 'light gold'), sides=6, vary=0)
    m.tube([(.34, .2, 2.2), (.43, .16, 2.22), (.43, .16, 2.1)], .02, 'dark stone', sides=3, vary=0)
