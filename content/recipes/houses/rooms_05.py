"""Rooms 5 and 6: blue cottage and fieldstone house."""
from _slabs import slabs
from _walls import walls

for number in (5, 6):
    walls(number)
    slabs(number)
