"""The four pictures on the town's billboard, which say what they say without a word."""
import sys
from pathlib import Path

from drawing import Drawing, box, curve, disc, oval, poly, star

OUT = Path(sys.argv[1]) / 'assets/billboards'
SKY, MEADOW, FIELD = 'c4e4ea', '93c25c', '6f4a2d'


def sheet():
    """100 units wide, 56 high."""
    return Drawing(512, 288, rim=.9)


def land(d, sky=SKY, hill='b4d488'):
    d.add(box(-5, -5, 110, 70), sky, rim=False, light=.12)
    d.add(curve([(-10, 44), (12, 30), (34, 36), (60, 27), (84, 35), (110, 30), (110, 70), (-10, 70)]), hill, rim=False, light=.05)
    d.add(curve([(-10, 46), (20, 41), (55, 44), (110, 39), (110, 70), (-10, 70)]), MEADOW, rim=False, light=.08)


def sun(d, x, y, r=7):
    d.add(poly(star(x, y, r * 1.75, r * 1.2, 12), .5), 'gold', rim=False)
    d.add(disc(x, y, r), 'light gold', rim=False)


def ear(d, x, y, size=1, turn=0):
    with d.at(x, y, turn, size):
        d.add(curve([(0, 0), (.4, -9), (0, -18)], closed=False), 'dark gold', line=1.2)
        for i in range(4):
            for side in (-1, 1):
                d.add(oval(side * 2.3, -10 - i * 3.4, 1.6, 2.9, side * 30), ('gold', 'light gold')[i % 2])
        d.add(oval(0, -24, 1.6, 3), 'light gold')


def arrow(d, x, y, color='light plaster'):
    d.add(poly([(x - 3.4, y - 1.8), (x + .6, y - 1.8), (x + .6, y - 4.6), (x + 5, y), (x + .6, y + 4.6), (x + .6, y + 1.8), (x - 3.4, y + 1.8)], .6),
          color)


def tractor():
    """Strong wheels, a straight furrow, a star: buy one."""
    d = sheet()
    land(d)
    sun(d, 85, 12)
    for i in range(5):
        d.add(curve([(-5, 47 + 2.6 * i), (50, 46 + 2.6 * i), (105, 45.4 + 2.6 * i)], closed=False), ('soil', 'dark soil')[i % 2], line=2.8, rim=False)
    with d.at(42, 24, size=1.08):
        d.add(poly([(-11, -12), (7, -12), (9, 4), (-12, 4)], 1.5), 'light water')
        d.add(box(-13, -14.5, 23, 3.4, 1.5), 'dark ripe red')
        d.add(poly([(-15, 3), (8, 3), (9, 0), (27, 1.5), (29, 13), (-15, 13)], 2), 'ripe red')
        d.add(box(18, -9, 2.4, 10, 1), 'dark stone')
        d.add(disc(27.5, 5, 1.7), 'light gold')
        for x, y, r in ((-6, 13, 11.5), (21, 17, 7)):
            d.add(disc(x, y, r), 'dark stone')
            d.add(disc(x, y, r * .52), 'gold')
            d.add(disc(x, y, r * .18), 'dark stone', rim=False)
    d.add(poly(star(85, 36, 8.5, 3.9), .8), 'gold')
    d.save(OUT / 'ad_kelvane.png')


def news():
    """A rolled paper in the letterbox, and somebody calls out what is in it."""
    d = sheet()
    land(d, 'f5dfae', 'dcc07a')
    d.add(box(20, 26, 3.6, 30, 1), 'wood')
    d.add(curve([(9, 30), (9, 18), (14, 12), (24, 12), (36, 12), (36, 30)]), 'red')
    d.add(box(14, 19, 15, 3, 1), 'dark soil', rim=False)
    d.add(box(12, 16.4, 22, 5.4, 2, turn=-16), 'light plaster')
    d.add(box(35, 12, 2, 12, .6), 'dark wood')
    d.add(poly([(37, 12), (44, 14), (37, 17)], .6), 'gold')
    with d.at(64, 27, -10):
        d.add(poly([(-9, -4), (10, -12), (10, 12), (-9, 4)], 1.4), 'gold')
        d.add(oval(10, 0, 3, 12.4), 'light gold')
        d.add(box(-14, -4, 6, 8, 1.6), 'red')
        d.add(poly([(-5, 4), (0, 4.6), (2, 13), (-3, 13)], 1), 'wood')
        for i, (turn, long) in enumerate(((-26, 6), (0, 8), (26, 6))):
            with d.at(15, 0, turn):
                d.add(curve([(4, 0), (4 + long, 0)], closed=False), 'light plaster', line=2)
    d.save(OUT / 'ad_server_news.png')


def free_plot():
    """A fenced field with nobody on it yet, a key, and coins."""
    d = sheet()
    land(d)
    d.add(poly([(10, 49), (22, 33), (62, 33), (70, 49)], 1), 'light soil')
    for i in range(5):
        d.add(curve([(16 + 11 * i, 48), (26 + 8 * i, 34)], closed=False), 'soil', line=1.6, rim=False)
    for i in range(7):
        d.add(box(6 + 11 * i, 42, 2.4, 11, .8), 'light wood')
    for y in (44.4, 48.4):
        d.add(box(4, y, 74, 1.8, .6), 'light wood')
    d.add(box(39, 14, 1.8, 24, .6), 'wood')
    d.add(curve([(41, 14), (48, 12.6), (56, 16), (63, 14.4), (63, 24), (56, 25.6), (48, 22.4), (41, 24)]), 'light red')
    with d.at(77, 14, 38, 1.05):
        d.add(disc(0, 0, 6), 'gold')
        d.add(disc(0, 0, 2.4), '8a6a20', rim=False)
        d.add(box(5, -1.5, 15, 3, .6), 'gold')
        d.add(box(13, 1, 2.4, 4, .4), 'gold')
        d.add(box(17.4, 1, 2.4, 5, .4), 'gold')
    for i in range(4):
        d.add(oval(87, 50 - 2.6 * i, 6.6, 2.5), ('gold', 'light gold')[i % 2])
    d.save(OUT / 'ad_open_slot.png')


def farm_tip():
    """Sow, water, wait for the sun, reap."""
    d = sheet()
    d.add(box(-5, -5, 110, 70), 'e9d9ae', rim=False)
    for i, ground in enumerate((FIELD, '5a3a22', FIELD)):
        x = 4 + 33 * i
        d.add(box(x, 8, 26, 40, 4), ('c4e4ea', 'a9cfe0', 'f7dc9a')[i])
        d.add(curve([(x + 1, 40), (x + 13, 37), (x + 25, 40), (x + 25, 44), (x + 22, 47), (x + 4, 47), (x + 1, 44)]), ground, rim=False)
    for x, y in ((11, 34), (17, 31), (23, 34), (14, 27), (20, 25)):
        d.add(oval(x, y, 1.5, 2.2, 20), 'light gold')
    d.add(curve([(8, 12), (17, 9.4), (27, 13), (24, 20), (16, 21.4), (9, 18)]), 'light wood')
    with d.at(50, 18, 16):
        d.add(poly([(-7, -5), (5, -5), (6, 6), (-8, 6)], 1.4), 'blue')
        d.add(poly([(5, 1), (13, -5), (14, -3), (6, 5)], .6), 'blue')
        d.add(curve([(-7, -3), (-12, 0), (-7.6, 4)], closed=False), 'blue', line=1.6)
    for x, y in ((59, 25), (62, 30), (57, 31)):
        d.add(oval(x, y, 1.2, 2), 'water', rim=False)
    d.add(curve([(50, 39), (50, 32)], closed=False), 'grass', line=1.4)
    for side in (-1, 1):
        d.add(oval(50 + side * 2.8, 32, 3, 1.5, side * -28), 'light grass')
    sun(d, 90, 15, 3.4)
    for i, x in enumerate((76, 82.5, 89)):
        ear(d, x, 42, .92, (i - 1) * 9)
    for x in (33.4, 66.4):
        arrow(d, x, 28, 'light red')
    d.save(OUT / 'ad_farm_tip.png')


for picture in (tractor, news, free_plot, farm_tip):
    picture()
