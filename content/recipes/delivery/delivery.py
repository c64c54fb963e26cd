"""What brings an order to a farm's gate: the little truck and its boxes."""
from kit import *

FOLDER = 'assets/models/delivery/'
BODY, TRIM = ('red', 'light red'), ('dark gold', 'gold')


def wheel(m, x, y):
    with m.at(x, y, .42, turn=90):
        m.skin([[(r * math.cos(a), s, r * math.sin(a)) for a in (math.tau * i / 10 for i in range(10))] for r, s in ((.38, -.14), (.42, -.06), (.42, .06), (.38, .14))],
               ('dark soil', 'dark stone'), vary=0)
        m.skin([[(r * math.cos(a), s, r * math.sin(a)) for a in (math.tau * i / 8 for i in range(8))] for r, s in ((.17, -.17), (.17, .17))], 'gold', vary=0)


@model(FOLDER + 'delivery_truck', 1400, picture='')
def truck(m):
    """A round little lorry with a wooden hold; a parcel too many is tied to its roof."""
    for x in (-.82, .82):
        for y in (-1.45, 1.35):
            wheel(m, x, y)
    m.box((1.5, 4.6, .22), (0, .05, .42), 'dark wood', vary=0)
    # The cab: a snub nose and a curved front window.
    m.box((1.62, 1, .72), (0, -1.95, .55), BODY, bevel=.14)
    m.box((1.5, 1.1, 1.3), (0, -1.2, .6), BODY, bevel=.14)
    m.box((1.66, 1.25, .12), (0, -1.22, 1.9), 'light plaster', bevel=.05)
    for side in (-1, 1):
        m.box((.26, .9, .2), (side * .82, -1.5, .78), ('dark brick', 'red'), bevel=.07)  # over the wheels
        m.box((.06, .5, .5), (side * .74, -1.15, 1.32), ('water', 'light water'), vary=0)
        m.lathe([(.05, 0), (.15, .05), (.15, .1)], (side * .52, -2.44, .98), TRIM, sides=8, turn=(90, 0, 0), vary=0)
        with m.part('Lights', glow=True):
            m.lathe([(.12, 0), (.09, .03), (0, .04)], (side * .52, -2.53, .98), 'light gold', sides=8, turn=(90, 0, 0), vary=0)
        m.tube([(side * .78, -1.66, 1.35), (side * .98, -1.74, 1.42)], .04, 'dark stone', sides=4, vary=0)
        m.box((.05, .14, .2), (side * 1, -1.74, 1.36), 'dark stone', vary=0)
    m.box((1.24, .06, .52), (0, -1.76, 1.3), ('water', 'light water'), vary=0)
    for i in range(4):
        m.box((.06, .05, .3), (-.24 + .16 * i, -2.46, .72), TRIM, vary=0)
    m.box((1.75, .16, .16), (0, -2.5, .44), 'light wood', bevel=.04)
    # The hold: boards between posts, a barrel roof of canvas.
    for side in (-1, 1):
        with m.at(side * .86, .95, .64, turn=90):
            m.planks((2.75, .08, 1.05), (0, 0, 0), ('wood', 'light wood'), board=.46)
        for y in (-.4, .95, 2.3):
            m.box((.1, .12, 1.04), (side * .9, y, .6), 'dark wood', vary=0)
    m.planks((1.7, .08, 1.05), (0, 2.32, .64), ('wood', 'light wood'), board=.42)
    m.planks((1.7, .08, 1.05), (0, -.42, .64), 'wood', board=.42)
    bow = [(.98 * math.cos(a), .72 * math.sin(a)) for a in (math.pi * i / 7 for i in range(8))]
    for i, y in enumerate((-.5, .22, .94, 1.66)):
        m.prism(bow, .74, (0, y, 1.66), ('light plaster', 'light red')[i % 2], vary=.02)
    with m.at(.1, .8, 2.36, turn=12):
        m.box((.6, .5, .36), (0, 0, 0), ('light wood', 'light wood'), bevel=.02)
        m.box((.62, .07, .38), (0, 0, 0), 'water', vary=0, bevel=0)
        m.box((.07, .52, .38), (0, 0, .005), 'water', vary=0, bevel=0)
    m.box((.5, .03, .26), (0, 2.38, .4), 'light plaster', vary=0)


def crate(m, ribbon):
    """Cardboard with a ribbon and a label; the game makes it longer or taller."""
    m.box((.62, .62, .56), (0, 0, 0), ('light wood', 'light soil'), bevel=.025, vary=0)
    m.box((.64, .11, .575), (0, 0, 0), ribbon, vary=0, bevel=0)
    m.box((.105, .645, .58), (0, 0, 0), ribbon, vary=0, bevel=0)


@model(FOLDER + 'Box_01', 150, picture='')
def ribboned(m):
    crate(m, 'water')
    for side in (-1, 1):
        m.leaf((0, 0, .57), .24, .1, 'light water', heading=90 + side * 70, lift=50, droop=90)


@model(FOLDER + 'Box_02', 150, picture='')
def crated(m):
    """A slatted crate with something green in it."""
    m.box((.56, .56, .5), (0, 0, .03), 'dark wood', vary=0)
    for z in (.02, .2, .38):
        m.box((.64, .64, .12), (0, 0, z), ('wood', 'light wood'), vary=.08, bevel=0)
    for i in range(4):
        m.ball((.22, .22, .2), (.13 * (-1 if i % 2 else 1), .13 * (-1 if i < 2 else 1), .54), ('light red', 'light grass', 'gold', 'light red')[i])


@model(FOLDER + 'Box_03', 150, picture='')
def stamped(m):
    crate(m, 'red')
    m.box((.26, .02, .18), (.14, -.315, .3), 'light plaster', vary=0)
    m.box((.1, .02, .1), (-.2, -.315, .36), 'gold', vary=0)
