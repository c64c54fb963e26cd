"""Aslan's house: a little copy of the farmhouse, his name over the door."""
from kit import *


@model('assets/models/pets/aslan_house', 400, scale=2.45, center=True, picture='')
def den(m):
    """Big enough for a dog that likes company."""
    w, d, high = 1.5, 1.7, .95
    m.box((w + .3, d + .4, .1), (0, 0, 0), ('dark wood', 'wood'))
    profile = [(0, 1.62), (w / 2, high)]
    m.wall(w, profile, (0, -d / 2, .08), 'water', thick=.09, holes=[(0, 0, .66, .82)])
    m.wall(w, profile, (0, d / 2, .08), 'water', turn=180, thick=.09)
    for side in (-1, 1):
        m.wall(d - .12, high, (side * (w / 2 - .015), 0, .08), 'water', turn=90 * side, thick=.09)
    m.frame(.66, .82, (0, -d / 2 - .02, .08), ('plaster', 'light plaster'), thick=.08)
    m.roof([(0, 1.74), (w / 2 + .2, .94)], d + .36, ['red', 'light red', 'red'], row=.6, piece=1.1, thick=.05)
    for y in (-d / 2 - .18, d / 2 + .18):
        m.verge([(-w / 2 - .2, .94), (0, 1.74), (w / 2 + .2, .94)], y, .18, 'light plaster')
    m.beam((0, -d / 2 - .22, 1.84), (0, d / 2 + .22, 1.84), (.16, .12), 'light plaster', vary=0)
    m.box((.74, .05, .2), (0, -d / 2 - .07, 1.12), 'light wood', vary=0)
    for x, z, r in ((0, 1.19, .05), (-.07, 1.26, .026), (-.025, 1.285, .026), (.025, 1.285, .026), (.07, 1.26, .026)):  # a paw for a name
        m.add([(x + r * math.cos(a), -d / 2 - .1, z + r * math.sin(a)) for a in (math.tau * i / 5 for i in range(5))], [range(5)], 'dark wood', vary=0)
    m.box((.95, 1, .09), (0, .1, .1), ('dark ripe red', 'light red'), vary=0, bevel=0)  # his cushion
    m.lathe([(.16, 0), (.2, .1), (.15, .06)], (.62, -1.3, 0), ('dark gold', 'gold'), sides=5, vary=0, caps=False)
    m.beam((-.68, -1.24, .05), (-.44, -1.3, .05), .05, 'light plaster', vary=0)
    for x, y in ((-.7, -1.24), (-.42, -1.3)):
        m.berry((.13, .09), (x, y, .05), 'light plaster', vary=0)
