"""Waves for hair: a picture that multiplies its colour. Across it lies half a head, from the front to the back; down it
run the strands, from the crown to their tips (strand_spot in kit/people_hair.py)."""
import sys
from pathlib import Path

import numpy as np
from PIL import Image

SIZE, BENDS = 256, 8  # pixels; waves from the crown to the tips
row, column = (np.mgrid[:SIZE, :SIZE] + .5) / SIZE
phase = 2 * np.pi * BENDS * row + 1.1 * np.sin(2 * np.pi * column * 3) + .5 * np.sin(2 * np.pi * column * 7)
aside = column + .016 * np.sin(phase)  # where the strand here began
groove = np.abs(np.sin(np.pi * 13 * aside)) ** .5
light = (.55 + .45 * np.cos(phase - .8)) * .62 + .38
grey = light * (.55 + .45 * groove)
folder = Path(sys.argv[1]) / 'assets/models/player/hair'
folder.mkdir(parents=True)
picture = np.clip(grey, 0, 1) ** (1 / 2.2)
Image.fromarray((picture * 255 + .5).astype(np.uint8)).convert('RGB').save(folder / 'hair_brown_gray.jpg', quality=90)
