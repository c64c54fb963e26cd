"""What one holds in the hand. The grip lies at the origin, the tool points up and strikes to the front."""
from kit import *

STEEL, GRIP = ('dark stone', 'light stone'), ('dark wood', 'light wood')


def handle(m, low, high, thick=.045):
    m.tube([(0, .012, low), (0, 0, (low + high) / 2), (0, .012, high)], (thick * 1.15, thick), GRIP, sides=6)
    m.lathe([(thick * .75, 0), (thick * .75, .12)], (0, .008, low + .06), ('red', 'light red'), sides=6, caps=False, vary=0)


def blade(m, outline, thick, color, at=(0, 0, 0)):
    """A flat piece of steel seen from the side: outline in (forward, up), thinner toward its edge."""
    middle = sum(p[0] for p in outline) / len(outline)
    rings = [[(side * thick / 2 * (1 if p[0] <= middle else .15), -p[0], p[1]) for p in outline] for side in (-1, 1)]
    m.skin(rings, color, at=at, vary=0)


@model('assets/models/tools/axe_1', 400, tall=.55, grounded=False)
def axe(m):
    handle(m, -.12, .42)
    blade(m, [(-.04, .33), (.05, .32), (.17, .26), (.19, .35), (.17, .44), (.05, .39), (-.04, .39)], .05, STEEL)
    m.box((.055, .07, .09), (0, .03, .315), 'dark stone', bevel=.01)


@model('assets/models/tools/hammer', 300, tall=.45, grounded=False)
def hammer(m):
    handle(m, -.12, .3)
    m.box((.085, .2, .085), (0, 0, .265), STEEL, bevel=.015, vary=0)
    m.box((.1, .045, .1), (0, -.11, .257), ('dark stone', 'stone'), bevel=.015, vary=0)


@model('assets/models/tools/pickaxe', 400, tall=.55, grounded=False)
def pickaxe(m):
    handle(m, -.14, .4)
    m.box((.065, .11, .085), (0, 0, .345), 'dark stone', bevel=.012, vary=0)
    for side in (-1, 1):
        path = [(0, side * .04, .39), (0, side * .15, .375), (0, side * .25, .32)]
        m.tube(path, (.06, .012), STEEL, sides=4, vary=0)


@model('assets/models/farm/Props/Gas_01', 400, tall=.4)
def fuel_can(m):
    """A can of 0.4 m; it also stands in the shop."""
    m.box((.3, .17, .3), (0, 0, 0), ('dark ripe red', 'ripe red'), bevel=.035, vary=0)
    for z in (.06, .2):
        m.box((.22, .18, .045), (0, 0, z), 'ripe red', vary=0)
    m.tube([(-.1, 0, .29), (-.1, 0, .365), (.02, 0, .37), (.05, 0, .3)], .035, ('dark soil', 'dark stone'), sides=5, vary=0)
    m.tube([(.1, 0, .28), (.13, 0, .36), (.19, 0, .4)], (.05, .04), ('dark gold', 'gold'), sides=6, vary=0)
