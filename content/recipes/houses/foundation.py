"""The block that houses stand on: a metre high, as wide as a cell. Its sides take a paint."""
from _faces import cells, lying, sheet
from kit import *

W = 1.25


@model('assets/models/farm/Buildings/diy/foundation_block_01', 120, many=True, joins=(2.5, 2.5))
def foundation(m):
    for turn in range(0, 360, 90):
        with m.at(turn=turn):
            sheet(m, (-W, W, .86, 1), -W, ('light stone', 'light stone'))
            cells(m, (-W, W, 0, .86), -W, (.84, .43), ['stone', 'light stone', 'light stone/dark plaster'], 'dark stone', gap=.024, shift=.5, seed=turn + 1, ragged=.12)
    with lying(m, 1):
        cells(m, (-W, W, -W, W), 0, (.84, .84), ['light stone', 'light stone/stone', 'light stone/plaster'], 'stone', gap=.016, seed=2)
