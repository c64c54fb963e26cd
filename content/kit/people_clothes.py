"""Garments: shells that lie on a figure's own clothes, so that they fit it in every pose.

A garment's colour is the picture of its fabric; its vertices only carry shade, for the game may dye it or exchange
the picture. Each is one mesh, its corners placed on the fabric in metres: REPEAT of them are one picture.
"""
import math

import bmesh
import bpy
import numpy as np
from mathutils import Matrix

from people import COLOURS, FIGURES, band, blob, bridge, build_body, build_braces, cap, curve, ring, surface
from people_rig import ARM_REST, BONE_INDEX, at

REPEAT = .24
WHITE = dict.fromkeys(COLOURS, "ffffff") | {"button": "6a6a6a", "strap": "b9b9b9", "sole": "5a5a5a",
                                            "cuffs": "d6d6d6", "cuff": "dadada",
                                            "collar": "e6e6e6"}


def shell_of(figure, colours, puff, far, keep=lambda middle: True, hem=.008):
    """The parts of the body's surface that have one of the colours, lifted off by `puff`, their hems turned in.

    For far away (`far`, see build_body) nothing is sewn on it: only the coarse shape of the body that
    is drawn there too."""
    bm = build_body(FIGURES[figure], far)
    wanted = {COLOURS.index(c) for c in colours}
    middles = {f: f.calc_center_median() for f in bm.faces}
    bmesh.ops.delete(bm, geom=[f for f in bm.faces if f.material_index not in wanted or not keep(middles[f])],
                     context="FACES")
    bm.normal_update()
    for v, away in [(v, v.normal.copy()) for v in bm.verts]:
        v.co += away * puff
    if far > 1:
        return bm
    rims = [e for e in bm.edges if e.is_boundary]
    inward = {v: -v.normal * (puff + hem) for e in rims for v in e.verts}
    colour = {e: e.link_faces[0].material_index for e in rims}
    made = bmesh.ops.extrude_edge_only(bm, edges=rims)["geom"]
    moved = [v for v in made if isinstance(v, bmesh.types.BMVert)]
    for v in moved:
        old = next(o for e in v.link_edges for o in [e.other_vert(v)] if o in inward)
        v.co += inward[old]
    for f in (g for g in made if isinstance(g, bmesh.types.BMFace)):
        f.material_index = next((colour[e] for e in f.edges if e in colour), f.material_index)
    bm.normal_update()
    return bm


def on_fabric(point, face):
    """Lays a corner of a face on the fabric as it would be cut: sleeves along the arm, all else by front,
    back and sides."""
    x, y, z = point
    nx, ny, nz = map(abs, face.normal)
    if abs(face.center.x) > .2 and 1 < face.center.z < 1.4:
        a, away, down = math.radians(ARM_REST), abs(x) - .165, 1.285 - z
        along, across = away * math.sin(a) + down * math.cos(a), away * math.cos(a) - down * math.sin(a)
        return (y if nx * math.cos(a) + nz * math.sin(a) > ny else across) / REPEAT, along / REPEAT
    return (y if nx > ny else x) / REPEAT, z / REPEAT


def shirt_man(far):
    """A flannel shirt, worn open at the neck and over the trousers, its sleeves rolled up."""
    bm = shell_of("man", ("shirt", "cuff"), .011, far)
    if far:
        return bm
    skin = surface(bm)
    band(bm, skin, curve([(0, .975, .2), (0, 1.30, .2)], 8), .036, .006, "cuff")
    for i in range(5):
        spot, up, *_ = skin[0].find_nearest(at(0, 1.01 + i * .068, .2))
        blob(bm, spot + up * .009, (.009, .009, .005), "Spine02", "button", fine=False)
    for sign in (1, -1):
        band(bm, skin, curve([(sign * .088, 1.13, .2), (sign * .088, 1.21, .2)], 3), .078, .007, "cuff", 3)
        band(bm, skin, curve([(sign * .086, 1.205, .2), (sign * .086, 1.222, .2)], 2), .086, .010, "collar", 3)
    collar(bm, .020)
    return bm


def shirt_woman(far):
    """A soft shirt with a round collar and a row of buttons."""
    bm = shell_of("woman", ("shirt", "cuff"), .010, far)
    if far:
        return bm
    skin = surface(bm)
    for i in range(4):
        spot, up, *_ = skin[0].find_nearest(at(0, 1.04 + i * .07, .2))
        blob(bm, spot + up * .004, (.009, .009, .005), "Spine02", "button", fine=False)
    collar(bm, .014)
    return bm


def collar(bm, thick):
    """A folded collar around the neckerchief, open in front."""
    weights = bm.verts.layers.deform.verify()
    rows = []
    for i, a in enumerate(np.linspace(math.radians(18), math.radians(342), 15)):
        side, front = math.sin(a), math.cos(a)
        drop = .050 + .022 * max(0, front) ** 2
        inner, outer = (at(side * (.112 + w), h, front * (.106 + w) + .004) for w,
                        h in ((0, 1.395), (.034, 1.395 - drop)))
        top = at(side * .126, 1.402, front * .120 + .004)
        under = outer + at(-side * thick * .6, -.008, -front * thick * .6)
        row = [bm.verts.new(p) for p in (inner, top, outer, under)]
        for v in row:
            v[weights][BONE_INDEX["Spine02"]] = 1
        rows.append(row)
    for a, b in zip(rows, rows[1:]):
        for i in range(3):
            bm.faces.new((a[i], b[i], b[i + 1], a[i + 1])).material_index = COLOURS.index("collar")


def trousers(figure, far):
    """Sturdy trousers with a waistband, two pockets and turned-up legs."""
    bm = shell_of(figure, ("trousers",), .008, far)
    if far:
        return bm
    skin = surface(bm)
    top = .962 if figure == "man" else .975
    wide, deep = (.2, .15) if figure == "man" else (.175, .14)
    waist = [(math.sin(a) * wide, top - .022, math.cos(a) * deep) for a in np.linspace(0, math.tau, 25)]
    band(bm, skin, [at(*p) for p in waist], .040, .006, "cuff")
    spot, up, *_ = skin[0].find_nearest(at(0, top - .022, .2))
    blob(bm, spot + up * .010, (.013, .013, .006), "Hips", "button", fine=False)
    for sign in (1, -1):
        band(bm, skin, curve([(sign * .12, .76, -.2), (sign * .12, .86, -.2)], 3), .095, .006, "cuff", 3)
        band(bm, skin, curve([(sign * .08, .905, .2), (sign * .155, .845, .12)], 4), .016, .005, "cuff")
    return bm


def overalls(far):
    """Trousers with a bib and braces, over whichever shirt is worn."""
    bm = trousers("woman", far)
    above = build_braces(surface(build_body(FIGURES["woman"], far)), True, .010, (13, 9, 5)[far])
    mesh = bpy.data.meshes.new("above")
    above.to_mesh(mesh)
    bm.from_mesh(mesh)
    return bm


def boots(figure, far):
    """Work boots with straps over the instep."""
    bm = shell_of(figure, ("boots", "cuffs", "sole"), .007, far, hem=.016)
    for v in bm.verts:
        v.co.z = max(v.co.z, 0)
    if far:
        return bm
    skin = surface(bm)
    for sign in (1, -1):
        for height, reach in ((.10, .09), (.135, .05)):
            path = [at(sign * (.105 + side * .083), height - .030 * abs(side),
                       .04 + reach * (1 - side * side)) for side in np.linspace(-1, 1, 7)]
            band(bm, skin, path, .022, .006, "strap")
        spot, up, *_ = skin[0].find_nearest(at(sign * .19, .09, .08))
        blob(bm, spot + up * .008, (.010, .012, .012), ("Left" if sign > 0 else "Right") + "Foot", "button",
             fine=False)
    return bm


def crown(bm, rows, colour, sides=16):
    """Rings around the head: height, half width, half depth, forward, colour above. A hat's rim lies between 1.66 and
    1.69 m and closes to the head: hair is cut for that (under_hat in people_hair)."""
    rings = [ring(bm, [at(math.sin(a) * w, y, math.cos(a) * d + fwd) for a in np.linspace(0, math.tau, sides + 1)[:-1]],
                  "Head")
             for y, w, d, fwd, _ in rows]
    for row, a, b in zip(rows, rings, rings[1:]):
        bridge(bm, a, b, row[4] or colour)
    return rings


def cap_man():
    """A flat cap with a stiff peak."""
    bm = bmesh.new()
    rings = crown(bm, [(1.672, .150, .154, .002, ""), (1.668, .176, .176, .002, "cuff"),
                       (1.700, .178, .178, .002, ""), (1.745, .182, .186, .008, ""),
                       (1.795, .158, .166, .014, ""), (1.822, .098, .104, .012, "")], "shirt")
    cap(bm, rings[-1], "shirt")
    weights, rows = bm.verts.layers.deform.verify(), []
    for a in np.linspace(-62, 62, 9):  # the peak
        s, c = math.sin(math.radians(a)), math.cos(math.radians(a))
        out = .105 * max(0, math.cos(math.radians(a * 1.38))) ** .7
        root, edge = at(s * .170, 1.690, c * .170 + .002), at(s * (.170 + out * .5), 1.672 - out * .22,
                                                              c * .170 + out + .002)
        rows.append([bm.verts.new(p) for p in (root, edge, edge - at(0, .012, 0), root - at(0, .020, 0))])
        for v in rows[-1]:
            v[weights][BONE_INDEX["Head"]] = 1
    for a, b in zip(rows, rows[1:]):
        for i in range(3):
            bm.faces.new((a[i + 1], b[i + 1], b[i], a[i])).material_index = COLOURS.index("cuff")
    blob(bm, at(0, 1.826, .012), (.014, .010, .014), "Head", "strap", fine=False)
    return bm


def straw_hat():
    """A wide straw hat with a band; its brim dips in front and behind."""
    bm = bmesh.new()
    rings = crown(bm, [(1.690, .148, .152, .0, ""), (1.676, .325, .325, .0, ""), (1.690, .330, .330, .0, ""),
                       (1.708, .180, .180, .0, "button"),
                       (1.742, .174, .176, .0, ""), (1.790, .166, .168, .0, ""), (1.836, .142, .146, .0, ""),
                       (1.850, .080, .084, .0, "")], "shirt")
    cap(bm, rings[-1], "shirt")
    for brim in rings[1:3]:
        for v in brim:
            v.co.z += .030 * (v.co.x / .33) ** 2 - .022 * (v.co.y / .33) ** 2
    return bm


def rib(bm, rows, left, wide, high, colour):
    """A raised seam from front to back over a crown of such rings."""
    side = [(y, d * math.sqrt(1 - (left / w) ** 2), fwd) for y, w, d, fwd, _ in rows if w > abs(left) * 1.2]
    path = [at(left, y, deep + fwd) for y, deep, fwd in side] + [at(left, y, fwd - deep) for y, deep, fwd in side[::-1]]
    if left:
        path.insert(len(side), at(left, rows[-1][0] - .004, rows[-1][3]))
    last = None
    for spot in path:
        up = (spot - at(left * .4, 1.70, 0)).normalized()
        verts = ring(bm, [spot + at(x * wide / 2, 0, 0) + up * lift for x, lift in ((1, -.012), (.7, high), (-.7, high), (-1, -.012))],
                     "Head")
        if last:
            bridge(bm, last, verts, colour)
        last = verts


def disc(bm, middle, radius, rows, turn=0, sides=12):
    """A round thing that looks ahead, turned about its upright axis. Rows: how far out, its share of the radius, colour."""
    last, colour = None, ""
    for out, share, next_colour in rows:
        spots = [Matrix.Rotation(math.radians(turn), 3, "Z") @ at(math.sin(a) * radius * share, math.cos(a) * radius * share, out)
                 for a in np.linspace(0, math.tau, sides + 1)[:-1]]
        circle = ring(bm, [middle + spot for spot in spots], "Head")
        if last:
            bridge(bm, last, circle, colour)
        last, colour = circle, next_colour
    cap(bm, last, colour)


def leather_helmet(far):
    """A flyer's leather helmet with a woollen edge, its goggles pushed up."""
    bm = bmesh.new()
    rows = [(1.678, .150, .154, .0, "collar"), (1.666, .176, .178, .0, "collar"),
            (1.680, .193, .195, .0, "collar"), (1.702, .190, .192, .0, "collar"),
            (1.712, .181, .183, .0, ""), (1.733, .181, .183, .0, "strap"), (1.762, .177, .180, .0, ""),
            (1.815, .137, .144, .0, ""), (1.842, .070, .076, .0, "")]
    rings = crown(bm, rows, "shirt", sides=8 if far > 1 else 16)
    cap(bm, rings[-1], "shirt")
    for left in () if far else (-.075, .075):
        rib(bm, rows[6:], left, .020, .005, "cuff")
    for sign in (1, -1):
        disc(bm, at(sign * .060, 1.750, .160), .050, [(0, 1, "button"), (.030, 1, "button"), (.030, .76, "trousers")],
             sign * 20, (12, 8, 6)[far])
    return bm


def miners_helmet(far):
    """A hard hat with ribs, a brim that is wider in front, and a lamp."""
    bm = bmesh.new()
    rows = [(1.682, .150, .154, .0, "cuff"), (1.672, .212, .216, .0, "cuff"), (1.684, .214, .218, .0, ""),
            (1.700, .186, .190, .0, ""), (1.760, .180, .186, .0, ""), (1.815, .146, .154, .0, ""),
            (1.850, .080, .086, .0, "")]
    rings = crown(bm, rows, "shirt", sides=8 if far > 1 else 16)
    cap(bm, rings[-1], "shirt")
    for left, wide in () if far else ((0, .050), (-.085, .030), (.085, .030)):
        rib(bm, rows[3:], left, wide, .010, "shirt")
    for v in rings[1] + rings[2]:
        ahead = max(0, -v.co.y / .218) ** 3
        v.co.y -= .055 * ahead
        v.co.z -= .010 * ahead
    disc(bm, at(0, 1.765, .160), .046, [(0, .85, "strap"), (.045, .85, "strap"), (.052, 1, "button"), (.066, 1, "button"),
                                        (.066, .8, "glint")], sides=(12, 8, 6)[far])
    return bm


LEATHER = {"shirt": "7a5132", "cuff": "5f3d25", "collar": "ead9b6", "strap": "4a3020", "button": "c99a3f",
           "trousers": "7fb0b8"}
YELLOW = {"shirt": "f2bd2a", "cuff": "d39a1c", "strap": "4b4640", "button": "8b8f92", "glint": "fff4cf"}

# file: figure, builder (told whether it is for far away), and the fabric, or the colours of what has none
GARMENTS = {
    "shirts/franela_plaid": ("man", shirt_man, "plaid"),
    "shirts/shirt_female_1.2": ("woman", shirt_woman, "linen"),
    "pants/pants_blue": ("man", lambda far: trousers("man", far), "denim"),
    "pants/women_pants_female_1.2": ("woman", lambda far: trousers("woman", far), "canvas"),
    "pants/overalls": ("woman", overalls, "overalls"),
    "shoes/boots_brown": ("man", lambda far: boots("man", far), "leather"),
    "shoes/farmer_boots_female_1.2": ("woman", lambda far: boots("woman", far), "dark_leather"),
    "hats/cap_brown": ("man", lambda far: cap_man(), "tweed"),
    "hats/Women_farmer_hat_1.2": ("woman", lambda far: straw_hat(), "straw"),
    "hats/helmet_leather": ("woman", leather_helmet, LEATHER),
    "hats/helmet_mining": ("woman", miners_helmet, YELLOW),
}
ONE_SHAPE = {"hats/cap_brown", "hats/Women_farmer_hat_1.2"}  # simple enough for any distance
