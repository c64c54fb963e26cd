"""Rooms 1 to 3: cottage, log cabin and brick house."""
from _slabs import slabs
from _walls import walls

for number in (1, 2, 3):
    walls(number)
    slabs(number)
