"""The badges of all achievements, from one template: a medal whose metal tells how hard it was, a sign, and a number."""
import math
import sys
from pathlib import Path

import cairo
from _crops import CROPS
from drawing import Drawing, box, curve, disc, oval, poly, star
from palette import rgb
from PIL import Image
from signs import HUD, ear, hammer, house

# From easy to hard: rim, its shine, and the ground within.
METALS = [('8c6239', 'c39257', '3f6b4e'), ('9a6a48', 'd99a6c', '37604f'), ('8d9296', 'd5d9d6', '2f5a5c'),
          ('b9822a', 'ffdb82', '2c5348'),
          ('3f9a78', 'a8f0d0', '1f4238'), ('a33d34', 'f09a80', '46252c')]
TIERS = {10: '10', 50: '50', 100: '100', 500: '500', 1000: '1k', 5000: '5k'}


def medal(d, metal, elite=False):
    rim, shine, ground = METALS[metal]
    if elite:
        d.add(poly(star(50, 46, 47, 39, 16), 2), 'gold')
    else:
        for i in range(metal and 12):
            a = math.tau * i / 12
            d.add(disc(50 + 39 * math.sin(a), 46 - 39 * math.cos(a), 5.5), shine)
    d.add(disc(50, 46, 40), rim)
    d.add(disc(50, 45, 36.5), shine, rim=False)
    d.add(disc(50, 46, 33.5), ground, light=.22)


def ribbon(d, text, colour='light red'):
    if not text:
        return
    half = 17 + 4.6 * max(0, len(text) - 2)
    for side in (-1, 1):
        d.add(poly([(50 + side * (half - 4), 77), (50 + side * (half + 10), 77), (50 + side * (half + 5), 85),
                    (50 + side * (half + 10), 94),
                    (50 + side * (half - 4), 94)], 1.5), 'dark brick')
    d.add(box(50 - half, 73, 2 * half, 20, 5), colour)
    d._paint()
    c = d.c
    c.select_font_face('Quicksand', cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
    c.set_font_size(17)
    size = c.text_extents(text)
    c.move_to(50 - size.width / 2 - size.x_bearing, 83 - size.height / 2 - size.y_bearing)
    c.text_path(text)
    c.set_source_rgb(*rgb('5a231b'))
    c.set_line_width(3)
    c.stroke_preserve()
    c.set_source_rgb(*rgb('fff6de'))
    c.fill_preserve()
    c.set_line_width(.5)
    c.stroke()


def hud(name):
    """A sign of the HUD, drawn about the origin."""
    def draw(d):
        with d.at(-32, -33, size=.64):
            HUD[name](d)
    return draw


def sprout(d):
    d.add(oval(0, 22, 26, 8), 'soil')
    d.add(curve([(0, 20), (1, -6)], closed=False), 'grass', line=6)
    for side in (-1, 1):
        with d.at(0, -4, side * 52):
            d.add(curve([(0, 2), (-9, -13), (0, -29), (9, -13)]), 'light grass')


def sickle(d):
    ear(d, 8, 34, 10, .62)
    d.add(curve([(-20, 30), (-12, 16)], closed=False), 'light wood', line=8)
    d.add(curve([(-14, 18), (-24, -6), (-8, -28), (18, -24), (0, -18), (-12, -4), (-7, 14)]), 'light stone')


def axe(d):
    with d.at(2, 4, 36):
        d.add(box(-4, -30, 8, 62, 4), 'light wood')
        d.add(curve([(-5, -24), (5, -27), (24, -34), (28, -18), (24, -4), (5, -10), (-5, -10)]), 'light stone')


def pick(d):
    with d.at(0, 4, -36):
        d.add(box(-4, -28, 8, 60, 4), 'light wood')
        d.add(curve([(-32, -12), (-14, -27), (0, -30), (14, -27), (32, -12), (14, -18), (0, -20), (-14, -18)]),
              'light stone')


def tree(d):
    d.add(box(-5, 6, 10, 26, 3), 'wood')
    for x, y, r in ((-13, -2, 14), (13, -2, 14), (0, -15, 17)):
        d.add(disc(x, y, r), 'light grass')


def land(d):
    d.add(poly([(-30, 12), (0, -4), (30, 12), (0, 28)], 4), 'light grass')
    d.add(box(-3, -28, 6, 40, 2), 'light wood')
    d.add(poly([(2, -28), (25, -20), (2, -11)], 3), 'light red')


def clock(d):
    d.add(disc(0, 0, 28), 'light plaster')
    d.add(curve([(0, 0), (0, -18)], closed=False), 'dark soil', line=5, rim=False)
    d.add(curve([(0, 0), (13, 7)], closed=False), 'dark soil', line=5, rim=False)
    d.add(disc(0, 0, 4), 'light red', rim=False)


def level(d):
    d.add(poly(star(0, 2, 32, 15), 5), 'light gold')


def home(d):
    house(d, 0, 26, .95, 'light plaster', 'light red')


def wheel(d):
    d.add(disc(0, 0, 28), 'dark soil')
    d.add(disc(0, 0, 20), METALS[3][2], rim=False)
    for turn in (0, 120, 240):
        with d.at(0, 0, turn):
            d.add(box(-4, -22, 8, 22, 2), 'dark soil', rim=False)
    d.add(disc(0, 0, 7), 'gold')


def build(d):
    with d.at(-48, -50, size=.96):
        hammer(d, 42)


# id: sign, number, metal
FIXED = {
    'first_sprout': (sprout, '', 0), 'harvest_100': (sickle, '100', 2), 'harvest_1000': (sickle, '1k', 4),
    **{f'sow_{n}': (hud('cat_seeds'), t, i) for i, (n, t) in enumerate(TIERS.items())},
    'sell_first': (hud('market'), '', 0), 'sell_100': (hud('market'), '100', 2),
    'sell_1000': (hud('market'), '1k', 4),
    'sell_wood_100': (hud('cat_materials'), '100', 2), 'sell_crop_500': (hud('supermarket'), '500', 3),
    'gold_10k': (hud('gold'), '10k', 1), 'gold_50k': (hud('gold'), '50k', 2), 'gold_100k': (hud('gold'), '100k', 3),
    'gold_1m': (hud('gold'), '1M', 4),
    'land_first': (land, '', 0), 'expand_1': (land, 'I', 1), 'expand_all': (land, 'Max', 4),
    'vehicle_first': (hud('car'), '', 1), 'board_first': (wheel, '', 0),
    'chop_10': (axe, '10', 0), 'chop_100': (axe, '100', 2), 'chop_1000': (axe, '1k', 4),
    'plant_tree_10': (tree, '10', 0), 'plant_tree_100': (tree, '100', 2),
    'animal_10': (hud('cat_animals'), '10', 0), 'animal_100': (hud('cat_animals'), '100', 2),
    'building_first': (home, '', 0),
    'level_5': (level, '5', 0), 'level_10': (level, '10', 1), 'level_25': (level, '25', 2),
    'level_50': (level, '50', 3),
    'play_1h': (clock, '1h', 0), 'play_10h': (clock, '10h', 2), 'play_100h': (clock, '100h', 4),
    'cave_dig_20': (pick, '20', 1),
}
ELITE = {
    'level_75': (level, '75', 4), 'level_100': (level, '100', 5), 'gold_5m': (hud('gold'), '5M', 5),
    'harvest_10k': (sickle, '10k', 5),
    'sell_10k': (hud('market'), '10k', 5), 'vehicles_5': (hud('car'), '5', 4), 'play_500h': (clock, '500h', 5),
    'chop_5k': (axe, '5k', 5),
}


def badge(path, sign, text, metal, elite=False):
    d = Drawing(128, rim=2.6)
    medal(d, metal, elite)
    with d.at(50, 43 if text else 46, size=.86):
        sign(d)
    ribbon(d, text)
    d.save(path)
    Image.open(path).quantize(256, method=Image.Quantize.FASTOCTREE,
                              dither=Image.Dither.NONE).save(path, optimize=True)


if __name__ == '__main__':
    folder = Path(sys.argv[1]) / 'assets/ui/icons/achievements'
    for name, how in FIXED.items():
        badge(folder / f'badge_{name}.png', *how)
    for name, how in ELITE.items():
        badge(folder / f'badge_premium_{name}.png', *how, elite=True)
    for slug, sign in CROPS.items():
        for metal, (need, text) in enumerate(TIERS.items()):
            start = 'badge_' if slug in ('potato', 'cocoa', 'wheat') else 'badge_crop_'
            badge(folder / f'{start}{slug}_{need}.png', sign, text, metal)
