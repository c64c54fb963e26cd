"""The valley as one looks at it on the full map: ground, water, ways, fields and roofs from above, north up.

2048 pixels for 4096 m. The left edge is x = 2048, for west is +x; the upper one z = 2048. A quarter as large it is what
one sees of the valley from the mountains.
"""
# reads: world/streets.json made/terrain/terrain.txt made/recipes/town/*.txt
import json
import math
import struct
import sys
import zlib
from pathlib import Path

import cairo
import numpy as np
from _water import surface
from palette import rgb
from PIL import Image
from scipy.ndimage import gaussian_filter, zoom

CONTENT = Path(__file__).resolve().parents[1]
DATA = CONTENT.parent / 'data'
SIZE, HALF, GRID, REGION = 2048, 2048.0, 1024, 256
GROUNDS = {0: '7fa957', 1: '8bb35e', 3: 'dcc791', 4: '8b8a80', 5: '9d9a8c', 6: 'c8a877', 7: 'd8cfba', 8: 'c98f62'}
WATER, SHORE, STREET, EDGE, LANE = '4f9fb4', 'b9dcd8', 'e6dec9', '9c9079', 'cfae7d'
FIELDS, HEDGE, TREES = ('a9b95c', 'b8ad5e', '9db160', 'a58a5a'), '5f8440', ('4f7f40', '5a8b47', '47753c')
ROOFS = ('b4553f', '4a728c', 'c0714a', 'a3463c')


def ground():
    """Heights and paint of the whole grid, and the trees: x, z, scale."""
    heights, paint, trees = np.zeros((GRID, GRID)), np.zeros((GRID, GRID), np.uint32), []
    for file in sorted((DATA / 'terrain_data').glob('region_*.res')):
        body = zlib.decompress(file.read_bytes()[8:])
        column, row, low, high = struct.unpack_from('<iiff', body)
        here = np.s_[row * REGION:(row + 1) * REGION, column * REGION:(column + 1) * REGION]
        values = np.frombuffer(body, '<u2', REGION ** 2, 16).reshape(REGION, REGION)
        heights[here] = low + values * (high - low) / 65535
        at = 16 + 2 * REGION ** 2
        paint[here] = np.frombuffer(body, '<u4', REGION ** 2, at).reshape(REGION, REGION)
        at += 4 * REGION ** 2
        kinds = np.dtype([('kind', '<u2'), ('none', '<u2'), ('x', '<f4'), ('y', '<f4'), ('z', '<f4'), ('yaw', '<f4'), ('scale', '<f4')])
        plants = np.frombuffer(body, kinds, struct.unpack_from('<I', body, at)[0], at + 4)
        trees += [(float(p['x']), float(p['z']), float(p['scale'])) for p in plants[plants['kind'] < 4]]
    return heights, paint, trees


def large(grid):
    """From the grid to pixels, north up and west at the left."""
    return zoom(grid, (2, 2) + (1,) * (grid.ndim - 2), order=1)[::-1, ::-1]


def land(heights, paint):
    colors = np.zeros((32, 3))
    for slot, color in GROUNDS.items():
        colors[slot] = rgb(color)
    weight = ((paint >> 14 & 255) / 255)[..., None]
    base, over = colors[paint >> 27], colors[paint >> 22 & 31]
    picture = gaussian_filter(base + (over - base) * weight, (1.2, 1.2, 0))
    down_z, down_x = np.gradient(gaussian_filter(heights, 1.5), 4.0)
    light = np.clip(1 + .6 * (down_x * .7 - down_z * .7), .72, 1.16)  # from the north-west
    picture = large(picture * light[..., None])
    z, x = np.mgrid[HALF:-HALF:-2, HALF:-HALF:-2]
    level = surface(x, z)
    deep = np.where(np.isnan(level), 0, level - large(heights))
    for color, wet in ((SHORE, gaussian_filter((deep > 0).astype(float), 2.5) * 3), (WATER, gaussian_filter(deep, .7) * 5)):
        cover = np.clip(wet, 0, 1)[..., None]
        picture = picture * (1 - cover) + np.array(rgb(color)) * cover
    return np.clip(picture, 0, 1)


class Sheet:
    """Draws in metres on the picture of the land."""

    def __init__(self, picture):
        self.pixels = np.zeros((SIZE, SIZE, 4), np.uint8)
        self.pixels[..., :3] = picture[..., ::-1] * 255 + .5
        self.c = cairo.Context(cairo.ImageSurface.create_for_data(self.pixels, cairo.FORMAT_RGB24, SIZE, SIZE))
        self.c.transform(cairo.Matrix(-.5, 0, 0, -.5, SIZE / 2, SIZE / 2))
        self.c.set_line_join(cairo.LINE_JOIN_ROUND)
        self.c.set_line_cap(cairo.LINE_CAP_ROUND)

    def color(self, name, alpha=1.):
        self.c.set_source_rgba(*rgb(name), alpha)

    def line(self, points, width, color):
        self.color(color)
        self.c.set_line_width(width)
        for point in points:
            self.c.line_to(*point)
        self.c.stroke()

    def box(self, x, z, width, depth, color, alpha=1., yaw=0., outline=None):
        self.c.save()
        self.c.translate(x, z)
        self.c.rotate(-yaw)
        self.c.rectangle(-width / 2, -depth / 2, width, depth)
        self.color(color, alpha)
        self.c.fill_preserve() if outline else self.c.fill()
        if outline:
            self.color(outline)
            self.c.set_line_width(2)
            self.c.stroke()
        self.c.restore()


def draw_fields(sheet):
    dice = np.random.RandomState(5)
    for column in range(10):
        for row in range(10):
            x, z = (math.copysign(280 + 84 * (abs(i - 4.5) - .5) + 42, i - 4.5) for i in (column, row))
            color, across = FIELDS[dice.randint(len(FIELDS))], dice.randint(2)
            sheet.box(x, z, 70, 70, color, outline=HEDGE)
            for stripe in range(-28, 32, 8):
                sheet.box(*((x + stripe, z, 3, 62) if across else (x, z + stripe, 62, 3)), HEDGE, .22)


def draw_ways(sheet):
    streets = json.loads((CONTENT / 'world/streets.json').read_text())
    for lane in (280 + 84 * i for i in range(6)):
        for side in (-1, 1):
            for start in (-704, 276):
                sheet.line([(side * lane, start), (side * lane, start + 428)], 8, LANE)
                sheet.line([(start, side * lane), (start + 428, side * lane)], 8, LANE)
    for kind, color, edge in (('dirt', LANE, None), ('tracks', LANE, None), ('stone', STREET, EDGE)):
        for wider in ((3, 0) if edge else (0,)):
            for way in streets[kind]:
                paint = edge if wider else color
                if 'rect' in way:
                    left, low, right, high = way['rect']
                    sheet.box((left + right) / 2, (low + high) / 2, right - left + wider, high - low + wider, paint)
                else:
                    sheet.line(way['points'], max(way['width'], 7) + wider, paint)


def footprint(model):
    """The middle and size of a model's ground, from its first mesh."""
    data = (DATA / model).read_bytes()
    gltf = json.loads(data[20:20 + struct.unpack_from('<I', data, 12)[0]])
    at = gltf['meshes'][gltf['nodes'][0].get('mesh', 0)]['primitives'][0]['attributes']['POSITION']
    low, high = gltf['accessors'][at]['min'], gltf['accessors'][at]['max']
    return (low[0] + high[0]) / 2, (low[2] + high[2]) / 2, high[0] - low[0], high[2] - low[2]


def town():
    """Houses and trees as they stand: model, x, z, yaw, scale."""
    def walk(places, x, z, yaw):
        for place in places:
            at = place.get('at', [0, 0, 0])
            here_x = x + at[0] * math.cos(yaw) + at[2] * math.sin(yaw)
            here_z = z - at[0] * math.sin(yaw) + at[2] * math.cos(yaw)
            turn = yaw + math.radians(place.get('yaw_deg', 0))
            if 'places_list' in place:
                for px, pz, _, scale in place['places_list']:
                    yield place.get('model', ''), x + px, z + pz, 0, scale
            elif 'model' in place:
                yield place['model'], here_x, here_z, turn, place.get('scale', 1)
            yield from walk(place.get('children', []), here_x, here_z, turn)
    return list(walk(json.loads((DATA / 'world/town.json').read_text())['places'], 0, 0, 0))


def main(out):
    heights, paint, trees = ground()
    sheet = Sheet(land(heights, paint))
    draw_fields(sheet)
    draw_ways(sheet)
    places = town()
    trees += [(x, z, scale) for model, x, z, _, scale in places if '/nature/Tree' in model]
    for x, z, scale in trees:
        sheet.color(TREES[int(abs(x * 7 + z)) % len(TREES)], .9)
        sheet.c.arc(x, z, 3.4 * scale, 0, math.tau)
        sheet.c.fill()
    houses = 0
    for model, x, z, yaw, scale in places:
        if '/town/' not in model:
            continue
        mid_x, mid_z, width, depth = (side * scale for side in footprint(model))
        if min(width, depth) < 5 or max(width, depth) > 40:
            continue
        x, z = x + mid_x * math.cos(yaw) + mid_z * math.sin(yaw), z - mid_x * math.sin(yaw) + mid_z * math.cos(yaw)
        sheet.box(x - 2, z - 2, width, depth, '2c3a2a', .35, yaw)
        sheet.box(x, z, width, depth, ROOFS[houses % len(ROOFS)], 1, yaw, '5e3a2c')
        houses += 1
    target = Path(out) / 'assets/terrain/valley_map.png'
    target.parent.mkdir(parents=True)
    picture = Image.fromarray(np.ascontiguousarray(sheet.pixels[..., 2::-1]))
    for file, side in ((target, SIZE), (target.with_name('valley_from_afar.png'), SIZE // 4)):
        smaller = picture.resize((side, side), Image.Resampling.BOX)
        smaller.quantize(255, Image.Quantize.MAXCOVERAGE, dither=Image.Dither.NONE).save(file, optimize=True)
    print(f'  {houses} houses, {len(trees)} trees, {target.stat().st_size // 1024} KB')


main(sys.argv[1])
