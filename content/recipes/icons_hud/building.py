"""The signs of the build panel: its tabs and tools."""
import math
import sys
from pathlib import Path

from drawing import Drawing, box, curve, disc, oval, poly
from signs import GOLD, MINT, barn, ear, hen, seeds


def search(d):
    with d.at(42, 42, -45):
        d.add(box(-7, 24, 14, 42, 6), 'light wood')
    d.add(disc(42, 42, 27), 'ffffff')
    d.add(disc(42, 42, 18), '2b5140', rim=False, light=0)


def terrain(d):
    d.add(poly([(50, 34), (94, 54), (50, 76), (6, 54)], 4), 'light soil')
    d.add(poly([(6, 54), (50, 76), (50, 92), (6, 68)], 3), 'dark soil')
    d.add(poly([(94, 54), (50, 76), (50, 92), (94, 68)], 3), 'soil')
    for x in (30, 50, 70):
        ear(d, x, 60, size=.42, grains=2)


def floor(d):
    for row in range(3):
        for column in range(-1, 3):
            x, y = 8 + column * 30 + (row % 2) * 14, 14 + row * 25
            left, right = max(x, 8), min(x + 28, 92)
            if right - left > 6:
                d.add(box(left, y, right - left, 23, 4), ('light stone', 'stone')[(row + column) % 2])


def house(d):
    d.add(box(24, 44, 52, 44, 3), 'light plaster')
    d.add(poly([(50, 10), (94, 48), (86, 56), (50, 28), (14, 56), (6, 48)], 4), 'red')
    d.add(box(42, 60, 16, 28, 2), 'wood')
    d.add(box(62, 56, 10, 12, 2), 'light water')


def decor(d):
    d.add(poly([(24, 58), (76, 58), (68, 92), (32, 92)], 4), 'brick')
    d.add(box(20, 52, 60, 12, 4), 'light brick')
    for x, y, colour in ((32, 36, 'light red'), (68, 34, GOLD), (50, 22, 'ffffff')):
        d.add(curve([(50, 54), ((x + 50) / 2 + 2, 46), (x, y)], closed=False), 'grass', line=5)
        for i in range(5):
            a = i * math.tau / 5
            d.add(disc(x + 8 * math.cos(a), y + 8 * math.sin(a), 6.5), colour)
        d.add(disc(x, y, 5), 'light gold')


def lamp(d):
    d.add(disc(50, 36, 33), 'fff3b0', rim=False, light=0)
    d.add(box(46, 44, 8, 46, 2), 'dark stone')
    d.add(box(34, 86, 32, 8, 4), 'dark stone')
    d.add(poly([(36, 24), (64, 24), (58, 50), (42, 50)], 4), 'light gold')
    d.add(poly([(50, 8), (70, 26), (30, 26)], 3), 'stone')


def kitchen(d):
    for x in (38, 50, 62):
        d.add(curve([(x, 34), (x - 5, 25), (x + 4, 17), (x, 8)], closed=False), 'ffffff', line=4, light=0)
    d.add(curve([(18, 48), (20, 76), (34, 90), (66, 90), (80, 76), (82, 48)]), 'stone')
    d.add(box(10, 40, 80, 11, 5), 'light stone')
    for x in (6, 82):
        d.add(box(x, 56, 12, 8, 3), 'wood')


def stairs(d):
    for step in range(4):
        d.add(box(10 + step * 20, 70 - step * 18, 82 - step * 20, 20, 3), 'light wood')


def paw(d):
    d.add(curve([(30, 76), (34, 60), (50, 50), (66, 60), (70, 76), (60, 86), (50, 82), (40, 86)]), 'light wood')
    for x, y, turn in ((20, 50, -20), (38, 28, -6), (62, 28, 6), (80, 50, 20)):
        d.add(oval(x, y, 9, 13, turn), 'light wood')


def rotate(d):
    arc = [(50 + 30 * math.cos(a), 52 + 30 * math.sin(a)) for a in [math.radians(t) for t in range(-40, 241, 20)]]
    d.add(curve(arc, closed=False), MINT, line=13)
    with d.at(*arc[0], -130 + 180):
        d.add(poly([(-19, -4), (19, -4), (0, 22)], 3), MINT)


def delete(d):
    d.add(poly([(24, 34), (76, 34), (70, 92), (30, 92)], 5), 'light red')
    for x in (38, 50, 62):
        d.add(box(x - 2.5, 44, 5, 38, 2), 'ffffff', rim=False, light=0)
    d.add(box(16, 22, 68, 12, 5), 'red')
    d.add(box(38, 12, 24, 11, 4), 'red')


def move(d):
    for turn in range(0, 360, 90):
        with d.at(50, 50, turn):
            d.add(box(-5, -30, 10, 30, 2), MINT)
            d.add(poly([(-17, -26), (17, -26), (0, -46)], 3), MINT)
    d.add(disc(50, 50, 9), 'ffffff')


def spray(d):
    for x, y, r in ((14, 18, 5), (26, 10, 4), (12, 36, 4), (27, 27, 5), (22, 44, 3)):
        d.add(disc(x, y, r), 'light water', rim=False, light=0)
    d.add(box(42, 36, 36, 56, 8), 'light red')
    d.add(box(42, 56, 36, 16, 1), 'light plaster', rim=False)
    d.add(poly([(48, 24), (72, 24), (76, 38), (44, 38)], 3), 'light stone')
    d.add(box(50, 10, 20, 15, 4), 'stone')
    d.add(box(42, 13, 10, 8, 2), 'dark stone')


def walk(d):
    d.add(disc(54, 16, 11), 'ffffff')
    for way, width in (([(52, 34), (48, 56)], 15), ([(48, 56), (60, 70), (62, 92)], 10), ([(48, 56), (40, 74), (24, 90)], 10),
                       ([(52, 36), (34, 44), (28, 58)], 8), ([(52, 36), (66, 50), (80, 50)], 8)):
        d.add(curve(way, closed=False), 'ffffff', line=width)


SIGNS = dict(search=search, tab_terrain=terrain, tab_floor=floor, tab_seeds=seeds, tab_buildings=barn, tab_animals=hen,
             paw=paw, tab_houses=house, tab_decor=decor, tab_lights=lamp, tab_kitchen=kitchen, tab_stairs=stairs,
             tool_rotate=rotate, tool_delete=delete, tool_move=move, tool_spray=spray, walk=walk)
if __name__ == '__main__':
    for name, draw in SIGNS.items():
        d = Drawing(128)
        draw(d)
        d.save(Path(sys.argv[1]) / f'assets/ui/icons/hud/{name}.png')
