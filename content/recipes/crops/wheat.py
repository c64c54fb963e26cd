"""A tuft of wheat: seedling, growing, ripe."""
from kit import *


def tuft(m, stalks, height, color, ear=None, nod=0):
    for i, (x, y, luck) in enumerate(scatter(stalks, .7, .7, apart=.12, seed=4)):
        top, heading = height * (.75 + .35 * luck), math.degrees(math.atan2(y, x))
        if m.far:  # one blade a stalk, its tip colored like the ear
            colors = color[0], (ear or color)[1]
            m.leaf((x, y, 0), top * 1.25, .1, colors, heading=heading, lift=85, droop=15)
            continue
        if i % 2 or not ear:
            m.leaf((x, y, 0), top * .9, .1, color, heading=heading + 200 * luck - 100, lift=80, droop=50, blunt=.1)
        if ear:
            tip = (x * 1.4, y * 1.4, top)
            m.tube([(x, y, 0), tip], .04, color, sides=3, caps=False)
            grain = [(0, -.03), (.06 * height, .13 * height), (0, .42 * height)]
            m.lathe(grain, tip, ear, sides=4, turn=(0, 12 + nod * luck, heading))


@model('assets/models/crops/WheatPlant_01', 300, scale=0.35, tall=0.25, center=True, many=True)
def wheat_seedling(m):
    tuft(m, 18, .4, ('grass', 'light grass'))


@model('assets/models/crops/WheatPlant_02', 300, scale=0.5, tall=0.55, center=True, many=True)
def wheat_growing(m):
    tuft(m, 18, .7, ('dark grass', 'light grass'), ear=('light grass', 'light grass'))


@model('assets/models/crops/WheatPlant_03', 300, scale=0.65, tall=0.95, center=True, many=True)
def wheat_ripe(m):
    tuft(m, 18, 1, ('dark gold', 'gold'), ear=('gold', 'light gold'), nod=45)
