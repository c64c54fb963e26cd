"""Turns collected pieces into light, shaded meshes and writes them as one .glb with its coarser copies."""
import math
import random
import time

import bmesh
import bpy
from mathutils import Matrix, Vector
from mathutils.bvhtree import BVHTree

import glb
from kit import Model

SHADOW = Vector((.16, .25, .30))  # what a fully shaded corner keeps of red, green, blue
WORN = 1.45                       # how much lighter than its faces an edge is that hands and feet have worn
BIG, INSET = 3, .42               # square metres from which a face gets a second outline, and how far inside the first
ROOM = .7                         # metres of free air in which somebody could stand and look
FAR, FAR_MANY = (.045, .085), (.07, .16)  # a coarser copy leaves out pieces smaller than this part of the model
SMALL = 9                                 # the level of what is small on the screen, see read_glb.cpp
sockets = {}                      # building id to door sockets, of all models built so far
OPEN, BLOCKED = (None, math.inf), (None, 0)


def directions(count):
    """Evenly spread directions of the upper half, the highest first."""
    for i in range(count):
        z = 1 - (i + .5) / count
        r = math.sqrt(1 - z * z)
        yield Vector((r * math.cos(i * 2.4), r * math.sin(i * 2.4), z))


def look_along(tree, point, direction, grounded):
    """The face that a look from here meets, and how far off: OPEN if it gets out, BLOCKED by the ground or a solid."""
    spot, normal, face, distance = tree.ray_cast(point, direction)
    ground = -point.z / direction.z if grounded and direction.z < 0 else math.inf
    if spot is None or distance > ground:
        return OPEN if ground > 12 else BLOCKED
    return (face, distance) if normal.dot(direction) < 0 else BLOCKED  # a back side: the look began inside a solid


def lift_boards(m):
    """From far away a board is a card at its middle. One that lies on or in something larger moves to where the board's
    outer face was: in the middle it would sink in there, or flicker."""
    spots, faces, sizes, boards = [], [], [], []
    for bm, leafy in [(m.bm, m.leafy)] + [(part[0], part[3]) for part in m.parts.values()]:
        bm.normal_update()
        for face in bm.faces:
            half = face.normal * face[leafy] / 2000
            if face[leafy] > 1:
                boards.append((face, half, len(faces)))
                face[leafy] = 1
            for side in (1, -1) if half.length else (1,):  # here a board has both its faces
                faces.append([len(spots) + i for i in range(len(face.verts))][::side])
                spots += [v.co + half * side for v in face.verts]
                sizes.append(face.calc_area())
    tree = BVHTree.FromPolygons(spots, faces) if boards else None
    for face, half, own in boards:
        middle = face.calc_center_median()
        near = [normal.dot(face.normal) for point in (middle, *(v.co.lerp(middle, .3) for v in face.verts))
                for _, normal, other, _ in tree.find_nearest_range(point, half.length + .01)
                if other not in (own, own + 1) and sizes[other] > sizes[own] and abs(normal.dot(face.normal)) > .9]
        out = sum(near) if abs(sum(near)) > .5 else middle.dot(face.normal) + .001  # right in it: away from the model's middle
        for vert in face.verts if near else ():
            vert.co += half if out > 0 else -half


def drop_hidden(m, grounded):
    """Deletes the faces that nobody can see: no look from them gets out, or across a room to a face that is seen."""
    faces = sorted(m.bm.faces, key=lambda f: f[m.leafy])
    solid = [f for f in faces if not f[m.leafy]]
    m.bm.verts.index_update()
    tree = BVHTree.FromPolygons([v.co for v in m.bm.verts], [[v.index for v in f.verts] for f in solid])
    looks, dice = list(directions(400)), random.Random(1)
    seen, across = set(), {}
    for i, face in enumerate(faces):
        turn, middle = Vector((0, 0, 1)).rotation_difference(face.normal), face.calc_center_median()
        for look in looks:
            a, b = dice.choice(face.edges).verts  # what shows of a face mostly shows along its rim
            point = a.co.lerp(b.co, dice.random()).lerp(middle, .01 + .6 * dice.random() ** 3)
            side = dice.choice((-1, 1)) if face[m.leafy] else 1
            met, distance = look_along(tree, point + face.normal * .002 * side, turn @ look * side, grounded)
            if distance == math.inf:
                seen.add(i)
                break
            if distance > ROOM:
                across.setdefault(met, set()).add(i)
    wave = list(seen)
    while wave:
        fresh = across.get(wave.pop(), set()) - seen
        seen |= fresh
        wave += fresh
    bmesh.ops.delete(m.bm, geom=[f for i, f in enumerate(faces) if i not in seen], context='FACES')


def merge_flat(m):
    """Joins neighbours that lie in one plane and have one paint."""
    bmesh.ops.remove_doubles(m.bm, verts=m.bm.verts, dist=.0005)
    for edge in m.bm.edges:
        edge.seam = len({f[m.ink] for f in edge.link_faces}) > 1
    bmesh.ops.dissolve_limit(m.bm, angle_limit=.01, verts=m.bm.verts, edges=m.bm.edges, delimit={'SEAM'})


def flicker(m, grounded):
    """Places where two faces lie on each other and look the same way: they would flicker in the game."""
    tree = BVHTree.FromBMesh(m.bm)
    looks = list(directions(20))
    for face in m.bm.faces:
        turn, middle = Vector((0, 0, 1)).rotation_difference(face.normal), face.calc_center_median()
        for vert in face.verts:
            point = vert.co.lerp(middle, .3)
            for _, normal, other, _ in tree.find_nearest_range(point, .001):
                if other != face.index and normal.dot(face.normal) > .999 and not face[m.leafy] and any(
                        look_along(tree, point + normal * .002, turn @ look, grounded) == OPEN for look in looks):
                    yield point


def light_at(tree, point, normal, reach, foot, grounded, above=.004):
    """Brightness of a corner: darker with walls closer than `reach`, and lower than `foot` above the ground. What stands
    out less than `above` casts no shade."""
    turn, dark, looks = Vector((0, 0, 1)).rotation_difference(normal), 0, list(directions(24))
    for look in looks:
        look = turn @ look
        distance = tree.ray_cast(point + normal * above, look, reach)[3]
        if distance is not None:
            dark += 1 - distance / reach
        elif grounded and point.z + look.z * reach < 0:
            dark += .4  # the ground
    return (1 - .9 * dark / len(looks)) * (.75 + .25 * min(1, max(0, point.z) / foot) if grounded else 1)


def soft_normal(face, corner, leafy):
    """Round where faces meet gently, the big face winning, so that a bevel looks like a curve. Leaves look up."""
    if face[leafy]:
        return (face.normal * (-1 if face.normal.z < -.1 else 1) + Vector((0, 0, .5))).normalized()
    near = [f for f in corner.vert.link_faces if f.normal.dot(face.normal) > .2 and not f[leafy]]
    return sum((f.normal * f.calc_area() for f in near), face.normal * 1e-6).normalized()


def worn(face):
    """Whether it is a bevel: a narrow strip between two faces that both fall away from it."""
    if len(face.verts) != 4:
        return False
    long = sorted(face.edges, key=lambda e: -e.calc_length())[:2]
    if face.calc_area() > .13 * long[0].calc_length():
        return False
    others = [next((f for f in edge.link_faces if f != face), None) for edge in long]
    return all(f and e.is_convex and .35 < face.normal.dot(f.normal) < .97 for e, f in zip(long, others))


def with_neighbours(m, joins):
    """A tree of the model with its like at its sides: `joins` is how far off, along x and y."""
    spots, faces = [v.co for v in m.bm.verts], [[v.index for v in f.verts] for f in m.bm.faces]
    steps = [(x, y) for x in (0, -joins[0], joins[0]) for y in (0, -joins[1], joins[1])]
    steps = list(dict.fromkeys(steps))
    return BVHTree.FromPolygons([s + Vector((*step, 0)) for step in steps for s in spots],
                                [[i + k * len(spots) for i in f] for k in range(len(steps)) for f in faces])


def outline_within(face):
    """Where the corners of a second outline lie, INSET from the first; None where there is no room for it. An edge too short to
    move in as far, such as a bevel's end, shrinks to a point: else it would turn over, a dark speck that flickers."""
    spots, count = [v.co.copy() for v in face.verts], len(face.verts)
    sides = [spots[(i + 1) % count] - spots[i] for i in range(count)]
    long = [i for i in range(count) if sides[i].length > INSET / 2]
    corners = {}
    for last, i in zip(long[-1:] + long[:-1], long):
        before, along = sides[last].normalized(), sides[i].normalized()
        corners[i] = spots[i] + face.normal.cross(along) * INSET
        turn = before.cross(along).dot(face.normal)
        if abs(turn) > .02:  # where both lines meet once they have moved in
            from_last = spots[last] + face.normal.cross(before) * INSET - corners[i]
            corners[i] += along * (before.cross(from_last).dot(face.normal) / turn)
    if len(long) < 3 or any((corners[j] - corners[i]).dot(sides[i]) <= 0 for i, j in zip(long, long[1:] + long[:1])):
        return None
    return {face.verts[i]: corners[next(j % count for j in range(i, i + count) if j % count in corners)] for i in range(count)}


def shaded_corners(m, grounded):
    """Big faces whose corners lie in the shade of eaves and ground: their middle needs corners of its own."""
    tree = BVHTree.FromBMesh(m.bm)

    def light(face, point):
        return light_at(tree, point, face.normal, 1.5, 1.2, grounded)
    for face in [f for f in m.bm.faces if not f[m.leafy] and f.calc_area() > BIG]:
        middle = face.calc_center_median()
        if light(face, middle) > .12 + sum(light(face, v.co.lerp(middle, .12)) for v in face.verts) / len(face.verts):
            yield face


def shade(m, grounded, joins=()):
    """Bakes the light into the colors. Returns rows of place, color and normal, and the faces as numbers of rows."""
    size = max(max(v.co[i] for v in m.bm.verts) - min(v.co[i] for v in m.bm.verts) for i in range(3))
    alone, lights, rows, faces = BVHTree.FromBMesh(m.bm), {}, {}, []
    joined = with_neighbours(m, joins) if joins else alone
    for face in m.bm.faces:
        middle, corners = face.calc_center_median(), []
        edge = WORN if not m.far and not face[m.leafy] and worn(face) else 1
        at_end = joins and any(step and (abs(face.normal[i]) > .9 or abs(middle[i]) > step / 2 - .01)
                               for i, step in enumerate(joins))  # seen where a row ends
        for corner in face.loops:
            normal = soft_normal(face, corner, m.leafy)
            spot = corner.vert.index, *(round(n, 1) for n in normal)  # smooth neighbours share one light
            if spot not in lights:
                point = corner.vert.co.lerp(middle, .12)
                lights[spot] = light_at(alone if at_end else joined, point, normal, reach=min(1.5, size * .25), foot=min(1.2, size * .2),
                                        grounded=grounded, above=.07 if joins else .004)
            color = [min(1, edge * c * (s + (1 - s) * lights[spot])) for c, s in zip(corner[m.color], SHADOW)]
            row = tuple(round(n, 3) for n in (*corner.vert.co, *color, corner[m.color][3], *normal))
            corners.append(rows.setdefault(row, len(rows)))
        faces.append(corners)
    return list(rows), faces


def finish(m, name, grounded=True, joins=()):
    """Turns the collected pieces into one object with one material; None if there are none."""
    if grounded:
        for vert in m.bm.verts:
            vert.co.z = max(vert.co.z, 0)
    m.bm.normal_update()
    drop_hidden(m, grounded)
    merge_flat(m)
    if not m.bm.faces:
        return None
    m.bm.normal_update()
    m.bm.verts.index_update()
    for spot in [] if m.far else list(flicker(m, grounded))[:3]:
        print(f'{name}: two faces on each other near ({spot.x:.2f}, {spot.y:.2f}, {spot.z:.2f})')
    outlines = [] if m.far or joins else [(f, outline_within(f)) for f in shaded_corners(m, grounded)]
    if big := [(f, outline) for f, outline in outlines if outline]:
        bmesh.ops.inset_individual(m.bm, faces=[f for f, _ in big], thickness=INSET, use_even_offset=True)
        for face, outline in big:
            for vert in face.verts:
                vert.co = next(outline[v] for v in (e.other_vert(vert) for e in vert.link_edges) if v in outline)
        bmesh.ops.remove_doubles(m.bm, verts=[v for f, _ in big for v in f.verts], dist=.0005)
        m.bm.normal_update()
        m.bm.verts.index_update()
    rows, faces = shade(m, grounded and not joins, joins)
    mesh = bpy.data.meshes.new(name)
    mesh.from_pydata([row[:3] for row in rows], [], faces)
    colors = mesh.color_attributes.new('Color', 'FLOAT_COLOR', 'POINT')
    colors.data.foreach_set('color', [n for row in rows for n in row[3:7]])
    mesh.color_attributes.render_color_index = 0
    mesh.polygons.foreach_set('use_smooth', [True] * len(faces))
    mesh.use_auto_smooth = True
    mesh.normals_split_custom_set_from_vertices([row[7:] for row in rows])
    mesh.materials.append(material('leaves' if any(f[m.leafy] for f in m.bm.faces) else 'paint'))
    thing = bpy.data.objects.new(name, mesh)
    bpy.context.scene.collection.objects.link(thing)
    thing['normals'] = [n for row in rows for n in row[7:]]
    return thing


def material(name):
    """Rough and colored by the vertices. Leaves are drawn from both sides, what glows shines by itself."""
    if name in bpy.data.materials:
        return bpy.data.materials[name]
    made = bpy.data.materials.new(name)
    made.use_nodes, made.use_backface_culling = True, name == 'paint'
    surface = made.node_tree.nodes['Principled BSDF']
    surface.inputs['Roughness'].default_value = .9
    surface.inputs['Alpha'].default_value = .3 if name == 'glass' else 1
    surface.inputs['Emission Strength'].default_value = .6 if name == 'glow' else 0
    colors = made.node_tree.nodes.new('ShaderNodeVertexColor')
    colors.layer_name = 'Color'
    made.node_tree.links.new(colors.outputs['Color'], surface.inputs['Base Color'])
    made.node_tree.links.new(colors.outputs['Color'], surface.inputs['Emission'])
    return made


def triangles(thing):
    return sum(len(p.vertices) - 2 for p in thing.data.polygons)


def assemble(order, far=0, small=False):
    """Runs the recipe. Returns its objects, the main one first; moving parts lie about their own pivot. Where there are
    too many triangles, worn edges are left to the thickest pieces."""
    edges = .09
    while True:
        m = Model(far, edges=edges, small=small)
        order.recipe(m)
        things = list(objects(m, order.path.split('/')[-1], order.grounded, order.joins))
        over = sum(map(triangles, things)) - order.budget
        if far or over <= 0 or not m.worn:
            order.openings = m.openings
            return things
        edges = sorted(m.worn)[min(len(m.worn) - 1, over // 8 + len(m.worn) // 10)]
        for thing in things:
            bpy.data.meshes.remove(thing.data)


def objects(m, name, grounded=True, joins=()):
    """The collected pieces as objects, each part about its own pivot."""
    if m.far:
        lift_boards(m)
    if m.bm.faces:
        thing = finish(m, name, grounded, joins)
        if thing:
            yield thing
    for part, (m.bm, m.color, m.ink, m.leafy, pivot, look) in m.parts.items():
        thing = finish(m, part, grounded, joins) if m.bm.faces else None
        if thing:
            thing.data.transform(Matrix.Translation(-pivot))
            thing.location = pivot
            if look:
                thing.data.materials[0] = material(look)
            yield thing


def bounds(things):
    spots = [t.location + v.co for t in things for v in t.data.vertices]
    return [Vector(f(s[i] for s in spots) for i in range(3)) for f in (min, max)]


def fit(order, things, box):
    """Brings the things to the height and middle that were ordered, measured by `box`."""
    low, high = box
    size = order.tall / (high.z - low.z) if order.tall else 1
    slim = min(1, order.wide / (size * max(high.x - low.x, high.y - low.y))) if order.wide else 1
    change = Matrix.Diagonal((size * slim, size * slim, size, 1))
    move = Vector((-(low.x + high.x) / 2, -(low.y + high.y) / 2, 0)) if order.center else Vector()
    for thing in things:
        moving = thing.location.length > 0
        thing.data.transform(change @ Matrix.Translation(Vector() if moving else move))
        thing.location = change @ (thing.location + move) if moving else Vector()


def socket(spot, turn, box):
    """An opening as the game's list of door sockets has it: from the middle of the bounds, in the game's axes."""
    x, y, z = spot - Vector(((box[0].x + box[1].x) / 2, (box[0].y + box[1].y) / 2, 0))
    return {'x': round(x, 3), 'y': round(z, 3), 'z': round(-y, 3), 'yaw': round(turn % 360, 1)}


# What is sold, by its folder: it gets a companion picture of this kind.
SOLD = {'assets/models/farm/Buildings/': 'building', 'assets/models/farm/Props/': 'building', 'assets/models/farm/Plants/': 'small',
        'assets/models/farm/': 'tile', 'assets/On_build/': 'building', 'assets/models/decor/': 'building',
        'assets/models/vehicles/': 'vehicle', 'assets/models/animals/': 'animal', 'assets/models/crops/': 'small'}


def picture_of(order):
    """Which kind of companion picture a model gets, '' for none."""
    if order.picture is not None:
        return order.picture
    return next((kind for folder, kind in SOLD.items() if order.path.startswith(folder)), '')


def draw_companion(order, things, path):
    import icons  # loads what only pictures need
    beside = []
    if order.along:
        m = Model()
        order.along(m)
        beside = list(objects(m, 'beside', order.grounded))
    icons.companion(things + beside, picture_of(order), path)
    for thing in beside:
        bpy.data.meshes.remove(thing.data)


def build(order, folder):
    """Writes the model with its coarser copies and prints what it costs."""
    start, copies, costs, box = time.time(), [], [], None
    for level, detail in enumerate((0, *(FAR_MANY if order.many else FAR))):
        small = order.small and level == 2
        if level and not (costs[0] > 300 or order.many and level == 1 or small):
            break
        things = assemble(order, detail and max((box[1] - box[0])) * detail, small)
        if not things:
            break
        box = box if box and not order.tall else bounds(things)
        fit(order, things, box)
        if not level and order.building:
            sockets[order.building] = [socket(*opening, box) for opening in order.openings]
        if small:  # what spares little is not worth its memory
            before = {name.rsplit('_LOD', 1)[0]: triangles(t) for name, t in copies}
            things = [t for t in things if triangles(t) * 3 < before[t.name.split('.')[0]] * 2]
        costs.append(sum(map(triangles, things)))
        copies += [(t.name.split('.')[0] + (f'_LOD{SMALL if small else level}' if level else ''), t) for t in things]
    whole = order.path.startswith('scenes/') or order.path.endswith('.gltf')  # these paths have their ending, or none
    glb.write(f'{folder}/{order.path}{"" if whole else ".glb"}', copies, order.scale, order.yaw)
    if picture_of(order):  # of a vehicle's four bodies it shows the first
        shown = [t for name, t in copies if '_LOD' not in name and name[-3:] not in ('_V2', '_V3', '_V4')]
        draw_companion(order, shown, f'{folder}/{order.path}.png')
    low, high = bounds([t for name, t in copies if '_LOD' not in name])
    over = ' TOO MANY' if costs[0] > order.budget else ''
    print(f'  {order.path.split("/")[-1]}: {" / ".join(map(str, costs))} triangles of {order.budget}{over}, '
          f'{" x ".join(f"{d:.2f}" for d in high - low)} m, {time.time() - start:.2f} s')
    for _, thing in copies:
        bpy.data.meshes.remove(thing.data)
