"""Rooms 13 and 14: bamboo hut and plum villa."""
from _slabs import slabs
from _walls import walls

for number in (13, 14):
    walls(number)
    slabs(number)
