"""The pavements of the whole town as one model, where content/world/streets.json lays them."""
# reads: world/streets.json
import json
from pathlib import Path

from kit import *

PLAN = Path(__file__).resolve().parents[2] / 'world/streets.json'


@model('assets/models/town/pavements', 3000)
def pavements(m):
    """A step of 0.12 m above the street, in stones of about 3 m."""
    for x0, z0, x1, z1 in json.loads(PLAN.read_text())['pavements']:
        long, across = max(x1 - x0, z1 - z0), min(x1 - x0, z1 - z0)
        middle, turn = ((x0 + x1) / 2, -(z0 + z1) / 2), 0 if x1 - x0 > z1 - z0 else 90
        with m.at(*middle, turn=turn):
            count = 1 if m.far else max(1, round(long / 3))
            for i in range(count):
                m.box((long / count, across, .12), (long * ((i + .5) / count - .5), 0, 0), ('stone', 'light stone'), vary=.05)
