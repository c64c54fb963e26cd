"""Pictures of all harvests, and of their seeds: a paper bag with the fruit before it."""
from _food import *


def bag(m, band):
    m.box((1.5, .42, 1.75), (0, .3, 0), ('plaster', 'light plaster'), bevel=.06, vary=0)
    m.box((1.54, .46, .34), (0, .3, 1.5), band, bevel=.06, vary=0)
    for i in range(7):
        m.prism([(-.11, 0), (.11, 0), (0, .16)], .3, (-.66 + .22 * i, .15, 1.83), band, vary=0)


def seeds(m, crop):
    bag(m, ('grass', 'light grass'))
    with m.at(0, -.6, .1, size=1.02):
        crop(m)


def sapling(m):
    m.tube([(0, 0, 0), (.03, 0, .9)], .1, 'wood', sides=5)
    for i in range(7):
        m.leaf((0, 0, .3 + .1 * i), .5, .28, LEAF, heading=i * 137.5, lift=40, droop=50, blunt=.15)


for name, crop in CROPS.items():
    icon(f'items/crop_{name}')(lambda m, crop=crop: crop(m))
    icon(f'items/seed_{name}', view=(.25, -1, .35))(lambda m, crop=crop: seeds(m, crop))
icon('items/seed_tree', view=(.25, -1, .35))(lambda m: seeds(m, sapling))
