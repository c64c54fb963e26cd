"""What moves on water, as three pictures in one that tile: red a soft swell, green the net of light between ripples, blue
bubbles of foam. The water's looks lay them over each other, each gliding its own way."""
import sys
from pathlib import Path

import numpy as np
from _surface import noise, soft, stones
from PIL import Image

N = 256


def stretched(image):
    return (image - image.min()) / (image.max() - image.min())


def swell():
    return stretched(noise(N, 4, 3, 3, .45, (1, 1.6)))


def net():
    points = np.random.RandomState(8).uniform(0, 1, (26, 2))
    _, _, border = stones(N, points, warp=.035, seed=4)
    lines = np.clip(1 - border / .035, 0, 1) ** 2
    return stretched(soft(lines, 1.2)) * (.55 + .45 * stretched(noise(N, 3, 9, 2)))


def foam():
    points = np.random.RandomState(2).uniform(0, 1, (240, 2))
    _, far, border = stones(N, points, warp=.01, seed=6)
    bubbles = np.clip(border / .012, 0, 1) * .35 + np.clip(1 - far / .045, 0, 1) * .65
    return stretched(soft(bubbles, .8) * (.25 + .75 * stretched(noise(N, 5, 12, 3))))


file = Path(sys.argv[1]) / 'assets/terrain/water.png'
file.parent.mkdir(parents=True)
Image.fromarray((np.stack([swell(), net(), foam()], -1) * 255 + .5).astype(np.uint8)).save(file, optimize=True)
