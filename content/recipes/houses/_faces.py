"""What the sides of the house kit are covered with: plaster, bricks, logs, boards, tiles. A face is drawn flat, from x to
x and z to z, looking to the front, with holes (x, z, width, height) left open. Courses lie at the same height in every
piece, so that they run on from one to the next; tones go by the course, never by chance of a single piece."""
import math
import random
from contextlib import contextmanager

from mathutils import Matrix


SLIVER = .006


def minus(rect, holes):
    """What the holes leave of a rectangle (x0, x1, z0, z1), as rectangles. A sliver below a hole hides behind its frame."""
    left = [rect]
    for x, z, w, h in holes:
        a, b, c, d = x - w / 2, x + w / 2, z, z + h
        rest = []
        for x0, x1, z0, z1 in left:
            if b <= x0 or a >= x1 or d <= z0 or c >= z1:
                rest.append((x0, x1, z0, z1))
                continue
            low, high = z0 if c < z0 + SLIVER else c, min(z1, d)
            rest += [r for r in ((x0, x1, z0, low), (x0, x1, high, z1), (x0, a, low, high), (b, x1, low, high))
                     if r[1] - r[0] > 1e-4 and r[3] - r[2] > 1e-4]
        left = rest
    return left


def sheet(m, rect, y, color, holes=(), top=None, tall=None, light=0):
    """A flat piece at depth `y`, or leaning from there to `top`. A gradient runs over `tall` metres of the whole wall."""
    x0, x1, z0, z1 = rect
    for a, b, c, d in minus(rect, holes):
        points = [(x, y + ((top if top is not None else y) - y) * (z - z0) / (z1 - z0), z) for x, z in ((a, c), (b, c), (b, d), (a, d))]
        m.add(points, [range(4)], color, vary=0, fade=[p[2] / tall for p in points] if tall else None)


def cells(m, rect, y, size, colors, joint, holes=(), gap=.016, shift=0, seed=1, ragged=0, hidden=(), joints=False):
    """Courses of pieces (width, height) over a ground of `joint`, every second one shifted by a share of a piece. From far
    away neighbours of one tone are one piece, and only what asks for `joints` has any."""
    x0, x1, z0, z1 = rect
    rows, dice = max(1, round((z1 - z0) / size[1])), random.Random(seed)
    high, pieces = (z1 - z0) / rows, []
    for r in range(rows):
        count = max(1, round((x1 - x0) / size[0]))
        wide = (x1 - x0) / count
        cuts = [x0 + wide * (i + (shift if r % 2 else 0) + (dice.uniform(-ragged, ragged) if 0 < i < count else 0)) for i in range(count + 1)]
        cuts = [x0] * (r % 2 and shift > 0) + [min(max(c, x0), x1) for c in cuts]
        for i, (a, b) in enumerate(zip(cuts, cuts[1:])):
            color = colors[dice.randrange(len(colors))] if ragged or len(colors) > 2 else colors[(i + r) % len(colors)]
            if m.far and i and pieces[-1][4] == color:
                pieces[-1][1] = b
            elif b - a > .05:
                pieces.append([a, b, z0 + r * high, z0 + (r + 1) * high, color])
    if m.far and not joints:
        return tones(m, rect, y, pieces, holes, hidden)
    sheet(m, rect, y + .006, joint, holes)
    for a, b, low, top, color in pieces:
        # Where the wall ends, the next one begins: half a joint on either side.
        piece = a + gap / 2 * (a > x0 or not shift), b - gap / 2 * (b < x1 or not shift), low + gap / 2, top - gap / 2
        if not m.far or minus(piece, hidden):
            sheet(m, piece, y, color, [(x, z - gap, w + 2 * gap, h + 2 * gap) for x, z, w, h in holes])


def tones(m, rect, y, pieces, holes, hidden):
    """Pieces without joints: the commonest tone is the ground of all others."""
    area = {}
    for a, b, low, top, color in pieces:
        area[color] = area.get(color, 0) + (b - a) * (top - low)
    ground = max(area, key=area.get)
    sheet(m, rect, y, ground, holes)
    for a, b, low, top, color in pieces:
        if color != ground and minus((a, b, low, top), hidden):
            sheet(m, (a, b, low, top), y - .006, color, holes)


def board(m, rect, y, out, color, holes=()):
    """Leans out from `y` at its top; further out it is longer at both ends, as a frame's mitre."""
    x0, x1, z0, z1 = rect

    def at(x, z):
        more = out * (z1 - z) / (z1 - z0)
        return x + more * ((x == x1) - (x == x0)), y - more, z
    for a, b, c, d in minus(rect, holes):
        m.add([at(a, c), at(b, c), at(b, d), at(a, d)], [range(4)], color, vary=0)
        if c == z0:
            m.add([at(a, c), (a, y, c), (b, y, c), at(b, c)], [range(4)], color, vary=0)


def courses(m, rect, y, high, colors, holes=(), logs=False, hidden=()):
    """Long boards that overlap like scales, or round logs; each course has one tone all around the house."""
    x0, x1, z0, z1 = rect
    rows = round((z1 - z0) / high)
    step = (z1 - z0) / rows
    if m.far:
        sheet(m, rect, y, colors[0], holes)
    for r in range(rows):
        low, color = z0 + r * step, colors[r % len(colors)]
        if m.far:  # flat, but each in its tone
            if color != colors[0]:
                sheet(m, (x0, x1, low, low + step), y - .006, color, hidden or holes)
        elif logs:
            sheet(m, (x0, x1, low, low + step * .3), y + .042, color, holes, top=y)
            sheet(m, (x0, x1, low + step * .3, low + step * .7), y, color, holes)
            sheet(m, (x0, x1, low + step * .7, low + step), y, color, holes, top=y + .042)
        else:
            board(m, (x0, x1, low, low + step), y, .007, color, holes)


def cover(m, kind, colors, rect, y, holes=(), seed=1, hidden=(), joints=False):
    """One of the ways in which a room's wall is built. `hidden` is what frames and shutters cover, holes included: from far
    away a brick of another tone would come through them there."""
    first = colors[0][0] if isinstance(colors[0], tuple) else colors[0]
    joint = {'bricks': 'dark plaster', 'tiles': 'light stone', 'stones': 'dark plaster', 'blocks': 'dark stone'}.get(kind, f'{first}/{first}/dark soil')
    if kind in ('plaster', 'timber'):
        sheet(m, rect, y, colors[0] if isinstance(colors, list) else colors, holes, tall=3)
    elif kind == 'logs':
        courses(m, rect, y, .4, colors, holes, logs=True, hidden=hidden)
    elif kind == 'clapboards':
        courses(m, rect, y, .26, colors, holes, hidden=hidden)
    elif kind == 'bricks':
        cells(m, rect, y, (.625, .3), colors, joint, holes, shift=.5, seed=seed, hidden=hidden, joints=joints)
    elif kind == 'stones':
        cells(m, rect, y, (.6, .38), colors, joint, holes, gap=.03, shift=.5, seed=seed, ragged=.22, hidden=hidden, joints=joints)
    elif kind == 'blocks':
        cells(m, rect, y, (.84, .45), colors, joint, holes, gap=.018, shift=.5, seed=seed, hidden=hidden, joints=joints)
    elif kind == 'tiles':
        cells(m, rect, y, (.625, .5), colors, joint, holes, gap=.014, seed=seed, hidden=hidden)
    elif kind == 'boards':
        cells(m, rect, y, (.3125, 9), colors, joint, holes, gap=.014, seed=seed, hidden=hidden)
    elif kind == 'bamboo':
        cells(m, rect, y, (.2084, 9), colors, joint, holes, gap=.024, seed=seed, hidden=hidden)
    elif kind == 'weave':
        cells(m, rect, y, (.625, .34), colors, joint, holes, gap=.02, seed=seed, hidden=hidden)
    else:
        raise ValueError(kind)


@contextmanager
def lying(m, z, under=False):
    """What is drawn as a front face inside the `with` lies at this height and looks up, or down if `under`."""
    before = m.here
    m.here = before @ Matrix.Translation((0, 0, z)) @ Matrix.Rotation(math.radians(90 if under else -90), 4, 'X')
    yield
    m.here = before
