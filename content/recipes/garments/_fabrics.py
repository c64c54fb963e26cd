"""Fabrics, as pictures of 24 cm that tile."""
import numpy as np
from palette import rgb
from PIL import Image

SIZE = 256
row, column = np.mgrid[:SIZE, :SIZE]


def threads(seed, strength):
    """The slight unevenness of woven threads, along both ways."""
    dice = np.random.RandomState(seed)
    weave = dice.randn(SIZE, 1) + dice.randn(1, SIZE) + .35 * ((row + column) % 2 * 2 - 1)
    return 1 + strength * weave


def plain(colour, seed, strength=.022):
    return np.array(rgb(colour)) * threads(seed, strength)[..., None]


def plaid(ground, wide, fine, seed):
    """Broad stripes both ways, darker where they cross, with a fine light line between."""
    picture = plain(ground, seed)
    for at in (column, row):
        broad, line = (at % 64 < 26)[..., None], (np.abs(at % 64 - 45) < 2)[..., None]
        picture = np.where(broad, picture * .5 + .5 * np.array(rgb(wide)), picture)
        picture = np.where(line, picture * .35 + .65 * np.array(rgb(fine)), picture)
    return picture


def denim(colour, seed):
    twill = 1 + .035 * np.sin((row + column) * 2 * np.pi / 8)
    return plain(colour, seed, .03) * twill[..., None]


def leather(colour, seed):
    dice = np.random.RandomState(seed)
    waves = np.hypot(*np.meshgrid(*[np.fft.fftfreq(SIZE)] * 2))
    stains = np.fft.ifft2(np.fft.fft2(dice.randn(SIZE, SIZE)) * np.exp(-60 * waves)).real
    return np.array(rgb(colour)) * (1 + .07 * stains / stains.std())[..., None]


def linen(colour, line, seed):
    return np.where((column % 32 < 3)[..., None], np.array(rgb(line)), plain(colour, seed))


def straw(colour, seed):
    plait = np.where((row // 8 + column // 16) % 2, 1.05, .93) * np.where(row % 8 < 1, .86, 1)
    return plain(colour, seed, .03) * plait[..., None]


def herringbone(colour, seed):
    up = np.where(column // 16 % 2, row + column, row - column) % 8 < 4
    return plain(colour, seed, .02) * np.where(up, 1.07, .92)[..., None]


FABRICS = {
    'plaid': lambda: plaid('a33d34', '4a2a2c', 'e8c9a0', 1), 'coffee': lambda: plaid('7a5a3e', '40301f', 'd9b98c', 2),
    'denim': lambda: denim('41658a', 3), 'brown': lambda: denim('80603f', 4), 'canvas': lambda: denim('857f70', 5),
    'linen': lambda: linen('efe3c6', '9db98a', 6), 'leather': lambda: leather('7a5132', 7),
    'dark_leather': lambda: leather('5f4636', 8),
    'overalls': lambda: denim('5a6f9e', 11), 'tweed': lambda: herringbone('6b4d35', 9), 'straw': lambda: straw('e3bd69', 10),
}


def save(name, path, **how):
    Image.fromarray((np.clip(FABRICS[name](), 0, 1) * 255 + .5).astype(np.uint8)).save(path, **how)
