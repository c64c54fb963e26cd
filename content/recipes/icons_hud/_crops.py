"""Small drawings of the 23 crops, each about 60 units large around the origin."""
from drawing import box, curve, disc, oval, poly
from signs import ear

LEAF = 'light grass'


def leaves(d, y=-22, size=1., spread=(-38, 0, 38)):
    for turn in spread:
        with d.at(0, y, turn, size):
            d.add(curve([(0, 2), (-5, -9), (0, -19), (5, -9)]), LEAF)


def wheat(d):
    for turn in (-20, 20, 0):
        ear(d, 0, 34, turn, .62)


def corn(d):
    d.add(curve([(-12, 20), (-13, -10), (0, -32), (13, -10), (12, 20), (0, 28)]), 'gold')
    for y in (-14, -5, 4, 13):
        for x in (-6, 0, 6):
            d.add(disc(x, y, 2.4), 'light gold', rim=False)
    d.add(curve([(-3, 30), (-22, 10), (-20, -12), (-8, 6)]), LEAF)
    d.add(curve([(3, 30), (22, 10), (20, -12), (8, 6)]), 'grass')


def carrot(d):
    with d.at(0, 0, 24):
        leaves(d, -14, .95)
        d.add(curve([(-13, -14), (0, -18), (13, -14), (9, 8), (0, 34), (-9, 8)]), 'e8843a')
        for x, y in ((-6, -4), (4, 4), (-2, 13)):
            d.add(curve([(x - 4, y), (x + 4, y)], closed=False), 'c4642a', line=2, rim=False)


def potato(d):
    d.add(curve([(-28, 4), (-22, -16), (0, -22), (24, -14), (28, 6), (14, 22), (-14, 21)]), 'c39257')
    for x, y in ((-12, -4), (6, -8), (12, 8), (-4, 10)):
        d.add(oval(x, y, 3, 1.8, 20), 'wood', rim=False)


def onion(d):
    d.add(curve([(-4, -32), (-6, -18), (-25, -2), (-18, 20), (0, 26), (18, 20), (25, -2), (6, -18), (4, -32)]),
          'light plum')
    for x in (-10, 10):
        d.add(curve([(x * .3, -18), (x, 2), (x * .4, 22)], closed=False), 'plum', line=2.2, rim=False)


def strawberry(d):
    d.add(curve([(-22, -10), (0, -16), (22, -10), (16, 12), (0, 30), (-16, 12)]), 'd9433f')
    for x, y in ((-10, -2), (0, 4), (10, -2), (-6, 12), (6, 12), (0, 20)):
        d.add(oval(x, y, 1.6, 2.6), 'light gold', rim=False)
    leaves(d, -9, .8, (-70, -30, 30, 70))


def tomato(d):
    d.add(curve([(-27, 2), (-18, -17), (0, -15), (18, -17), (27, 2), (16, 22), (-16, 22)]), 'd9483a')
    leaves(d, -10, .75, (-80, -35, 0, 35, 80))


def watermelon(d):
    d.add(poly([(-34, -12), (34, -12), (26, 12), (0, 26), (-26, 12)], 13), 'grass')
    d.add(poly([(-28, -12), (28, -12), (20, 8), (0, 19), (-20, 8)], 10), 'light plaster', rim=False)
    d.add(poly([(-25, -12), (25, -12), (18, 6), (0, 15), (-18, 6)], 9), 'd9483a', rim=False)
    for x, y in ((-12, -4), (0, 0), (12, -4), (-5, 8), (6, 8)):
        d.add(oval(x, y, 1.8, 3), 'dark soil', rim=False)


def bell(d, colour):
    d.add(curve([(-24, -8), (-12, -18), (0, -12), (12, -18), (24, -8), (18, 18), (8, 26), (0, 21), (-8, 26),
                 (-18, 18)]), colour)
    d.add(curve([(-1, -14), (0, -24), (7, -30)], closed=False), 'grass', line=6)


def sweet_pepper(d):
    bell(d, 'ripe red')


def pepper(d):
    with d.at(0, 0, -16):
        d.add(curve([(-12, -18), (6, -20), (12, -8), (6, 14), (-14, 32), (-8, 10)]), 'c93a32')
        d.add(curve([(-4, -18), (-3, -26), (4, -32)], closed=False), 'grass', line=5)


def grape(d):
    for row, count in enumerate((4, 3, 2, 1)):
        for i in range(count):
            d.add(disc((i - (count - 1) / 2) * 14.5, -12 + row * 12, 8.4), '7d5aa8')
    leaves(d, -15, 1.0, (-52, 52))
    d.add(curve([(0, -18), (2, -32)], closed=False), 'wood', line=4)


def pumpkin(d):
    for x, w in ((-19, 13), (19, 13), (-9, 13), (9, 13), (0, 12)):
        d.add(oval(x, 4, w, 21), 'e0823a')
    d.add(curve([(0, -16), (2, -25), (8, -28)], closed=False), 'grass', line=7)


def sunflower(d):
    for i in range(12):
        with d.at(0, 0, i * 30):
            d.add(curve([(0, -14), (-7, -24), (0, -34), (7, -24)]), ('gold', 'light gold')[i % 2])
    d.add(disc(0, 0, 15), 'soil')
    d.add(disc(0, 0, 8), 'light soil', rim=False)


def eggplant(d):
    with d.at(0, 2, 30):
        d.add(curve([(-9, -18), (9, -18), (18, 10), (8, 28), (-8, 28), (-18, 10)]), '5c3f73')
        d.add(poly([(-14, -12), (-8, -22), (8, -22), (14, -12), (5, -13), (0, -6), (-5, -13)], 3), 'grass')
        d.add(curve([(0, -22), (1, -31)], closed=False), 'grass', line=5)


def pineapple(d):
    leaves(d, -11, 1.15, (-48, -24, 0, 24, 48))
    d.add(curve([(-15, -12), (15, -12), (19, 10), (10, 31), (-10, 31), (-19, 10)]), 'dc9c38')
    for row, count in enumerate((3, 2, 3, 2)):
        for i in range(count):
            d.add(oval((i - (count - 1) / 2) * 10.5, -4 + row * 9, 3, 3.6), 'dark gold', rim=False)


def mango(d):
    d.add(curve([(-16, -18), (8, -22), (25, -4), (20, 18), (-2, 26), (-24, 10)]), 'f0a63c')
    d.add(curve([(4, -18), (19, -6), (17, 10), (4, 4)]), 'e2703f', rim=False, light=.05)
    leaves(d, -18, .9, (-10, 55))


def garlic(d):
    d.add(curve([(-3, -32), (-5, -16), (-25, 2), (-18, 21), (0, 25), (18, 21), (25, 2), (5, -16), (3, -32)]),
          'light plaster')
    for x in (-9, 9):
        d.add(curve([(x * .3, -14), (x, 4), (x * .7, 22)], closed=False), 'c6b2bd', line=2.4, rim=False)


def yuca(d):
    for turn in (-28, 26, 0):
        with d.at(0, -24, turn):
            d.add(curve([(-7, 0), (7, 0), (10, 24), (0, 56), (-10, 24)]), '8a5c3b')
    d.add(box(-9, -32, 18, 12, 4), 'grass')


def coffee(d):
    for x, y, turn in ((-11, 4, -24), (13, -4, 20)):
        with d.at(x, y, turn):
            d.add(oval(0, 0, 15, 21), '7a4a2c')
            d.add(curve([(3, -18), (-4, -6), (4, 6), (-3, 18)], closed=False), '40261a', line=3.4, rim=False)


def cocoa(d):
    with d.at(0, 0, 32):
        d.add(curve([(0, -34), (15, -14), (16, 10), (0, 34), (-16, 10), (-15, -14)]), 'b5622f')
        for x in (-6, 0, 6):
            d.add(curve([(x * .5, -26), (x * 1.3, 0), (x * .5, 26)], closed=False), '84431f', line=2.4, rim=False)


def apple(d):
    d.add(curve([(-25, -2), (-16, -19), (0, -14), (16, -19), (25, -2), (16, 20), (5, 26), (-5, 26), (-16, 20)]),
          'd0453b')
    d.add(curve([(0, -13), (2, -26)], closed=False), 'wood', line=4.4)
    leaves(d, -18, .8, (60,))


def banana(d):
    for turn, colour in ((26, 'gold'), (0, 'light gold')):
        with d.at(-2, -22, turn):
            d.add(curve([(-5, 0), (6, 0), (14, 22), (6, 46), (-5, 52), (-1, 38), (1, 20)]), colour)
    d.add(box(-9, -31, 13, 13, 4), 'wood')


def coconut(d):
    d.add(disc(0, 2, 27), '7a5336')
    d.add(oval(0, 2, 20, 19), 'light plaster', rim=False)
    d.add(oval(0, 4, 13, 12), 'd8e4dc', rim=False)


CROPS = dict(wheat=wheat, corn=corn, carrot=carrot, potato=potato, onion=onion, strawberry=strawberry, tomato=tomato,
             watermelon=watermelon,
             sweet_pepper=sweet_pepper, pepper=pepper, grape=grape, pumpkin=pumpkin, sunflower=sunflower,
             eggplant=eggplant, pineapple=pineapple,
             mango=mango, garlic=garlic, yuca=yuca, coffee=coffee, cocoa=cocoa, apple=apple, banana=banana,
             coconut=coconut)
