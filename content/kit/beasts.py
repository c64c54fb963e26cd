"""Four-legged animals: one skeleton, one set of gaits, and a row of numbers for each kind.

    from beasts import *

    DOG = Build(shoulder=(0, -.2, .46), hip=(0, .22, .47), ...)
    creature('assets/models/pets/aslan_aw.glb', DOG, draw, clips, scale=.85)

`draw(m)` puts the hide onto a kit Model, in metres, the head toward -y. Its points follow the bones that are nearest.
Feet stand still on the ground while the animal moves at the speeds that its clips are given. content/make prints what
each clip's standing feet do. Clips are rows of (percent, ...) as the people's are: see people_rig.sample().
"""
import math
from dataclasses import dataclass
from pathlib import Path

import bpy
from mathutils import Matrix, Vector

import finish
from kit import *
from people import export, paint_material
from people_rig import FPS, basis, sample

LEGS = ('LeftFront', 'RightFront', 'LeftHind', 'RightHind')


@dataclass
class Build:
    """Places of joints as (x, y, z) in metres, for the left side; x is positive there."""
    hip: tuple            # middle of the pelvis
    shoulder: tuple       # middle between the shoulder blades
    neck: tuple           # where the head begins
    nose: tuple
    tail: tuple           # its root, middle and tip
    ear: tuple            # root and tip
    front: tuple          # shoulder joint, elbow, wrist, toe
    hind: tuple           # hip joint, knee, hock, toe
    limp: float = 0       # how far the back bends in a gallop, degrees more than the others

    def bones(self):
        mid = tuple((a + b) / 2 for a, b in zip(self.hip, self.shoulder))
        rows = {'Hips': (None, self.hip, mid), 'Spine': ('Hips', mid, self.shoulder), 'Neck': ('Spine', self.shoulder, self.neck),
                'Head': ('Neck', self.neck, self.nose), 'Tail': ('Hips', *self.tail[:2]), 'TailTip': ('Tail', *self.tail[1:])}
        for side, sign in (('Left', 1), ('Right', -1)):
            def at(p):
                return p[0] * sign, p[1], p[2]
            rows[side + 'Ear'] = 'Head', *map(at, self.ear)
            for end, joints, parent in (('Front', self.front, 'Spine'), ('Hind', self.hind, 'Hips')):
                for part, a, b, over in zip(('Upper', 'Lower', 'Foot'), joints, joints[1:], (parent, 'Upper', 'Lower')):
                    rows[side + end + part] = over if part == 'Upper' else side + end + over, at(a), at(b)
        return rows


def turned(pitch, yaw=0, roll=0):
    """Nose up, nose to the left, left side up, in degrees."""
    return (Matrix.Rotation(math.radians(yaw), 3, 'Z') @ Matrix.Rotation(math.radians(-pitch), 3, 'X') @
            Matrix.Rotation(math.radians(-roll), 3, 'Y'))


def pose(bones, clip, percent):
    """Where each bone begins and how it is turned from its rest."""
    rows, loop = clip['rows'], clip.get('loop', False)

    def row(name, size=3):
        plain = name.replace('Left', '').replace('Right', '')
        return sample(rows.get(name) or rows.get(plain) or [(0,) + (0,) * size], percent, loop)
    places, turns = {}, {}
    for name, (parent, start, _) in bones.items():
        if name.startswith(LEGS):
            continue
        pitch, yaw, roll = row(name)
        if name.startswith('Right'):
            yaw, roll = -yaw, -roll
        turns[name] = (turns[parent] if parent else Matrix.Identity(3)) @ turned(pitch, yaw, roll)
        places[name] = places[parent] + turns[parent] @ (Vector(start) - Vector(bones[parent][1])) if parent else Vector(start) + Vector(row('Move'))
    for leg in LEGS:
        upper, lower, foot = (leg + part for part in ('Upper', 'Lower', 'Foot'))
        parent, root, knee = bones[upper]
        ankle, toe = (Vector(p) for p in bones[foot][1:])
        places[upper] = places[parent] + turns[parent] @ (Vector(root) - Vector(bones[parent][1]))
        out, ahead, up, tip = row(leg, 4)
        turns[foot] = turned(tip)  # about the toe, so that a heel leaves the ground first
        goal = toe + Vector((out if leg.startswith('Left') else -out, -ahead, up)) + turns[foot] @ (ankle - toe)
        bend(places, turns, bones, (upper, lower, foot), goal)
    return places, turns


def bend(places, turns, bones, leg, goal):
    """Bends a leg at its middle joint, the way it is bent at rest, until its foot begins at the goal."""
    upper, lower, foot = leg
    a, b, c = (Vector(bones[part][1]) for part in leg)
    first, second, way = (b - a).length, (c - b).length, goal - places[upper]
    length = max(min(way.length, (first + second) * .998), abs(first - second) * 1.02)
    along, rest = way.normalized(), (c - a).normalized()
    out = b - a - (b - a).dot(rest) * rest
    toward = rest.rotation_difference(along) @ (out if out.length > 1e-4 else Vector((0, 1, 0)))
    toward = (toward - toward.dot(along) * along).normalized()
    share = (first ** 2 + length ** 2 - second ** 2) / (2 * first * length)
    places[lower] = places[upper] + first * (along * share + toward * math.sqrt(max(0, 1 - share ** 2)))
    places[foot] = places[upper] + along * length
    hint = out.normalized() if out.length > 1e-4 else Vector((0, 1, 0))
    for bone, child in ((upper, lower), (lower, foot)):
        turns[bone] = basis(places[child] - places[bone], toward) @ basis(Vector(bones[child][1]) - Vector(bones[bone][1]), hint).transposed()


def skeleton(bones, size):
    rig = bpy.data.objects.new('Rig', bpy.data.armatures.new('Rig'))
    bpy.context.collection.objects.link(rig)
    bpy.context.view_layer.objects.active = rig
    bpy.ops.object.mode_set(mode='EDIT')
    for name, (parent, start, end) in bones.items():
        bone = rig.data.edit_bones.new(name)
        bone.head, bone.tail = Vector(start) * size, Vector(end) * size
        bone.parent = rig.data.edit_bones[parent] if parent else None
        bone.align_roll((1, 0, 0))
    bpy.ops.object.mode_set(mode='OBJECT')
    return rig


def record(rig, bones, name, clip, size):
    """Writes a clip into an action of its own."""
    rig.animation_data_create()
    rig.animation_data.action = action = bpy.data.actions.new(name)
    action.use_fake_user = True
    frames = max(1, round(clip['seconds'] * FPS / 2))  # thirty a second are enough for paws
    for frame in range(frames + 1):
        places, turns = pose(bones, clip, 100 * frame / frames)
        for bone, (parent, start, _) in bones.items():
            posed = rig.pose.bones[bone]
            axes = posed.bone.matrix_local.to_3x3()
            own = turns[parent].transposed() @ turns[bone] if parent else turns[bone]
            posed.rotation_quaternion = (axes.transposed() @ own @ axes).to_quaternion()
            posed.keyframe_insert('rotation_quaternion', frame=frame * 2)
        hips = rig.pose.bones['Hips']
        hips.location = hips.bone.matrix_local.to_3x3().transposed() @ ((places['Hips'] - Vector(bones['Hips'][1])) * size)
        hips.keyframe_insert('location', frame=frame * 2)


def gait(speed, seconds, stand, phases, lift, reach=0, tip=35):
    """Rows of the four feet: on the ground they go back exactly as fast as the animal goes on. `stand` is the share of
    a stride that a foot is down, `phases` are the percents at which LEGS touch the ground."""
    rows, long = {}, speed * seconds * stand
    for leg, phase in zip(LEGS, phases):
        keys = []
        for i in range(41):
            t = i / 40
            if t <= stand:
                ahead, up, turn = long * (.5 - t / stand) + reach, 0, 0
            else:
                s = (t - stand) / (1 - stand)
                ease = s * s * (3 - 2 * s)
                ahead, up, turn = long * (ease - .5) + reach, lift * math.sin(math.pi * s) ** .8, -tip * math.sin(math.pi * min(1, s * 1.25)) ** 2
            keys.append(((phase + 100 * t) % 100, 0, ahead, up, turn))
        rows[leg] = sorted({round(k[0], 3): k for k in keys}.values())
    return rows


def walk(speed, seconds, lift=.07, **rows):
    """One foot after the other, the head nodding with each step of the front legs."""
    return dict(seconds=seconds, loop=True, speed=speed, rows={
        **gait(speed, seconds, .64, (25, 75, 0, 50), lift), 'Move': [(0, 0, 0, -.006), (12, 0, 0, .006), (25, 0, 0, -.006), (37, 0, 0, .006),
                                                                     (50, 0, 0, -.006), (62, 0, 0, .006), (75, 0, 0, -.006), (87, 0, 0, .006)],
        'Hips': [(0, 0, 3, 2), (50, 0, -3, -2)], 'Spine': [(0, 0, -5, -2), (50, 0, 5, 2)], 'Neck': [(10, -3, 0, 0), (35, 3, 0, 0), (60, -3, 0, 0), (85, 3, 0, 0)],
        'Head': [(0, 2, 1, 0), (50, 2, -1, 0)], 'Tail': [(0, 0, 10, 0), (50, 0, -10, 0)], 'TailTip': [(10, 0, 12, 0), (60, 0, -12, 0)], **rows})


def gallop(speed, seconds, lift=.13, bow=9, **rows):
    """Both hind feet, both front feet, and a moment in the air; the back bends and stretches."""
    return dict(seconds=seconds, loop=True, speed=speed, rows={
        **gait(speed, seconds, .3, (52, 62, 0, 10), lift, tip=50), 'Move': [(0, 0, 0, -.03), (30, 0, 0, .02), (55, 0, 0, -.02), (85, 0, 0, .05)],
        'Hips': [(0, -bow, 0, 0), (30, bow * .4, 0, 0), (60, bow, 0, 0), (90, -bow * .4, 0, 0)],
        'Spine': [(0, bow * 1.3, 0, 0), (45, -bow * .7, 0, 0), (70, -bow, 0, 0)], 'Neck': [(5, -8, 0, 0), (55, 6, 0, 0)], 'Head': [(5, 6, 0, 0), (55, -4, 0, 0)],
        'Tail': [(0, 28, 0, 0), (50, 14, 0, 0)], 'TailTip': [(10, 10, 0, 0), (60, -12, 0, 0)], 'Ear': [(0, -25, 0, 0), (50, -8, 0, 0)], **rows})


def hide(m, rings, color, sides=10, **how):
    """The body as one skin from tail to nose: rings are (y, z, half width, half height), each across the way that the
    row takes there."""
    sides = 6 if m.far else sides
    turns, out = [math.tau * (i + .5) / sides for i in range(sides)], []
    for i, (y, z, w, h) in enumerate(rings):
        a, b = rings[max(i - 1, 0)], rings[min(i + 1, len(rings) - 1)]
        way = Vector((0, b[0] - a[0], b[1] - a[1])).normalized()
        before = up if i else Vector((0, way.z, -way.y)) * (1 if way.y < 0 else -1)
        up = Vector((0, way.z, -way.y))
        up = up if up.dot(before) > 0 else -up
        out.append([(w * math.cos(t), y + up.y * h * math.sin(t), z + up.z * h * math.sin(t)) for t in turns])
    m.skin(out, color, **{'vary': 0, **how})


def limb(m, joints, thick, color, sides=7, **how):
    """One leg, on both sides, along its joints; thick gives the half width at each."""
    for side in (-1, 1):
        points = [Vector((side * x, y, z)) for x, y, z in joints]
        rings = [[p + Vector((w * math.cos(t), w * 1.15 * math.sin(t), 0)) for t in (math.tau * i / (4 if m.far else sides) for i in range(4 if m.far else sides))]
                 for p, w in zip(points, thick)]
        m.skin(rings, color, **{'vary': 0, **how})


def paint_over(m, mark):
    """Paints markings on: mark(place) answers None, or a color and how much of it (0 to 1)."""
    for face in m.bm.faces:
        for corner in face.loops:
            spot = mark(corner.vert.co)
            if spot:
                color, much = spot
                corner[m.color] = (*Vector(corner[m.color][:3]).lerp(paint(color), min(1, max(0, much))), corner[m.color][3])


def weights(place, bones, soft=4):
    """How much each of the nearest bones carries a point."""
    near = []
    for name, (_, start, end) in bones.items():
        a, b = Vector(start), Vector(end)
        along = max(0, min(1, (place - a).dot(b - a) / max((b - a).length_squared, 1e-9)))
        near.append((max((place - a.lerp(b, along)).length, .004), name))
    near = sorted(near)[:3]
    shares = {name: (near[0][0] / away) ** soft for away, name in near}
    total = sum(shares.values())
    return {name: share / total for name, share in shares.items() if share / total > .04}


def hang(thing, rig, bones, size, stiff=None):
    """Hangs a finished mesh on the skeleton. stiff(place) may name the one bone that a point follows: horns, eyes."""
    groups = {name: thing.vertex_groups.new(name=name) for name in bones}
    for vert in thing.data.vertices:
        own = stiff and stiff(vert.co)
        for name, share in ({own: 1} if own else weights(vert.co, bones)).items():
            groups[name].add([vert.index], share, 'REPLACE')
    thing.data.transform(Matrix.Scale(size, 4))
    thing.data.materials.clear()
    thing.data.materials.append(paint_material('Paint'))
    thing.parent = rig
    thing.modifiers.new('Skin', 'ARMATURE').object = rig


def soften(thing):
    """Makes a hide of the finished mesh: corners that meet share one normal and, unless a marking ends there, one color."""
    mesh, meeting = thing.data, {}
    colors, normals = mesh.color_attributes['Color'].data, thing['normals']
    for vert in mesh.vertices:
        meeting.setdefault(tuple(round(c, 3) for c in vert.co), []).append(vert.index)
    smooth = [Vector(normals[3 * i:3 * i + 3]) for i in range(len(mesh.vertices))]
    for corners in meeting.values():
        before = {i: Vector(colors[i].color) for i in corners}
        hues = {i: Vector(c[:3]).normalized() for i, c in before.items()}
        normal = sum((smooth[i] for i in corners), Vector()).normalized()
        for i in corners:
            alike = [before[k] for k in corners if hues[k].dot(hues[i]) > .985]
            colors[i].color = sum(alike, Vector((0, 0, 0, 0))) / max(1, len(alike))
            smooth[i] = normal if normal.length else smooth[i]
    mesh.normals_split_custom_set_from_vertices(smooth)
    thing['normals'] = [n for normal in smooth for n in normal]


def creature(path, build, draw, clips, scale=1, picture=False, budget=1500, stiff=None):
    """Writes an animal with its clips to `path` below the recipe's folder."""
    import sys
    folder = Path(sys.argv[1])
    bpy.ops.wm.read_factory_settings(use_empty=True)
    bpy.context.scene.render.fps = FPS
    bones, size, parts, costs = build.bones(), 1 / scale, [], []
    for level, far in enumerate((0, .05, .1)):
        m = Model(far * min(1, build.neck[2]))
        draw(m)
        thing = finish.finish(m, 'Body' + (f'_LOD{level}' if level else ''))
        soften(thing)
        costs.append(finish.triangles(thing))
        if not level and picture:
            import icons
            icons.companion([thing], 'animal', str(folder / Path(path).with_suffix('.png')))
        parts.append(thing)
    rig = skeleton(bones, size)
    for thing in parts:
        hang(thing, rig, bones, size, stiff)
    for name, clip in clips.items():
        record(rig, bones, name, clip, size)
    packed = (folder / path).with_suffix('.glb')
    export(packed, [rig, *parts], clips=True)
    packed.rename(folder / path)  # some paths end otherwise, the file is the same
    print(f'  {Path(path).stem}: {" / ".join(map(str, costs))} triangles of {budget}{" TOO MANY" if costs[0] > budget else ""}, clips {" ".join(clips)}')
    check_feet(rig, parts[0], clips, size)


def check_feet(rig, body, clips, size):
    """Prints how fast the standing feet go back, and the lowest point of a clip."""
    rest = [v.index for v in body.data.vertices if v.co.z < .012 * size]
    for name, clip in clips.items():
        if 'speed' not in clip:
            continue
        rig.animation_data.action, before, speeds, low = bpy.data.actions[name], None, [], 9
        for frame in range(0, round(clip['seconds'] * FPS) + 1, 2):
            bpy.context.scene.frame_set(frame)
            mesh = body.evaluated_get(bpy.context.evaluated_depsgraph_get()).data
            spots = {i: mesh.vertices[i].co / size for i in rest}
            low = min(low, *(p.z for p in spots.values()))
            if before:
                speeds += [(p.y - before[i].y) * FPS / 2 for i, p in spots.items() if p.z < .008 and before[i].z < .008]
            before = {i: p.copy() for i, p in spots.items()}
        middle = sorted(speeds)[len(speeds) // 2] if speeds else 0
        print(f'  {name}: standing feet {middle:.2f} m/s of {clip["speed"]}, lowest {low * 100:.1f} cm')
