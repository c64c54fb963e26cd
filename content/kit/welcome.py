"""The pictures that greet a newcomer: scenes from the town and the farms, made of the game's own files in data/.

content/welcome draws them, or those named by a word: a minute each, so content/make leaves them alone.
"""
import json
import math
import sys
from pathlib import Path

sys.path.insert(0, str(Path(__file__).parent))
import bpy
import people_dressed as people
import town_picture as town
from mathutils import Matrix, Vector
from PIL import Image

FARM, CROPS, ANIMALS = 'assets/models/farm/', 'assets/models/crops/', 'assets/models/animals/'
GROUND = 6.0
# colour and strength of the sun, how high it stands, whence it shines; colours of the sky above and at the horizon,
# and its strength
HOURS = {
    'day': ((1, .90, .74), 4.4, 46, 38, (.28, .55, .95), (.80, .88, .92), 1.0),
    'evening': ((1, .58, .28), 5.2, 13, 146, (.26, .30, .56), (1.0, .50, .22), .75),
    'dusk': ((1, .60, .42), 1.6, 14, 60, (.10, .14, .36), (.85, .42, .34), .80),
}
figures = {}


def textured(name, metres):
    """A ground of the game, laid over the world's coordinates."""
    material = bpy.data.materials.new(name)
    material.use_nodes = True
    nodes, links = material.node_tree.nodes, material.node_tree.links
    place, size, picture = (nodes.new(f'ShaderNode{kind}') for kind in ('NewGeometry', 'VectorMath', 'TexImage'))
    size.operation, size.inputs[1].default_value = 'SCALE', (0, 0, 0)
    size.inputs['Scale'].default_value = 1 / metres
    picture.image = bpy.data.images.load(str(town.DATA / f'assets/terrain/textures/{name}_albedo.png'))
    surface = nodes['Principled BSDF']
    surface.inputs['Specular'].default_value, surface.inputs['Roughness'].default_value = 0, 1
    links.new(place.outputs['Position'], size.inputs[0])
    links.new(size.outputs[0], picture.inputs[0])
    links.new(picture.outputs[0], surface.inputs['Base Color'])
    return material


def put(model, x, z, yaw=0, scale=1., y=0.):
    town.stand({'name': model, 'model': model, 'at': (x, GROUND + y, z), 'yaw_deg': yaw, 'scale': scale}, Matrix(),
               bpy.context.scene)


def person(body, hair, wear, clip, percent, x, z, yaw, grip=None, tint=(.10, .045, .018)):
    rig, parts = people.dress(body, hair, wear, tint)
    if grip:
        people.give((rig, parts), grip)
    if 'clips' not in figures:
        figures['clips'] = people.clips()
    people.freeze(rig, parts, figures['clips'][clip], percent, town.kit_place(x, GROUND, z), yaw, 1)
    for part in [*parts, rig]:
        bpy.data.objects.remove(part)


def bed(x, z, crop=None, stage=3):
    put(FARM + 'grid_ground_brown.glb', x, z, y=.13)
    if crop:
        put(f'{CROPS}{crop}Plant_0{stage}.glb', x, z, 90 * ((x * 7 + z * 3) // 1 % 4), (.35, .5, .65)[stage - 1],
            y=.44)


def field(x, z, columns, rows, crops, stage=3):
    for i in range(columns):
        for j in range(rows):
            bed(x + i * 2.5, z + j * 2.5, crops[(i if len(crops) > 1 else 0) % len(crops)], stage)


def fence(x, z, count, yaw=0, kind='Fence_white_01'):
    for i in range(count):
        a = math.radians(yaw)
        put(f'{FARM}Props/{kind}.glb', x + 2.4 * i * math.cos(a), z - 2.4 * i * math.sin(a), yaw)


def trees(*places):
    for x, z, kind, size in places:
        put(f'assets/models/nature/Tree_0{kind}.glb', x, z, x * 37 % 360, size)


def parcela():
    put(FARM + 'Buildings/House_01.glb', -5, -11, 0, 1.1)
    put(FARM + 'Buildings/Barn_01.glb', 9, -14, -14, 1.1)
    field(-11, -2, 3, 3, ['Tomato', 'Corn', 'Carrot'])
    field(4, -3, 3, 3, ['Wheat'], 2)
    fence(-13, 6.5, 5)
    fence(4.5, 6.5, 5)
    put('assets/models/props/mailbox_complete.glb', -2.6, 7, 20)
    trees((-15, -13, 2, 1), (18, -20, 3, 1.1), (-22, -20, 4, 1.2), (2, -24, 5, 1.1))
    person('man', 'simple', ['shirts/franela_plaid.glb'], 'Idle', 20, 1.3, 9.9, 10)
    return (1.7, 1.6, 14.8), (.2, 1.95, 0), 45, 'day'


def cosecha():
    field(-7.5, -14, 7, 3, ['Wheat'])
    field(-7.5, -6.5, 7, 1, ['Tomato'])
    field(-7.5, -4, 7, 2, ['Pumpkin', 'Corn', 'Strawberry', 'Eggplant'])
    for x, z in ((3.1, 1.6), (4.2, 1.2)):
        put('assets/models/town/crate.glb', x, z, x * 40)
    put(FARM + 'Buildings/Elevator_01.glb', 10, -24, 0, .55)
    trees((-14, -22, 2, 1.1), (-4, -26, 3, 1.2), (18, -18, 4, 1))
    person('woman', 'Long', ['hats/Women_farmer_hat_1.2.glb'], 'PickUp_Kneeling', 55, -.8, 1.0, 60)
    return (-2.6, 1.5, 4.9), (-.1, 1.05, -1), 42, 'day'


def animales():
    put(FARM + 'Buildings/Barn_02.glb', 0, -9, 180, 1.1)
    for name, scale, x, z, yaw in (('Cow', .01, -3.4, -1.8, 40), ('Cow', .01, 3.6, -4.6, -60),
                                   ('Sheep', .22, 2.6, -.4, -30), ('Sheep', .22, 4.2, .8, 200),
                                   ('Pig', .006, -1.0, 1.2, 70), ('Hen', .009, .6, 2.2, -20),
                                   ('Hen', .009, 1.5, 2.9, 130), ('Hen', .009, -.4, 3.0, 60)):
        put(f'{ANIMALS}{name}.glb', x, z, yaw, scale)
    fence(-8.4, 1, 4, 90, 'Fence_01')
    fence(7.6, 1, 4, 90, 'Fence_01')
    trees((-12, -14, 3, 1.1), (11, -16, 2, 1.2))
    person('woman', 'SimpleParted', [], 'Farm_ScatteringSeeds', 58, -1.5, 2.6, 60)
    return (1.2, 1.6, 8.8), (.2, 1.5, 0), 42, 'day'


def construccion():
    put(FARM + 'Buildings/tropical/TropicalHouseFloor_01.glb', 0, -6)
    put(FARM + 'Buildings/tropical/TropicalHouse_01.glb', 0, -6, y=1.57)
    put(FARM + 'Buildings/tropical/TropicalRoof_01.glb', 0, -6, y=3.97)
    put(FARM + 'Buildings/tropical/TropicalHouseStairs_01.glb', 0, -.3)
    for i, (x, z) in enumerate(((-5, 1.2), (-4.2, 1.8), (5.6, -.4), (5.0, .8))):
        put(f"assets/models/town/{('crate', 'barrel')[i % 2]}.glb", x, z, i * 50)
    trees((-11, -11, 2, 1), (10, -14, 3, 1.2))
    person('man', 'buzzed', ['pants/pants_blue.glb', 'shoes/boots_brown.glb'], 'Melee_Combo', 20, 3.0, 6.4, 30,
           'hammer_grip')
    return (2.8, 1.6, 11.6), (1.2, 2.5, -2), 40, 'day'


def truck(x, z, yaw, color='light red'):
    """A small lorry with a wooden bed, loaded with crates."""
    from finish import finish
    from kit import Model
    m = Model()
    m.box((1.9, 4.9, .25), (0, .1, .55), 'dark stone', bevel=.05)
    m.box((2.0, 1.5, .75), (0, -2.0, .72), color, bevel=.18)
    m.box((1.95, 1.45, 1.0), (0, -.95, 1.35), color, bevel=.16, taper=.14)
    m.box((1.6, .1, .55), (0, -1.66, 1.55), 'light water', bevel=.05)
    for side in (-1, 1):
        m.box((.1, .9, .5), (side * .93, -.95, 1.55), 'light water', bevel=.04)
        m.ball((.3, .2, .3), (side * .68, -2.76, 1.08), 'light gold')
        m.box((.09, 2.7, .6), (side * .98, 1.2, .95), 'light wood', bevel=.02)
        for y in (-1.75, 1.35):
            with m.at(side * .92, y, .46, 90):
                for r, thick, paint in ((.46, .30, 'dark stone'), (.24, .34, 'light stone')):
                    m.skin([[(r * math.cos(a), s * thick / 2,
                              r * math.sin(a)) for a in [math.tau * i / 14 for i in range(14)][::-1]]
                              for s in (-1, 1)], paint)
    m.box((2.0, .09, .6), (0, 2.52, .95), 'light wood', bevel=.02)
    m.box((1.95, 2.7, .14), (0, 1.2, .8), 'wood')
    m.box((1.7, .14, .2), (0, -2.85, .62), 'light stone', bevel=.05)
    for i in range(5):
        m.box((.75, .75, .62), (-.45 + .9 * (i % 2), .55 + .85 * (i // 2), .94 if i < 4 else 1.56),
              ('wood', 'light wood'), bevel=.04)
    thing = finish(m, 'truck')
    thing.matrix_world = town.turned((x, GROUND, z), yaw, 1)


def camion():
    truck(0, -1, 28)
    put(FARM + 'Buildings/Barn_01.glb', -6, -14, 10, 1.1)
    put(FARM + 'Buildings/Elevator_01.glb', 7, -15, 0, .55)
    fence(4, -6, 5, 0, 'Fence_01')
    trees((-15, -14, 3, 1.1), (14, -19, 2, 1.2))
    person('man', 'brown', ['hats/cap_brown.glb', 'shirts/franela_plaid.glb'], 'Idle', 55, -2.0, 3.2, 12)
    return (-1.2, 1.5, 8.8), (-.2, 1.5, -1), 42, 'day'


def lanterns(*places):
    for x, y, z in places:
        bpy.ops.object.light_add(type='POINT', location=town.kit_place(x, GROUND + y, z))
        lamp = bpy.context.object.data
        lamp.energy, lamp.color, lamp.shadow_soft_size = 260, (1, .66, .32), .25


def in_town(eye, target, lens, hour, *guests):
    for place in json.loads((town.DATA / 'world/town.json').read_text())['places']:
        town.stand(place, Matrix(), bpy.context.scene)
    town.streets()
    stone, dirt = textured('cobblestone_stylized', 1.1), textured('ground104', 9)
    kinds = json.loads(town.STREETS.read_text())
    for kind, material in (('stone', stone), ('dirt', dirt)):
        for way in kinds[kind]:
            for thing in bpy.data.objects:
                if thing.name.split('.')[0] == way['name'].split('.')[0] and thing.type == 'MESH':
                    thing.data.materials[0] = material
    for guest in guests:
        person(*guest)
    return eye, target, lens, hour


PLAID, LINEN = 'shirts/franela_plaid.glb', 'shirts/shirt_female_1.2.glb'
STRAW, CAP = 'hats/Women_farmer_hat_1.2.glb', 'hats/cap_brown.glb'


def concesionario():
    truck(9, 71, 25, 'blue')
    truck(14, 74, 25, 'gold')
    return in_town((5, 1.7, 87), (13, 2.6, 64), 32, 'day', ('man', 'simple', [PLAID], 'Idle', 10, 5.9, 81.6, -10))


def supermercado():
    return in_town((-23.4, 1.6, 8.6), (-36, 2.9, -1), 30, 'day',
                   ('woman', 'Long', [LINEN], 'Walk', 12, -27.2, 5.4, 40),
                   ('man', 'buzzed', [CAP], 'Walk', 60, -29, 1.4, -120))


def festival():
    lanterns((4.5, 3.4, 7), (-5.5, 3.4, 6.5), (-1, 3.6, 1), (9, 3.4, -8), (-9, 3.4, -8), (0, 4, -20))
    return in_town((2.2, 1.5, 10.6), (-1.2, 2.5, -6), 30, 'dusk',
                   ('woman', 'SimpleParted', [], 'Dance', 31.25, .2, 6.2, 15),
                   ('man', 'simple', [PLAID], 'Dance', 81.25, 2.6, 5.2, -20),
                   ('woman', 'Long', [LINEN, STRAW], 'Dance', 68.75, -2.4, 4.6, 30),
                   ('man', 'brown', [], 'Dance', 37.5, -4.6, 2.2, 50))


def boutique():
    tailor = next(p for p in everything() if 'tailor' in p[0])
    x, z, yaw = tailor[1:]
    ahead = Vector((math.sin(math.radians(yaw)), math.cos(math.radians(yaw))))
    beside = Vector((ahead.y, -ahead.x))
    def at(forward, left):
        spot = Vector((x, z)) + ahead * forward + beside * left
        return spot.x, spot.y
    (ex, ez), (ax, az), (bx, bz) = at(14, 2.5), at(7.5, .6), at(7.1, -1.1)
    return in_town((ex, 2.2, ez), (x, 2.1, z), 32, 'day',
                   ('woman', 'Long', [LINEN, STRAW, 'pants/women_pants_female_1.2.glb',
                                      'shoes/farmer_boots_female_1.2.glb'], 'Idle', 5, ax, az, yaw + 12),
                   ('man', 'simple', [PLAID, 'pants/pants_blue.glb', 'shoes/boots_brown.glb'], 'Idle', 55, bx, bz,
                    yaw - 10))


def everything():
    """Model, x, z and yaw of every place in town."""
    found = []

    def walk(place, parent):
        here = parent @ town.turned(place.get('at', (0, 0, 0)), place.get('yaw_deg', 0), place.get('scale', 1))
        if 'model' in place:
            found.append((place['model'], here.translation.x, -here.translation.y, math.degrees(here.to_euler().z)))
        for child in place.get('children', ()):
            walk(child, here)
    for place in json.loads((town.DATA / 'world/town.json').read_text())['places']:
        walk(place, Matrix())
    return found


def plaza():
    return in_town((3.4, 1.7, 11.6), (-1.6, 4.6, -16), 30, 'day', ('man', 'simple', [], 'Walk', 12, 2.3, 6.4, 205),
                   ('woman', 'SimpleParted', [], 'Idle', 5, -.9, 5.2, 50))


def atardecer():
    put(FARM + 'Buildings/Windmill_01.glb', 3.4, -11.5, 200, .72)
    put(FARM + 'Buildings/Windmill_02.glb', 3.4, -11.5, 200, .72, y=6.5 * .72)
    put(FARM + 'Buildings/House_03.glb', -8, -16, 20, 1.05)
    field(-10, -6, 9, 3, ['Sunflower'])
    fence(-9, 1.5, 3, 0, 'Fence_01')
    fence(2.6, 1.5, 4, 0, 'Fence_01')
    trees((-15, -20, 2, 1.2), (13, -22, 3, 1.1), (17, -14, 5, 1))
    person('man', 'simple', [], 'Idle', 20, -.9, 2.6, 195)
    person('woman', 'Long', [], 'Idle', 60, .3, 2.8, 170)
    return (1.0, 1.6, 8.0), (0, 2.7, -6), 34, 'evening'


SCENES = {'01_parcela': parcela, '02_cosecha': cosecha, '03_animales': animales, '04_construccion': construccion,
          '05_camion': camion,
          '06_concesionario': concesionario, '07_supermercado': supermercado, '08_festival': festival,
          '10_boutique': boutique, '11_plaza': plaza,
          '12_atardecer': atardecer}


def hills():
    """Far hills in the colour of the air."""
    for i, (x, z, wide, high) in enumerate(((-190, -330, 190, 42), (20, -420, 240, 58), (240, -350, 200, 46),
                                            (-380, -250, 190, 40), (420, -200, 190, 38),
                                            (-300, 300, 240, 40), (300, 300, 240, 44), (0, 420, 240, 50))):
        bpy.ops.mesh.primitive_uv_sphere_add(segments=48, ring_count=24, radius=1,
                                             location=town.kit_place(x, GROUND - 4, z))
        thing = bpy.context.object
        thing.scale = wide, wide * .7, high
        bpy.ops.object.shade_smooth()
        thing.data.materials.append(people.plain(f'hill{i}',
                                                 ((.19, .33, .20), (.24, .38, .29), (.21, .35, .23))[i % 3]))


def light(hour):
    color, strength, high, turn, sky, horizon, glow = HOURS[hour]
    bpy.ops.object.light_add(type='SUN', rotation=(math.radians(90 - high), 0, math.radians(turn)))
    sun = bpy.context.object.data
    sun.energy, sun.color, sun.angle = strength, color, .02
    world = bpy.context.scene.world = bpy.data.worlds.new('sky')
    world.use_nodes = True
    nodes, links = world.node_tree.nodes, world.node_tree.links
    look, split, fade = (nodes.new(f'ShaderNode{kind}') for kind in ('TexCoord', 'SeparateXYZ', 'ValToRGB'))
    fade.color_ramp.elements[0].position, fade.color_ramp.elements[1].position = .0, .45
    fade.color_ramp.elements[0].color = (*horizon, 1)
    fade.color_ramp.elements[1].color = (*sky, 1)
    links.new(look.outputs['Generated'], split.inputs[0])
    links.new(split.outputs['Z'], fade.inputs[0])
    links.new(fade.outputs[0], nodes['Background'].inputs[0])
    nodes['Background'].inputs[1].default_value = glow


def shoot(path, eye, target, lens, day):
    scene = bpy.context.scene
    eye, target = (town.kit_place(p[0], GROUND + p[1], p[2]) for p in (eye, target))
    bpy.ops.object.camera_add(location=eye, rotation=(eye - target).to_track_quat('Z', 'Y').to_euler())
    scene.camera = bpy.context.object
    scene.camera.data.lens, scene.camera.data.clip_end = lens, 3000
    scene.render.engine, scene.cycles.samples, scene.cycles.use_denoising = 'CYCLES', 40, False
    scene.cycles.max_bounces = 4
    scene.view_settings.view_transform, scene.view_settings.exposure = 'Filmic', .15 if day else .5
    scene.render.resolution_x = scene.render.resolution_y = 768
    scene.render.filepath = str(path)
    bpy.ops.render.render(write_still=True)


def main(words):
    folder = town.DATA / 'assets/ui/lobby/welcome'
    folder.mkdir(parents=True, exist_ok=True)
    for name, build in SCENES.items():
        if words and not any(w in name for w in words):
            continue
        bpy.ops.wm.read_factory_settings(use_empty=True)
        bpy.context.scene.render.fps = 60
        town.meshes.clear()
        figures.clear()
        bpy.ops.mesh.primitive_plane_add(size=3000, location=(0, 0, GROUND - .05))
        bpy.context.object.data.materials.append(textured('grass_real', 7))
        hills()
        eye, target, lens, hour = build()
        light(hour)
        path = folder / f'welcome_{name}.png'
        shoot(path, eye, target, lens, hour == 'day')
        Image.open(path).convert('RGB').resize((512, 512), Image.LANCZOS).save(path, optimize=True)


if __name__ == '__main__':
    main(sys.argv[sys.argv.index('--') + 1:])
