"""The one grain that lies over everything painted: soft brush strokes, nearly white, that tile. It makes plaster, wood and
slate of plain colours, where a GPU draws (Material::grain)."""
import sys
from pathlib import Path

import numpy as np
from PIL import Image

N = 256


def grain():
    dice, strokes = np.random.RandomState(5), np.zeros((N, N))
    y, x = np.mgrid[0:N, 0:N]
    for _ in range(900):
        (at_x, at_y), turn = dice.uniform(0, N, 2), dice.normal(0, .35)
        length, width = dice.uniform(15, 45), dice.uniform(2.5, 6.5)
        dx, dy = ((a - at + N / 2) % N - N / 2 for a, at in ((x, at_x), (y, at_y)))
        along, across = (dx * np.cos(turn) + dy * np.sin(turn)) / length, (dy * np.cos(turn) - dx * np.sin(turn)) / width
        strokes += dice.normal() * np.exp(-along ** 4 - across ** 4)
    waves = np.hypot(*np.meshgrid(np.fft.fftfreq(N), np.fft.fftfreq(N)))
    blots = np.real(np.fft.ifft2(np.fft.fft2(dice.normal(size=(N, N))) * np.exp(-(waves * N / 5) ** 2)))
    return np.clip(.94 + .024 * strokes / strokes.std() + .02 * blots / blots.std(), .8, 1)


file = Path(sys.argv[1]) / 'assets/models/grain.png'
file.parent.mkdir(parents=True)
Image.fromarray((grain() * 255 + .5).astype(np.uint8)).save(file, optimize=True)
