"""The pavements of the whole town as one model, where content/world/streets.json lays them."""
# reads: world/streets.json
import json
from pathlib import Path

from kit import *

PLAN = Path(__file__).resolve().parents[2] / 'world/streets.json'


PIECE = 20  # metres of a pavement that are drawn, or left out, together
STONES = ('stone', 'light stone'), ('stone', 'plaster'), ('dark stone', 'light stone')


def pieces():
    """The pavements, long ones cut across."""
    for x0, z0, x1, z1 in json.loads(PLAN.read_text())['pavements']:
        count = max(1, round(max(x1 - x0, z1 - z0) / PIECE))
        for i in range(count):
            a, b = i / count, (i + 1) / count
            if x1 - x0 > z1 - z0:
                yield x0 + (x1 - x0) * a, z0, x0 + (x1 - x0) * b, z1
            else:
                yield x0, z0 + (z1 - z0) * a, x1, z0 + (z1 - z0) * b


@model('assets/models/town/pavements', 3000)
def pavements(m):
    """A step of 0.12 m above the street: a kerb, and within it two rows of flagstones, no two quite alike."""
    for x0, z0, x1, z1 in pieces():
        long, across = max(x1 - x0, z1 - z0), min(x1 - x0, z1 - z0)
        middle, turn = ((x0 + x1) / 2, -(z0 + z1) / 2), 0 if x1 - x0 > z1 - z0 else 90
        with m.part(f'Near_{middle[0] // 43:.0f}_{middle[1] // 43:.0f}'), m.at(*middle, turn=turn):
            if m.far:
                m.box((long, across, .12), (0, 0, 0), ('stone', 'light stone'), vary=.05)
                continue
            for side in (-1, 1):  # kerbs
                y, top = side * across / 2, side * (across / 2 - .22)
                edge = [(-long / 2, y, 0), (long / 2, y, 0), (long / 2, y, .12), (-long / 2, y, .12), (long / 2, top, .12), (-long / 2, top, .12)]
                m.add(edge, [range(4), (3, 2, 4, 5)] if side < 0 else [(1, 0, 3, 2), (2, 3, 5, 4)], ('stone', 'stone'), vary=0)
                end = side * long / 2
                m.add([(end, -across / 2, 0), (end, across / 2, 0), (end, across / 2, .12), (end, -across / 2, .12)],
                      [range(4) if side > 0 else (3, 2, 1, 0)], ('stone', 'stone'), vary=0)
            count, wide = max(1, round(long / 1.5)), across / 2 - .22
            for row in range(2):
                ends = [-long / 2] + [long * ((i + .5 * row) / count - .5) + m.luck.uniform(-.15, .15) for i in range(1, count)] + [long / 2]
                for a, b in zip(ends, ends[1:]):
                    low, high = (row - 1) * wide, row * wide
                    stone = STONES[m.luck.choice((0, 0, 0, 1, 2))]
                    m.add([(a, low, .12), (b, low, .12), (b, high, .12), (a, high, .12)], [range(4)], stone, vary=.12, fade=[m.luck.uniform(.3, .9)] * 4)
