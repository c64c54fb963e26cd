"""The world's ground: 16 regions of heights, paint and plants, and the table of those plants.

A region file is "TBR1", the size of the rest as uint32, and the rest packed by zlib, all little-endian:
  int32 x, z              the region's column and row, 0 to 3; 1024 m each, the first begins at -2048
  float32 low, high       height = low + value * (high - low) / 65535
  uint16 heights[256][256]  rows along z, 4 m apart
  uint32 paint[256][256]  base slot (5 highest bits), overlay slot (5), weight of the overlay (8); lowest bit: a hole
  uint32 count, then a row a plant: uint16 kind (of foliage.json), uint16 0, float32 x, y, z, yaw, scale
"""
# reads: world/streets.json
import json
import struct
import sys
import zlib
from pathlib import Path

import numpy as np
from _noise import layered
from _plants import KINDS, plant, stand
from _water import LAKE, POND, RIVER, RIVER_BANK, RIVER_WIDTH, along_river, surface

GRID, STEP, HALF, REGION = 1024, 4.0, 2048.0, 256
PLAINS, TOWN_RADIUS, RING, RING_END = 6.0, 180.0, 280.0, 1380.0
DESERT = (-1500, 1300, 900)  # x, z, radius
MOUNTAINS = [(1200, 1300, 750, 150), (-1500, -1200, 850, 170), (1500, -1500, 680, 120), (-600, 1700, 520, 95)]
MINES = (-1300, -670, 84)  # the level yard of the mines, at the height of the plains; rules/mines.cpp sets the hills on it
GRASS, MEADOW, SAND, CLIFF, ROCK, DIRT, STONE, CANYON = 0, 1, 3, 4, 5, 6, 7, 8  # slots of the ground's textures
# 6 m, the level of town and plots, must read back exactly: steps of 1/256 m, and 2**12 of them below it.
LOW, HIGH = PLAINS - 2 ** 12 / 256, PLAINS - 2 ** 12 / 256 + 65535 / 256

x, z = np.meshgrid(np.arange(GRID) * STEP - HALF, np.arange(GRID) * STEP - HALF)
from_town = np.hypot(x, z)
in_ring = (from_town >= RING) & (from_town < RING_END)
flat = (from_town < TOWN_RADIUS) | in_ring


def rise(low, high, value):
    """0 below low, 1 above high, smooth between."""
    t = np.clip((value - low) / (high - low), 0, 1)
    return t * t * (3 - 2 * t)


def mix(a, b, t):
    return a + (b - a) * t


def way_distance(points):
    """Distance of every grid point from a line through the points."""
    nearest = np.full(x.shape, np.inf)
    for (ax, az), (bx, bz) in zip(points, points[1:]):
        along = np.clip(((x - ax) * (bx - ax) + (z - az) * (bz - az)) / ((bx - ax) ** 2 + (bz - az) ** 2), 0, 1)
        nearest = np.minimum(nearest, np.hypot(x - ax - along * (bx - ax), z - az - along * (bz - az)))
    return nearest


def inside(place):
    """1 in the middle of a round place, 0 at its rim and beyond."""
    return np.clip(1 - np.hypot(x - place[0], z - place[1]) / place[2], 0, 1)


def raw_heights():
    base = layered(x, z, 1337, .001, 2, .4)
    h = PLAINS + 4 * base
    h += np.where(from_town > RING_END, 14 * layered(x, z, 4242, .0018, 2, .35)
                  * rise(RING_END, RING_END + 900, from_town) ** 2, 0)
    h = np.where((from_town > RING_END - 120) & (from_town < RING_END + 200),
                 mix(PLAINS + 1, h, rise(RING_END - 120, RING_END + 200, from_town)), h)
    crags = layered(.35 * x, .35 * z, 7777, .004, 2, .45)
    for mx, mz, radius, height in MOUNTAINS:
        h += inside((mx, mz, radius)) ** 3.1 * height * (.65 + .35 * crags)
    dry = rise(0, 1, inside(DESERT))
    h = mix(h, 9, .75 * dry) + dry * 1.8 * np.sin(.025 * (x + z) + 2 * layered(x, z, 9090, .008, 5, .5))
    bowl = rise(.15, 1, inside(LAKE))
    h = mix(h, mix(3.6, -8.8, bowl), bowl)
    h = np.where(inside(POND) > 0, mix(5.70, 4.83, rise(.18, 1, inside(POND))), h)
    return np.where(flat, PLAINS, h)


def ease_ring(h):
    """From the ring's level ground the land rises gently, and a short bank leads down to the lake; a grid of flat squares
    would end in teeth."""
    wide = mix(170, 22, rise(0, .1, inside(LAKE)))
    return mix(PLAINS, h, np.where(from_town < RING_END - 60, 1, rise(0, 1, (from_town - RING_END) / wide)))


def hold_pond(h):
    """The meadow stands a hand above the pond all around, and its shore is no circle."""
    edge = POND[2] - 5 + 4 * layered(x, z, 62, .03, 2, .5)
    rim = rise(edge, edge + 4, np.hypot(x - POND[0], z - POND[1]))
    rim = np.maximum(rim, 1 - rise(TOWN_RADIUS, TOWN_RADIUS + 9, from_town))  # where the level town begins
    return np.where(inside((*POND[:2], POND[2] + 40)) > 0, np.maximum(h, mix(h, PLAINS + .02, rim)), h)


def dig_river(h):
    """A bed with even banks. It only lowers the ground, so it neither fills the lake nor the pond."""
    away, level = along_river(x, z)
    away = away + 1.5 * layered(x, z, 61, .03, 2, .5)  # no shore is drawn with a ruler
    bed = level - 2.4 * (1 - rise(5, RIVER_WIDTH / 2, away))
    return np.minimum(h, mix(bed, h, rise(RIVER_WIDTH / 2, RIVER_WIDTH / 2 + RIVER_BANK, away)))


def blur(image, radius):
    """Mean of the square around every point; edges go on outward."""
    for axis in (0, 1):
        pad = [(radius, radius) if a == axis else (0, 0) for a in (0, 1)]
        wide = np.pad(image, pad, 'edge')
        image = sum(np.roll(wide, -i, axis)[:GRID, :GRID] for i in range(2 * radius + 1)) / (2 * radius + 1)
    return image


def heights():
    h = raw_heights()
    for radius in (2, 1):
        h = np.where(flat, PLAINS, blur(h, radius))
    return dig_river(np.where(flat, PLAINS, hold_pond(ease_ring(h))))


def dig_yard(h, slots, plants, track):
    """Levels the yard of the mines and clears the track there, after all else stands: nothing elsewhere changes by it."""
    away = np.hypot(x - MINES[0], z - MINES[1])
    h = mix(PLAINS, h, rise(MINES[2], MINES[2] + 44, away))
    slots = np.where(away < MINES[2] + 6 * layered(x, z, 61, .05, 2, .5), ROCK, slots)
    cleared = (away < MINES[2] + 6) | (blur(track, 2) > 0)
    column, row = (np.rint((plants[side] + HALF) / STEP).astype(int).clip(0, GRID - 1) for side in ('x', 'z'))
    return h, slots, stand(plants[~cleared[row, column]], h)


def ground_slots(h):
    """The texture slot of every point by height and place, before any way is painted."""
    wet = surface(x, z) > h - .03
    shore = (inside((*LAKE[:2], LAKE[2] + 18)) > 0) & (h < 5.2)
    slots = np.select([wet, from_town < TOWN_RADIUS, in_ring, (inside(DESERT) > 0) | shore, h > 85, h > 28],
                      [SAND, GRASS, GRASS, SAND, CLIFF, ROCK], GRASS)
    bare = (slots == SAND) & (inside(DESERT) > .1) & (layered(x, z, 31, .006, 3, .5) > .38)
    steep = ~flat & (np.hypot(*np.gradient(h, STEP)) > .7)
    return np.select([bare, steep], [CANYON, CLIFF], slots)


def ways(kind):
    """How much of every point a kind of way covers, 0 to 1. Dirt also runs between the plots, past every gate.

    The share grows evenly over two steps of the grid and is a half at the way's edge: so the edge is drawn straight."""
    beyond = np.full(x.shape, np.inf)  # metres from the nearest edge, negative within
    for way in json.loads((Path(__file__).parent.parent / 'world/streets.json').read_text())[kind]:
        if 'rect' in way:
            left, low, right, high = way['rect']
            beyond = np.minimum(beyond, np.maximum(np.maximum(left - x, x - right), np.maximum(low - z, z - high)))
        else:
            beyond = np.minimum(beyond, way_distance(way['points']) - way['width'] / 2)
    if kind == 'dirt':
        for lane in (280 + 84 * i for i in range(6)):
            for a, b in ((x, z), (z, x)):
                along = np.maximum(np.abs(np.abs(b) - 490) - 214, 0)
                beyond = np.minimum(beyond, np.hypot(np.abs(a) - lane, along) - 4)
    return np.clip(.5 - beyond / (2 * STEP), 0, 1)


def paint(slots, stone, dirt):
    """Control words: where two grounds meet, both lie on each other by their share of the neighbourhood."""
    kinds = np.unique(slots)
    shares = np.stack([blur((slots == kind).astype(float), 2) for kind in kinds])
    order = np.argsort(-shares, axis=0, kind='stable')[:2]
    most, second = np.take_along_axis(shares, order, 0)
    base, overlay = kinds[order[0]], np.where(second > .02, kinds[order[1]], kinds[order[0]])
    weight = np.where(second > .02, second / (most + second), 0)
    meadow = np.clip(.5 + 1.1 * layered(x, z, 5555, .006, 3, .5), 0, 1) * .75
    meadow *= 1 - np.clip(blur((np.maximum(stone, dirt) > 0).astype(float), 5) * 4, 0, 1)  # an even verge
    plain = (base == GRASS) & (weight == 0) & (meadow > .004)
    overlay, weight = np.where(plain, MEADOW, overlay), np.where(plain, meadow, weight)
    for slot, cover in ((DIRT, dirt), (STONE, stone)):
        full, part = cover > .99, (cover > 0) & (cover <= .99)
        base = np.where(full, slot, np.where(part & (weight > .5), overlay, base))  # only two grounds: the lesser one goes
        overlay = np.where(full | part, slot, overlay)
        weight = np.where(full, 0, np.where(part, cover, weight))
    return (base << 27 | overlay << 22 | np.rint(weight * 255).astype(int) << 14).astype('<u4')


def write_region(folder, column, row, h, control, plants):
    here = np.s_[row * REGION:(row + 1) * REGION, column * REGION:(column + 1) * REGION]
    values = np.rint((h[here] - LOW) * 256).astype('<u2')
    mine = plants[(plants['x'] // 1024 + 2 == column) & (plants['z'] // 1024 + 2 == row)]
    body = b''.join((struct.pack('<iiff', column, row, LOW, HIGH), values.tobytes(), control[here].tobytes(),
                     struct.pack('<I', len(mine)), mine.tobytes()))
    (folder / f'region_{column}_{row}.res').write_bytes(b'TBR1'
                                                        + struct.pack('<I', len(body)) + zlib.compress(body, 9))


def main(out):
    folder = Path(out) / 'terrain_data'
    folder.mkdir(parents=True)
    h, river = heights(), way_distance(RIVER)
    slots, stone, dirt = ground_slots(h), ways('stone'), ways('dirt')
    h = np.rint((h - LOW) * 256) / 256 + LOW
    assert LOW <= h.min() and h.max() <= HIGH and (h[flat & (river > RIVER_WIDTH / 2 + RIVER_BANK + 1.5)] == PLAINS).all()
    water = (inside((*LAKE[:2], LAKE[2] + 20)) > 0) & (h < 5) | (inside((*POND[:2], 64)) > 0) | (river < 20)
    plants = plant(h, slots, np.maximum(stone, dirt), water, from_town)
    track = ways('tracks')
    h, slots, plants = dig_yard(h, slots, plants, track)
    h = np.rint((h - LOW) * 256) / 256 + LOW
    control = paint(slots, stone, np.maximum(dirt, track))
    for column in range(4):
        for row in range(4):
            write_region(folder, column, row, h, control, plants)
    (folder / 'foliage.json').write_text(json.dumps(KINDS, indent=1) + '\n')
    print(f'  heights {h.min():.1f} to {h.max():.1f} m, {len(plants)} plants:',
          ', '.join(f'{(plants["kind"] == i).sum()} {Path(k["model"]).stem}' for i, k in enumerate(KINDS)))


main(sys.argv[1])
