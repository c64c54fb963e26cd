"""Room 15: castle."""
from _slabs import slabs
from _walls import walls

for number in (15,):
    walls(number)
    slabs(number)
