"""Bags, barrels, boxes and buckets: things that stand in groups and on each other."""
from _yard import *
from kit import *
from styles import style

OAK = ['wood', 'light wood', 'wood/light wood']


def small(name, budget=250, **how):
    return model(PROPS + name, budget, **how)


def sack(m, x, y, r, high, color, neck=True, lean=0):
    shape = [(r * .8, 0), (r, high * .25), (r * .9, high * .6), (r * .4, high * .86)]
    m.lathe(shape + [(r * .28, high * .9), (r * .5, high * 1.06)] if neck else shape[:3] + [(r * .8, high * .75), (r * .72, high * .74), (r * .7, high * .68)], (x, y, 0), color, sides=8, turn=(0, lean, 0), vary=.05, caps=neck)


LINEN, JUTE = ('dark plaster', 'plaster'), ('light soil', 'light wood')


@small('Bag_01')
def tied_sack(m):
    sack(m, 0, 0, .27, .62, JUTE)
    m.lathe([(.095, .53), (.095, .57)], (0, 0, 0), 'red', sides=7, vary=0)
    m.box((.15, .02, .15), (.04, -.262, .2), 'light red', vary=0, turn=(0, 12, 0), bevel=0)


@small('Bag_02')
def grain_sack(m):
    sack(m, 0, 0, .29, .62, LINEN, neck=False)
    m.lathe([(.24, .42), (.1, .5), (0, .52)], (0, 0, 0), STRAW, sides=8, caps=False)
    m.beam((.05, -.05, .46), (.17, -.2, .74), .04, 'wood', vary=0)
    m.box((.12, .15, .04), (.02, -.01, .46), 'light stone', turn=(30, 0, 30), vary=0)


@small('Bag_03')
def potato_sack(m):
    """It fell over; nobody was there."""
    m.skin([[(x, r * math.cos(a), .22 + r * .95 * math.sin(a)) for a in (math.tau * i / 8 for i in range(8))] for x, r in ((.42, .13), (.3, .22), (-.08, .23), (-.3, .2))], JUTE)
    for i, (x, y) in enumerate(((-.36, 0), (-.44, -.14), (-.5, .1), (-.6, -.05), (-.34, .13))):
        m.ball((.14, .11, .1), (x, y, .05 + .1 * (i in (0, 4))), ('light soil', 'light wood'), rough=.08)


@small('Bag_04', 300)
def three_sacks(m):
    sack(m, -.24, .06, .25, .6, LINEN)
    sack(m, .26, .08, .23, .52, JUTE)
    sack(m, .03, -.27, .2, .4, ('blue/light stone', 'light stone'))


@small('Bag_05', 300)
def pile(m):
    """Flour, laid down properly; the cat's paws on it."""
    for i, (x, y, z, t) in enumerate(((-.22, 0, 0, 4), (.26, .02, 0, -6), (.02, 0, .2, 92), (.04, -.01, .4, 10))):
        with m.at(x, y, z, turn=t + 90 * (i < 2)):
            m.box((.72, .44, .21), (0, 0, 0), (LINEN, ('plaster', 'light plaster'))[i % 2], bevel=.07)
    for x, y in ((-.12, -.08), (0, .04), (.1, -.07), (.22, .05)):
        m.berry((.05, .02), (x, y, .615), 'dark stone', vary=0)


@small('Barrel_01')
def barrel(m):
    staves(m, (0, 0, 0), .27, .35, .86, OAK, (.16, .7))


@small('Barrel_02', 300)
def lying_barrel(m):
    """On its cradle, with a tap; the puddle is older than the tap."""
    for x in (-.24, .24):
        m.prism([(-.3, 0), (.3, 0), (.3, .2), (.12, .11), (-.12, .11), (-.3, .2)], .1, (0, x - .05, 0), 'dark wood')
    m.skin([[(r * math.cos(a), y, .42 + r * math.sin(a)) for a in (math.tau * i / 10 for i in range(10))] for r, y in ((.26, -.43), (.34, 0), (.26, .43))], ('wood', 'light wood'))
    for y in (-.28, .28):
        m.skin([[(r * math.cos(a), v, .42 + r * math.sin(a)) for a in (math.tau * i / 10 for i in range(10))] for r, v in ((.298, y - .03), (.306, y + .03))], IRON, vary=0)
    m.beam((0, -.4, .27), (0, -.54, .27), .05, 'gold', vary=0)
    m.beam((0, -.5, .28), (0, -.5, .38), .035, 'dark wood', vary=0)
    m.lathe([(.14, 0), (.12, .008)], (0, -.56, 0), 'light water', sides=7, vary=0)


@small('Barrel_03', 300)
def apple_barrel(m):
    staves(m, (0, 0, 0), .28, .34, .74, ['light soil', 'light wood'], (.14, .6), open_top=True)
    m.lathe([(.25, .6), (0, .68)], (0, 0, 0), 'dark ripe red', sides=8, caps=False)
    for i in range(10):
        x, y, _ = spiral(i, .07 * i ** .5, 0)
        m.berry((.14, .14), (x, y, .76 - .015 * i), ('ripe red', 'light grass', 'light red')[i % 3])


@small('Barrel_04', 400)
def stack(m):
    """Two below, one above, and a lantern for whoever counts them."""
    for x in (-.33, .33):
        staves(m, (x, 0, 0), .24, .3, .7, OAK, (.13, .57), 8)
    with m.at(0, 0, .715):
        staves(m, (0, 0, 0), .22, .28, .6, ['light soil', 'wood'], (.12, .48), 8)
    m.box((.13, .13, .17), (.36, -.05, .72), 'dark gold', vary=0)
    m.berry((.12, .12), (.36, -.05, .93), 'gold', vary=0)


@model('assets/models/farm/Buildings/WaterBarrel_01', 400)
def rain_barrel(m):
    """Under its own piece of gutter, with a frog."""
    for x in (-.24, .24):
        m.box((.14, .66, .16), (x, 0, 0), 'dark wood')
    staves(m, (0, 0, .16), .33, .4, .92, ['blue/wood', 'wood', 'light wood'], (.16, .76), open_top=True)
    m.lathe([(.3, .96), (0, .97)], (0, 0, 0), ('water', 'light water'), sides=10, caps=False, vary=0)
    m.beam((0, -.36, .36), (0, -.52, .36), .055, 'gold', vary=0)
    m.box((.09, .03, .03), (0, -.45, .39), 'gold', vary=0)
    m.beam((.3, .36, 0), (.3, .36, 1.75), .09, 'dark wood')
    m.tube([(.52, .36, 1.72), (.1, .2, 1.62), (.02, .1, 1.35)], .09, IRON, sides=6)
    m.ball((.16, .18, .11), (-.34, -.1, 1.13), ('dark grass', 'light grass'))
    for x in (-.39, -.3):
        m.berry((.05, .05), (x, -.15, 1.19), 'light gold', vary=0)


@small('Basket_01', 300)
def egg_basket(m):
    for i in range(3):
        m.lathe([(.2 + .04 * i, .1 * i), (.25 + .04 * i, .1 * i + .05), (.23 + .04 * i, .1 * i + .1)], (0, 0, 0), [('light wood', 'light gold'), ('wood', 'light wood')], sides=8)
    m.tube([(-.3, 0, .28), (-.2, 0, .52), (0, 0, .6), (.2, 0, .52), (.3, 0, .28)], .045, 'wood', sides=5)
    for i in range(7):
        x, y, _ = spiral(i, .08 * i ** .5, 0)
        m.ball((.12, .12, .15), (x, y, .33), ('light plaster', 'light soil/light plaster')[i % 2], vary=.03)


@small('Basket_02', 300)
def back_basket(m):
    """For the vintage; two straps, one knotted."""
    m.lathe([(.17, 0), (.24, .3), (.33, .66), (.29, .66), (.27, .58)], (0, 0, 0), [('wood', 'light wood'), ('light wood', 'light gold')], sides=10)
    for z, r in ((.2, .225), (.42, .28)):
        m.lathe([(r, z), (r + .02, z + .04)], (0, 0, 0), 'dark wood', sides=10, caps=False, vary=0)
    for x in (-.1, .1):
        m.tube([(x, .27, .56), (x, .42, .42), (x * 1.2, .22, .12)], .04, 'red', sides=4, vary=0)
    for i in range(9):
        x, y, _ = spiral(i, .075 * i ** .5, 0)
        m.berry((.13, .13), (x, y, .64), ('plum', 'light plum', 'dark plum')[i % 3])
    m.leaf((.1, -.1, .67), .25, .2, 'light grass', heading=-60, lift=20, droop=50)


def crate(m, wide, deep, high, s, slats=3, open_top=True, x=0, y=0, z=0, color=None):
    """Slats around corner posts. What is closed is flat on top, so that the next one stands on it."""
    w, d, color = wide / 2, deep / 2, color or s.wood
    with m.at(x, y, z):
        for sx in (-1, 1):
            for sy in (-1, 1):
                m.box((.06, .06, high - .01), (sx * (w - .05), sy * (d - .05), 0), s.second, vary=0, bevel=0)
        m.box((wide - .06, deep - .06, .03), (0, 0, .005), s.second, vary=0, bevel=0)
        gap = high / slats
        for i in range(slats):
            for side in (-1, 1):
                m.box((wide, .025, gap * .8), (0, side * (d - .0125), i * gap + gap * .1), color, vary=.12, bevel=0)
                m.box((.025, deep - .05, gap * .8), (side * (w - .0125), 0, i * gap + gap * .1), color, vary=.12, bevel=0)
        if not open_top:
            m.planks((wide + .016, deep + .016, .035), (0, 0, high - .035), color, board=wide / 3, bevel=0)


@small('Box_01')
def plain_box(m):
    crate(m, .7, .7, .6, style(''), open_top=False)


@small('Box_02', 300)
def carrot_box(m):
    crate(m, .8, .55, .34, style(''), 2)
    m.box((.7, .45, .04), (0, 0, .2), 'soil', vary=0, bevel=0)
    for i in range(7):
        x = -.27 + .09 * i
        m.beam((x, -.18, .29), (x + .02, .1, .3), .075, ('dark orange', 'orange'))
        m.leaf((x + .02, .08, .3), .2, .1, ('dark grass', 'light grass'), heading=90, lift=30, droop=40)


@small('Box_03', 300)
def braced_box(m):
    """FRAGILE, it says, in a language that nobody here reads."""
    s = style('')
    m.box((.8, .8, .74), (0, 0, .03), s.wood, bevel=0)
    for side in (-1, 1):
        for z in (0, .69):
            m.box((.84, .07, .11), (0, side * .385, z), s.second)
        for x in (-.37, .37):
            m.box((.1, .06, .6), (x, side * .385, .1), s.second)
        m.beam((-.33 * side, side * .405, .12), (.33 * side, side * .405, .68), (.045, .09), s.second)
    m.planks((.8, .7, .035), (0, 0, .77), s.wood, board=.28)
    m.prism([(-.08, 0), (.08, 0), (.02, .08), (.02, .14), (.09, .24), (-.09, .24), (-.02, .14), (-.02, .08)], .02, (-.17, -.41, .42), 'light red', vary=0)


@small('Box_04', 300)
def cabbage_box(m):
    crate(m, .85, .6, .4, style('cc_'), 2, color=('blue/light water', 'light water'))
    for i in range(6):
        x, y = -.25 + .25 * (i % 3), -.13 + .26 * (i // 3)
        m.ball((.27, .26, .24), (x, y, .36), (('dark grass', 'light grass'), ('plum', 'light plum'))[i == 4], rough=.08)


@small('Box_05', 300)
def tool_box(m):
    """Everything but the one spanner."""
    s = style('')
    m.box((.8, .4, .26), (0, 0, 0), ('dark ripe red', 'light red'))
    m.box((.7, .3, .01), (0, 0, .26), 'dark soil', vary=0, bevel=0)
    for x in (-.38, .38):
        m.prism([(-.03, 0), (.03, 0), (.03, .48), (-.03, .48)], .12, (x, -.06, .1), s.second)
    m.beam((-.4, 0, .52), (.4, 0, .52), .055, s.wood)
    m.beam((-.2, -.08, .2), (-.12, -.08, .44), .04, 'light wood', vary=0)
    m.box((.16, .06, .07), (-.11, -.08, .42), IRON, vary=0)
    m.beam((.12, .08, .2), (.2, .08, .42), .035, 'light stone', vary=0)
    m.box((.26, .015, .12), (.04, .1, .25), 'light stone', vary=0, turn=(0, 14, 0), bevel=0)


@small('Box_06', 400)
def crate_stack(m):
    s = style('')
    crate(m, .75, .55, .32, s, 2, open_top=False)
    crate(m, .75, .55, .32, s, 2, z=.33, x=.04, y=.02)
    wares(m, .04, .02, .6, .62, .42, ('orange', 'light orange', 'gold'), .15, 9)


@small('Box_07', 400)
def treasure(m):
    """Grandfather's chest. It holds seeds, and so it is a treasure."""
    s = style('md_')
    m.box((.85, .55, .42), (0, 0, 0), s.wood)
    m.skin([[(x, .275 * math.cos(a), .42 + .2 * math.sin(a)) for a in (math.pi * i / 5 for i in range(6))] for x in (-.425, .425)], s.wood)
    for x in (-.3, .3):
        m.skin([[(x + dx, .29 * math.cos(a), .42 + .215 * math.sin(a)) for a in (math.pi * i / 5 for i in range(6))] for dx in (-.04, .04)], 'dark gold', vary=0)
        m.box((.08, .58, .41), (x, 0, .005), 'dark gold', vary=0, bevel=0)
    m.box((.14, .04, .16), (0, -.29, .32), 'gold', vary=0)
    m.box((.03, .01, .06), (0, -.315, .36), 'dark soil', vary=0, bevel=0)
    m.leaf((.1, -.27, .44), .18, .08, 'light grass', heading=-70, lift=40, droop=60)


def pail(m, x, y, r, high, colors, hoops=True, handle=True, s=None):
    staves(m, (x, y, 0), r, 0, high, colors, (high * .2, high * .75) if hoops else (), 8, open_top=True)
    if handle:
        m.tube([(x - r, y, high * .9), (x - r * .8, y - r * .5, high * 1.35), (x + r * .8, y - r * .5, high * 1.35), (x + r, y, high * .9)], .025, IRON, sides=4, vary=0)


def second_bucket(m):
    with m.at(.36, -.12, 0, turn=20):  # tipped over
        m.skin([[(x, r * math.cos(a), .15 + r * math.sin(a)) for a in (math.tau * i / 8 for i in range(8))] for x, r in ((-.13, .12), (.15, .15), (.15, .125), (-.09, .1))], ('light stone', 'light stone'), vary=0)
        m.lathe([(.14, 0), (.12, .008)], (.3, 0, 0), 'light water', sides=7, vary=0)


@small('Bucket_01', along=second_bucket)
def bucket(m):
    pail(m, 0, 0, .2, .34, OAK)
    m.lathe([(.165, .27), (0, .275)], (0, 0, 0), ('water', 'light water'), sides=8, caps=False, vary=0)


small('Bucket_02', 100, picture='')(second_bucket)


@small('fantasy/Bucket_01')
def milk_pail(m):
    """With a lip, a brass hoop and a kitten's share."""
    m.lathe([(.17, 0), (.21, .16), (.14, .34), (.18, .42), (.15, .42), (.13, .36)], (0, 0, 0), ['light wood', 'light gold'], sides=10)
    for z, r in ((.07, .192), (.24, .18)):
        m.lathe([(r + .006, z), (r + .006, z + .035)], (0, 0, 0), 'gold', sides=10, caps=False, vary=0)
    m.lathe([(.145, .385), (0, .39)], (0, 0, 0), 'light plaster', sides=8, caps=False, vary=0)
    m.tube([(-.17, 0, .38), (-.13, 0, .58), (.13, 0, .58), (.17, 0, .38)], .03, 'wood', sides=4, vary=0)
    m.lathe([(.06, 0), (.1, .045), (.08, .045), (0, .03)], (.24, -.16, 0), ('water', 'light water'), sides=7, vary=0)


@small('Pallet_01')
def pallet(m):
    for y in (-.5, 0, .5):
        m.box((1.2, .1, .09), (0, y * .92, 0), 'wood', bevel=0)
    for i in range(6):
        m.box((.17, 1.05, .035), (-.5 + .2 * i, 0, .088), ('light wood', 'light plaster/light wood')[i == 3], bevel=0, vary=.1)
