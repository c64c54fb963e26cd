"""Draws small pictures of things for the interface: transparent, square, with a thin dark rim."""
import os
import struct
import tempfile
import zlib
from pathlib import Path

import bpy
import numpy as np
from mathutils import Vector

import glb_reader
from finish import finish
from kit import Model

DATA = Path(__file__).resolve().parents[2] / 'data'
SIZE, FINE = 128, 3  # pixels of the file, and how many drawn pixels go into one of them
RIM, RIM_COLOR = 1.6, (.12, .09, .07)


def studio():
    """A scene lit for small pictures: warm from the upper left, soft from all around, nothing behind."""
    scene = bpy.data.scenes.new('icons')
    bpy.context.window.scene = scene
    for energy, color, turn in ((3.1, (1, .94, .84), (.75, 0, -.5)), (.9, (.8, .9, 1), (1.2, 0, .9))):
        bpy.ops.object.light_add(type='SUN', rotation=turn)
        bpy.context.object.data.energy, bpy.context.object.data.color = energy, color
        bpy.context.object.data.angle = .2
    scene.world = bpy.data.worlds.new('icons')
    scene.world.use_nodes = True
    scene.world.node_tree.nodes['Background'].inputs[0].default_value = (.86, .93, 1, 1)
    scene.world.node_tree.nodes['Background'].inputs[1].default_value = .55
    scene.render.engine, scene.render.film_transparent = 'CYCLES', True
    scene.cycles.samples, scene.cycles.use_denoising, scene.cycles.max_bounces = 20, False, 3
    scene.render.resolution_x = scene.render.resolution_y = SIZE * FINE
    scene.render.image_settings.file_format, scene.render.image_settings.color_mode = 'PNG', 'RGBA'
    scene.view_settings.view_transform = 'Standard'
    bpy.ops.object.camera_add()
    scene.camera = bpy.context.object
    scene.camera.data.type = 'ORTHO'
    return scene


def things_of(recipe):
    m = Model()
    models = recipe(m)
    if not models:
        things = [finish(m, 'icon', grounded=False)] if m.bm.faces else []
        for name, (m.bm, m.color, m.ink, m.leafy, _, _) in m.parts.items():
            things.append(finish(m, name, grounded=False))
        return things
    things = []
    for model, at, size in models:
        thing = bpy.data.objects.new('icon', glb_reader.read(str(DATA / f'{model}.glb')))
        thing.location, thing.scale = at, (size if isinstance(size, tuple) else (size,) * 3)
        bpy.context.scene.collection.objects.link(thing)
        things.append(thing)
    return things


def frame(camera, things, view):
    """Looks at the things from the side of `view`, as close as they fit."""
    back = Vector(view).normalized()
    camera.rotation_euler = back.to_track_quat('Z', 'Y').to_euler()
    right = Vector((0, 0, 1)).cross(back).normalized()
    up = back.cross(right)
    bpy.context.view_layer.update()
    spots = [t.matrix_world @ v.co for t in things for v in t.data.vertices]
    spans = [(min(s.dot(a) for s in spots), max(s.dot(a) for s in spots)) for a in (right, up)]
    middle = right * sum(spans[0]) / 2 + up * sum(spans[1]) / 2
    camera.location = middle + back * 300
    camera.data.clip_end = 1000
    camera.data.ortho_scale = max(high - low for low, high in spans) * SIZE / (SIZE - 10)


def pixels(path):
    """Colors, already multiplied by their alpha, and alpha, at the file's size and with its rim."""
    image = bpy.data.images.load(path, check_existing=False)
    raw = np.array(image.pixels[:], np.float32).reshape(SIZE * FINE, SIZE * FINE, 4)[::-1]
    bpy.data.images.remove(image)
    alpha = raw[..., 3]
    reach = int(np.ceil(RIM * FINE))
    wide = np.zeros_like(alpha)
    for y in range(-reach, reach + 1):
        for x in range(-reach, reach + 1):
            if x * x + y * y <= (RIM * FINE) ** 2:
                wide = np.maximum(wide, np.roll(alpha, (y, x), (0, 1)))
    colors = raw[..., :3] * alpha[..., None] + np.array(RIM_COLOR) * (wide * (1 - alpha) * .85)[..., None]
    whole = alpha + wide * (1 - alpha) * .85

    def shrink(a):
        return a.reshape(SIZE, FINE, SIZE, FINE, -1).mean(axis=(1, 3))
    colors, whole = shrink(colors), shrink(whole)
    return np.concatenate([colors / np.maximum(whole, 1e-4), whole], axis=2)


def write_png(path, rows):
    data = (np.clip(rows, 0, 1) * 255 + .5).astype(np.uint8)
    data[data[..., 3] == 0] = 0

    def chunk(kind, body):
        return struct.pack('>I', len(body)) + kind + body + struct.pack('>I', zlib.crc32(kind + body))
    lines = b''.join(b'\0' + line.tobytes() for line in data)
    os.makedirs(os.path.dirname(path), exist_ok=True)
    with open(path, 'wb') as file:
        file.write(b'\x89PNG\r\n\x1a\n' + chunk(b'IHDR', struct.pack('>IIBBBBB', data.shape[1], data.shape[0], 8, 6, 0, 0, 0)) +
                   chunk(b'IDAT', zlib.compress(lines, 9)) + chunk(b'IEND', b''))


def draw_all(orders, folder):
    scene = studio()
    with tempfile.TemporaryDirectory() as spare:
        for path, recipe, view in orders:
            things = things_of(recipe)
            frame(scene.camera, things, view)
            scene.render.filepath = f'{spare}/icon.png'
            bpy.ops.render.render(write_still=True)
            write_png(f'{folder}/assets/ui/icons/{path}.png', pixels(scene.render.filepath))
            for thing in things:
                bpy.data.objects.remove(thing)
