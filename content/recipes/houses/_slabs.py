"""Floors and ceilings of the house kit, 2.5 m each way. Floors are seen from below, too; ceilings are the roof from above."""
from _faces import cells, lying, sheet
from _walls import DEEP, EDGE
from kit import *
from rooms import ROOMS

FOLDER = 'assets/models/farm/Buildings/cozy/SM_Walls_'
W = 1.25
CELL = -W, W, -W, W


def edges(m, low, high, color):
    """The four sides, seen below the walls. The game draws of a ground floor only what looks up: these lean a little, and
    like leaves they are lit from above."""
    for turn in range(0, 360, 90):
        with m.at(turn=turn):
            m.add([(-W, -W, low), (W, -W, low), (W - .008, -W + .008, high), (-W + .008, -W + .008, high)], [range(4)], color, vary=0, leafy=True)


def floor(m, room):
    kind, colors = room.floor
    thick = .08
    with lying(m, thick):
        if m.small:
            sheet(m, CELL, 0, '/'.join(colors))
        elif kind == 'planks':
            cells(m, CELL, 0, (.36, 1.25), colors, 'dark soil', gap=.012, seed=3)
        elif kind == 'broad':
            cells(m, CELL, 0, (.625, 9), colors, 'dark soil', gap=.02, seed=2)
        elif kind == 'narrow':
            cells(m, CELL, 0, (.25, .84), colors, 'dark soil', gap=.01, seed=5)
        elif kind == 'deck':  # boards from side to side
            cells(m, CELL, 0, (1.25, .32), colors, 'dark soil', gap=.014, shift=.5, seed=4)
        elif kind == 'ship':  # a border, and boards within
            hole = 2.1 if m.far else 2.094  # near by it ends over the joints, before the first board
            sheet(m, CELL, 0, colors[1], [(0, -hole / 2, hole, hole)])
            cells(m, (-1.05, 1.05, -1.05, 1.05), 0, (.35, 9), [colors[0], f'{colors[0]}/{colors[1]}'], 'dark soil', gap=.014)
        elif kind == 'parquet':
            for i in range(1 if m.far else 4):
                for k in range(1 if m.far else 4):
                    a, b = -W + .625 * i, -W + .625 * k
                    if m.far:
                        sheet(m, CELL, 0, colors[0])
                        continue
                    for p in range(2):  # two broad staves, turned from field to field
                        r = (a + .3125 * p, a + .3125 * (p + 1), b, b + .625) if (i + k) % 2 else (a, a + .625, b + .3125 * p, b + .3125 * (p + 1))
                        sheet(m, r, 0, colors[(i + k + p) % len(colors)])
        elif kind == 'chequer':
            cells(m, CELL, 0, (.417, .417), colors, 'stone', gap=0)
        elif kind == 'tiles':
            cells(m, CELL, 0, (.5, .5), colors, 'dark plaster', gap=.016, seed=5)
        elif kind == 'flags':
            cells(m, CELL, 0, (.7, .5), colors, 'dark stone', gap=.03, shift=.5, seed=4, ragged=.2)
        else:  # a woven mat
            cells(m, CELL, 0, (.3125, .625), colors, 'wood', gap=.02, shift=.5, seed=6)
    with lying(m, 0, under=True):
        boards = room.beams[1] if isinstance(room.beams, tuple) else room.beams
        cells(m, CELL, 0, (2.5 if m.far else .417, 9), [boards, f'{boards}/{room.beams[0]}/{boards}'], f'{boards}/dark soil', gap=.02)
    edges(m, 0, thick, colors[0])  # what shines through a hair between two is no line of another colour


# How high a row of the roof is, how wide its pieces and how thick their lower edge.
ROOFS = {'shingles': (.5, .84, .045), 'slate': (.42, 1.25, .022), 'tiles': (.5, .84, .06), 'scales': (.5, .84, .03),
         'straw': (.84, 1.25, .09), 'palm': (.625, .84, .08)}
SOFFIT, HIGH = .004, .42
# How far the eaves reach: into the next ceiling's beam, or into the wall of a higher part, so far behind its skirting that
# nobody sees them below it.
EAVE = DEEP - EDGE - .04


def ceiling(m, room):
    """Coffers between beams from below. From outside the roof: steep all round, then rows of shingles, straw or slate.
    What reaches over the edge vanishes where another ceiling joins."""
    kind, colors = room.roof
    row, piece, thick = ROOFS[kind]
    beam, wide = .09, .12
    boards = room.beams[1] if isinstance(room.beams, tuple) else room.beams
    with lying(m, 0 if m.small else beam, under=True):
        cells(m, CELL, 0, (1.25, 9), [boards, f'{boards}/light plaster'] if kind != 'straw' else [boards], f'{boards}/dark soil', gap=.02)
    e, i, dice = W + EAVE, W - wide, random.Random(2)
    for turn in range(0, 360, 90):
        with m.at(turn=turn):
            if m.far and not m.small:  # beam and soffit are one
                m.add([(-e, -e, SOFFIT), (-i, -i, 0), (i, -i, 0), (e, -e, SOFFIT)], [range(4)], room.beams, vary=0)
            elif not m.far:
                m.add([(-W, -W, 0), (-i, -i, 0), (i, -i, 0), (W, -W, 0)], [range(4)], room.beams, vary=0)
                m.add([(i, -i, 0), (-i, -i, 0), (-i, -i, beam), (i, -i, beam)], [range(4)], room.beams, vary=0)
                m.add([(-e, -e, SOFFIT), (-W, -W, SOFFIT), (W, -W, SOFFIT), (e, -e, SOFFIT)], [range(4)], room.trim, vary=0)
            half, low = (e + W) / 2, SOFFIT + .07 * (not m.small)
            m.add([(-e, -e, SOFFIT), (e, -e, SOFFIT), (e, -e, low), (-e, -e, low)], [range(4)], room.trim, vary=0)
            middle, step = (low + HIGH) / 2, 0 if m.far else .02  # from far away what has one tone is one piece
            for k, (out, z0, inner, z1) in enumerate(((e, low, half - step, middle), (half, middle, W, HIGH))):
                for a, b in ((-1, .2), (.2, 1)) if k else ((-1, -.3), (-.3, 1)):
                    m.add([(a * out, -out, z0), (b * out, -out, z0), (b * inner, -inner, z1), (a * inner, -inner, z1)], [range(4)], dice.choice(colors), vary=.03 * (not m.far))
    rows = 1 if m.far else round(2 * W / row)
    step, order = 2 * W / rows, (room.floor[0], room.outside[0])

    def tone(r, i):
        """By chance, in bands, in diagonals or as a chessboard: no two roofs differ by colour alone."""
        way = sum(map(len, order)) % 4
        return m.luck.choice(colors) if way == 0 else colors[(r, r + i, i)[way - 1] % len(colors)]
    for r in range(rows):
        y, count = -W + r * step, 1 if m.far else round(2 * W / piece)
        cuts = {-W, W} | {-W + 2 * W * (i + r % 2 / 2) / count for i in range(count)}
        cuts = sorted(c for c in cuts if c <= W)
        for i, (a, b) in enumerate(zip(cuts, cuts[1:])):
            m.add([(a, y, HIGH + thick), (b, y, HIGH + thick), (b, y + step, HIGH), (a, y + step, HIGH)], [range(4)], tone(r, i), vary=.04)
        if not m.far:
            sheet(m, (-W, W, HIGH, HIGH + thick), y, colors[0])


def slabs(number):
    room = ROOMS[number]
    model(f'{FOLDER}Floor_{number:02}', 120, scale=(1, .4, 1), many=True, small=True, grounded=False, joins=(2.5, 2.5))(lambda m: floor(m, room))
    model(f'{FOLDER}Ceiling_{number:02}', 120, many=True, small=True, grounded=False, joins=(2.5, 2.5))(lambda m: ceiling(m, room))
