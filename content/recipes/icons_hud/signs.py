"""The small pictures of the HUD and the lobby. They are shown at 14 to 43 px: few shapes, big ones."""
import sys
from pathlib import Path

from drawing import Drawing, box, curve, disc, oval, poly, star

GLASS, MINT, GOLD = '2b5140', '7fd8b0', 'gold'


def ear(d, x, y, turn=0, size=1, grains=4):
    """An ear of wheat whose stalk begins at x, y."""
    with d.at(x, y, turn, size):
        d.add(curve([(0, 0), (1, -30), (0, -62)], closed=False), 'dark gold', line=4)
        for i in range(grains):
            for side in (-1, 1):
                d.add(oval(side * 8, -30 - i * 12, 5.5, 10, side * 32), ('gold', 'light gold')[i % 2])
        d.add(oval(0, -36 - grains * 12, 5.5, 10), 'light gold')


def bag(d):
    d.add(curve([(36, 30), (24, 50), (20, 74), (32, 88), (50, 90), (68, 88), (80, 74), (76, 50), (64, 30)]),
          'light wood')
    d.add(poly([(34, 14), (42, 20), (50, 13), (58, 20), (66, 14), (63, 30), (37, 30)], 4), 'light wood')
    d.add(box(33, 26, 34, 9, 4), 'red')
    d.add(oval(50, 62, 14, 15), 'wood', rim=False, light=.05)
    ear(d, 50, 78, size=.42)


def crate(d):
    d.add(box(14, 26, 72, 58, 5), 'light wood')
    for y in (26, 46, 66):
        d.add(box(14, y, 72, 17, 4), 'light wood', light=.1)
    d.add(poly([(20, 78), (28, 84), (80, 32), (72, 26)], 3), 'wood')
    d.add(box(12, 24, 12, 62, 4), 'wood')
    d.add(box(76, 24, 12, 62, 4), 'wood')


def hammer(d, turn=42, x=50, y=52):
    with d.at(x, y, turn):
        d.add(box(-6, -20, 12, 62, 5), 'light wood')
        d.add(poly([(-26, -38), (18, -38), (30, -30), (30, -24), (18, -18), (-26, -18)], 4), 'stone')


def build(d):
    d.add(box(20, 62, 60, 26, 3), 'brick')
    for x, y in ((20, 62), (50, 62), (35, 75)):
        d.add(box(x, y, 30, 13, 2), 'light brick', light=.06)
    with d.at(0, 6, size=.9):
        hammer(d, 40, 52, 42)


def car(d):
    d.add(poly([(26, 24), (68, 24), (80, 48), (20, 48)], 9), 'light water')
    d.add(poly([(28, 22), (66, 22), (70, 30), (26, 30)], 6), 'light red')
    d.add(box(45, 24, 6, 26, 2), 'light red')
    d.add(poly([(10, 46), (88, 46), (93, 58), (92, 72), (8, 72)], 8), 'light red')
    d.add(disc(86, 58, 4.5), 'light gold')
    for x in (28, 71):
        d.add(disc(x, 73, 13), 'dark stone')
        d.add(disc(x, 73, 5.5), 'light stone')


def key(d, x, y, size=1, turn=0):
    with d.at(x, y, turn, size):
        d.add(box(-4, 8, 8, 42, 2), GOLD)
        d.add(box(2, 36, 14, 8, 2), GOLD)
        d.add(box(2, 24, 10, 7, 2), GOLD)
        d.add(disc(0, 0, 15), GOLD)
        d.add(disc(0, -2, 5), '2b5140', rim=False)


def dealership(d):
    with d.at(0, -2):
        car(d)
    key(d, 72, 18, .62, 35)


def festival(d):
    d.add(box(47, 22, 6, 68, 2), 'light wood')
    d.add(poly([(50, 26), (90, 66), (82, 88), (18, 88), (10, 66)], 5), 'light plaster')
    for x in (18, 50):
        d.add(poly([(50, 26), (x + 14 if x > 40 else 10, 66), (x + 6, 88), (x + 22 if x > 40 else 34, 88)], 2),
              'light red', rim=False)
    d.add(poly([(42, 88), (50, 58), (58, 88)], 3), 'dark brick', rim=False)
    d.add(poly([(52, 6), (78, 13), (52, 22)], 3), GOLD)


def head(d, x, y, size, hair, shirt, girl=False):
    with d.at(x, y, 0, size):
        d.add(curve([(-30, 46), (-26, 24), (-10, 16), (10, 16), (26, 24), (30, 46)]), shirt)
        if girl:
            d.add(disc(0, -32, 9), hair)
            d.add(oval(0, -8, 24, 25), hair)
        d.add(oval(0, -2, 19, 22), 'e39c72')
        d.add(curve([(-21, -4), (-20, -24), (0, -31), (20, -24), (21, -4), (14, -14), (0, -17), (-14, -12)]), hair)


def friends(d):
    head(d, 70, 46, .82, 'wood', 'light plaster', girl=True)
    head(d, 36, 54, 1, 'dark wood', 'light red')


def fuel(d):
    d.add(poly([(24, 30), (62, 30), (76, 44), (76, 90), (24, 90)], 7), 'light red')
    d.add(box(32, 16, 30, 9, 4), 'red')
    d.add(box(34, 20, 6, 14, 2), 'red')
    d.add(box(54, 20, 6, 14, 2), 'red')
    d.add(poly([(64, 34), (78, 18), (84, 24), (72, 40)], 3), 'stone')
    d.add(curve([(50, 44), (62, 62), (60, 76), (50, 81), (40, 76), (38, 62)]), 'light gold')


def coin(d, x=50, y=50, r=38):
    d.add(disc(x, y, r), 'dark gold')
    d.add(disc(x, y - r * .05, r * .84), GOLD, rim=False, light=.2)
    ear(d, x, y + r * .62, size=r / 66)


def gold(d):
    coin(d)


def hunger(d):
    d.add(curve([(12, 54), (16, 30), (36, 17), (64, 17), (84, 30), (88, 54), (78, 62), (74, 84), (50, 87), (26, 84),
                 (22, 62)]), 'dark gold')
    d.add(curve([(20, 52), (23, 35), (38, 25), (62, 25), (77, 35), (80, 52), (71, 58), (67, 77), (50, 79), (33, 77),
                 (29, 58)]),
          'light gold', rim=False)
    for x in (36, 50, 64):
        d.add(curve([(x - 5, 38), (x + 3, 52)], closed=False), 'dark gold', line=4.5, rim=False)


def lock(d):
    d.add(curve([(32, 52), (32, 30), (50, 16), (68, 30), (68, 52)], closed=False), 'light stone', line=10)
    d.add(box(20, 46, 60, 44, 9), GOLD)
    d.add(disc(50, 64, 7), 'dark soil', rim=False)
    d.add(box(46.5, 64, 7, 15, 3), 'dark soil', rim=False)


def logo_wheat(d):
    ear(d, 39, 90, -24, .78)
    ear(d, 61, 90, 24, .78)
    ear(d, 50, 93, 0, .92)
    d.add(box(36, 68, 28, 10, 4), 'light red')


def awning(d, x, y, width, drop, colours, stripes=5):
    for i in range(stripes):
        w = width / stripes
        left = x + i * w
        d.add(poly([(left, y), (left + w, y), (left + w, y + drop), (left + w / 2, y + drop + w * .45),
                    (left, y + drop)], w * .3), colours[i % 2])


def market(d):
    for x in (17, 77):
        d.add(box(x, 30, 6, 56, 2), 'wood')
    d.add(box(12, 60, 76, 28, 4), 'light wood')
    for x, colour in ((26, 'light red'), (42, 'light grass'), (58, 'gold'), (74, 'light red')):
        d.add(disc(x, 57, 9), colour)
    awning(d, 8, 14, 84, 20, ('light red', 'light plaster'))


def play(d):
    d.add(poly([(26, 12), (88, 50), (26, 88)], 12), MINT)


def quest(d):
    d.add(box(20, 14, 60, 74, 5), 'plaster')
    d.add(box(14, 10, 72, 13, 6), 'light wood')
    d.add(box(14, 78, 72, 13, 6), 'light wood')
    d.add(curve([(50, 30), (57, 31), (54.5, 54), (45.5, 54), (43, 31)]), 'light red', rim=False)
    d.add(disc(50, 65, 6), 'light red', rim=False)


def quit_(d):
    d.add(box(16, 10, 46, 80, 5), 'light wood')
    d.add(box(24, 18, 30, 72, 3), '20382c', rim=False)
    d.add(poly([(24, 18), (42, 26), (42, 94), (24, 90)], 2), 'wood')
    d.add(disc(37, 58, 3.4), 'gold', rim=False)
    d.add(poly([(50, 44), (68, 44), (68, 32), (92, 52), (68, 72), (68, 60), (50, 60)], 4), 'light red')


def settings(d):
    for i in range(8):
        with d.at(50, 50, i * 45):
            d.add(box(-9, -42, 18, 22, 4), 'light stone')
    d.add(disc(50, 50, 30), 'light stone')
    d.add(disc(50, 50, 12), GLASS)


def stamina(d):
    d.add(poly([(58, 6), (22, 56), (46, 56), (38, 94), (80, 40), (54, 40)], 5), MINT)


def star_(d):
    d.add(poly(star(50, 53, 45, 20), 6), 'ffffff', light=0)


def talk_dot(d):  # over the heads of those who talk; the game tints it
    d.add(disc(50, 50, 42), 'ffffff', light=0)


def mic(d):  # beside what says that one is heard
    d.add(curve([(24, 44), (26, 66), (50, 74), (74, 66), (76, 44)], closed=False), 'light stone', line=7)
    d.add(box(46, 70, 8, 18, 2), 'light stone')
    d.add(box(30, 84, 40, 8, 4), 'light stone')
    d.add(box(34, 8, 32, 54, 16), MINT)
    for y in (24, 35):
        d.add(box(41, y, 18, 4.5, 2), '2b5140', rim=False)


def online_dot(d):  # before how many are here
    d.add(disc(50, 50, 42), 'light grass')
    d.add(disc(50, 50, 24), MINT, rim=False)


def meals(d):
    for x in (36, 50, 64):
        d.add(curve([(x, 34), (x - 5, 26), (x + 4, 18), (x, 9)], closed=False), 'light plaster', line=4.5, rim=False)
    d.add(oval(50, 50, 41, 13), 'light red')
    d.add(oval(50, 50, 33, 8), 'gold', rim=False)
    for x, colour in ((38, 'light grass'), (52, 'red'), (64, 'light grass')):
        d.add(disc(x, 49, 4.5), colour, rim=False)
    d.add(curve([(9, 51), (16, 74), (34, 87), (66, 87), (84, 74), (91, 51), (70, 61), (50, 63), (30, 61)]), 'light red')


def basket(d):
    for x, colour in ((36, 'light grass'), (52, 'light red'), (66, 'gold')):
        d.add(disc(x, 42, 13), colour)
    d.add(curve([(20, 46), (26, 18), (50, 9), (74, 18), (80, 46)], closed=False), 'wood', line=6)
    d.add(poly([(12, 46), (88, 46), (78, 88), (22, 88)], 7), 'light wood')
    for y in (59, 73):
        d.add(box(20, y, 60, 4.5, 2), 'wood', rim=False)


def house(d, x, y, size, wall, roof, door='wood'):
    with d.at(x, y, 0, size):
        d.add(box(-24, -30, 48, 34, 2), wall)
        d.add(box(-7, -18, 14, 22, 2), door)
        d.add(poly([(-34, -28), (0, -58), (34, -28), (30, -22), (-30, -22)], 4), roof)


def town(d):
    house(d, 68, 82, .86, 'plaster', 'blue')
    d.add(box(26, 26, 20, 60, 2), 'light plaster')
    d.add(poly([(20, 32), (36, 4), (52, 32)], 3), 'light red')
    d.add(disc(36, 42, 5.5), 'gold')
    house(d, 34, 88, .82, 'light plaster', 'light red')


def realtor(d):  # a house for sale on its post
    d.add(box(18, 8, 7, 86, 2), 'light wood')
    d.add(box(14, 14, 76, 8, 3), 'light wood')
    for x in (36, 74):
        d.add(box(x, 20, 4, 12, 1), 'dark stone')
    d.add(box(30, 30, 56, 50, 5), 'light plaster')
    house(d, 58, 72, .62, 'gold', 'light red')


def plaza(d):  # the fountain in the middle of the town
    d.add(curve([(38, 46), (28, 26), (42, 18), (50, 30), (58, 18), (72, 26), (62, 46)]), 'light water')
    d.add(box(45, 42, 10, 34, 3), 'light stone')
    d.add(oval(50, 46, 24, 8), 'light stone')
    d.add(curve([(8, 70), (14, 88), (50, 94), (86, 88), (92, 70), (50, 78)]), 'stone')
    d.add(oval(50, 70, 42, 11), 'light stone')
    d.add(oval(50, 70, 34, 7), 'light water', rim=False)


def plot(d):  # a field behind its fence
    d.add(poly([(22, 26), (78, 26), (95, 70), (5, 70)], 4), 'light grass')
    for top, foot in ((36, 28), (50, 50), (64, 72)):
        d.add(poly([(top - 4, 32), (top + 4, 32), (foot + 6, 64), (foot - 6, 64)], 2), 'light soil', rim=False)
    for y in (68, 80):
        d.add(box(4, y, 92, 6, 2), 'light plaster')
    for x in (10, 36, 62, 84):
        d.add(box(x, 58, 8, 36, 3), 'light plaster')


def hanger(d):
    d.add(curve([(50, 30), (50, 24), (57, 20), (55, 11), (46, 12)], closed=False), 'light stone', line=5)
    d.add(poly([(50, 24), (88, 44), (80, 62), (70, 58), (70, 90), (30, 90), (30, 58), (20, 62), (12, 44)], 6),
          'light red')
    for x in (39, 56):
        d.add(box(x, 36, 5, 54, 1), 'red', rim=False, light=.03)
    d.add(box(30, 62, 40, 5, 1), 'red', rim=False, light=.03)
    d.add(poly([(40, 29), (50, 24), (60, 29), (50, 43)], 3), 'light plaster')


def wholesale(d):
    d.add(box(10, 78, 80, 9, 2), 'wood')
    for x, y, colour in ((13, 48, 'light wood'), (51, 48, 'light wood'), (32, 18, 'light wood')):
        d.add(box(x, y, 36, 30, 3), colour)
        d.add(box(x + 14, y, 8, 12, 1), 'dark gold', rim=False)


def seeds(d):
    d.add(poly([(24, 18), (76, 18), (80, 90), (20, 90)], 6), 'plaster')
    d.add(poly([(24, 12), (76, 12), (77, 26), (23, 26)], 3), 'light grass')
    d.add(curve([(50, 78), (50, 52)], closed=False), 'grass', line=5)
    d.add(oval(39, 50, 12, 7, 28), 'light grass')
    d.add(oval(61, 46, 12, 7, -28), 'light grass')


def tools(d):
    hammer(d, -42, 50, 54)
    with d.at(50, 54, 42):
        d.add(box(-5, -22, 10, 66, 4), 'light wood')
        d.add(curve([(-8, -38), (8, -38), (26, -46), (32, -30), (26, -12), (8, -20), (-8, -20)]), 'light stone')


def logs(d):
    for x, y in ((32, 70), (68, 70), (50, 38)):
        d.add(disc(x, y, 19), 'wood')
        d.add(disc(x, y, 13.5), 'light wood', rim=False)
        d.add(disc(x, y, 6.5), 'wood', rim=False, light=0)
        d.add(disc(x, y, 3.6), 'light wood', rim=False, light=0)


def barn(d):
    d.add(box(18, 44, 64, 44, 2), 'red')
    d.add(poly([(10, 46), (22, 24), (50, 9), (78, 24), (90, 46), (80, 50), (50, 22), (20, 50)], 3), 'light plaster')
    d.add(poly([(24, 46), (30, 31), (50, 20), (70, 31), (76, 46)], 2), 'red', rim=False, light=0)
    d.add(box(35, 56, 30, 33, 2), 'light plaster')
    d.add(box(39, 60, 22, 29, 1), 'dark brick', rim=False)
    d.add(curve([(40, 61), (60, 88)], closed=False), 'light plaster', line=3.6, rim=False)
    d.add(curve([(60, 61), (40, 88)], closed=False), 'light plaster', line=3.6, rim=False)


def hen(d):
    for x in (45, 58):
        d.add(box(x, 76, 4, 16, 1), 'dark gold')
    d.add(curve([(18, 32), (30, 46), (48, 50), (60, 34), (66, 18), (80, 20), (84, 36), (82, 62), (64, 80), (38, 78),
                 (20, 60)]), 'light plaster')
    d.add(curve([(34, 54), (58, 52), (56, 68), (42, 70)]), 'dark plaster', rim=False)
    d.add(curve([(68, 22), (66, 10), (73, 14), (78, 7), (81, 14), (88, 12), (84, 23)]), 'light red')
    d.add(poly([(84, 28), (97, 33), (84, 38)], 2), 'gold')
    d.add(disc(77, 29, 3.4), 'dark soil', rim=False)


def milk(d):
    d.add(poly([(30, 42), (38, 28), (38, 14), (56, 14), (56, 28), (64, 42), (64, 88), (30, 88)], 5), 'light plaster')
    d.add(box(35, 9, 24, 9, 3), 'light red')
    d.add(box(30, 54, 34, 18, 1), 'light water', rim=False)
    d.add(poly([(54, 88), (58, 64), (74, 58), (90, 66), (92, 88)], 5), 'gold')
    d.add(disc(70, 76, 4), 'dark gold', rim=False)
    d.add(disc(82, 72, 3), 'dark gold', rim=False)


def other(d):
    for x, colour in ((24, MINT), (50, 'gold'), (76, 'light red')):
        d.add(disc(x, 50, 11.5), colour)


# What stands in the sky and over doors

def sun(d, x=50, y=50, r=20, colour='gold', rays=10):
    for i in range(rays):
        with d.at(x, y, 360 * i / rays):
            d.add(poly([(-5, -r - 5), (0, -r - 20), (5, -r - 5)], 2), colour)
    d.add(disc(x, y, r), 'light gold')


def afternoon(d):
    sun(d, 50, 46, 20, 'light brick')
    d.add(curve([(4, 94), (10, 70), (34, 62), (60, 70), (96, 66), (96, 94)]), 'grass')


def night(d):
    d.add(curve([(58, 10), (34, 18), (18, 42), (22, 70), (44, 88), (70, 86), (86, 70), (66, 68), (50, 52), (48, 30)]),
          'ffe9ad')
    d.add(poly(star(76, 28, 12, 5), 2), 'light plaster')


def cloud(d, y=0, colour='c9d6d8'):
    with d.at(0, y):
        d.add(curve([(14, 54), (16, 40), (30, 36), (38, 20), (58, 18), (70, 32), (86, 36), (88, 52), (78, 60),
                     (26, 60)]), colour)


def rain(d):
    for x, y in ((28, 74), (50, 82), (72, 74)):
        d.add(curve([(x + 3, y - 12), (x + 7, y + 2), (x, y + 9), (x - 7, y + 2)]), 'light water')
    cloud(d)


def drought(d):
    sun(d, 50, 40, 16, 'light red')
    d.add(curve([(4, 92), (6, 70), (50, 64), (94, 70), (96, 92)]), 'light soil')
    for line in ([(30, 68), (36, 78), (28, 92)], [(58, 66), (54, 78), (64, 92)], [(36, 78), (54, 78)],
                 [(78, 70), (74, 82), (82, 92)]):
        d.add(curve(line, closed=False), 'dark soil', line=3, rim=False)


def trend(d, up):
    basket(d)
    colour = MINT if up else 'light red'
    with d.at(74, 30, 0 if up else 180):
        d.add(poly([(0, -25), (22, 0), (9, 0), (9, 25), (-9, 25), (-9, 0), (-22, 0)], 3), colour)


def world_lock(d):
    d.add(curve([(32, 52), (32, 30), (50, 16), (68, 30), (68, 52)], closed=False), 'ffffff', line=10, light=0)
    d.add(box(20, 46, 60, 44, 9), 'ffffff', light=0)
    d.add(disc(50, 65, 7.5), '6f7f77', rim=False)


HUD = dict(bag=bag, box=crate, build=build, car=car, dealership=dealership, festival=festival, friends=friends,
           fuel=fuel,
           gold=gold, hunger=hunger, lock=lock, logo_wheat=logo_wheat, market=market, meals=meals, mic=mic,
           online_dot=online_dot,
           play=play, plaza=plaza, plot=plot, quest=quest,
           quit=quit_, realtor=realtor,
           settings=settings, stamina=stamina, star=star_, supermarket=basket, talk_dot=talk_dot, town=town,
           wardrobe=hanger, wholesale=wholesale,
           cat_seeds=seeds, cat_tools=tools, cat_materials=logs, cat_buildings=barn, cat_animals=hen,
           cat_products=milk,
           cat_other=other)
WORLD = dict(day=sun, afternoon=afternoon, night=night, rain=rain, drought=drought,
             shortage=lambda d: trend(d, False), abundance=lambda d: trend(d, True), lock=world_lock)
if __name__ == '__main__':
    for folder, signs in (('hud', HUD), ('world', WORLD)):
        for name, draw in signs.items():
            d = Drawing(64 if (folder, name) == ('world', 'lock') else 128)
            draw(d)
            d.save(Path(sys.argv[1]) / f'assets/ui/icons/{folder}/{name}.png')
