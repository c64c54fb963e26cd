"""Ten door frames and ten leaves. Every frame fits every doorway: 1.3 x 2.25 m outside, 1.1 x 2.1 m clear; the leaves
come without one and hang in any of them, hinged at their left."""
from _faces import sheet
from kit import *

FOLDER = 'assets/models/farm/Buildings/cozy/Doors/SM_Doors_'
WIDE, HIGH, CLEAR, LOW = 1.3, 2.25, 1.1, 2.1
JAMB = (WIDE - CLEAR) / 2
SMALLEST = .1  # what a far copy keeps: handles, hinges, bars


def lath(m, size, at, color, vary=0):
    """A flat piece on a door or its frame. Of a far copy only its face is left."""
    if not m.far:
        return m.box(size, at, color, vary=vary, bevel=0)
    x, y, z = at
    sheet(m, (x - size[0] / 2, x + size[0] / 2, z, z + size[2]), y - size[1] / 2, color)


def frame(number, color, deep=.2):
    """Marks what is put on the plain posts and lintel of a frame."""
    def mark(more):
        @model(f'{FOLDER}DoorFrame_{number:02}', 200, grounded=False, many=True)
        def build(m):
            m.far = min(m.far, SMALLEST)
            for side in (-1, 1):
                m.box((JAMB, deep, LOW), (side * (WIDE - JAMB) / 2, 0, 0), color, vary=0, bevel=0 if m.far else .015)
            m.box((WIDE, deep, HIGH - LOW), (0, 0, LOW), color, vary=0, bevel=0 if m.far else .015)
            for turn in (0, 180):
                with m.at(turn=turn):
                    more(m, -deep / 2)
        return more
    return mark


@frame(1, ('stone', 'light stone'), deep=.4)
def arch(m, y):
    """A deep stone arch: its door hangs far back."""
    for side in (-1, 1):
        for i, z in enumerate((.2, 1.2)):
            lath(m, (JAMB + .002, .03, .34), (side * (WIDE - JAMB) / 2, y - .005, z + .1), ('dark stone', 'light stone/stone')[i % 2], .05)
    m.prism([(-.11, LOW), (.11, LOW), (.14, HIGH), (-.14, HIGH)], .05, (0, y - .03, 0), 'light plaster')


@frame(2, ('wood', 'light wood'))
def pegged(m, y):
    for side in (-1, 1):
        for z in (LOW + .05, LOW - .2):
            lath(m, (.05, .02, .05), (side * .6, y - .005, z), 'dark soil')
    m.prism([(-.3, LOW + .05), (.3, LOW + .05), (.2, LOW + .1), (-.2, LOW + .1)], .02, (0, y - .012, 0), 'dark wood', vary=0)


@frame(3, ('plaster', 'light plaster'))
def moulded(m, y):
    lath(m, (WIDE - .01, .04, .05), (0, y - .01, HIGH - .052), 'light plaster')
    for side in (-1, 1):
        lath(m, (.05, .03, LOW - .3), (side * .6, y - .005, .25), 'dark plaster')
        lath(m, (JAMB, .05, .195), (side * .6, y - .005, .005), 'light plaster')


@frame(4, ('dark soil', 'dark wood'))
def tavern(m, y):
    """Hewn posts, and a horseshoe for luck over the door."""
    path = [(.06 * math.sin(a), y - .01, LOW + .075 - .05 * math.cos(a)) for a in (math.radians(d) for d in (130, 45, -45, -130))]
    if not m.far:
        m.tube([(x, yy, z) for x, yy, z in path], .022, 'light stone', sides=3, vary=0, caps=False)
    for side in (-1, 1):
        for z in (1.1,):
            lath(m, (JAMB + .002, .02, .05), (side * .6, y - .002, z), 'dark stone')


@frame(5, ('blue', 'water'))
def cottage_blue(m, y):
    for side in (-1, 1):
        lath(m, (.055, .025, LOW - .2), (side * .6, y - .005, .1), 'light water')
    m.ball((.1, .03, .1), (0, y, LOW + .075), 'light gold', vary=0)


@frame(6, ('light stone', 'light stone'))
def quoins(m, y):
    """Dressed stones, every second one longer."""
    for side in (-1, 1):
        for i in range(1, 6, 3):
            lath(m, (JAMB, .035, .34), (side * .6, y - .004, .02 + .35 * i), 'stone', .08)
    m.prism([(-.08, LOW), (.08, LOW), (.12, HIGH), (-.12, HIGH)], .05, (0, y - .03, 0), 'light plaster')


@frame(7, ('dark ripe red', 'red'))
def barn(m, y):
    lath(m, (WIDE - .1, .025, .04), (0, y - .005, LOW + .055), 'light plaster')
    for side in (-1, 1):
        lath(m, (.04, .025, LOW - .1), (side * .6, y - .005, .05), 'light plaster')


@frame(8, ('grass', 'light grass'))
def garden(m, y):
    """A vine climbs one post."""
    for i in range(7):
        m.leaf((.59, y - .012, .3 + .27 * i), .07, .1, ('dark grass', 'grass'), heading=-90 + 40 * (i % 2 * 2 - 1), lift=40, droop=70)
    for z in (.8, 1.62):
        m.berry((.07, .07), (.6, y - .03, z), 'light pink', vary=0)


@frame(9, ('light wood', 'light gold/light wood'))
def bamboo(m, y):
    for side in (-1, 1):
        for z in (.6, 1.5):
            lath(m, (JAMB + .002, .03, .04), (side * .6, y - .005, z), 'dark gold')
    lath(m, (WIDE - .02, .03, .04), (0, y - .005, LOW + .06), 'dark gold')


@frame(10, ('dark plum', 'plum'))
def villa(m, y):
    lath(m, (WIDE - .01, .04, .045), (0, y - .01, HIGH - .05), 'light gold')
    for side in (-1, 1):
        lath(m, (.035, .025, LOW - .5), (side * .6, y - .004, .3), 'light gold/light plaster')
        m.berry((.07, .07), (side * .6, y, LOW + .06), 'gold', vary=0)


LEAF, TALL, THICK = 1.07, 2.07, .075  # what hangs in a clear opening of 1.1 x 2.1 m


def leaf(number, color, **how):
    """A door's leaf; `more` draws what shows on either side of it, its handle at the right of the front."""
    def mark(more):
        @model(f'{FOLDER}Door_{number:02}', 200, scale=(1, 1, .75), grounded=False, many=True, **how)
        def build(m):
            m.far = min(m.far, SMALLEST)
            board(m, color)
            for turn in (0, 180):
                with m.at(turn=turn):
                    more(m, -THICK / 2, -1 if turn else 1)
        return more
    return mark


def board(m, color, holes=()):
    rect = -LEAF / 2, LEAF / 2, 0, TALL
    for turn in (0, 180):
        with m.at(turn=turn):
            sheet(m, rect, -THICK / 2, color, [(-x if turn else x, *rest) for x, *rest in holes], tall=TALL)
    w, t = LEAF / 2, THICK / 2
    points = [(x, y, z) for z in (0, TALL) for x, y in ((-w, -t), (w, -t), (w, t), (-w, t))]
    m.add(points, [(1, 2, 6, 5), (3, 0, 4, 7), (4, 5, 6, 7), (3, 2, 1, 0)], color, vary=0)


def panel(m, x, z, w, h, y, color, rim='', out=.012):
    """A raised field; the rim is a tone lighter."""
    if m.far:
        sheet(m, (x - w / 2, x + w / 2, z, z + h), y - out, color)
    else:
        m.skin([[(x - w / 2 + s, y - d, z + s), (x + w / 2 - s, y - d, z + s), (x + w / 2 - s, y - d, z + h - s), (x - w / 2 + s, y - d, z + h - s)]
                for s, d in ((.035, out), (0, 0))][::-1], color, vary=0, caps=False)
        s = .035
        m.add([(x - w / 2 + s, y - out, z + s), (x + w / 2 - s, y - out, z + s), (x + w / 2 - s, y - out, z + h - s), (x - w / 2 + s, y - out, z + h - s)],
              [range(4)], color, vary=0)


def knob(m, y, side, color=('dark gold', 'gold'), z=1):
    m.berry((.075, .075), (side * .43, y - .045, z), color, vary=0)
    lath(m, (.07, .02, .2), (side * .43, y - .008, z - .12), 'dark gold')


def straps(m, y, side, color='dark stone', at=(.3, 1.62)):
    for z in at:
        if m.far:
            sheet(m, (-.5, .25, z, z + .08) if side > 0 else (-.25, .5, z, z + .08), y - .012, color)
            continue
        m.prism([(-.5, 0), (.2, .012), (.28, .04), (.2, .068), (-.5, .08)] if side > 0 else [(-.2, .012), (.5, 0), (.5, .08), (-.2, .068), (-.28, .04)],
                .014, (0, y - .012, z), color, vary=0)


def boards(m, y, colors, count=5):
    w = LEAF / count
    for i in range(1, count):
        x = -LEAF / 2 + i * w
        m.add([(x + s, y - .003, z) for s, z in ((-.008, .02), (.008, .02), (.008, TALL - .02), (-.008, TALL - .02))], [range(4)], colors, vary=0)


@leaf(1, ('wood', 'light wood'))
def plank_door(m, y, side):
    boards(m, y, 'dark wood')
    straps(m, y, side)
    knob(m, y, side, 'dark stone')


@leaf(2, ('dark grass', 'grass'))
def cabin_door(m, y, side):
    """A Z of planks, and a wreath for whoever comes."""
    boards(m, y, 'dark grass', 4)
    for z in (.25, 1.6):
        lath(m, (.95, .02, .14), (0, y - .008, z), 'light grass/grass')
    if side > 0 and m.far:
        around = [(math.cos(a), math.sin(a)) for a in (math.tau * i / 6 for i in range(6))]
        m.add([(r * x, y - .035, 1.28 + r * z) for r in (.16, .1) for x, z in around],
              [(i, (i + 1) % 6, (i + 1) % 6 + 6, i + 6) for i in range(6)], 'dark grass', vary=0)
    elif side > 0:
        ring = [(.13 * math.cos(a), y - .035, 1.28 + .13 * math.sin(a)) for a in (math.tau * i / 7 for i in range(8))]
        m.tube(ring, .055, ('dark grass', 'light grass'), sides=4, caps=False)
        m.berry((.07, .07), (0, y - .05, 1.14), 'ripe red', vary=0)
    knob(m, y, side)


@leaf(3, ('plaster', 'light plaster'))
def panelled(m, y, side):
    for x in (-.25, .25):
        panel(m, x, .16, .38, .68, y, 'light plaster')
        panel(m, x, 1.02, .38, .88, y, 'light plaster')
    knob(m, y, side, z=.93)


@leaf(4, ('dark soil', 'dark wood'))
def tavern_door(m, y, side):
    """Oak under iron, with a peephole."""
    boards(m, y, 'dark soil', 4)
    straps(m, y, side, 'dark stone', (.28, .95, 1.66))
    lath(m, (.2, .02, .14), (0, y - .008, 1.38), 'dark stone')
    sheet(m, (-.07, .07, 1.41, 1.49), y - .02 - .004 * (m.far > 0), 'light gold')
    knob(m, y, side, 'stone', z=1.14)


def glazed(number, color, hole, bars, more):
    """A door that one looks through."""
    @model(f'{FOLDER}Door_{number:02}', 200, scale=(1, 1, .75), grounded=False, many=True)
    def build(m):
        m.far = min(m.far, SMALLEST)
        board(m, color, [hole])
        x, z, w, h = hole
        with m.part('Glass'):
            m.add([(x + u * w / 2, 0, z + v * h) for u, v in ((-1, 0), (1, 0), (1, 1), (-1, 1))], [range(4)], 'light water', leafy=True, vary=0)
        for turn in (0, 180):
            with m.at(turn=turn):
                y = -THICK / 2
                ring = [(x + u * (w / 2 + r), yy, z + v * h + (2 * v - 1) * r) for r, yy in ((.05, y - .01), (0, y - .01), (0, 0)) for u, v in ((-1, 0), (-1, 1), (1, 1), (1, 0))]
                m.add(ring, [(a + k, b + k, b + k + 4, a + k + 4) for k in (0, 4) for a, b in ((0, 1), (1, 2), (2, 3), (3, 0))], color[1], vary=0)
                for a, b in map(sorted, bars if m.far else ()):
                    u, v = (-.018, 0) if a[0] == b[0] else (0, .018)
                    spots = [(x + c[0] * w / 2 + k * u, -.01, z + c[1] * h + k * v) for c, k in ((a, -1), (b, -1), (b, 1), (a, 1))]
                    m.add(spots, [range(4)], color[1], vary=0)
                for i, (a, b) in enumerate(bars if not m.far else ()):
                    flat = (.035, .014) if a[0] == b[0] else (.014, .035)  # else it would reach through the glass into the other side's
                    m.beam((x + a[0] * w / 2, -.009 - .003 * i, z + a[1] * h), (x + b[0] * w / 2, -.009 - .003 * i, z + b[1] * h), flat, color[1], vary=0)
                more(m, y, -1 if turn else 1)


def below(m, y, side):
    panel(m, 0, .15, .84, .62, y, ('blue/water', 'water'))
    knob(m, y, side, z=.95)


def slim(m, y, side):
    knob(m, y, side, z=.95)


def stable(m, y, side):
    """Its upper half could stand open."""
    lath(m, (LEAF - .02, .022, .06), (0, y - .009, .98), 'light plaster')
    if m.far:
        m.add([(x, y - .016, z) for x, z in ((-.46, .07), (.46, .89), (.46, .94), (-.46, .12))], [range(4)], 'light plaster', vary=0)
    else:
        m.beam((-.46, y - .006, .1), (.46, y - .006, .92), (.1, .02), 'light plaster', vary=0)
    knob(m, y, side, 'dark stone', z=1.15)


def planted(m, y, side):
    panel(m, 0, .15, .84, .5, y, ('light grass', 'light grass/light plaster'))
    knob(m, y, side, 'light pink', z=.9)


CROSS = (((0, 0), (0, 1)), ((-1, .5), (1, .5)))
glazed(5, ('blue', 'water'), (0, .95, .78, .95), CROSS, below)
glazed(6, ('soil', 'light soil'), (0, .2, .72, 1.7), (((-1, .33), (1, .33)), ((-1, .67), (1, .67))), slim)
glazed(7, ('dark ripe red', 'red'), (0, 1.3, .6, .5), CROSS, stable)
glazed(8, ('grass', 'light grass'), (0, .85, .78, 1.05), (((-1, 0), (1, 1)), ((1, 0), (-1, 1))), planted)


@leaf(9, ('light wood', 'light gold/light wood'))
def bamboo_door(m, y, side):
    boards(m, y, 'dark gold/wood', 7)
    for z in (.3, 1, 1.7):
        lath(m, (LEAF - .04, .018, .06), (0, y - .007, z), 'dark wood')
    knob(m, y, side, 'dark wood', z=1.16)


@leaf(10, ('dark plum', 'plum'))
def villa_door(m, y, side):
    """Gold on plum, and a lion's ring to knock with."""
    for x in (-.25, .25):
        panel(m, x, .15, .38, .6, y, 'light plum/plum')
    panel(m, 0, .9, .88, 1.02, y, 'light plum/plum')
    if side > 0 and m.far:
        sheet(m, (-.06, .06, 1.3, 1.48), y - .03, 'gold')
    elif side > 0:
        m.ball((.14, .06, .14), (0, y - .02, 1.42), ('dark gold', 'gold'), vary=0)
        m.tube([(.08 * math.cos(a), y - .05, 1.32 + .08 * math.sin(a)) for a in (math.tau * i / 6 for i in range(7))], .02, 'light gold', sides=3, caps=False)
    knob(m, y, side, z=.82)
