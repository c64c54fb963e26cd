"""Pots, jugs and bottles, which stay what they are from a few steps away."""
from kit import *


def vessel(m, profile, at, color, sides=8):
    """A pot, a vase, a bottle, turned from its foot up. Its coarser copy keeps foot, belly and neck: the kit's would be a
    fruit's, a point above and below."""
    if not m.far:
        return m.lathe(profile, at, color, sides=sides, vary=0)
    outline = dict.fromkeys((profile[0], max(profile), max(profile, key=lambda spot: spot[1])))
    color, sides = color[0] if isinstance(color, list) else color, max(4, sides // 2)
    turns = [math.tau * (i + .5) / sides for i in range(sides)]
    m.skin([[(r * math.cos(t), r * math.sin(t), z) for t in turns] for r, z in outline], color, at=at, vary=0)
