"""Rooms 3 and 4: brick house and half-timbered inn."""
from _slabs import slabs
from _walls import walls

for number in (3, 4):
    walls(number)
    slabs(number)
