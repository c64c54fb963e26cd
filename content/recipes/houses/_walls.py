"""Walls of the house kit: 3 m high, 2.5 m for each cell. Their face lies on the cell's edge, a hair outside, so that two of
them meet at a corner edge to edge, and the end of each lies hidden behind the other's face."""
from _faces import cover, minus, sheet
from kit import *
from rooms import ROOMS

FOLDER = 'assets/models/farm/Buildings/cozy/SM_Walls_'
HIGH, DEEP = 3, .13
SKIN, LIP = .017, .004   # how deep the faces lie behind the line at the top, and the trims over them
EDGE = .02               # where the cell ends (DIY_WALL_EDGE_INSET): what stands before it is so much longer, as a frame's mitre
INNER = .001             # how far the room's side reaches over the next wall's: no light between two, nothing out at a corner
END = .014               # how far behind a wall's ends they are closed
DOOR = (0, 0, 1.2, 2.2)
SILL = .11               # what a wall reaches down, before the edge of a floor on its cell (DIY_WALL_SILL)
ARCH = 2.74              # top of the glazed arch over a door


def reach(width, y=SKIN):
    """Where a wall's face ends at this depth."""
    return width / 2 + max(0, EDGE - y)


def band(m, z, high, width, color, holes=(), lip=LIP, back=.03):
    """A strip of trim along the room's side, open at its ends, where the next wall goes on."""
    top = z + high >= HIGH
    for a, b, low, up in minus((-width / 2, width / 2, z + .001, z + high - .001), holes):
        if not low <= z + high / 2 <= up:  # beside a window that begins within it
            continue
        if m.far:  # its face alone
            m.add([(a, lip + .004, z), (b, lip + .004, z), (b, 0 if top else lip, up), (a, 0 if top else lip, up)], [range(4)], color, vary=0)
            continue
        outline = [(back, z), (lip + .004, z), (0 if top else lip, z + high), (DEEP / 2 if top else back, z + high)]
        m.skin([[(x, y, up) for y, up in outline] for x in (b, a)], color, caps=False, vary=0)


def cornice(m, width, color):
    """The line at the top: it leans out of the face to the outermost of the wall, and its upper side closes it."""
    outline = [(SKIN, HIGH - .16), (0, HIGH), (DEEP if m.far else DEEP / 2, HIGH)]
    if m.small:
        return sheet(m, (-width / 2, width / 2, HIGH - .16, HIGH), SKIN, color)
    m.skin([[(side * reach(width, y), y, up) for y, up in outline] for side in (1, -1)], color, caps=False, vary=0)


def casings(m, hole, color, outside=.13, inside=.13, sill=0, lintel=True):
    """Boards around an opening on both sides, so broad. From far away the depth belongs to one of them."""
    casing(m, hole, color, outside, 0, lintel, 0 if m.small else DEEP - LIP if m.far else DEEP / 2)
    if m.small:
        return
    with m.at(y=DEEP, turn=180):
        casing(m, hole, color, inside, sill, lintel, 0 if m.far else DEEP / 2)


def casing(m, hole, color, thick, sill, lintel, deep):
    """Boards around an opening and its depth. A door has none below; a sill sticks out by so much."""
    x, z, w, h = hole
    door = z == 0

    def ring(more, y):
        top = z + h + more * lintel
        return [(x - w / 2 - more, y, z - (0 if door else more)), (x - w / 2 - more, y, top), (x + w / 2 + more, y, top), (x + w / 2 + more, y, z - (0 if door else more))]
    points = ring(thick, LIP) + ring(0, LIP) + ring(0, deep)
    m.add(points, [(a + k + 4, b + k + 4, b + k, a + k) for k in (0, 4)[:2 if deep else 1]
                   for a, b in (((0, 1), (1, 2), (2, 3), (3, 0))[:3 if door else 4] if lintel else ((0, 1), (2, 3)))], color, vary=0)
    if door:
        return
    if not m.far:
        m.box((w + thick * 2.9, .03 + sill, .07), (x, (.03 - sill) / 2, z - .075), color, vary=0, bevel=0)
    elif deep:
        sheet(m, (x - w / 2 - thick * 1.45, x + w / 2 + thick * 1.45, z - .075, z - .005), 0, color)


def pane(m, hole, bars=(1, 1), color='light plaster', post=0):
    """Glass with a cross of thin bars, in the middle of the wall."""
    x, z, w, h = hole
    with m.part('Glass'):
        m.add([(x + u * w / 2, DEEP / 2, z + v * h) for u, v in ((-1, 0), (1, 0), (1, 1), (-1, 1))], [range(4)], 'light water', leafy=True, vary=0)
    upright = [x + w * ((i + 1) / (bars[0] + 1) - .5) for i in range(bars[0])]
    level = [z + h * (i + 1) / (bars[1] + 1) for i in range(bars[1])]
    for turn in (0, 180)[:1 if m.small else 2]:
        with m.at(y=DEEP if turn else 0, turn=turn):
            for at in upright:
                at = -at if turn else at
                sheet(m, (at - .022 - post, at + .022 + post, z, z + h), DEEP / 2 - .012 - post / 5, color)
            for up in level:
                at = -x if turn else x
                sheet(m, (at - w / 2, at + w / 2, up - .022, up + .022), DEEP / 2 - .01, color)


def end(m, x, room, low):
    """The end of a wall, seen where no other joins."""
    side = 1 if x > 0 else -1
    x -= side * END
    kind, colors = room.outside
    top, back = HIGH - .16, DEEP - SKIN

    def closed(outline, color):
        points = [(x, y, z) for y, z in outline]
        m.add(points, [range(len(points)) if side > 0 else range(len(points))[::-1]], color, vary=0, fade=[p[2] / HIGH for p in points])

    def strip(z0, z1, color):
        closed([(SKIN, z0), (back, z0), (back, z1), (SKIN, z1)], color)
    if kind == 'logs' and not m.far:  # their round faces, cut
        logs = round((top - low) / .4)
        step = (top - low) / logs
        outline = [(SKIN + .042 if k in (0, 3) else SKIN, low + step * (i + share)) for i in range(logs) for k, share in enumerate((0, .3, .7, 1))]
        outline = [p for i, p in enumerate(outline) if i % 4 != 3 or i == len(outline) - 1]
        closed([(back, low), (back, top), *outline[::-1]], '/'.join(colors))
    else:
        strip(low, HIGH if m.far else top, colors[0] if kind == 'plaster' else room.trim)
    if not m.far:
        strip(top, HIGH, room.trim)
    if low:
        strip(0, low, foot_color(room))


def body(m, width, holes, room, hidden=()):
    """Core, both faces and the bands at foot and top. Whatever a wall has more goes onto it; `hidden` see cover()."""
    kind, colors = room.outside
    low = foot(m, room, width, holes)
    cover(m, kind, colors, (-reach(width), reach(width), low, HIGH - .16), SKIN, holes + posts(room, width), seed=room_number(room), hidden=hidden, joints=not m.small)
    if room.motif:
        motif(m, room, width, holes)
    cornice(m, width, room.trim)
    if m.small:
        return
    for x in (-width / 2, width / 2):
        end(m, x, room, low)
    with m.at(y=DEEP, turn=180):
        mirrored = [(-x, z, w, h) for x, z, w, h in holes]
        inside(m, room, width + 2 * INNER, mirrored)


def motif(m, room, width, holes):
    """What tells a house's outside from others of its kind, flat on the wall. It goes on from cell to cell."""
    top, y, w = HIGH - .16, LIP + .005 * (room.outside[0] != 'clapboards'), width / 2  # boards lean out
    spots = [-w + 2.5 * (i + .5) for i in range(round(width / 2.5))]

    def flat(points, color):
        middle = sum(x for x, _ in points) / len(points)
        if points[0][1] > 2.4 and any(z + h > 2.5 and abs(middle - x) < wide / 2 + .1 for x, z, wide, h in holes):
            return  # an arch stands there
        m.add([(x, y, z) for x, z in points], [range(len(points))], color, vary=0)
    if room.motif == 'patch':  # where the plaster has come off
        if not holes:
            for x, z, wide in ((-.62, 1, .42), (-.3, 1.2, .36), (-.72, 1.2, .3), (-.5, 1.4, .34)):
                flat([(spots[0] + x + u * wide / 2, z + v * .17) for u, v in ((-1, 0), (1, 0), (1, 1), (-1, 1))], ('brick', 'light brick', 'brick/light brick')[int(z * 10) % 3])
    elif room.motif == 'garland':
        for x in spots:
            for i in range(6):
                at, up = x - 1.05 + .42 * i, top - .16 - .05 * (i % 2)
                flat([(at - .15, up), (at, up - .09), (at + .15, up), (at, up + .09)], ('grass', 'light grass')[i % 2])
                if i % 2:
                    flat([(at - .19, up + .03), (at - .14, up - .03), (at - .09, up + .03), (at - .14, up + .09)], 'dark pink')
    elif room.motif == 'scallops':
        for x in spots:
            for i in range(5):
                at = x - 1.0 + .5 * i
                flat([(at - .25, top), (at - .17, top - .15), (at, top - .21), (at + .17, top - .15), (at + .25, top)], 'light plaster')
    elif room.motif == 'azulejos':
        for a, b, c, d in minus((-w, w, .36, .6), holes):
            count = max(1, round((b - a) / .25))
            for i in range(count):
                at, wide = a + (b - a) * (i + .5) / count, (b - a) / count / 2
                flat([(at - wide, (c + d) / 2), (at, c), (at + wide, (c + d) / 2), (at, d)], ('blue', 'water')[i % 2])
    elif room.motif == 'dentils':
        for x in spots:
            for i in range(8):
                at = x - 1.09 + .3125 * i
                flat([(at - .08, top - .13), (at + .08, top - .13), (at + .08, top), (at - .08, top)], room.trim)
    elif room.motif == 'zigzag':
        for x in spots:
            for i in range(8):
                at = x - 1.09 + .3125 * i
                flat([(at - .156, top), (at, top - .24), (at + .156, top)], 'light gold/light plaster')


def room_number(room):
    return next(number for number, other in ROOMS.items() if other is room)


def foot(m, room, width, holes):
    """What the outside stands on; returns its height."""
    kind = room.outside[0]
    if kind in ('logs', 'stones', 'blocks', 'bamboo'):
        return 0
    high = .34 if kind in ('plaster', 'timber') else .16
    if kind in ('plaster', 'timber'):
        cover(m, 'stones', ['stone', 'light stone', 'light stone/dark plaster'], (-reach(width), reach(width), 0, high), SKIN, holes, seed=9)
    else:
        sheet(m, (-reach(width), reach(width), 0, high), SKIN, foot_color(room), holes)
    return high


def foot_color(room):
    kind = room.outside[0]
    return 'light stone' if kind in ('plaster', 'timber') else 'stone' if kind in ('bricks', 'tiles') else room.trim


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
        sheet(m, (at - w * .22, at + w * .22, z - .03, z + h + .03), LIP + .002, color)
        if not m.small:  # a heart's place: one small hole for the light
            m.add([(at + u * .05, LIP, z + h * .72 + v * .06) for u, v in ((0, -1), (1, .2), (0, 1), (-1, .2))], [range(4)], 'dark soil', vary=0)


def plain(m, room):
    body(m, 2.5, [], room)
    extras(m, room, [])


def double(m, room):
    body(m, 5, [], room)
    extras(m, room, [], 5)


def doorway(m, room):
    body(m, 2.5, [DOOR], room)
    casings(m, DOOR, room.trim)
    extras(m, room, [DOOR])


def arched(m, room):
    """A doorway under a fanlight."""
    hole = 0, 0, 1.2, ARCH
    body(m, 2.5, [hole], room)
    spring, wide = 2.26, .6
    bow = [(wide * math.cos(a), spring + (ARCH - spring) * math.sin(a)) for a in (math.pi * i / 5 for i in range(6))]
    colors = room.outside[1]
    out, within = colors[0] if isinstance(colors, list) else colors, room.inside[1]
    within = within[0] if isinstance(within, list) else within
    out, within = (c[1] if isinstance(c, tuple) else c for c in (out, within))
    for side in (-1, 1):  # the corners beside the arch
        half = [(x, z) for x, z in bow if x * side >= -.001]
        corner = [*half, (side * wide, ARCH)] if side < 0 else [(side * wide, ARCH), *half[::1]]
        corner = sorted(corner, key=lambda p: math.atan2(p[1] - ARCH + .1, p[0] - side * (wide - .1)))
        for turn, color in ((0, out), (180, within))[:1 if m.small else 2]:
            with m.at(y=DEEP if turn else 0, turn=turn):
                sign = -1 if turn else 1
                points = [(sign * x, SKIN, z) for x, z in corner]
                area = sum(a[0] * b[2] - b[0] * a[2] for a, b in zip(points, points[1:] + points[:1]))
                m.add(points if area > 0 else points[::-1], [range(len(points))], color, vary=0)
    casings(m, (0, 0, 1.2, spring), room.trim, lintel=False)
    for turn in (0, 180)[:1 if m.small else 2]:
        with m.at(y=DEEP if turn else 0, turn=turn):
            ring = [(x * k, LIP if k > 1 else LIP + .002, spring + (z - spring) * (k if k < 1 else 1 + (k - 1) * 1.2)) for k in (1.2, .97) for x, z in bow]
            m.add(ring, [(i + 6, i, i + 1, i + 7) for i in range(5)], room.trim, vary=0)
    if m.small:
        sheet(m, (-.6, .6, 2.2, 2.28), SKIN, room.trim)
    else:
        m.box((1.2, .1, .08), (0, DEEP / 2, 2.2), room.trim, vary=0, bevel=0)
    inner = [(x * .99, z) for x, z in bow]
    with m.part('Glass'):
        m.add([(x, DEEP / 2, z) for x, z in inner], [range(6)], ('light gold', 'light water'), leafy=True, vary=0)
    for turn in (0, 180) if room.outside[0] != 'logs' and not m.small else ():  # two bars like rays
        with m.at(y=DEEP if turn else 0, turn=turn):
            for side in (-1, 1):
                x, z = side * .35, spring + .39
                m.add([(-.02, DEEP / 2 - .01, spring), (.02, DEEP / 2 - .01, spring), (x + .02, DEEP / 2 - .01, z), (x - .02, DEEP / 2 - .01, z)], [range(4)], room.trim, vary=0)


def window(m, room, hole, sill, bars, post=0, shut=0):
    """Its inner sill reaches into the room, and makes the wall so much deeper. `shut` is how far shutters reach, from side to side."""
    x, z, w, h = hole
    body(m, 2.5, [hole], room, [(x, z - .1, w + .2, h + .2)] + [(x, z - .02, shut - .02, h + .04)] * (shut > 0))
    extras(m, room, [hole])
    pane(m, hole, bars, 'light plaster' if not post else room.trim, post)
    casings(m, hole, room.trim, .11, .09, sill)


def shuttered(m, room):
    hole = 0, .95, 1.1, 1.25
    window(m, room, hole, .04, (1, 2), shut=1.1 * 1.9 + .22)
    shutters(m, hole, (room.accent, room.accent))


def extras(m, room, holes, width=2.5):
    """What makes a wall of its kind more than a pattern."""
    if room.outside[0] == 'timber':
        timbers(m, room, holes, width)


def posts(room, width):
    """Where cells meet in a timber wall, as holes in its plaster."""
    if room.outside[0] != 'timber':
        return []
    return [(-width / 2 + 2.5 * i, .34, .16, HIGH - .5) for i in range(round(width / 2.5) + 1)]


def timbers(m, room, holes, width):
    """Posts as deep as the plaster, and braces that lie a hair before it."""
    w, top = width / 2, HIGH - .16
    for x, foot, wide, high in posts(room, width):
        sheet(m, (max(x - wide / 2, -reach(width)), min(x + wide / 2, reach(width)), foot, foot + high), SKIN, room.trim)
    for i in range(round(width / 2.5)):
        x = -w + 2.5 * i + 1.25
        for side in (-1, 1) if holes else (1 - i % 2 * 2,):  # small ones in the corners, or one across
            corners = ((1.17, 2.42), (1.17, 2.26), (.72, top), (.86, top)) if holes else ((-1.17, 2.76), (-1.17, 2.56), (1.17, .44), (1.17, .64))
            points = [(x + side * a, LIP + .005, z) for a, z in corners]
            area = sum(a[0] * b[2] - b[0] * a[2] for a, b in zip(points, points[1:] + points[:1]))
            m.add(points if area > 0 else points[::-1], [range(4)], room.trim, vary=0)


WALLS = {'01': plain, '02': double, '03': doorway, '04': arched,
         '05': shuttered,
         '06': lambda m, room: window(m, room, (0, .75, 1.3, 1.6), .03, (1, 2), post=.09),
         '07': lambda m, room: window(m, room, (0, 1.75, 1.5, .6), 0, (2, 0))}


def walls(number):
    """The seven walls of a room."""
    def raised(m, build, width):
        m.far = min(m.far, .1)  # the far copy keeps what makes a front: bars, hearts, the stones of its foot
        with m.at(z=SILL):
            build(m, ROOMS[number])
        m.bm.normal_update()  # nobody looks at a wall from below
        bmesh.ops.delete(m.bm, geom=[f for f in m.bm.faces if f.normal.z < -.99 and f.calc_center_median().z < SILL + .001], context='FACES')
        m.add([(x, EDGE + .004, z) for x, z in ((-width / 2, 0), (width / 2, 0), (width / 2, SILL), (-width / 2, SILL))], [range(4)],
              foot_color(ROOMS[number]), leafy=True, vary=0)
    for kind, build in WALLS.items():
        turned = kind in ('05', '06', '07')
        width = 5 if kind == '02' else 2.5
        model(f'{FOLDER}Wall{number}_{kind}', 250, scale=(-1, 1, -1) if turned else 1, many=True, small=True,
              joins=(width, 0))(lambda m, build=build, width=width: raised(m, build, width))
