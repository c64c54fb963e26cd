"""The block that houses stand on: a metre high, as wide as a cell. Its sides take a paint."""
from _faces import cells, lying, sheet
from kit import *

W = 1.25


@model('assets/models/farm/Buildings/diy/foundation_block_01', 120, many=True, small=True, joins=(2.5, 2.5))
def foundation(m):
    stones = ['stone', 'light stone', 'light stone' if m.small else 'light stone/dark plaster']
    for turn in range(0, 360, 90):
        with m.at(turn=turn):
            sheet(m, (-W, W, .86, 1), -W, 'light stone')
            cells(m, (-W, W, 0, .86), -W, (.84, .43), stones, 'dark stone', gap=.024, shift=.5, seed=turn + 1, ragged=.12, joints=not m.small)
    with lying(m, 1):
        cells(m, (-W, W, -W, W), 0, (2.5, 2.5) if m.far else (.84, .84), ['light stone', 'light stone/stone', 'light stone/plaster'], 'stone', gap=.016, seed=2)
