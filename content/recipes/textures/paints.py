"""What players paint their ground with, and the walls of foundations. One repeat covers 2.5 m."""
import math
import sys
from pathlib import Path

import numpy as np
from _surface import Surface, blade, bricks, jittered, mix, noise, pebble, ramp, stones, vary

SIZE = 512


def earth(tones, stones_in_it, seed, pebbles=('a08a6c', 'b9a689'), size=(.012, .03)):
    lumps = noise(SIZE, 4, seed, 5)
    s = Surface(SIZE, ramp(.5 + .5 * lumps, *tones), .3 + .25 * lumps + .06 * noise(SIZE, 50, seed + 1, 2))
    s.strokes(700, lambda dice, x, y: (pebble(dice, x, y, dice.uniform(.008, .024)), vary(dice, *tones), .35, .6),
              seed)
    s.strokes(stones_in_it, lambda dice, x, y: (pebble(dice, x, y, dice.uniform(*size)), vary(dice, *pebbles), .5, 1),
              seed + 1)
    s.shade(.3)
    s.even(.85)
    return s


def slabs(tones, joint, rows, columns, seed, gap=.05, jitter=.15, warp=.008, round_off=.3, shift=.5, grain=.1):
    """Blocks in rows with joints between: stones, bricks, tiles, slates."""
    dice = np.random.RandomState(seed)
    who, deep = bricks(SIZE, rows, columns, seed, gap, jitter, warp, shift)
    dome = np.sqrt(np.clip(1 - (1 - np.clip(deep / round_off, 0, 1)) ** 2.4, 0, 1))
    tone = np.clip(.45 + .30 * dice.uniform(-1, 1, rows * columns)[who] + grain * noise(SIZE, 12, seed + 2, 4)
                   + .18 * (dome - .6), 0, 1)
    ground = ramp(.5 + .5 * noise(SIZE, 24, seed + 3, 2), *joint)
    s = Surface(SIZE, mix(ground, ramp(tone, *tones), np.clip(deep / .05, 0, 1)),
                .1 + .8 * dome * (deep > 0) + .05 * noise(SIZE, 30, seed + 4, 3))
    s.shade(.2, .02)
    s.even(.5)
    return s


def flagstones(tones, joint, rows, columns, seed, jitter=.33, gap=.012):
    """Flat stones of all shapes, fitted together."""
    dice = np.random.RandomState(seed)
    who, _, border = stones(SIZE, jittered(rows, columns, jitter, seed), .012, seed)
    rim = np.clip((border - gap / 2) / .03, 0, 1)
    dome = np.sqrt(1 - (1 - rim) ** 2)
    tone = np.clip(.5 + .3 * dice.uniform(-1, 1,
                                          rows * columns)[who] + .12 * noise(SIZE, 9, seed + 2, 4) + .15
                                          * (dome - .6), 0, 1)
    ground = ramp(.5 + .5 * noise(SIZE, 24, seed + 3, 2), *joint)
    s = Surface(SIZE, mix(ground, ramp(tone, *tones), np.clip((border - gap / 2) / .006, 0, 1)),
                .1 + .8 * dome * (border > gap / 2) + .05 * noise(SIZE, 30, seed + 4, 3))
    s.shade(.2, .02)
    s.even(.5)
    return s


def boards(tones, count, seed, along='x', gap=.008, nails=True):
    """Planks side by side with their grain; each is broken once somewhere."""
    dice = np.random.RandomState(seed)
    v, u = np.meshgrid((np.arange(SIZE) + .5) / SIZE, (np.arange(SIZE) + .5) / SIZE, indexing='ij')
    board = (v * count).astype(int)
    cut = dice.uniform(0, 1, count)[board]
    piece = board * 2 + ((u - cut) % 1 > .5)
    edge = np.minimum(.5 - np.abs(v * count % 1 - .5), np.minimum((u - cut) % .5, (cut - u) % .5) * count) / count
    grain = noise(SIZE, 40, seed, 3, stretch=(.07, 1)) + .5 * noise(SIZE, 110, seed + 1, 2, stretch=(.04, 1))
    tone = np.clip(.5 + .28 * dice.uniform(-1, 1, count * 2)[piece] + .28 * grain, 0, 1)
    body = np.clip((edge - gap / 2) / .010, 0, 1) ** .5
    colour = ramp(tone, *tones) * (.42 + .58 * body)[..., None]
    height = .85 * body + .10 * grain
    if nails:
        for b in range(count):
            for end in (cut[int((b + .5) * SIZE / count), 0], cut[int((b + .5) * SIZE / count), 0] + .5):
                for side in (-.022, .022):
                    for q in (.27, .73):
                        du, dv = (u - end - side + .5) % 1 - .5, v - (b + q) / count
                        spot = np.hypot(du, dv) < .0055
                        colour[spot] = colour[spot] * .45
    if along == 'y':
        colour, height = colour.transpose(1, 0, 2), height.T
    s = Surface(SIZE, colour, height)
    s.even(.5)
    return s


def concrete(tones, seed, joints=0):
    cloud = noise(SIZE, 3, seed, 6, .6)
    s = Surface(SIZE, ramp(.5 + .35 * cloud, *tones), .6 + .08 * cloud + .05 * noise(SIZE, 70, seed + 1, 2))
    s.strokes(260, lambda dice, x, y: (pebble(dice, x, y, dice.uniform(.003, .009)), vary(dice, *tones, by=.12), .45,
                                       .5), seed)
    if joints:
        at = np.arange(SIZE) * joints / SIZE % 1
        line = np.minimum(at, 1 - at) / joints < .004
        groove = line[:, None] | line[None]
        s.colour[groove] *= .66
        s.height = np.where(groove, .1, s.height)
    s.even(.85)
    return s


def plaster(seed):
    sweep = noise(SIZE, 5, seed, 4, stretch=(1, .6)) + .4 * noise(SIZE, 26, seed + 1, 2, stretch=(1, .5))
    s = Surface(SIZE, ramp(.55 + .3 * sweep, 'dark plaster', 'plaster', 'light plaster'), .5 + .2 * sweep)
    s.even(.8)
    return s


def metal(seed):
    """Corrugated sheets with a seam and rivets."""
    u = (np.arange(SIZE) + .5)[None] / SIZE
    wave = np.cos(math.tau * 12 * u) * np.ones((SIZE, 1))
    stain = noise(SIZE, 4, seed, 5, stretch=(2, .5))
    tone = np.clip(.5 + .22 * wave + .16 * stain, 0, 1)
    s = Surface(SIZE, ramp(tone, '6d777b', '9aa4a6', 'c6cdcb'), .5 + .4 * wave)
    v = (np.arange(SIZE) + .5)[:, None] / SIZE
    seam = np.abs((v * 2 + .5) % 1 - .5) < .012
    s.colour = np.where((seam * np.ones((1, SIZE), bool))[..., None], s.colour * .72, s.colour)
    rivets = np.hypot((u * 12 + .5) % 1 - .5, ((v * 2 + .5) % 1 - .5 - .035) * 6) < .13
    s.colour[rivets] = s.colour[rivets] * 1.2
    return s


def sand(tones, seed, grain, drift):
    broad = noise(SIZE, 3, seed, 4)
    fine = noise(SIZE, 120, seed + 1, 1)
    s = Surface(SIZE, ramp(np.clip(.5 + drift * broad + grain * fine, 0, 1), *tones), .5 + .2 * broad + grain * fine)
    s.even(.8)
    return s


def meadow():
    greens = ('557f3a', '628f42', '719e49', '83ae55')
    s = Surface(SIZE, '5a8439')
    for layer, count in enumerate((1900, 1900, 1100)):
        s.strokes(count, lambda dice, x, y: (blade(dice, x, y, .05 * dice.uniform(.6, 1.3), .011, spread=1.1),
                                             vary(dice, *greens[layer:layer + 2]), .2 * layer, .4 + .3 * layer),
                                             80 + layer)
    petals = []
    dice = np.random.RandomState(84)
    for _ in range(34):
        x, y, size = *dice.uniform(0, 1, 2), dice.uniform(.008, .012)
        colour = vary(dice, ('f8f1de', 'ffdb82', 'e79ab0', 'b9a5dc')[dice.randint(4)], by=.03)
        for i in range(5):
            a = math.tau * i / 5 + x * 9
            petals.append((x + math.cos(a) * size, y + math.sin(a) * size, size * 1.5, colour))
        petals.append((x, y, size * 1.1, vary(dice, 'eab045')))
    order = iter(petals)

    def petal(dice, *_):
        x, y, size, colour = next(order)
        return pebble(dice, x, y, size, rough=.02), colour, .9, 1
    s.strokes(len(petals), petal, 85)
    s.even(.7)
    return s


STONE = ('7a7c79', 'a09f97', 'c5c2b5')
GROUND = {
    'dirt': lambda: earth(('6f4a2d', '85603a', '99744a'), 60, 1),
    'path': lambda: earth(('a58355', 'b89668', 'c9aa7c'), 260, 2, ('8f7d62', 'cdbd9f')),
    'stones': lambda: flagstones(STONE, ('6f6a4c', '85805a'), 6, 6, 3, gap=.03),
    'grass_flowers': meadow,
    'pebbles': lambda: earth(('8b7a62', '9a8a70'), 2300, 5, ('8d9296', 'c9c2b0', 'a8957a'), (.022, .05)),
    'stones_flat': lambda: slabs(STONE, ('837c66', '938c74'), 4, 3, 6, gap=.035, jitter=.2, round_off=.14),
    'barn_wood': lambda: boards(('6b4a2e', '8f6640', 'b08454'), 9, 7),
    'warehouse_concrete': lambda: concrete(('9d9c96', 'b3b1a8', 'c3c1b6'), 8, joints=2),
    'silo_metal': lambda: metal(9),
    'sand_fine': lambda: sand(('d9b67a', 'e6c78e', 'f0d7a4'), 10, .10, .22),
    'sand_coarse': lambda: sand(('b8935c', 'd0ac74', 'e8cd98'), 11, .42, .2),
}
WALLS = {
    'red_brick': lambda: slabs(('8a4030', 'a85440', 'c87455'), ('bdb19a', 'cfc4ae'), 12, 5, 21, gap=.10, jitter=.04,
                               warp=.002, round_off=.2),
    'terracotta': lambda: slabs(('b4633f', 'cb7a50', 'df9768'), ('9b6a4c', 'ab795a'), 5, 5, 22, gap=.04, jitter=.02,
                                warp=.002, round_off=.1, shift=0),
    'stone': lambda: slabs(STONE, ('6f706b', '7f7f77'), 6, 4, 23, gap=.045, jitter=.2, warp=.005, round_off=.2),
    'white_plaster': lambda: plaster(24),
    'wood_planks': lambda: boards(('7d5734', 'a0754a', 'c39257'), 8, 25),
    'fieldstone': lambda: flagstones(('6f6c66', '97907f', 'bdb39c'), ('5f5a4c', '716b5a'), 8, 7, 26, gap=.02),
    'clean_concrete': lambda: concrete(('aeb0ac', 'bfc0ba', 'cbccc4'), 27),
    'slate': lambda: slabs(('46525a', '5f6c73', '7c888c'), ('333d43', '3d474d'), 8, 6, 28, gap=.03, jitter=.06,
                           warp=.003, round_off=.08),
}
if __name__ == '__main__':
    folder = Path(sys.argv[1]) / 'assets/terrain/textures'
    folder.mkdir(parents=True)
    for name, paint in GROUND.items():
        paint().save(folder, f'parcela_{name}', 2)
    for name, paint in WALLS.items():
        paint().save(folder, f'found_{name}', normal=False)
