"""Painting tiling surfaces: a colour and a height grow together, stroke by stroke, and run on across every edge.

Coordinates go from 0 to 1 across one repeat. A finished Surface is written as an albedo and a normal picture.
"""
import math

import cairo
import numpy as np
from palette import rgb
from PIL import Image
from scipy.ndimage import gaussian_filter
from scipy.spatial import cKDTree


def soft(image, pixels):
    return gaussian_filter(image, [pixels, pixels] + [0] * (image.ndim - 2), mode='wrap')


def mix(a, b, t):
    return a + (b - a) * (t[..., None] if np.ndim(a) != np.ndim(t) or np.ndim(b) != np.ndim(t) else t)


def ramp(value, *names):
    """Colours along the names as the value goes from 0 to 1."""
    colours = np.array([rgb(n) for n in names])
    steps = np.linspace(0, 1, len(names))
    return np.stack([np.interp(value, steps, colours[:, c]) for c in range(3)], -1)


def noise(size, bumps, seed, octaves=4, gain=.5, stretch=(1, 1)):
    """Tiling noise of about -1 to 1 with so many bumps across; stretch multiplies them along x and y."""
    total = np.zeros((size, size))
    for octave in range(octaves):
        dice = np.random.RandomState(seed * 100 + octave)
        across, down = (max(1, round(bumps * 2 ** octave * s)) for s in stretch)
        turns = dice.uniform(0, math.tau, (down, across))
        v, u = np.meshgrid(np.arange(size) * down / size, np.arange(size) * across / size, indexing='ij')
        i, j = v.astype(int), u.astype(int)
        v, u = v - i, u - j

        def corner(di, dj):
            turn = turns[(i + di) % down, (j + dj) % across]
            return np.cos(turn) * (u - dj) + np.sin(turn) * (v - di)

        fade_u, fade_v = (t ** 3 * (t * (t * 6 - 15) + 10) for t in (u, v))
        low = corner(0, 0) * (1 - fade_u) + corner(0, 1) * fade_u
        high = corner(1, 0) * (1 - fade_u) + corner(1, 1) * fade_u
        total += gain ** octave * 1.5 * (low * (1 - fade_v) + high * fade_v)
    return total / sum(gain ** o for o in range(octaves))


def stones(size, points, warp=0, seed=1):
    """The nearest of the points for every pixel: its number, how far it is and how far the border to the next one."""
    points = np.asarray(points) % 1
    v, u = np.meshgrid((np.arange(size) + .5) / size, (np.arange(size) + .5) / size, indexing='ij')
    if warp:
        u = u + warp * noise(size, 7, seed, 3)
        v = v + warp * noise(size, 7, seed + 1, 3)
    far, who = cKDTree(points, boxsize=1).query(np.stack([u % 1, v % 1], -1).reshape(-1, 2), k=2)
    far, who = far.reshape(size, size, 2), who.reshape(size, size, 2)
    apart = points[who[..., 1]] - points[who[..., 0]]
    apart = np.linalg.norm(apart - np.rint(apart), axis=-1)
    border = (far[..., 1] ** 2 - far[..., 0] ** 2) / (2 * np.maximum(apart, 1e-6))
    return who[..., 0], far[..., 0], border


def bricks(size, rows, columns, seed, gap=.06, jitter=.2, warp=.006, shift=.5):
    """Rounded blocks in rows: the number of each pixel's block, and how deep inside it lies, as a share of a row.

    Ends of the blocks move by chance; every other row is shifted."""
    dice = np.random.RandomState(seed)
    v, u = np.meshgrid((np.arange(size) + .5) / size, (np.arange(size) + .5) / size, indexing='ij')
    u, v = u + warp * noise(size, 8, seed, 3), v + warp * noise(size, 8, seed + 1, 3)
    row = np.floor(v * rows).astype(int) % rows
    ends = (np.arange(columns) + dice.uniform(-jitter, jitter,
                                              (rows,
                                               columns))) / columns + shift * (np.arange(rows) % 2)[:, None] / columns
    who, deep = np.zeros((size, size), int), np.zeros((size, size))
    for r in range(rows):
        here = row == r
        edge = np.sort(ends[r] % 1)
        at = np.searchsorted(edge, u[here] % 1) % columns
        left, right = edge[at - 1], edge[at]
        along, wide = (u[here] - left) % 1, (right - left) % 1
        a = np.minimum(along, wide - along) * rows - gap / 2
        b = .5 - np.abs(v[here] * rows % 1 - .5) - gap / 2
        corner = .22
        deep[here] = np.where((a < corner) & (b < corner), corner - np.hypot(corner - a, corner - b),
                              np.minimum(a, b))
        who[here] = r * columns + at
    return who, deep


def jittered(rows, columns, jitter, seed, shift=.5):
    """Places in even rows, every other one shifted, each moved a little."""
    dice = np.random.RandomState(seed)
    return [((c + shift * (r % 2) + dice.uniform(-jitter, jitter)) / columns,
             (r + .5 + dice.uniform(-jitter, jitter)) / rows)
            for r in range(rows) for c in range(columns)]


class Surface:
    def __init__(self, size, colour, height=0.):
        self.size = size
        colour = rgb(colour) if isinstance(colour, str) else colour
        self.colour = np.broadcast_to(np.asarray(colour, float), (size, size, 3)).copy()
        self.height = np.broadcast_to(np.asarray(height, float), (size, size)).copy()

    def strokes(self, count, draw, seed=1):
        """Lays `count` brush strokes over the surface, the first lowest.

        draw(dice, x, y) returns (points, colour, foot, tip): an outline, its colour and how high it stands above
        the ground (0 to 1) at its first point and at the one farthest from it."""
        dice = np.random.RandomState(seed)
        paint = cairo.ImageSurface(cairo.FORMAT_ARGB32, self.size, self.size)
        relief = cairo.ImageSurface(cairo.FORMAT_ARGB32, self.size, self.size)
        brushes = [cairo.Context(s) for s in (paint, relief)]
        for brush in brushes:
            brush.scale(self.size, self.size)
        for _ in range(count):
            points, colour, foot, tip = draw(dice, *dice.uniform(0, 1, 2))
            points = np.asarray(points)
            ends = points[0], points[np.argmax(((points - points[0]) ** 2).sum(1))]
            low, high = points.min(0), points.max(0)
            for dx in range(math.floor(-high[0]) + 1, math.ceil(1 - low[0])):
                for dy in range(math.floor(-high[1]) + 1, math.ceil(1 - low[1])):
                    for brush, inks in zip(brushes, ((colour, colour), ([foot] * 3, [tip] * 3))):
                        brush.move_to(*(points[0] + (dx, dy)))
                        for p in points[1:]:
                            brush.line_to(*(p + (dx, dy)))
                        brush.close_path()
                        fade = cairo.LinearGradient(*(ends[0] + (dx, dy)), *(ends[1] + (dx, dy)))
                        shade = .86 if brush is brushes[0] else 1
                        fade.add_color_stop_rgb(0, *(c * shade for c in inks[0]))
                        fade.add_color_stop_rgb(1, *inks[1])
                        brush.set_source(fade)
                        brush.fill()
        layers = [np.ndarray((self.size, self.size, 4), np.uint8, s.get_data()) / 255 for s in (paint, relief)]
        cover = layers[0][..., 3:]
        self.colour = self.colour * (1 - cover) + layers[0][..., 2::-1]
        self.height = self.height * (1 - cover[..., 0]) + layers[1][..., 0]

    def shade(self, depth=.35, reach=.012):
        """Darkens what lies lower than its surroundings, and lightens edges that stand out."""
        relief = np.clip((self.height - soft(self.height, reach * self.size)) * 4, -1, 1)
        self.colour *= (1 + depth * relief)[..., None]

    def even(self, share, reach=.09):
        """Takes away so much of the broad differences in colour, which would show as a pattern from far away."""
        broad = soft(self.colour, reach * self.size)
        self.colour *= (self.colour.mean((0, 1)) / broad) ** share

    def save(self, folder, name, bump=1., normal=True, colours=128, blur=1.):
        """`bump` is the height of 1 in hundredths of the repeat; `blur` softens the normals, in pixels."""
        picture = Image.fromarray((np.clip(self.colour, 0, 1) * 255 + .5).astype(np.uint8))
        picture.quantize(colours, method=Image.Quantize.MEDIANCUT, dither=Image.Dither.NONE, kmeans=1).save(
            folder / f'{name}_albedo.png', optimize=True)
        if normal:
            h = np.pad(soft(self.height, blur), 1, 'wrap') * bump * self.size / 100
            slopes = np.stack([h[1:-1, :-2] - h[1:-1, 2:], h[2:, 1:-1] - h[:-2, 1:-1],
                               np.full(h[1:-1, 1:-1].shape, 2.)], -1)
            slopes /= np.linalg.norm(slopes, axis=-1, keepdims=True)
            levels = np.rint(slopes * 31) / 31  # 63 steps a side: nobody sees finer ones, and the file is a third
            Image.fromarray(np.rint(levels * 127 + 128).clip(0, 255).astype(np.uint8)).save(
                folder / f'{name}_normal.png', optimize=True)


def blade(dice, x, y, length, width, lean=math.pi / 2, spread=math.pi):
    """A bent blade of grass that begins at x, y."""
    turn = lean + dice.uniform(-spread, spread)
    bend = dice.uniform(-.8, .8)
    left, right = [], []
    for t in (0, .35, .7, 1):
        a = turn + bend * t
        px, py = x + math.cos(a) * length * t, y - math.sin(a) * length * t
        half = width / 2 * (1 - t) ** .6
        left.append((px - math.sin(a) * half, py - math.cos(a) * half))
        right.append((px + math.sin(a) * half, py + math.cos(a) * half))
    return left + right[::-1]


def pebble(dice, x, y, size, corners=9, rough=.16):
    """A round stone with a slightly uneven outline."""
    flat, turn = dice.uniform(.65, 1), dice.uniform(0, math.pi)
    points = []
    for i in range(corners * 2):
        a = math.tau * i / (corners * 2)
        r = size / 2 * (1 + rough * math.sin(3 * a + turn * 5) * .5 + rough * math.sin(2 * a + turn))
        u, v = r * math.cos(a), r * math.sin(a) * flat
        points.append((x + u * math.cos(turn) - v * math.sin(turn), y + u * math.sin(turn) + v * math.cos(turn)))
    return points


def vary(dice, *names, by=.06):
    """One of the colours, or something between two neighbours, a little lighter or darker."""
    at = dice.uniform(0, len(names) - 1)
    i = min(int(at), max(0, len(names) - 2))
    a, b = np.array(rgb(names[i])), np.array(rgb(names[min(i + 1, len(names) - 1)]))
    return np.clip((a + (b - a) * (at - i)) * (1 + dice.uniform(-by, by)), 0, 1)
