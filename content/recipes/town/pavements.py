"""The pavements of the whole town as one model, where content/world/streets.json lays them."""
# reads: world/streets.json
import json
from pathlib import Path

from kit import *

PLAN = Path(__file__).resolve().parents[2] / 'world/streets.json'


@model('assets/models/town/pavements', 3000)
def pavements(m):
    """A step of 0.12 m above the street, in stones of about 3 m."""
    for west, north, east, south in json.loads(PLAN.read_text())['pavements']:
        long, across = max(east - west, south - north), min(east - west, south - north)
        middle, turn = ((west + east) / 2, -(north + south) / 2), 0 if east - west > south - north else 90
        with m.at(*middle, turn=turn):
            count = 1 if m.far else max(1, round(long / 3))
            for i in range(count):
                m.box((long / count, across, .12), (long * ((i + .5) / count - .5), 0, 0), ('stone', 'light stone'), vary=.05)
