"""The tavern's counters, which stand side by side, and its big dark cupboards."""
from _joinery import *
from kit import *
from styles import style

FOLDER = 'assets/models/farm/Props/medieval/'


def counter(m, s, wide=1.25):
    """Answers the height of its top. The landlord stands behind it."""
    m.box((wide, .46, .88), (0, .04, .12), s.wood, bevel=0)
    m.box((wide, .5, .12), (0, .04, 0), s.second, bevel=0)
    for x in (-wide / 2 + .06, 0, wide / 2 - .06):
        m.box((.12, .05, .84), (x, -.21, .12), s.second)
    for z in (.14, .82):
        m.box((wide - .12, .03, .13), (0, -.205, z), s.second, vary=0)
    m.planks((wide, .64, .09), (0, 0, .99), s.wood, board=wide / 2, bevel=s.edge)
    return 1.08


@model(FOLDER + 'BarCounter_01', 500)
def plain_counter(m):
    s = style('md_')
    z = counter(m, s)
    mug(m, -.35, -.05, z, 'light wood', 1.4)
    mug(m, -.12, .1, z, 'light wood', 1.4)
    m.add([(.2, -.33, z - .2), (.48, -.33, z - .25), (.48, -.325, z + .006), (.52, .1, z + .006), (.18, .06, z + .006), (.2, -.325, z + .006)], [(0, 1, 2, 5), (5, 2, 3, 4)], 'light plaster', leafy=True, vary=0)


@model(FOLDER + 'BarCounter_02', 700)
def tap_counter(m):
    """A keg lies on it, with a tap that drips into a bucket."""
    s = style('md_')
    z = counter(m, s)
    for x in (-.3, .06):
        m.prism([(-.04, 0), (.04, 0), (.04, .14), (-.04, .14)], .44, (x, -.16, z), s.second)
    with m.at(-.12, .06, z + .3):
        rings = [(.21, -.3), (.26, 0), (.21, .3)]
        m.skin([[(r * math.cos(a), y, r * math.sin(a)) for a in (math.tau * i / 10 for i in range(10))] for r, y in rings], s.wood)
        for y in (-.2, .2):
            m.skin([[(r * math.cos(a), v, r * math.sin(a)) for a in (math.tau * i / 10 for i in range(10))] for r, v in ((.238, y - .03), (.243, y + .03))], s.iron, vary=0)
        m.beam((0, -.28, -.12), (0, -.42, -.12), .045, 'gold', vary=0)
        m.beam((0, -.38, -.1), (0, -.38, 0), .035, 'gold', vary=0)
    mug(m, -.12, -.27, z, 'light wood', 1.2)
    for x, c in ((.32, 'dark grass'), (.43, 'dark ripe red'), (.53, 'dark gold')):
        bottle(m, x, .14, z, c, 1.2)


@model(FOLDER + 'BarCounter_03', 900)
def grand_counter(m):
    """With a rack for the good glasses, a foot rail of brass, and what guests forgot."""
    s = style('md_')
    z = counter(m, s)
    m.tube([(-.6, -.38, .16), (.6, -.38, .16)], .05, 'gold', sides=6, vary=0)
    for x in (-.52, .52):
        m.beam((x, -.22, .16), (x, -.38, .16), .04, 'dark gold', vary=0)
        m.box((.1, .1, 1.02), (x * 1.06, .22, z - .02), s.second)
    m.planks((1.25, .42, .07), (0, .16, z + .98), s.wood, board=.62)
    m.box((1.1, .3, .045), (0, .2, z + .55), s.wood)
    for i in range(5):
        bottle(m, -.4 + i * .2, .2, z + .595, ('dark grass', 'dark ripe red', 'light water', 'dark gold', 'plum')[i], 1.1)
    for x in (-.3, -.1, .1, .3):
        m.lathe([(.045, -.14), (.05, -.03), (.012, 0)], (x, .02, z + .98), 'light gold', sides=5, vary=0)
    vessel(m, [(.17, 0), (.1, .03), (.09, .14)], (.28, -.08, z), 'dark plum')  # a hat
    mug(m, -.3, -.1, z, 'gold', 1.4)
    m.berry((.09, .09), (0, -.03, z + .9), 'gold', vary=0)


def drawers(m, s, wide, y, z, rows, high, columns=2):
    for r in range(rows):
        for c in range(columns):
            w = wide / columns
            x = -wide / 2 + w * (c + .5)
            m.box((w - .05, .05, high - .04), (x, y, z + r * high), s.wood, vary=.09)
            m.berry((.05, .05), (x, y - .04, z + r * high + high / 2), s.iron, vary=0)


def leaf_door(m, s, x, y, z, wide, high, knob):
    m.box((wide, .04, high), (x, y, z), s.wood, vary=.05)
    m.box((wide - .16, .03, high - .2), (x, y - .022, z + .1), s.second, vary=0, bevel=.01)
    m.berry((.06, .08), (x + knob * (wide / 2 - .05), y - .04, z + high * .5), 'gold', vary=0)


@model(FOLDER + 'Furniture_01', 600)
def wardrobe(m):
    """A sleeve is caught in its door."""
    s = style('md_')
    m.box((1.2, .55, 1.8), (0, .02, .12), s.second, bevel=0)
    m.box((1.28, .64, .14), (0, 0, 0), s.wood)
    for x in (-.285, .285):
        leaf_door(m, s, x, -.27, .2, .55, 1.62, -1 if x > 0 else 1)
    m.prism([(-.68, 0), (.68, 0), (.68, .1), (.3, .17), (0, .3), (-.3, .17), (-.68, .1)], .66, (0, -.34, 1.9), s.wood)
    m.add([(.0, -.32, 1.1), (.02, -.34, .78), (.14, -.34, .76), (.05, -.32, 1.14)], [range(4)], 'light water', leafy=True, vary=0)
    m.box((.5, .35, .2), (-.3, .05, 2.0), 'light soil')


@model(FOLDER + 'Furniture_02', 700)
def bureau(m):
    """A writing desk with its flap down and a letter half written."""
    s = style('md_')
    legs(m, s, 1.1, .5, .3, .1)
    m.box((1.15, .52, .5), (0, .02, .28), s.second, bevel=0)
    drawers(m, s, 1.1, -.245, .3, 2, .23, 2)
    m.planks((1.2, .78, .06), (0, -.1, .76), s.wood, board=.6)
    m.box((1.15, .06, .62), (0, .25, .8), s.second, vary=0)
    for x in (-.57, .57):
        m.prism([(-.03, 0), (.03, 0), (.03, .62), (-.03, .62)], .27, (x, -.01, .82), s.second, vary=0)
    m.box((1.1, .28, .04), (0, .12, 1.08), s.wood)
    m.box((1.26, .4, .07), (0, .09, 1.42), s.wood)
    books(m, -.5, .1, 1.12, ['red', 'dark gold', 'dark grass', 'blue', 'plum'])
    vessel(m, [(.06, 0), (.09, .08), (.03, .15), (.05, .18)], (.3, .1, 1.12), 'light red', sides=7)
    for x in (-.36, -.12, .12, .36):
        m.box((.03, .26, .25), (x, .1, .83), s.wood, vary=0)
    m.add([(x, y, .827) for x, y in ((-.2, -.4), (.08, -.43), (.12, -.14), (-.16, -.1))], [range(4)], 'light plaster', leafy=True, vary=0)
    candle(m, .42, -.25, .82, .2)
    m.leaf((.02, -.26, .83), .26, .05, 'light water', heading=30, lift=60, droop=30)


@model(FOLDER + 'Furniture_04', 500)
def commode(m):
    """Three rows of drawers; one does not close over all the socks."""
    s = style('md_')
    m.box((1.18, .52, .88), (0, .02, .08), s.second, bevel=0)
    m.box((1.24, .58, .1), (0, 0, 0), s.second)
    drawers(m, s, 1.1, -.25, .14, 3, .27, 2)
    m.box((.47, .2, .21), (.275, -.3, .705), s.wood)
    m.ball((.3, .14, .12), (.3, -.3, .93), 'light red', rough=.1)
    m.ball((.14, .14, .1), (.14, -.32, .93), 'light water', rough=.1)
    m.planks((1.26, .62, .07), (0, 0, .96), s.wood, board=.63, bevel=s.edge)
    m.lathe([(.1, 0), (.2, .07), (.17, .07), (0, .03)], (-.25, 0, 1.03), ('light plaster', 'light plaster'), sides=8, vary=0)
    vessel(m, [(.06, 0), (.1, .1), (.05, .2), (.07, .25)], (-.25, 0, 1.06), 'light plaster', sides=8)


@model(FOLDER + 'Furniture_05', 900)
def hutch(m):
    """Plates above, doors below; the cat sleeps on top."""
    s = style('md_')
    m.box((1.2, .5, .78), (0, .03, .08), s.second, bevel=0)
    m.box((1.26, .56, .1), (0, 0, 0), s.second)
    for x in (-.29, .29):
        leaf_door(m, s, x, -.23, .14, .55, .68, -1 if x > 0 else 1)
    m.planks((1.28, .62, .07), (0, 0, .86), s.wood, board=.64, bevel=s.edge)
    for x in (-.57, .57):
        m.box((.07, .27, 1.02), (x, .125, .92), s.second)
    m.box((1.1, .04, 1), (0, .25, .92), s.second, vary=0)
    for z in (1.24, 1.56):
        m.box((1.1, .24, .04), (0, .13, z), s.wood)
    for z in (1.28, 1.6):
        for i in range(4):
            ring(m, -.4 + i * .265, .17, z + .115, .11, .02, ('light plaster', 'light water')[i % 2], 8)
            ring(m, -.4 + i * .265, .145, z + .115, .05, .01, ('water', 'light plaster')[i % 2], 6)
    m.prism([(-.66, 0), (.66, 0), (.66, .09), (0, .16), (-.66, .09)], .38, (0, -.07, 1.92), s.wood)
    mug(m, -.3, -.05, .93, 'light red', 1.2)
    jar(m, .3, 0, .93, 'gold', size=1.4)
    m.ball((.36, .24, .16), (.22, .12, 2.12), ('dark orange', 'light orange'), fine=True, vary=0)
    m.ball((.15, .14, .13), (.02, .06, 2.13), 'light orange', vary=0)
    for x in (-.015, .055):
        m.berry((.045, .08), (x, .06, 2.2), 'dark orange', vary=0)
