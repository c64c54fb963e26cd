"""The map among the pictures that greet a newcomer: the real ground as somebody would have painted it on paper."""
# reads: made/terrain/terrain.txt world/streets.json
import json
import struct
import sys
import zlib
from pathlib import Path

import cairo
import numpy as np
from drawing import Drawing, curve, disc, poly
from palette import rgb
from PIL import Image, ImageFilter
from signs import HUD, house

DATA = Path(__file__).resolve().parents[3] / 'data/terrain_data'
SIZE = 512
LEFT, TOP, WIDE = -1380, -1480, 3060  # the part of the world that is on the map, in metres
# grass, meadow, grass, sand, cliff, rock, dirt, stone, canyon
INKS = np.array([rgb(c) for c in ('a9c07a', 'b9cb84', 'a9c07a', 'ecd6a0', 'b9ab92', 'c6b898', 'b98c5a', 'd8cdb8',
                                  'd99f74')])


def ground():
    heights, paint = np.zeros((1024, 1024)), np.zeros((1024, 1024), int)
    for file in DATA.glob('region_*.res'):
        body = zlib.decompress(file.read_bytes()[8:])
        column, row, low, high = struct.unpack_from('<iiff', body)
        here = np.s_[row * 256:row * 256 + 256, column * 256:column * 256 + 256]
        heights[here] = low + np.frombuffer(body, '<u2', 65536, 16).reshape(256, 256) * (high - low) / 65535
        paint[here] = np.frombuffer(body, '<u4', 65536, 16 + 131072).reshape(256, 256)
    share = (paint >> 14 & 255)[..., None] / 255
    colour = INKS[paint >> 27 & 31] * (1 - share) + INKS[paint >> 22 & 31] * share
    down, across = np.gradient(heights, 4)
    colour = colour * np.clip(1 - .55 * (across + down), .62, 1.2)[..., None]
    x, z = np.meshgrid(np.arange(1024) * 4 - 2048, np.arange(1024) * 4 - 2048)
    water = (np.hypot(x - 1200, z + 1000) < 440) & (heights < 3.2) | (np.hypot(x - 60, z + 220) < 56)
    return np.where(water[..., None], np.array(rgb('8fc4c6')), colour)


def mountain(d, size):
    with d.at(size=size):
        d.add(poly([(-30, 14), (-4, -26), (18, 14)], 3), 'stone')
        d.add(poly([(-2, 14), (16, -12), (34, 14)], 3), 'light stone')
        d.add(poly([(-13, -12), (-4, -26), (5, -10), (-2, -14), (-7, -9)], 1), 'light plaster', rim=False)


picture = Image.fromarray((np.clip(ground(), 0,
                                   1) * 255).astype(np.uint8)).crop([round((v + 2048) / 4)
                                                                     for v in (LEFT, TOP, LEFT + WIDE, TOP + WIDE)])
picture = picture.resize((SIZE, SIZE), Image.LANCZOS)
picture = picture.filter(ImageFilter.ModeFilter(5)).filter(ImageFilter.SMOOTH)  # as with a broad brush
d = Drawing(SIZE, rim=.55)
paper = np.ones((SIZE, SIZE, 4), np.uint8) * 255
paper[..., 2::-1] = np.asarray(picture)
c = d.c
c.save()
c.identity_matrix()
c.set_source_surface(cairo.ImageSurface.create_for_data(paper, cairo.FORMAT_RGB24, SIZE, SIZE))
c.paint()
c.restore()


def at(x, z):
    """Where a place of the world lies on the picture, in hundredths."""
    return (x - LEFT) / WIDE * 100, (z - TOP) / WIDE * 100


def way(points, colour='a8794b', width=.75):
    d.add(curve([at(*p) for p in points], closed=False), colour, line=width, rim=False, light=0)


for side in (-1, 1):
    for other in (-1, 1):
        for i in range(6):
            lane = 280 + 84 * i
            way([(side * lane, other * 280), (side * lane, other * 700)])
            way([(side * 280, other * lane), (side * 700, other * lane)])
for line in json.loads((DATA.parents[1] / 'content/world/streets.json').read_text())['dirt']:
    way(line['points'], width=1)
for x, z, size in ((1160, 1210, .42), (1420, -1290, .30), (-1220, -1190, .36)):
    with d.at(*at(x, z)):
        mountain(d, size)
for x, z, roof in ((-30, 30, 'light red'), (70, 60, 'blue'), (20, 130, 'light red')):
    px, py = at(x * 2, z * 1.5 - 40)
    house(d, px, py, .12, 'light plaster', roof)
for x, z in ((-490, -490), (490, -490), (-490, 490), (490, 490)):
    px, py = at(x, z)
    with d.at(px - 4.2, py - 4.2, size=.084):
        HUD['logo_wheat'](d)
px, py = at(322, 322)
d.add(curve([(px, py), (px - 4.2, py - 8), (px - 3.4, py - 12.4), (px, py - 14), (px + 3.4, py - 12.4),
             (px + 4.2, py - 8)]), 'd9433f')
d.add(disc(px, py - 9.3, 1.9), 'light plaster', rim=False)
with d.at(14, 86):  # a compass; the world's north is +z
    d.add(disc(0, 0, 7.4), 'light plaster')
    for i in range(4):
        with d.at(turn=90 * i):
            d.add(poly([(0, -8.6), (1.8, -1.8), (-1.8, -1.8)], .3), 'light red' if i == 2 else 'dark stone',
                  rim=False)
    d.add(disc(0, 0, 1.6), 'gold')
d._paint()
shade = cairo.RadialGradient(50, 50, 38, 50, 50, 74)  # paper grows brown at its edges
shade.add_color_stop_rgba(0, .45, .28, .12, 0)
shade.add_color_stop_rgba(1, .45, .28, .12, .55)
c.set_source(shade)
c.paint()
for fold in (1 / 3, 2 / 3):
    for across in (False, True):
        line = cairo.LinearGradient(*((100 * fold - 1.4, 0, 100 * fold + 1.4,
                                       0) if across else (0, 100 * fold - 1.4, 0, 100 * fold + 1.4)))
        for stop, light, alpha in ((0, 1, 0), (.45, 1, .22), (.55, 0, .16), (1, 0, 0)):
            line.add_color_stop_rgba(stop, light, light, light, alpha)
        c.set_source(line)
        c.paint()
path = Path(sys.argv[1]) / 'assets/ui/lobby/welcome/welcome_09_mapa.png'
d.save(path)
Image.open(path).convert('RGB').save(path, optimize=True)
