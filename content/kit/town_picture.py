"""Draws the town from the files that the game reads, and counts what is in the picture.

    blender -b -noaudio --python town_picture.py -- PICTURE.png FROM TO [--night]     places are x,y,z of the game
"""
import json
import math
import sys
from pathlib import Path

sys.path.insert(0, str(Path(__file__).parent))
import bpy
import glb_reader
import studio
from kit import paint
from mathutils import Matrix, Vector

DATA = Path(__file__).resolve().parents[2] / 'data'
STREETS = Path(__file__).resolve().parents[1] / 'world/streets.json'
meshes = {}


def kit_place(x, y, z):
    return Vector((x, -z, y))


def turned(at, yaw, scale):
    return Matrix.Translation(kit_place(*at)) @ Matrix.Rotation(math.radians(yaw), 4, 'Z') @ Matrix.Scale(scale, 4)


def stand(place, parent, eye, scene):
    """Puts a place and its children into the scene. Returns the triangles, at full detail and as the game would draw them."""
    here, costs = parent @ turned(place.get('at', (0, 0, 0)), place.get('yaw_deg', 0), place.get('scale', 1)), [0, 0]
    spots = [turned((x, 0, z), yaw, size) for x, z, yaw, size in place.get('places_list', [])] or [Matrix()]
    for spot in spots if 'model' in place else ():
        path = str(DATA / place['model'])
        if path not in meshes:
            meshes[path] = glb_reader.read(path)
        fine, middle, far = meshes[path]
        size = max((max(v.co[i] for v in far.vertices) - min(v.co[i] for v in far.vertices)) for i in range(3)) if far.vertices else 1
        distance = ((here @ spot).translation - eye).length / max(1, size)
        mesh = fine if distance < 5 else middle if distance < 12 else far
        thing = bpy.data.objects.new(place['name'], mesh)
        thing.matrix_world = here @ spot
        scene.collection.objects.link(thing)
        costs = [costs[0] + len(fine.polygons), costs[1] + len(mesh.polygons)]
    for child in place.get('children', ()):
        costs = [a + b for a, b in zip(costs, stand(child, here, eye, scene))]
    return costs


def plain(name, color, z, corners):
    mesh = bpy.data.meshes.new(name)
    mesh.from_pydata([(x, y, z) for x, y in corners], [], [range(len(corners))])
    surface = bpy.data.materials.new(name)
    surface.use_nodes = True
    surface.node_tree.nodes['Principled BSDF'].inputs['Base Color'].default_value = (*color, 1)
    surface.node_tree.nodes['Principled BSDF'].inputs['Specular'].default_value = 0
    mesh.materials.append(surface)
    thing = bpy.data.objects.new(name, mesh)
    bpy.context.scene.collection.objects.link(thing)


def streets():
    for kind, color, z in (('dirt', paint('light soil'), 5.97), ('stone', paint('stone') * .8, 5.99)):
        for way in json.loads(STREETS.read_text())[kind]:
            z += .0015  # crossing ways must not lie in one plane
            if 'rect' in way:
                x, y, to_x, to_y = way['rect']
                plain(way['name'], color, z, [(x, -y), (to_x, -y), (to_x, -to_y), (x, -to_y)])
            for i, (a, b) in enumerate(zip(way.get('points', []), way.get('points', [])[1:])):
                a, b = Vector((a[0], -a[1])), Vector((b[0], -b[1]))
                along = (b - a).normalized() * way['width'] / 2
                side = Vector((-along.y, along.x))
                plain(way['name'], color, z + .0005 * (i % 2), [a - along - side, b + along - side, b + along + side, a - along + side])


def main(path, eye, target):
    bpy.ops.wm.read_factory_settings(use_empty=True)
    scene = studio.stage('grass')
    bpy.context.object.location.z = 0
    for thing in scene.objects:
        if thing.type == 'MESH':
            thing.location.z, thing.scale = 5.95, (10, 10, 1)
    eye, target = kit_place(*eye), kit_place(*target)
    costs = [0, 0]
    for place in json.loads((DATA / 'world/town.json').read_text())['places']:
        costs = [a + b for a, b in zip(costs, stand(place, Matrix(), eye, scene))]
    print(f'{len(scene.objects)} things, {costs[0]} triangles, {costs[1]} with coarser copies')
    streets()
    person = studio.figure(0, 0)
    person.location = (1, -14, 6)
    bpy.ops.object.camera_add(location=eye, rotation=(eye - target).to_track_quat('Z', 'Y').to_euler())
    scene.camera = bpy.context.object
    scene.camera.data.lens, scene.camera.data.clip_end = 24, 2000
    scene.render.resolution_x, scene.render.resolution_y = 1600, 900
    scene.cycles.samples = 12
    scene.render.filepath = path
    bpy.ops.render.render(write_still=True)


if __name__ == '__main__':
    picture, *points = sys.argv[sys.argv.index('--') + 1:]
    main(picture, *(tuple(map(float, p.split(','))) for p in points))
