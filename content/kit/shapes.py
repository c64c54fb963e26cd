"""Colors and small sums that models are made of."""
import math
import random

from mathutils import Vector
from palette import PALETTE


def paint(name):
    """Linear color of a palette name, or of the mean of several: 'blue/light plaster'."""
    if '/' in name:
        names = name.split('/')
        return sum(map(paint, names), Vector()) / len(names)
    parts = [int(PALETTE[name][i:i + 2], 16) / 255 for i in (0, 2, 4)]
    return Vector([c / 12.92 if c <= .04045 else ((c + .055) / 1.055) ** 2.4 for c in parts])


def arc(a, b, rise, steps=4):
    """Points from a to b on a bow that rises (or hangs, below 0) in the middle: branches, stems, ropes."""
    a, b = Vector(a), Vector(b)
    return [a.lerp(b, t) + Vector((0, 0, 4 * rise * t * (1 - t))) for t in (i / steps for i in range(steps + 1))]


def spiral(i, radius, z):
    """Place number i around the upright axis; neighbours in number stand far apart, as leaves on a stem do."""
    return radius * math.cos(i * 2.4), radius * math.sin(i * 2.4), z


def scatter(count, width, depth, apart=0, seed=1):
    """Up to `count` places (x, y, luck) on a rectangle, at least `apart` from each other; luck is 0 to 1."""
    dice, places = random.Random(seed), []
    for _ in range(count * 20):
        x, y = dice.uniform(-width / 2, width / 2), dice.uniform(-depth / 2, depth / 2)
        if len(places) < count and all(math.hypot(x - p[0], y - p[1]) >= apart for p in places):
            places.append((x, y, dice.random()))
    return places


def section(width, height, bevel):
    """Outline of a beam, counterclockwise, its corners cut by the bevel."""
    w, h, points = width / 2, height / 2, []
    for x, y in ((w, -h), (w, h), (-w, h), (-w, -h)):
        cuts = [(x - math.copysign(bevel, x), y), (x, y - math.copysign(bevel, y))]
        points += ([(x, y)] if not bevel else cuts if x * y < 0 else cuts[::-1])
    return points


def lump(wide, foot, belly, top):
    """Points and faces of a fruit or stone seen from afar, `wide` from its middle to its sides. It is blunt above, where
    a point would show against what is behind it, and costs 12 triangles, 8 where it lies in the ground."""
    points = [(r * math.cos(math.tau * (i + shift) / count), r * math.sin(math.tau * (i + shift) / count), z)
              for count, r, z, shift in ((1, 0, foot, 0), (4, wide, belly, 0), (3, wide * .58, top, .1)) for i in range(count)]
    return points, [(0, 2, 1), (0, 3, 2), (0, 4, 3), (0, 1, 4),
                    (1, 2, 5), (2, 6, 5), (2, 3, 6), (3, 7, 6), (3, 4, 7), (4, 5, 7), (4, 1, 5), (5, 6, 7)]


def level(profile, x):
    """Height of a roof's profile at x."""
    for (a, high), (b, low) in zip(profile, profile[1:]):
        if a <= abs(x) <= b:
            return high + (low - high) * (abs(x) - a) / (b - a)
