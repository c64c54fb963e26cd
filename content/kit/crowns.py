"""Crowns of round clumps: dark below, light above, so that a tree has outline and depth from afar."""
from kit import *


def clump(m, at, size, low, high, color, rough=.09):
    """A round mass whose lower half is pulled in, coloured by its height in the whole crown, which reaches from low to high."""
    ball = bmesh.new()
    bmesh.ops.create_icosphere(ball, subdivisions=1, radius=.5)
    points = []
    for v in ball.verts:
        c = v.co * (1 + m.luck.uniform(-rough, rough))
        pinch = 1 if c.z > -.1 else .82
        points.append((c.x * size[0] * pinch, c.y * size[1] * pinch, c.z * size[2] * (1 if c.z > 0 else .72)))
    tone = [min(1, max(0, ((at[2] + z - low) / (high - low)) * .9 + .1 * z / size[2])) for _, _, z in points]
    m.add(points, [[v.index for v in f.verts] for f in ball.faces], color, at=at, vary=.05, fade=tone)
    ball.free()


def round_crown(m, middle, radius, tall, color, height, count=13, part=.52):
    """One mass and `count` clumps around it, each `part` of the whole. From farther away they are fewer and larger, and
    from afar the mass stands alone. `height` is that of the whole tree. Returns where fruit hangs, half in the leaves:
    one place at each clump."""
    if m.far:
        count, part = (count * 2 // 5, part * 1.3) if m.far < .11 * height else (0, part)
    x, y, z = middle
    low, high = z - tall * .75, z + tall * 1.1
    clump(m, middle, (2 * radius * .86, 2 * radius * .86, 2 * tall * .86), low, high, color)
    outside = []
    for i in range(count):
        up = 1 - 1.5 * (i + .5) / count
        a, flat = i * 2.39996, math.sqrt(max(0, 1 - up * up))
        s = 2 * radius * part * m.luck.uniform(.85, 1.15)
        at = x + radius * .78 * flat * math.cos(a), y + radius * .78 * flat * math.sin(a), z + tall * .78 * up
        clump(m, at, (s, s, s * .82), low, high, color)
        outside.append((at[0] + s * .38 * math.cos(a), at[1] + s * .38 * math.sin(a), at[2] - s * .05))
    return outside
