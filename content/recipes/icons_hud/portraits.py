"""Portraits of the farmers for the HUD and the lobby, taken of the figures themselves."""
# reads: made/recipes/people/bodies.txt made/recipes/hair/hair.txt made/recipes/garments/garments.txt
import math
import sys
from pathlib import Path

import bpy
from mathutils import Vector
from palette import rgb
from people_dressed import clips, dress, light
from PIL import Image, ImageFilter

RIM = '15241b'
# file: size, figure, what it wears, clip, moment, turn, middle and height of the view in metres
PORTRAITS = {
    'avatar_farmer': ((128, 128), ('man', 'simple', [], (.05, .022, .010)), 'Idle', 0, 14, (0, 1.59), .64),
    'avatar_farmer_female': ((128, 128), ('woman', 'Long', [], (.20, .07, .02)), 'Idle', 0, -14, (0, 1.585), .64),
    # Stands for each friend, whoever it is: under the hat is no hair to tell.
    'avatar_friend': ((128, 128), ('man', None, ['hats/Women_farmer_hat_1.2.glb'], (.05, .022, .010)), 'Idle', 0, 0, (.022, 1.63), .74),
    'npc_farmer_female': ((288, 464), ('woman', 'SimpleParted', ['hats/Women_farmer_hat_1.2.glb'], (.09, .04, .016)),
                          'Dance', 68.75, 8, (-.045, 1.17), 1.62),
}


def shoot(path, size, middle, height):
    scene = bpy.context.scene
    light(1.3)
    bpy.ops.object.camera_add(location=(middle[0], -20, middle[1] + .8))
    camera = scene.camera = bpy.context.object
    camera.rotation_euler = (Vector((middle[0], 0, middle[1])) - camera.location).to_track_quat('-Z', 'Y').to_euler()
    camera.data.type, camera.data.sensor_fit, camera.data.ortho_scale = 'ORTHO', 'VERTICAL', height
    scene.render.engine, scene.cycles.samples, scene.cycles.use_denoising = 'CYCLES', 64, False
    scene.render.film_transparent = True
    scene.render.resolution_x, scene.render.resolution_y = size[0] * 2, size[1] * 2
    scene.render.image_settings.color_mode = 'RGBA'
    scene.render.filepath = str(path)
    bpy.ops.render.render(write_still=True)


def rimmed(picture, size):
    """Half as large, with the dark rim that all signs have."""
    alpha = picture.getchannel('A')
    wide = round(size[0] / 128 * 5 if size[0] < 200 else 7)
    around = alpha.filter(ImageFilter.GaussianBlur(wide * .7)).point(lambda a: min(255, a * 6))
    rim = Image.new('RGBA', picture.size, tuple(round(c * 255) for c in rgb(RIM)) + (0,))
    rim.putalpha(around)
    return Image.alpha_composite(rim, picture).resize(size, Image.LANCZOS)


folder = Path(sys.argv[1]) / 'assets/ui/icons/hud'
folder.mkdir(parents=True)
for name, (size, (body, hair, wear, tint), clip, percent, turn, middle, height) in PORTRAITS.items():
    bpy.ops.wm.read_factory_settings(use_empty=True)
    bpy.context.scene.render.fps = 60
    rig, parts = dress(body, hair, wear, tint)
    rig.animation_data_create()
    action = rig.animation_data.action = clips()[clip]
    first, last = action.frame_range
    bpy.context.scene.frame_set(round(first + (last - first) * percent / 100))
    rig.rotation_mode, rig.rotation_euler = 'XYZ', (0, 0, math.radians(turn))
    path = folder / f'{name}.png'
    shoot(path, size, middle, height)
    rimmed(Image.open(path).convert('RGBA'), size).save(path)
