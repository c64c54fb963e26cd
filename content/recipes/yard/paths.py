"""Slabs for paths, half a cell wide, that join on all four sides, and a flight of steps."""
from _yard import *
from kit import *
from styles import style

SIZE = 1.25


def tile(name):
    return model(PROPS + name, 250, many=True)


def field(m, rows, colors, joint, gap=.03, high=.05, lift=.014):
    """Stones lie in a bed; rows are lists of widths that fill it."""
    m.box((SIZE, SIZE, high - lift), (0, 0, 0), joint, bevel=0, vary=0)
    y = -SIZE / 2
    for r, (deep, widths) in enumerate(rows):
        x = -SIZE / 2
        for i, wide in enumerate(widths):
            m.box((wide * SIZE - gap, deep * SIZE - gap, high), (x + wide * SIZE / 2, y + deep * SIZE / 2, 0), colors[(r * 2 + i) % len(colors)], bevel=0, vary=.07)
            x += wide * SIZE
        y += deep * SIZE


@tile('Tile_01')
def slabs(m):
    """Two by two, one of them laid in halves."""
    field(m, [(.5, [.5, .5]), (.5, [.25, .25, .5])], ['light stone', 'stone/light stone', 'stone'], 'dark stone', .03)


@tile('Tile_02')
def flags(m):
    field(m, [(.36, [.58, .42]), (.3, [.3, .7]), (.34, [.64, .36])], ['stone', 'light stone', 'light stone/stone'], 'grass', .05)


@tile('Tile_03')
def bricks(m):
    field(m, [(.2, [.4, .4, .2] if r % 2 else [.2, .4, .4]) for r in range(5)], ['brick', 'light brick', 'brick/light brick', 'dark brick'], 'dark plaster', .025)


@tile('Tile_04')
def stepping_stones(m):
    """Round ones in gravel."""
    m.box((SIZE, SIZE, .035), (0, 0, 0), 'dark plaster', bevel=0, vary=0)
    for x, y, r in ((-.27, -.27, .27), (.3, -.3, .2), (.26, .22, .3), (-.32, .3, .23), (.0, .5, .1), (-.02, -.53, .08), (.52, -.06, .08)):
        for size, z, color in ((r, .045, 'dark stone'), (r * .88, .055, 'light stone/stone')):
            edge = [(x + size * math.cos(t), y + size * math.sin(t), z) for t in (math.tau * k / 7 for k in range(7))]
            m.add(edge, [range(7)], color, vary=.06)


@tile('Tile_05')
def terracotta(m):
    """Four large ones around a small blue one; where four slabs meet there is another."""
    m.box((SIZE, SIZE, .04), (0, 0, 0), 'plaster', bevel=0, vary=0)
    for x in (-1, 1):
        for y in (-1, 1):
            edge = [(x * u, y * v, .05) for u, v in ((.2, .02), (.44, .02), (.605, .18), (.605, .44), (.44, .605), (.18, .605), (.02, .44), (.02, .2))]
            m.add(edge, [range(8) if x * y > 0 else range(8)[::-1]], ('light brick', 'light brick/light orange')[x == y], vary=.08)
            m.add([(x * u, y * v, .05) for u, v in ((.49, .62), (.62, .49), (.62, .62))], [(1, 2, 0) if x * y > 0 else (0, 2, 1)], 'water', vary=.05)
    m.add([(.15, 0, .05), (0, .15, .05), (-.15, 0, .05), (0, -.15, .05)], [range(4)], 'water', vary=0)


def ring_of_stones(m, radii, counts, colors, z=.05):
    for (a, b), n, shift in zip(radii, counts, range(9)):
        for i in range(n):
            t0, t1 = (math.tau * (i + k + shift * .4) / n for k in (.04, .96))
            m.add([(r * math.cos(t), r * math.sin(t), z) for r, t in ((a, t0), (b, t0), (b, (t0 + t1) / 2), (b, t1), (a, t1))], [range(5)], colors[(i + shift) % len(colors)], vary=.06, leafy=True)


@tile('fantasy/Tile_01')
def rosette(m):
    m.box((SIZE, SIZE, .044), (0, 0, 0), 'dark stone', bevel=0, vary=0)
    ring_of_stones(m, [(.14, .34), (.36, .59)], (7, 12), ['light stone', 'stone', 'light stone/plaster'])
    m.lathe([(.12, .05), (0, .052)], (0, 0, 0), 'gold', sides=7, caps=False, vary=0)
    for x in (-1, 1):
        for y in (-1, 1):
            m.add([(x * .6, y * .6, .05), (x * .38, y * .6, .05), (x * .6, y * .38, .05)], [range(3) if x * y > 0 else (2, 1, 0)], 'light stone', leafy=True, vary=0)


@tile('fantasy/Tile_02')
def mossy(m):
    field(m, [(.3, [.34, .3, .36]), (.4, [.5, .5]), (.3, [.26, .44, .3])], ['light stone/light water', 'light stone', 'stone/light water'], ('dark grass', 'light grass'), .07, lift=.006)
    for x, y in ((-.22, -.25), (.3, .25)):
        for i in range(3):
            m.berry((.06, .05), (x + .05 * math.cos(i * 2), y + .05 * math.sin(i * 2), .06), ('light plaster', 'light gold', 'light pink')[i], vary=0)


@tile('fantasy/Tile_03')
def moon(m):
    """The moon on one stone. Nobody has found the sun."""
    field(m, [(.5, [.5, .5]), (.5, [.5, .5])], ['blue', 'dark water'], 'dark stone', .035)
    outer = [(.34 * math.cos(a), .34 * math.sin(a), .056) for a in (.7 + (math.tau - 1.4) * i / 10 for i in range(11))]
    inner = [(.12 + .25 * math.cos(a), .25 * math.sin(a), .056) for a in (.95 + (math.tau - 1.9) * i / 10 for i in range(11))]
    m.add(outer + inner, [(i, i + 1, i + 12, i + 11) for i in range(10)], 'light gold', leafy=True, vary=0)
    for x, y in ((.42, .4), (.2, .05), (-.45, -.45), (.45, -.35)):
        m.add([(x + .06, y, .056), (x, y + .06, .056), (x - .06, y, .056), (x, y - .06, .056)], [range(4)], 'light plaster', leafy=True, vary=0)


@tile('fantasy/Tile_04')
def honeycomb(m):
    m.box((SIZE, SIZE, .04), (0, 0, 0), 'dark gold', bevel=0, vary=0)
    for row in range(4):
        for i in range(3 + row % 2):
            x, y, r = (i - 1 - .5 * (row % 2)) * .415, -.47 + row * .313, .2
            edge = [(min(.62, max(-.62, x + r * math.sin(a))), min(.62, max(-.62, y + r * math.cos(a))), .052) for a in (math.tau * k / 6 for k in range(6))]
            m.add(edge, [range(6)[::-1]], ('gold', 'light gold', 'light gold/light plaster')[(i * 2 + row) % 3], vary=.05)


@tile('fantasy/Tile_05')
def cobbles(m):
    """River pebbles, set on edge in waves."""
    m.box((SIZE, SIZE, .036), (0, 0, 0), 'soil', bevel=0, vary=0)
    for r in range(5):
        for i in range(5):
            x, y = -.5 + .25 * i, -.5 + .25 * r + .05 * math.sin(i * 1.5)
            m.lathe([(.135, .03), (0, .07)], (x, max(-.5, min(.5, y)), 0), (('plum/light stone', 'light stone'), ('water/light stone', 'light stone'), ('stone', 'light stone'))[(i + r) % 3], sides=6, caps=False, vary=.06)


@model(PROPS + 'Stairs_01', 300)
def steps(m):
    s = style('')
    for i in range(4):
        m.planks((1.25, .34, .06), (0, -.45 + .3 * i, .2 * (i + 1) - .06), s.wood, board=.62)
        m.box((1.13, .05, .15), (0, -.58 + .3 * i, .2 * i), s.second, vary=0, bevel=0)
    for x in (-.6, .6):
        m.beam((x, -.62, .02), (x, .6, .7), (.08, .2), s.second)
        m.box((.09, .09, 1.15), (x, -.52, 0), s.second)
        m.box((.09, .09, 1.8), (x, .52, 0), s.second)
        m.beam((x, -.56, 1.15), (x, .56, 1.82), .08, s.wood)
    for x in (-.78, .78):  # beside the steps: on them they would stand in the way
        m.lathe([(.1, 0), (.13, .16)], (x, .3, 0), ('brick', 'light brick'), sides=5)
        m.ball((.26, .24, .2), (x, .3, .22), ('dark pink', 'light red'), rough=.12)
