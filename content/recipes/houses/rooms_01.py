"""Rooms 1 and 2: cottage and log cabin."""
from _slabs import slabs
from _walls import walls

for number in (1, 2):
    walls(number)
    slabs(number)
