"""Rooms 9 and 10: tiled house and rose house."""
from _slabs import slabs
from _walls import walls

for number in (9, 10):
    walls(number)
    slabs(number)
