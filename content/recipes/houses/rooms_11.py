"""Rooms 11 and 12: town office and sunny house."""
from _slabs import slabs
from _walls import walls

for number in (11, 12):
    walls(number)
    slabs(number)
