"""Floors and ceilings of the house kit, 2.5 m each way. Floors are seen from below, too; ceilings are the roof from above."""
from _faces import cells, lying, sheet
from kit import *
from rooms import ROOMS

FOLDER = 'assets/models/farm/Buildings/cozy/SM_Walls_'
W = 1.25
CELL = -W, W, -W, W


def edges(m, low, high, color, out=0):
    """The four sides; one sees them where a floor or roof ends."""
    for turn in range(0, 360, 90):
        with m.at(turn=turn):
            sheet(m, (-W - out, W + out, low, high), -W - out, color)


def floor(m, room):
    kind, colors = room.floor
    thick = .08
    with lying(m, thick):
        if kind == 'planks':
            cells(m, CELL, 0, (.36, 1.25), [c for c in colors], 'dark soil', gap=.012, shift=0, seed=3)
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
        cells(m, CELL, 0, (.417, 9), [boards, f'{boards}/{room.beams[0]}/{boards}'], 'dark soil', gap=.012)
    edges(m, 0, thick, room.trim)


# How high a row of the roof is, how wide its pieces and how thick their lower edge.
ROOFS = {'shingles': (.42, .625, .045), 'slate': (.36, .84, .022), 'tiles': (.5, .5, .06), 'scales': (.42, .625, .03),
         'straw': (.625, 1.25, .1), 'palm': (.5, .625, .085)}


def ceiling(m, room):
    """Coffers between beams from below; above them rows of shingles, straw or slate, and a board around the eaves that
    vanishes inside the next ceiling."""
    kind, colors = room.roof
    row, piece, thick = ROOFS[kind]
    high, beam = .15, .09
    boards = room.beams[1] if isinstance(room.beams, tuple) else room.beams
    with lying(m, beam, under=True):
        cells(m, CELL, 0, (.84, 9), [boards, f'{boards}/light plaster'] if kind != 'straw' else [boards], 'dark soil', gap=.012)
    for turn in range(0, 360, 90):
        with m.at(turn=turn):
            with lying(m, 0, under=True):
                m.add([(-W, 0, -W), (W, 0, -W), (W - .12, 0, -W + .12), (-W + .12, 0, -W + .12)], [range(4)], room.beams, vary=0)
            m.add([(W - .12, -W + .12, 0), (-W + .12, -W + .12, 0), (-W + .12, -W + .12, beam), (W - .12, -W + .12, beam)], [range(4)], room.beams, vary=0)
            sheet(m, (-W, W, 0, .02), -W, room.trim)
            e = W + .07  # the board of the eaves
            m.add([(-e, -e, .02), (e, -e, .02), (e, -e, .13), (-e, -e, .13)], [range(4)], room.trim, vary=0)
            m.add([(-W, -W, .02), (W, -W, .02), (e, -e, .02), (-e, -e, .02)], [range(4)], room.trim, vary=0)
            m.add([(-e, -e, .13), (e, -e, .13), (W, -W, high - .008), (-W, -W, high - .008)], [range(4)], room.trim, vary=0)
            sheet(m, (-W, W, high, high + thick * .9), -W + .003, colors[0])
    rows = 1 if m.far else round(2 * W / row)
    step = 2 * W / rows
    for r in range(rows):
        y, count = -W + r * step, 1 if m.far else round(2 * W / piece)
        cuts = [-W + 2 * W * min(max(i + (r % 2) / 2 * (i > 0), 0), count) / count for i in range(count + 1)] + [W] * (r % 2 and not m.far)
        cuts = sorted(set([-W, W, *cuts]))
        for a, b in zip(cuts, cuts[1:]):
            m.add([(a, y, high + thick), (b, y, high + thick), (b, y + step, high), (a, y + step, high)], [range(4)], m.luck.choice(colors), vary=.04)
        if not m.far:
            sheet(m, (-W, W, high, high + thick), y, colors[0])


def slabs(number):
    room = ROOMS[number]
    model(f'{FOLDER}Floor_{number:02}', 120, scale=(1, .4, 1), many=True, grounded=False, joins=(2.5, 2.5))(lambda m: floor(m, room))
    model(f'{FOLDER}Ceiling_{number:02}', 120, many=True, grounded=False, joins=(2.5, 2.5))(lambda m: ceiling(m, room))
