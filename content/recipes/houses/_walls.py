"""Walls of the house kit: 3 m high, 2.5 m for each cell, their outermost point on the cell's edge (y = 0 here), their end
as it shows at a corner: the trim runs around it."""
from _faces import cover, minus, sheet
from kit import *
from rooms import ROOMS

FOLDER = 'assets/models/farm/Buildings/cozy/SM_Walls_'
HIGH, DEEP = 3, .13
SKIN, LIP = .018, .003   # how deep the faces lie, and the trims over them
DOOR = (0, 0, 1.2, 2.2)
ARCH = 2.74              # top of the glazed arch over a door


def band(m, z, high, width, color, holes=(), lip=LIP, back=.03):
    """A strip of trim along the whole wall, open at its ends, where the next wall goes on. The topmost line is the
    outermost of the wall, and its upper side closes it."""
    top = z + high >= HIGH
    for a, b, *_ in minus((-width / 2, width / 2, z + .001, z + high - .001), holes):
        outline = [(back, z), (lip + .004, z), (0 if top else lip, z + high), (DEEP / 2 if top else back, z + high)]
        m.skin([[(x, y, up) for y, up in outline] for x in (b, a)], color, caps=False, vary=0)


def casing(m, hole, color, thick=.11, sill=0):
    """Boards around an opening and its depth to the middle of the wall. A door has none below; a sill sticks out by so much."""
    x, z, w, h = hole
    door = z == 0

    def ring(more, y):
        return [(x - w / 2 - more, y, z - (0 if door else more)), (x - w / 2 - more, y, z + h + more),
                (x + w / 2 + more, y, z + h + more), (x + w / 2 + more, y, z - (0 if door else more))]
    points = ring(thick, LIP) + ring(0, LIP) + ring(0, DEEP / 2)
    m.add(points, [(a + k, b + k, b + k + 4, a + k + 4) for k in (0, 4) for a, b in ((0, 1), (1, 2), (2, 3), (3, 0))[:3 if door else 4]], color, vary=0)
    if not door and not m.far:
        m.box((w + thick * 2.9, .03 + sill, .07), (x, LIP - .001 + (.03 - sill) / 2, z - .075), color, vary=0, bevel=0)


def pane(m, hole, bars=(1, 1), color='light plaster', post=0):
    """Glass with a cross of thin bars, in the middle of the wall."""
    x, z, w, h = hole
    with m.part('Glass'):
        m.add([(x + u * w / 2, DEEP / 2, z + v * h) for u, v in ((-1, 0), (1, 0), (1, 1), (-1, 1))], [range(4)], 'light water', leafy=True, vary=0)
    if m.far:
        return
    upright = [x + w * ((i + 1) / (bars[0] + 1) - .5) for i in range(bars[0])]
    level = [z + h * (i + 1) / (bars[1] + 1) for i in range(bars[1])]
    for turn in (0, 180):
        with m.at(y=DEEP if turn else 0, turn=turn):
            for at in upright:
                at = -at if turn else at
                sheet(m, (at - .022 - post, at + .022 + post, z, z + h), DEEP / 2 - .012 - post / 5, color)
            for up in level:
                at = -x if turn else x
                sheet(m, (at - w / 2, at + w / 2, up - .022, up + .022), DEEP / 2 - .01, color)


def end(m, x, color):
    """The end of a wall: seen at a corner, where it makes the post."""
    side = 1 if x > 0 else -1
    outline = [(SKIN, 0), (DEEP - SKIN, 0), (DEEP - SKIN, HIGH), (.004, HIGH), (.004, HIGH - .16), (SKIN, HIGH - .16)]
    m.add([(x, y, z) for y, z in outline], [range(6) if side > 0 else range(6)[::-1]], color, vary=0)


def body(m, width, holes, room):
    """Core, both faces and the bands at foot and top. Whatever a wall has more goes onto it."""
    kind, colors = room.outside
    low = foot(m, room, width, holes)
    cover(m, kind, colors, (-width / 2, width / 2, low, HIGH - .16), SKIN, holes, seed=room_number(room))
    band(m, HIGH - .16, .16, width, room.trim, holes)
    for x in (-width / 2, width / 2):
        end(m, x, room.trim)
    with m.at(y=DEEP, turn=180):
        mirrored = [(-x, z, w, h) for x, z, w, h in holes]
        inside(m, room, width, mirrored)


def room_number(room):
    return next(number for number, other in ROOMS.items() if other is room)


def foot(m, room, width, holes):
    """What the outside stands on; returns its height."""
    kind = room.outside[0]
    if kind in ('logs', 'stones', 'blocks', 'bamboo'):
        return 0
    high = .34 if kind in ('plaster', 'timber') else .16
    if kind in ('plaster', 'timber') and not m.far:
        cover(m, 'stones', ['stone', 'light stone', 'light stone/dark plaster'], (-width / 2, width / 2, 0, high), SKIN - .008, holes, seed=9)
    else:
        band(m, 0, high, width, 'stone' if kind in ('bricks', 'tiles') else room.trim, holes)
    return high


def inside(m, room, width, holes):
    """The room's side, drawn as if it were the front."""
    kind, above, below = room.inside
    w = width / 2
    if kind in ('panel', 'plaster'):
        low = .95 if below else 0
        sheet(m, (-w, w, low, HIGH), SKIN, above, holes, tall=HIGH)
        if below:
            tones = [below[1], below[1] if m.far else f'{below[0]}/{below[1]}/{below[1]}']
            cover(m, 'boards', tones, (-w, w, 0, low), SKIN, holes)
            band(m, low - .03, .07, width, below, holes, lip=LIP + .004)
    else:
        cover(m, kind, above, (-w, w, 0, HIGH), SKIN, holes, seed=room_number(room) + 20)
    band(m, 0, .13, width, room.trim, holes, lip=LIP + .002)
    band(m, HIGH - .1, .1, width, room.trim, holes)


def shutters(m, hole, color):
    x, z, w, h = hole
    for side in (-1, 1):
        at = x + side * (w / 2 + .11 + w * .23)
        sheet(m, (at - w * .22, at + w * .22, z - .03, z + h + .03), LIP + .003, color)
        if not m.far:  # a heart's place: one small hole for the light
            m.add([(at + u * .05, LIP, z + h * .72 + v * .06) for u, v in ((0, -1), (1, .2), (0, 1), (-1, .2))], [range(4)], 'dark soil', vary=0)


def plain(m, room):
    body(m, 2.5, [], room)
    extras(m, room, [(0, 1)])


def double(m, room):
    body(m, 5, [], room)
    extras(m, room, [(-1.25, 1), (1.25, -1)])


def doorway(m, room):
    body(m, 2.5, [DOOR], room)
    for turn in (0, 180):
        with m.at(y=DEEP if turn else 0, turn=turn):
            casing(m, DOOR, room.trim, thick=.13)
    extras(m, room, [])


def arched(m, room):
    """A doorway under a fanlight."""
    hole = 0, 0, 1.2, ARCH
    body(m, 2.5, [hole], room)
    spring, wide = 2.26, .6
    bow = [(wide * math.cos(a), spring + (ARCH - spring) * math.sin(a)) for a in (math.pi * i / 6 for i in range(7))]
    colors = room.outside[1]
    out, within = colors[0] if isinstance(colors, list) else colors, room.inside[1]
    within = within[0] if isinstance(within, list) else within
    out, within = (c[1] if isinstance(c, tuple) else c for c in (out, within))
    for side in (-1, 1):  # the corners beside the arch
        half = [(x, z) for x, z in bow if x * side >= -.001]
        corner = [*half, (side * wide, ARCH)] if side < 0 else [(side * wide, ARCH), *half[::1]]
        corner = sorted(corner, key=lambda p: math.atan2(p[1] - ARCH + .1, p[0] - side * (wide - .1)))
        for turn, color in ((0, out), (180, within)):
            with m.at(y=DEEP if turn else 0, turn=turn):
                sign = -1 if turn else 1
                points = [(sign * x, SKIN, z) for x, z in corner]
                area = sum(a[0] * b[2] - b[0] * a[2] for a, b in zip(points, points[1:] + points[:1]))
                m.add(points if area > 0 else points[::-1], [range(len(points))], color, vary=0)
    for turn in (0, 180):
        with m.at(y=DEEP if turn else 0, turn=turn):
            for side in (-1, 1):
                m.box((.13, .05, spring), (side * .665, LIP + .025, 0), room.trim, vary=0, bevel=0)
            ring = [(x * k, LIP if k > 1 else LIP + .002, spring + (z - spring) * (k if k < 1 else 1 + (k - 1) * 1.2)) for k in (1.2, .97) for x, z in bow]
            m.add(ring, [(i + 7, i, i + 1, i + 8) for i in range(6)], room.trim, vary=0)
    m.box((1.2, .1, .08), (0, DEEP / 2, 2.2), room.trim, vary=0, bevel=0)
    inner = [(x * .99, z) for x, z in bow]
    with m.part('Glass'):
        m.add([(x, DEEP / 2, z) for x, z in inner], [range(7)], ('light gold', 'light water'), leafy=True, vary=0)
    for a in (45, 90, 135) if not m.far else ():
        end_ = .6 * math.cos(math.radians(a)), spring + (ARCH - spring) * math.sin(math.radians(a))
        m.beam((0, DEEP / 2, spring), (end_[0], DEEP / 2, end_[1]), .035, room.trim, vary=0)


def window(m, room, hole, sill, bars, post=0):
    """Its inner sill reaches into the room, and makes the wall so much deeper."""
    body(m, 2.5, [hole], room)
    pane(m, hole, bars, 'light plaster' if not post else room.trim, post)
    casing(m, hole, room.trim)
    with m.at(y=DEEP, turn=180):
        casing(m, hole, room.trim, thick=.09, sill=sill)


def shuttered(m, room):
    hole = 0, .95, 1.1, 1.25
    window(m, room, hole, .04, (1, 2))
    shutters(m, hole, (room.accent, room.accent))


def extras(m, room, spots):
    """What makes a wall of its kind more than a pattern; each spot is (x, which way it looks)."""
    if room.outside[0] == 'timber':
        timbers(m, room, spots)


def timbers(m, room, spots):
    for x, way in spots:
        if m.far:
            continue
        for a, b in (((x - way * .95, 1.55), (x + way * .2, .4)), ):
            m.beam((a[0], LIP + .03, a[1]), (b[0], LIP + .03, b[1]), (.14, .05), room.trim, vary=0, bevel=0)


def posts(m, room, width):
    pass


WALLS = {'01': plain, '02': double, '03': doorway, '04': arched,
         '05': shuttered,
         '06': lambda m, room: window(m, room, (0, .75, 1.3, 1.6), .03, (1, 2), post=.09),
         '07': lambda m, room: window(m, room, (0, 1.75, 1.5, .6), 0, (2, 0))}


def walls(number):
    """The seven walls of a room."""
    for kind, build in WALLS.items():
        turned = kind in ('05', '06', '07')
        model(f'{FOLDER}Wall{number}_{kind}', 250, scale=(-1, 1, -1) if turned else 1, many=True,
              joins=(5 if kind == '02' else 2.5, 0))(lambda m, build=build: build(m, ROOMS[number]))
