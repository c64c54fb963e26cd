"""Three faces for the man: pictures that multiply his skin. White is plain skin; the rim stays white, for all the rest
of the body lies on it. kit/people.py says how the head lies on the picture (face_spot)."""
# reads: kit/people.py
import sys
from pathlib import Path

import numpy as np
from PIL import Image

SIZE, WIDTH, LOWEST = 512, .40, 1.40  # pixels, metres from edge to edge, height of the lower edge
row, column = np.mgrid[:SIZE, :SIZE] + .5
x, y = (column / SIZE - .5) * WIDTH, LOWEST + (1 - row / SIZE) * WIDTH


def spot(left, height, wide, tall):
    """1 in the middle of a soft spot, on both sides of the face."""
    return np.exp(-((np.abs(x) - left) / wide) ** 2 - ((y - height) / tall) ** 2)


def tint(picture, amount, colour):
    return picture * (1 - amount[..., None] * (1 - np.array(colour)))


def red_cheeks(strength):
    return tint(np.ones((SIZE, SIZE, 3)), strength * spot(.088, 1.538, .030, .024), (1, .55, .52))


def freckles(picture):
    dice, marks = np.random.RandomState(3), np.zeros((SIZE, SIZE))
    for _ in range(46):
        left, height, size = dice.normal(.062, .026), dice.normal(1.553, .012), dice.uniform(.0022, .0040)
        side = 1 if dice.randint(2) else -1
        if left > .016:
            marks = np.maximum(marks, np.clip(1.6 - np.hypot(x - side * left, y - height) / size, 0,
                                              1) * dice.uniform(.5, 1))
    return tint(picture, marks, (.74, .50, .38))


def stubble(picture):
    jaw = 1 / (1 + np.exp((y - 1.522 - 2.2 * np.abs(x) ** 1.6) / .006))
    lip = np.exp(-((np.hypot(x / 1.5, y - 1.527)) / .016) ** 4) * (y < 1.545)
    mouth = np.exp(-(x / .050) ** 4 - ((y - 1.502 - 5 * x * x) / .011) ** 4)
    grain = .85 + .15 * np.random.RandomState(4).uniform(-1, 1, (SIZE, SIZE))
    beard = np.clip(np.maximum(jaw, lip) - mouth, 0, 1) * np.clip((.150 - np.abs(x)) / .045, 0,
                                                                  1) * np.clip((y - 1.415) / .02, 0, 1)
    return tint(picture, beard * grain * .9, (.66, .62, .63))


folder = Path(sys.argv[1]) / 'assets/models/player'
folder.mkdir(parents=True)
for number, face in enumerate((red_cheeks(.28), freckles(red_cheeks(.34)), stubble(red_cheeks(.2))), 1):
    Image.fromarray((face * 255 + .5).astype(np.uint8)).save(folder / f'human_male_face_{number}.jpg', quality=90)
