"""Stands the town's places in a Blender scene, from the files that the game reads. The game's own renderer draws them
quicker (build/look --town); this one is for pictures that want better light."""
import json
import math
import sys
from pathlib import Path

sys.path.insert(0, str(Path(__file__).parent))
import bpy
import glb_reader
from kit import paint
from mathutils import Matrix, Vector

DATA = Path(__file__).resolve().parents[2] / 'data'
STREETS = Path(__file__).resolve().parents[1] / 'world/streets.json'
meshes = {}


def kit_place(x, y, z):
    return Vector((x, -z, y))


def turned(at, yaw, scale):
    return Matrix.Translation(kit_place(*at)) @ Matrix.Rotation(math.radians(yaw), 4, 'Z') @ Matrix.Scale(scale, 4)


def stand(place, parent, scene):
    """Puts a place and its children into the scene."""
    here = parent @ turned(place.get('at', (0, 0, 0)), place.get('yaw_deg', 0), place.get('scale', 1))
    spots = [turned((x, 0, z), yaw, size) for x, z, yaw, size in place.get('places_list', [])] or [Matrix()]
    for spot in spots if 'model' in place else ():
        path = str(DATA / place['model'])
        if path not in meshes:
            meshes[path] = glb_reader.read(path)
        thing = bpy.data.objects.new(place['name'], meshes[path])
        thing.matrix_world = here @ spot
        scene.collection.objects.link(thing)
    for child in place.get('children', ()):
        stand(child, here, scene)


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
