"""Rooms 7 and 8: red farmhouse and garden house."""
from _slabs import slabs
from _walls import walls

for number in (7, 8):
    walls(number)
    slabs(number)
