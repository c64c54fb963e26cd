"""The countryside's grounds. One repeat covers 7 to 14 m, cobbles 1.1 m; plots repeat the grass far more closely."""
import math
import sys
from pathlib import Path

import numpy as np
from _surface import Surface, blade, bricks, jittered, mix, noise, pebble, ramp, soft, stones, vary

SIZE = 1024


def grass(seed, greens, flowers=()):
    """Painted on a quarter and laid four times: fine enough, and nothing in it can be recognised."""
    patches = noise(SIZE // 2, 3, seed, 3)
    s = Surface(SIZE // 2, ramp(.5 + .5 * patches, greens[0], greens[1]) * .92)
    for layer, (count, length) in enumerate(((9000, .027), (9000, .023), (5000, .019))):
        def tuft(dice, x, y):
            tone = patches[int(y * s.size) % s.size, int(x * s.size) % s.size]
            colour = vary(dice, *greens[layer:layer + 2]) * (1 + .10 * tone)
            return blade(dice, x, y, length * dice.uniform(.7, 1.3), .0062,
                         spread=1.1), colour.clip(0, 1), .2 * layer, .4 + .3 * layer
        s.strokes(count, tuft, seed + layer)
    s.even(.85)
    s.size, s.colour, s.height = SIZE, np.tile(s.colour, (2, 2, 1)), np.tile(s.height, (2, 2))
    s.colour *= (1 + .05 * noise(SIZE, 5, seed + 7, 3))[..., None]
    for colour, count in flowers:
        s.strokes(count, lambda dice, x, y: (pebble(dice, x, y, .0045), vary(dice, colour), .9, 1), seed + 9)
    return s


def sand():
    drift = noise(SIZE, 2, 5, 3)
    v = np.arange(SIZE)[:, None] / SIZE
    u = np.arange(SIZE)[None] / SIZE
    waves = np.sin(math.tau * (11 * v + 2 * u + .9 * drift + .35 * noise(SIZE, 5, 6, 2)))
    crest = np.sign(waves) * np.abs(waves) ** .8
    height = .5 + .35 * crest + .08 * noise(SIZE, 60, 7, 2)
    s = Surface(SIZE, ramp(np.clip(.48 + .24 * crest + .22 * drift, 0, 1), 'c9a266', 'dcb97c', 'ecd09a'), height)
    s.strokes(500, lambda dice, x, y: (pebble(dice, x, y, dice.uniform(.002, .005)), vary(dice, 'c39257', 'f0ddb0'),
                                       .6, .9), 8)
    return s


def rock(seed, tones, rows, columns, moss=None):
    """Hewn rock: big leaning facets, each broken into smaller ones, lit from above."""
    v, u = np.meshgrid(np.arange(SIZE) / SIZE, np.arange(SIZE) / SIZE, indexing='ij')
    height, light, joints = np.zeros((SIZE, SIZE)), np.zeros((SIZE, SIZE)), np.ones((SIZE, SIZE))
    for level, (r, c, strength) in enumerate(((rows, columns, 1), (rows * 2, columns * 2, .5),
                                              (rows * 5, columns * 4, .2))):
        dice = np.random.RandomState(seed + level)
        points = np.array(jittered(r, c, .42, seed + level))
        who, _, border = stones(SIZE, points, .02 / (level + 1), seed + level)
        lean = dice.uniform(-1, 1, (r * c, 2))
        du, dv = ((axis - points[who, i] + .5) % 1 - .5 for i, axis in enumerate((u, v)))
        height += strength * (.5 * dice.uniform(0, 1, r * c)[who] + (du * lean[who, 0] + dv * lean[who, 1]) * c * .7)
        light += strength * (lean[who, 1] * .6 + lean[who, 0] * .4)
        if level == 0:
            joints = np.clip(border / .007, 0, 1) ** .5
    height = soft((height - height.min()) / np.ptp(height), 1.5) * (.75 + .25 * joints)
    tone = np.clip(.5 + .17 * light + .30 * (height - .5) + .13 * noise(SIZE, 4, seed + 5, 5), 0, 1)
    colour = ramp(tone, *tones) * (.74 + .26 * joints)[..., None]
    if moss:
        green = np.clip((noise(SIZE, 4, seed + 6, 5) + .8 * (.45 - height) + .02) * 5, 0, 1) * .85
        colour = mix(colour, ramp(.5 + .5 * noise(SIZE, 40, seed + 7, 2), *moss), green)
    s = Surface(SIZE, colour, height)
    s.shade(.25)
    s.even(.75)
    return s


def dirt():
    lumps = noise(SIZE, 5, 40, 5)
    s = Surface(SIZE, ramp(.5 + .55 * lumps, '80644a', '977857', 'ac8d69'),
                .3 + .25 * lumps + .06 * noise(SIZE, 70, 41, 2))
    s.strokes(2600, lambda dice, x, y: (pebble(dice, x, y, dice.uniform(.004, .012)),
                                        vary(dice, '7b6046', '907152', 'a68864'), .35, .6), 42)
    s.strokes(150, lambda dice, x, y: (pebble(dice, x, y, dice.uniform(.007, .016)),
                                       vary(dice, '93795a', 'a58d6d', '85704f'), .5, 1), 43)
    s.strokes(420, lambda dice, x, y: (blade(dice, x, y, .016, .004, spread=1.2), vary(dice, '7d8a44', '93994f'), .4,
                                       .8), 44)
    s.shade(.3)
    s.even(.85)
    return s


def cobbles():
    dice = np.random.RandomState(50)
    who, deep = bricks(SIZE, 6, 5, 50, gap=.035, jitter=.17, warp=.010)
    dome = np.sqrt(np.clip(1 - (1 - np.clip(deep / .42, 0, 1)) ** 2.4, 0, 1))
    tone = np.clip(.42 + .20 * dice.uniform(-1, 1, 30)[who] + .12 * noise(SIZE, 9, 52, 4) + .20 * (dome - .5), 0, 1)
    warm = (dice.uniform(0, 1, 30) ** 1.5)[who]
    colour = mix(ramp(tone, '7d7f7c', 'a3a39c', 'c9c7bb'), ramp(tone, '86725c', 'b09a7e', 'd6c3a2'), warm * .8)
    earth = ramp(.5 + .5 * noise(SIZE, 30, 53, 2), '7d7560', '968d74')
    s = Surface(SIZE, mix(earth, colour, np.clip(deep / .05, 0, 1)),
                .1 + .85 * dome * (deep > 0) + .05 * noise(SIZE, 40, 54, 3))
    s.shade(.2, .02)
    s.even(.6)
    return s


def main(out):
    folder = Path(out) / 'assets/terrain/textures'
    folder.mkdir(parents=True)
    grass(1, ('557f3a', '628f42', '719e49', '83ae55')).save(folder, 'grass_real', 1.2, blur=2.2)
    grass(11, ('668f3e', '769f46', '8bb052', 'a3c265'), [('f8f1de', 130), ('ffdb82', 90)]).save(
        folder, 'grass_stylized', 1.2, blur=2.2)
    sand().save(folder, 'sand_wavy', 1.1)
    rock(20, ('4f4d4b', '7b7771', 'a29d93', 'cbc6b9'), 4, 3).save(folder, 'cliff_rocks', 4)
    rock(30, ('615c51', '8a8372', 'aca48e', 'c4bda8'), 5, 4, ('5a7f3c', '769c49')).save(folder, 'rock_eroded', 3)
    dirt().save(folder, 'ground104', 1.2, blur=1.5)
    cobbles().save(folder, 'cobblestone_stylized', 5)
    rock(60, ('84432f', 'a95b3a', 'c9794e', 'e09f70'), 7, 3).save(folder, 'canyon_terracotta', 4)


if __name__ == '__main__':
    main(sys.argv[1])
