"""The tiles of a plot: soil bed, floor and wall. The game stretches them to its cells."""
from kit import *


def pillow(half, cut, z):
    """A square ring with cut corners."""
    return [(x, y, z) for x, y in ((half, -half + cut), (half, half - cut), (half - cut, half), (-half + cut, half),
                                   (-half, half - cut), (-half, -half + cut), (-half + cut, -half), (half - cut, -half))]


@model('assets/models/farm/grid_ground_brown', 80, many=True)
def soil_bed(m):
    if m.far:
        return m.box((2.7, 2.7, .35), (0, 0, 0), ('dark soil', 'soil'), taper=.04, vary=0)
    m.skin([pillow(1.35, .12, 0), pillow(1.33, .14, .22), pillow(1.22, .2, .35)], ('dark soil', 'soil'),
           vary=0, caps=False, fade=[0] * 8 + [.7] * 8 + [1] * 8)
    edges = (-1.22, -1.02, -.68, -.34, 0, .34, .68, 1.02, 1.22)  # furrows are drawn, not dug: feet and crops want it flat
    for i, (a, b) in enumerate(zip(edges, edges[1:])):
        cut = [.2 if end in (0, 8) else 0 for end in (i, i + 1)]
        ring = [(a, -1.22 + cut[0], .35), (b, -1.22 + cut[1], .35), (b, 1.22 - cut[1], .35), (a, 1.22 - cut[0], .35)]
        m.add(ring, [range(4)], ('dark soil', 'soil'), fade=[.95 if i % 2 else .6] * 4, vary=.06)


@model('assets/models/farm/floor', 120, many=True)
def floor(m):
    for i in range(1 if m.far else 5):
        width = 2.7 if m.far else .54
        m.box((width, 2.7, .06), (-1.35 + width * (i + .5), 0, 0), 'light wood', vary=.12)


@model('assets/models/farm/wall', 200, many=True)
def wall(m):
    if m.far:
        return m.box((2.55, .1, 2.2), (0, 0, 0), 'light wood', vary=0)
    for i in range(6):
        m.box((.39, .06, 2.1), (-.975 + .39 * i, 0, 0), 'light wood', vary=.12)
    for x in (-1.2, 1.2):
        m.box((.15, .1, 2.2), (x, 0, 0), 'wood', vary=.03)
    for z in (.12, 1.2, 2.04):
        m.box((2.25, .09, .16), (0, 0, z), 'wood', vary=.05)
