"""What stands on the round buttons for thumbs: shown at 36 px over dark green, so each is one or two big shapes."""
import sys
from pathlib import Path

from drawing import Drawing, box, curve, disc, oval, poly, star
from reels import reels
from signs import friends, mic

CREAM, MINT, GOLD, DARK = 'f6efda', '7fd8b0', 'gold', '2b5140'


def arrow(d, x, y, turn=0, size=1, colour=CREAM):
    with d.at(x, y, turn, size):
        d.add(poly([(0, -34), (30, 0), (12, 0), (12, 32), (-12, 32), (-12, 0), (-30, 0)], 5), colour)


def jump(d):
    arrow(d, 50, 44)
    d.add(box(22, 82, 56, 9, 4), MINT)


def brake(d):
    d.add(disc(50, 50, 40), 'light red')
    d.add(disc(50, 50, 29), CREAM, rim=False)
    d.add(box(45, 30, 10, 26, 4), 'red', rim=False)
    d.add(disc(50, 66, 6), 'red', rim=False)


def sprint(d):
    for x, colour in ((16, MINT), (44, CREAM)):
        d.add(poly([(x, 18), (x + 18, 18), (x + 42, 50), (x + 18, 82), (x, 82), (x + 22, 50)], 4), colour)


def interact(d):  # an open hand
    for x, top in ((27, 24), (41, 13), (55, 14), (69, 24)):
        d.add(box(x, top, 12, 46, 6), CREAM)
    d.add(box(27, 44, 54, 44, 16), CREAM)
    d.add(poly([(30, 78), (8, 54), (17, 45), (38, 60)], 6), CREAM)


def wheel(d, x, y, r):
    d.add(disc(x, y, r), 'dark stone')
    d.add(disc(x, y, r * .45), 'light stone', rim=False)


def car(d, colour='light red'):
    d.add(poly([(24, 26), (66, 26), (80, 48), (18, 48)], 8), 'light water')
    d.add(poly([(8, 46), (88, 46), (94, 58), (92, 74), (8, 74)], 8), colour)
    wheel(d, 28, 75, 13)
    wheel(d, 72, 75, 13)


def mount(d):
    with d.at(0, 12, size=.98):
        car(d, MINT)
    arrow(d, 44, 20, 180, .5, GOLD)


def eat(d):  # an apple with a bite
    d.add(curve([(50, 34), (52, 22), (58, 12)], closed=False), 'wood', line=6)
    d.add(oval(68, 20, 12, 6, -25), 'light grass')
    d.add(curve([(50, 36), (32, 28), (15, 42), (18, 70), (36, 90), (50, 86), (64, 90), (82, 70), (78, 62), (70, 58), (72, 44),
                 (68, 29)]), 'light red')


def inventory(d):
    d.add(curve([(36, 26), (38, 10), (62, 10), (64, 26)], closed=False), 'wood', line=7)
    d.add(box(18, 22, 64, 68, 18), 'light wood')
    d.add(box(28, 54, 44, 28, 7), 'wood')
    d.add(box(18, 38, 64, 9, 2), 'wood', rim=False)
    d.add(box(44, 48, 12, 14, 3), GOLD)


def spin(d):
    reels(d)


def chat(d):
    d.add(poly([(10, 16), (90, 16), (90, 68), (50, 68), (30, 90), (30, 68), (10, 68)], 11), CREAM)
    for x in (30, 50, 70):
        d.add(disc(x, 42, 6), DARK, rim=False)


def hitch(d):
    d.add(curve([(8, 42), (40, 42), (54, 30), (66, 34), (66, 50)], closed=False), CREAM, line=11)
    d.add(disc(64, 60, 12), GOLD)
    d.add(curve([(92, 74), (64, 78), (44, 72)], closed=False), MINT, line=11)


def field(d):
    d.add(poly([(30, 22), (70, 22), (96, 86), (4, 86)], 5), 'light soil')
    for top, foot in ((38, 24), (50, 50), (62, 76)):
        d.add(poly([(top - 3, 28), (top + 3, 28), (foot + 7, 82), (foot - 7, 82)], 2), 'dark soil', rim=False)
    for x, y in ((31, 62), (50, 48), (69, 62)):
        d.add(oval(x - 6, y, 9, 5, 35), MINT)
        d.add(oval(x + 6, y, 9, 5, -35), MINT)


def swap(d):
    for y, turn, colour in ((32, 0, CREAM), (68, 180, MINT)):
        with d.at(50, y, turn):
            d.add(poly([(-38, -7), (10, -7), (10, -20), (38, 0), (10, 20), (10, 7), (-38, 7)], 3), colour)


def seed(d):
    d.add(curve([(50, 92), (50, 56)], closed=False), MINT, line=7)
    d.add(oval(32, 54, 18, 9, 30), MINT)
    d.add(oval(68, 54, 18, 9, -30), MINT)
    for x, y in ((28, 20), (50, 28), (72, 20)):
        d.add(oval(x, y, 7, 10), GOLD)


def tow(d):
    d.add(curve([(20, 8), (20, 26)], closed=False), 'light stone', line=6)
    d.add(box(10, 20, 20, 14, 4), GOLD)
    d.add(curve([(20, 34), (30, 46), (22, 56), (10, 50)], closed=False), CREAM, line=7)
    with d.at(16, 14, size=.84):
        car(d)


def mechanic(d):
    with d.at(50, 50, 45):
        d.add(box(-9, -20, 18, 64, 7), CREAM)
        d.add(poly([(-24, -44), (-10, -44), (-10, -28), (10, -28), (10, -44), (24, -44), (24, -20), (10, -8), (-10, -8),
                    (-24, -20)], 5), CREAM)


def garage(d):
    d.add(poly([(50, 10), (94, 38), (94, 90), (6, 90), (6, 38)], 5), CREAM)
    for y in (48, 60):
        d.add(box(20, y, 60, 7, 2), DARK, rim=False)
    with d.at(26, 50, size=.48):
        car(d)


def menu(d):
    for y in (20, 44, 68):
        d.add(box(14, y, 72, 13, 6), CREAM)


def build(d):
    with d.at(50, 52, 42):
        d.add(box(-7, -18, 14, 64, 5), 'light wood')
        d.add(poly([(-32, -42), (20, -42), (34, -32), (34, -26), (20, -18), (-32, -18)], 5), CREAM)


def map_(d):
    for i, x in enumerate((10, 37, 64)):
        up = 8 if i % 2 else 0
        d.add(poly([(x, 20 + up), (x + 27, 28 - up), (x + 27, 88 - up), (x, 80 + up)], 2), (CREAM, 'plaster')[i % 2])
    d.add(curve([(20, 68), (36, 56), (52, 62), (64, 46)], closed=False), 'light red', line=5, rim=False)
    d.add(poly([(70, 50), (58, 30), (62, 18), (78, 18), (82, 30)], 5), 'light red')


def rank(d):
    for x, top, colour in ((8, 58, 'light wood'), (37, 40, GOLD), (66, 66, 'light stone')):
        d.add(box(x, top, 27, 90 - top, 3), colour)
    d.add(poly(star(50, 20, 18, 8), 2), GOLD)


folder = Path(sys.argv[1]) / 'assets/ui/icons/touch'
for draw in (jump, brake, sprint, interact, mount, eat, inventory, spin, chat, hitch, field, swap, seed, tow, mechanic, mic,
             garage, menu, build, map_, rank, friends):
    d = Drawing(128)
    draw(d)
    d.save(folder / f'touch_{draw.__name__.strip("_")}.png')
