"""Hair: a thick cap over the head and locks laid upon it, in the body's space. White; the game gives it its colour."""
import math

import bmesh
import numpy as np
from mathutils import Vector
from people import COLOURS, HEAD, ROUND_12, blob, bridge, cap, ring, smooth
from people_rig import BONE_INDEX, at

STRAND = .64  # metres from the crown to the tips of the longest hair
SKULL = HEAD[4:]  # the head's rings: height, half width, half depth, forward
MIDDLE = at(0, 1.61, 0)


def skull(height):
    """Half width, half depth and forward place of the head at a height; further down hair hangs straight."""
    height = max(height, 1.52)
    return (np.interp(height, [row[0] for row in SKULL], [row[i] for row in SKULL]) for i in (1, 2, 3))


def around(turn, height, lift):
    """A place on the head: degrees from the front toward the left, its height, and how far it stands off."""
    wide, deep, forward = skull(height)
    a = math.radians(turn)
    spot = at(math.sin(a) * wide, height, math.cos(a) * deep + forward)
    away = spot - at(0, max(1.45, min(height, 1.62)), 0)
    return spot + away.normalized() * lift


def over(left, angle, lift):
    """A place on a line from the forehead (0 degrees) over the top (90) to the neck, so far to the left."""
    a, wide = math.radians(angle), math.sqrt(max(.05, 1 - (left / .172) ** 2))
    return at(left, 1.615 + (.172 * wide + lift) * math.sin(a), -.002 + (.158 * wide + lift) * math.cos(a))


def lock(bm, path, width, thick=.016, tip=.25):
    """A strand along the path: widest in its first half, flat, its tip narrow."""
    weights = bm.verts.layers.deform.verify()
    last, white = None, COLOURS.index("hair")
    for i, spot in enumerate(path):
        t = i / (len(path) - 1)
        ahead = (path[min(i + 1, len(path) - 1)] - path[max(i - 1, 0)]).normalized()
        up = (spot - MIDDLE).normalized()
        side = ahead.cross(up).normalized()
        up = side.cross(ahead)
        half = width / 2 * np.interp(t, (0, .35, .75, 1), (.75, 1, .85, tip))
        high = thick * np.interp(t, (0, .5, 1), (.8, 1, .5))
        verts = [bm.verts.new(spot + side * u * half + up * v * high) for u, v in
                 ((1, 0), (.62, .8), (0, 1.1), (-.62, .8), (-1, 0), (0, -.7))]
        for v in verts:
            v[weights][BONE_INDEX["Head"]] = 1
        if last:
            bridge(bm, last, verts, "hair")
        else:
            bm.faces.new(verts[::-1]).material_index = white
        last = verts
    bm.faces.new(last).material_index = white


def sweep(points, steps=7):
    """More places between the given ones, on a smooth line."""
    points = [Vector(p) for p in points]
    at_ends = [points[0] * 2 - points[1], *points, points[-1] * 2 - points[-2]]
    result = []
    for k in np.linspace(0, len(points) - 1, steps):
        i = min(int(k), len(points) - 2)
        t = k - i
        a, b, c, d = at_ends[i:i + 4]
        result.append(.5 * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t ** 2
                            + (3 * b - a - 3 * c + d) * t ** 3))
    return result


def shell(thick, rows):
    """The cap. Each row: height, and how far it reaches round from the back (of 6)."""
    bm = bmesh.new()
    rings = []
    for y, _ in rows:
        w, d, fwd = skull(y)
        rings.append(ring(bm, [at(x * w, y, z * d + fwd) for x, z in ROUND_12], "Head"))
    for (_, reach), a, b in zip(rows, rings, rings[1:]):
        bridge(bm, a, b, "hair", [i for i in range(12) if abs(i - 5.5) > reach])
    cap(bm, rings[-1], "hair")
    bmesh.ops.delete(bm, geom=[v for v in bm.verts if not v.link_faces], context="VERTS")
    bmesh.ops.recalc_face_normals(bm, faces=bm.faces)
    inside = bm.faces[:]
    bmesh.ops.solidify(bm, geom=inside, thickness=-thick)
    for f in inside:
        f.material_index = hidden = COLOURS.index("skin")
    smooth(bm)
    bmesh.ops.delete(bm, geom=[f for f in bm.faces if f.material_index == hidden], context="FACES")
    for v in {v for e in bm.edges if e.is_boundary for v in e.verts}:  # into the skin, which lies lower below hair
        v.co += (at(0, min(v.co.z, 1.62), 0) - v.co).normalized() * .022
    return bm


# ---------------------------------------------------------------- styles

SHORT = [(1.515, 1), (1.56, 2), (1.625, 4), (1.70, 6), (1.755, 6), (1.79, 6)]
FULL = [(1.47, 3), (1.54, 3), (1.60, 4), (1.70, 6), (1.775, 6)]


def parted(bm, sides, low, start=6):
    """Locks that fall from a parting to both sides of the face."""
    for side in sides:
        for i, (away, drop) in enumerate(((0, 0), (17, .012))):
            lock(bm, sweep([around(side * (start + away), 1.775, .012),
                            around(side * (34 + away), 1.752 - drop, .029),
                            around(side * (62 + away * .8), 1.68 - drop, .024),
                            around(side * (82 + away * .8), low, .012)]), .062)


def cropped():
    """Short, its fringe combed to one side."""
    bm = shell(.025, SHORT)
    for i, start in enumerate((-46, -24, -2, 18)):
        lock(bm, sweep([around(start - 16, 1.772, .010), around(start + 6, 1.772 - .004 * i, .040),
                        around(start + 30, 1.742, .047),
                        around(start + 52, 1.700 - .004 * i, .026)]), .066, .019)
    for side in (-1, 1):
        lock(bm, sweep([around(side * 74, 1.69, .016), around(side * 80, 1.63, .016), around(side * 80, 1.575, .006)],
                       4), .040, .012)
    return bm


def manes(bm, low, turns, width=.062):
    """Locks hanging down all round the back."""
    for i, turn in enumerate(turns):
        end = low + .018 * (i % 2)
        lock(bm, sweep([around(turn, 1.70, .020), around(turn, 1.58, .030), around(turn, (1.58 + end) / 2, .026),
                        around(turn + (5 if turn < 180 else -5), end, .014)], 6), width, .019, .3)


def long_man():
    """To the shoulders, parted in the middle."""
    bm = shell(.026, [(1.44, 2), (1.52, 3), (1.60, 4), (1.70, 6), (1.775, 6)])
    manes(bm, 1.385, range(90, 275, 30), .088)
    parted(bm, (-1, 1), 1.56, 4)
    return bm


def long_woman():
    """Far down the back, one lock before each shoulder."""
    bm = shell(.030, [(1.33, 2), (1.42, 3), (1.52, 3), (1.60, 4), (1.70, 6), (1.775, 6)])
    manes(bm, 1.265, range(93, 270, 29), .088)
    parted(bm, (-1, 1), 1.545, 4)
    for side in (-1, 1):
        lock(bm, sweep([around(side * 80, 1.64, .018), around(side * 84, 1.53, .028), around(side * 76, 1.43, .030),
                        around(side * 66, 1.345, .022)]), .064)
    return bm


def buzzed():
    return shell(.004, [(1.515, 1), (1.555, 3), (1.63, 4), (1.715, 6), (1.76, 6), (1.786, 6)])


def waves():
    """Brushed back in waves."""
    bm = shell(.022, SHORT)
    for i, left in enumerate((-.118, -.072, -.024, .024, .072, .118)):
        path = [over(left * (1 + .06 * math.sin(k)), 30 + k * 17,
                     .004 + .026 * (1 + math.cos(k * 2.1 + i * .9)) * (1 - k / 8)) for k in range(9)]
        lock(bm, path, .060, .020, .5)
    return bm


def tied():
    """Parted over the forehead; build_hair ties it to a knot."""
    bm = shell(.027, FULL)
    parted(bm, (-1, 1), 1.555, 3)
    return bm


def knot(bm, high, back):
    blob(bm, at(0, high, -back), (.074, .070, .068), "Head", "hair")
    lock(bm, sweep([at(x, high + up, front - back) for x, up, front in
                    ((-.070, .015, -.005), (-.02, .075, .010), (.055, .050, .020), (.076, -.010, .005))]), .050, .014)


STYLES = {"man": {"simple": cropped, "long": long_man, "buzzed": buzzed, "brown": waves},
          "woman": {"SimpleParted": tied, "Long": long_woman, "Buzzed": buzzed}}
SHIFT = {("woman", "SimpleParted"): at(0, .025, .02),
         ("woman", "Buzzed"): at(0, .025, .02)}  # the game moves these back


def pieces(bm):
    """The vertices of each lock and of the cap."""
    left = dict.fromkeys(bm.verts)
    while left:
        piece, wave = [], [left.popitem()[0]]
        while wave:
            v = wave.pop()
            piece.append(v)
            near = [o for e in v.link_edges for o in [e.other_vert(v)] if o in left]
            wave += near
            for o in near:
                del left[o]
        yield piece


def strand_spot(point, _):
    """Where a point of the hair lies on the picture of waves: from the front round to the back, the same on both sides,
    and along the strands from the crown (the upper edge) down."""
    from_middle = point - MIDDLE
    turn = math.atan2(abs(point.x), -point.y) / math.pi
    down = .17 * math.acos(max(0, from_middle.normalized().z)) + max(0, -from_middle.z)
    return turn, 1 - min(1, down / STRAND)


def under_hat(bm):
    """Presses hair to the head toward a hat's rim, and cuts off what lies inside the hat. Every hat's rim is at one
    height (see people_clothes)."""
    for v in bm.verts:
        wide, deep, forward = skull(v.co.z)
        place, size = math.hypot(v.co.x / wide, (v.co.y + forward) / deep), (wide + deep) / 2
        off, most = (place - 1) * size, np.interp(v.co.z, (1.45, 1.55, 1.625), (.10, .030, .009))
        if off > 0:
            closer = (1 + most * (1 - math.exp(-off / most)) / size) / place
            v.co.x, v.co.y = v.co.x * closer, (v.co.y + forward) * closer - forward
    tips = [v for piece in pieces(bm) if min(v.co.z for v in piece) > 1.64 for v in piece]
    bmesh.ops.delete(bm, geom=tips, context="VERTS")
    bmesh.ops.delete(bm, geom=[f for f in bm.faces if min(v.co.z for v in f.verts) > 1.69], context="FACES")


def build_hair(figure, style, hat=False):
    bm = STYLES[figure][style]()
    if hat:
        under_hat(bm)
    if STYLES[figure][style] is tied:
        knot(bm, *((1.568, .185) if hat else (1.775, .145)))  # a hat leaves it a place only in the neck
    bmesh.ops.translate(bm, verts=bm.verts, vec=SHIFT.get((figure, style), at(0, 0, 0)))
    return bm
