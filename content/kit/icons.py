"""Draws small pictures of things for the interface: transparent, square, with a thin dark rim."""
import math
import os
import struct
import tempfile
import zlib
from pathlib import Path

import bpy
import numpy as np
from mathutils import Vector

import glb_reader
from finish import objects
from kit import Model

DATA = Path(__file__).resolve().parents[2] / 'data'
SIZE, FINE = 128, 3  # pixels of the file, and how many drawn pixels go into one of them
RIM, RIM_COLOR = 1.6, (.12, .09, .07)


def studio(size=SIZE, fine=FINE, samples=20):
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
    scene.cycles.samples, scene.cycles.use_denoising, scene.cycles.max_bounces = samples, False, 3 if samples > 10 else 1
    scene.render.resolution_x = scene.render.resolution_y = size * fine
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
        return list(objects(m, 'icon', grounded=False))
    things = []
    for model, at, size in models:
        thing = bpy.data.objects.new('icon', glb_reader.read(str(DATA / f'{model}.glb')))
        thing.location, thing.scale = at, (size if isinstance(size, tuple) else (size,) * 3)
        bpy.context.scene.collection.objects.link(thing)
        things.append(thing)
    return things


def frame(camera, things, view, size=SIZE):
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
    camera.data.ortho_scale = max(high - low for low, high in spans) * size / (size - 10)


def pixels(path, size=SIZE, fine=FINE):
    """Colors, already multiplied by their alpha, and alpha, at the file's size and with its rim."""
    image = bpy.data.images.load(path, check_existing=False)
    raw = np.array(image.pixels[:], np.float32).reshape(size * fine, size * fine, 4)[::-1]
    bpy.data.images.remove(image)
    alpha = raw[..., 3]
    reach = int(np.ceil(RIM * fine))
    wide = np.zeros_like(alpha)
    for y in range(-reach, reach + 1):
        for x in range(-reach, reach + 1):
            if x * x + y * y <= (RIM * fine) ** 2:
                wide = np.maximum(wide, np.roll(alpha, (y, x), (0, 1)))
    colors = raw[..., :3] * alpha[..., None] + np.array(RIM_COLOR) * (wide * (1 - alpha) * .85)[..., None]
    whole = alpha + wide * (1 - alpha) * .85

    def shrink(a):
        return a.reshape(size, fine, size, fine, -1).mean(axis=(1, 3))
    colors, whole = shrink(colors), shrink(whole)
    return np.concatenate([colors / np.maximum(whole, 1e-4), whole], axis=2)


def write_png(path, rows, colors=0):
    """With `colors` above 0 the file keeps only so many, and each pixel as its number."""
    data = (np.clip(rows, 0, 1) * 255 + .5).astype(np.uint8)
    data[data[..., 3] == 0] = 0

    def chunk(kind, body):
        return struct.pack('>I', len(body)) + kind + body + struct.pack('>I', zlib.crc32(kind + body))
    table = b''
    if colors:
        palette, numbers = few_colors(data, colors)
        table = chunk(b'PLTE', palette[:, :3].tobytes()) + chunk(b'tRNS', palette[:, 3].tobytes())
        data = numbers
    lines = b''.join(b'\0' + line.tobytes() for line in data)
    os.makedirs(os.path.dirname(path), exist_ok=True)
    with open(path, 'wb') as file:
        kind = 3 if colors else 6
        file.write(b'\x89PNG\r\n\x1a\n' + chunk(b'IHDR', struct.pack('>IIBBBBB', data.shape[1], data.shape[0], 8, kind, 0, 0, 0)) +
                   table + chunk(b'IDAT', zlib.compress(lines, 9)) + chunk(b'IEND', b''))


def few_colors(data, count):
    """The `count` colors that show a picture best, the clear one first, and for each pixel the number of its own."""
    flat = data.reshape(-1, 4)
    kinds, which, many = np.unique(flat, axis=0, return_inverse=True, return_counts=True)
    shown = kinds * np.concatenate([np.repeat(kinds[:, 3:], 3, axis=1) / 255, np.ones((len(kinds), 1))], axis=1)
    best = shown[np.linspace(0, len(shown) - 1, count).astype(int)]  # they are sorted

    def closest():
        return ((best ** 2).sum(axis=1) - 2 * shown @ best.T).argmin(axis=1)
    for _ in range(10):
        nearest = closest()
        weight = np.bincount(nearest, many, count)
        for c in range(4):
            best[:, c] = np.where(weight > 0, np.bincount(nearest, many * shown[:, c], count) / np.maximum(weight, 1), best[:, c])
    best[0] = 0
    nearest = closest()
    alpha = best[:, 3:]
    palette = np.concatenate([best[:, :3] * 255 / np.maximum(alpha, 1), alpha], axis=1)
    return (np.clip(palette, 0, 255) + .5).astype(np.uint8), nearest[which.ravel()].astype(np.uint8).reshape(data.shape[:2])


# The turn of a companion picture's model and from where the camera looks at it, in the game's axes: the same as in
# thumbnails that the game draws by itself.
COMPANIONS = {'building': (42, (.5, .38, .9)), 'animal': (28, (.28, .28, .95)), 'vehicle': (-38, (.18, .32, 1)),
              'tile': (28, (.42, .55, .85)), 'small': (20, (.35, .32, .95)), 'clothing': (-25, (.22, .16, .9))}
LARGE, LARGE_FINE = 192, 2


def quiet_studio():
    """One sun alone, all else shines by itself: light without chance, for hundreds of pictures are packed, and noise is not."""
    scene = studio(LARGE, LARGE_FINE, samples=4)
    scene.name, scene.cycles.max_bounces = 'companions', 0
    scene.world.node_tree.nodes['Background'].inputs[1].default_value = 0
    sun, other = [o for o in scene.objects if o.type == 'LIGHT']
    bpy.data.objects.remove(other)
    sun.data.angle, sun.data.energy = 0, 2.2
    return scene


def lit(of):
    """The material for quiet_studio() in place of another: light from all around, most from above. Fabrics keep their
    picture, hair its dye."""
    kind = of.name
    name = f'{kind} in pictures'
    if name in bpy.data.materials:
        return bpy.data.materials[name]
    made = bpy.data.materials.new(name)
    made.use_nodes = True
    nodes, links = made.node_tree.nodes, made.node_tree.links
    nodes.clear()
    colors, place, out = (nodes.new(f'ShaderNode{n}') for n in ('VertexColor', 'NewGeometry', 'OutputMaterial'))
    colors.layer_name = 'Color'
    around = nodes.new('ShaderNodeVectorMath')
    around.operation, around.inputs[1].default_value = 'DOT_PRODUCT', (.1, -.12, .2)
    links.new(place.outputs['Normal'], around.inputs[0])
    strength = nodes.new('ShaderNodeMath')
    strength.inputs[1].default_value = 1 if kind == 'glow' else .5
    links.new(around.outputs['Value'], strength.inputs[0])
    shine, diffuse, both = (nodes.new(f'ShaderNode{n}') for n in ('Emission', 'BsdfDiffuse', 'AddShader'))
    shown, fabric = colors.outputs['Color'], next((n.image for n in of.node_tree.nodes if n.type == 'TEX_IMAGE'), None)
    dye = next((n.inputs[7].default_value for n in of.node_tree.nodes if n.type == 'MIX'), None)
    if fabric or dye:
        mix = nodes.new('ShaderNodeMixRGB')
        mix.blend_type, mix.inputs[0].default_value, mix.inputs[2].default_value = 'MULTIPLY', 1, dye or (1, 1, 1, 1)
        links.new(shown, mix.inputs[1])
        if fabric:
            cloth = nodes.new('ShaderNodeTexImage')
            cloth.image = fabric
            links.new(cloth.outputs['Color'], mix.inputs[2])
        shown = mix.outputs['Color']
    for shader in (shine, diffuse):
        links.new(shown, shader.inputs['Color'])
        links.new(shader.outputs[0], both.inputs[shader is diffuse])
    links.new(strength.outputs['Value'], shine.inputs['Strength'])
    whole = both
    if kind == 'glass':
        whole, clear = nodes.new('ShaderNodeMixShader'), nodes.new('ShaderNodeBsdfTransparent')
        whole.inputs[0].default_value = .3
        links.new(clear.outputs[0], whole.inputs[1])
        links.new(both.outputs[0], whole.inputs[2])
    links.new(whole.outputs[0], out.inputs['Surface'])
    return made


def companion(things, kind, path):
    """Draws the picture that lies beside a model that is sold, for shops and catalogs: without what it may carry later."""
    things = [thing for thing in things if thing.name.split('.')[0] != 'Load']
    before, scene = bpy.context.window.scene, bpy.data.scenes.get('companions') or quiet_studio()
    bpy.context.window.scene = scene
    turn, (x, up, z) = COMPANIONS[kind]
    turn = math.radians(-turn)
    view = x * math.cos(turn) + z * math.sin(turn), x * math.sin(turn) - z * math.cos(turn), up
    own = [list(thing.data.materials) for thing in things]
    for thing in things:
        scene.collection.objects.link(thing)
        for i, of in enumerate(thing.data.materials):
            thing.data.materials[i] = lit(of)
    frame(scene.camera, things, view, LARGE)
    with tempfile.TemporaryDirectory() as spare:
        scene.render.filepath = f'{spare}/picture.png'
        bpy.ops.render.render(write_still=True)
        write_png(path, pixels(scene.render.filepath, LARGE, LARGE_FINE), colors=96)
    for thing, materials in zip(things, own):
        scene.collection.objects.unlink(thing)
        for i, of in enumerate(materials):
            thing.data.materials[i] = of
    bpy.context.window.scene = before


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
