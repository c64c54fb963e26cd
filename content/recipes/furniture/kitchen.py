"""The farm kitchen, painted and with wooden tops, and the warehouse's two cold stores."""
from _joinery import *
from kit import *
from styles import style

KITCHEN, STORE = 'assets/models/farm/Props/kitchen/', 'assets/models/farm/Props/crafting/'
STEEL, ENAMEL = ('stone', 'light stone'), ('plaster', 'light plaster')


def door(m, x, y, z, wide, high, color, knob, inner=None):
    m.box((wide, .05, high), (x, y, z), color, vary=0)
    if inner:
        m.box((wide - .16, .03, high - .16), (x, y - .025, z + .08), inner, vary=0, bevel=.008)
    m.berry((.06, .06), (x + knob * (wide / 2 - .05), y - .045, z + high * .7), 'gold', vary=0)


def cupboard(m, s, wide, deep, high, doors, open_from=9):
    """A row of doors under a wooden top; answers its height."""
    m.box((wide - .04, deep - .12, high - .1), (0, .03, .08), s.second, bevel=0)
    m.box((wide - .1, deep - .16, .1), (0, .04, 0), 'dark wood', bevel=0)
    w = (wide - .08) / doors
    for i in range(min(doors, open_from)):
        door(m, -wide / 2 + .04 + w * (i + .5), -deep / 2 + .085, .13, w - .04, high - .25, s.second, 1 if i % 2 == 0 else -1, 'light plaster')
    m.planks((wide, deep, .08), (0, 0, high - .08), s.wood, board=wide / 3, bevel=s.edge)
    return high


@model(KITCHEN + 'refrigerator_kithen', 600, scale=1.8)
def fridge(m):
    """Round-shouldered and mint green, with a larder beside it and a child's drawing on the door."""
    s = style('tk_')
    with m.at(-.42):
        m.box((.92, .68, 1.86), (0, .05, .1), ('water/light water', 'light water'), bevel=.1)
        m.box((.86, .09, 1.12), (0, -.32, .16), ('light water', 'light water'), bevel=.04, vary=0)
        m.box((.86, .09, .58), (0, -.32, 1.32), ('light water', 'light water'), bevel=.04, vary=0)
        for z in (.8, 1.45):
            m.beam((-.3, -.42, z), (-.3, -.42, z + .26), .05, 'light stone', vary=0)
        for x in (-.32, .32):
            m.box((.12, .5, .12), (x, .05, 0), 'dark stone', vary=0)
        m.add([(.02, -.371, .78), (.3, -.371, .8), (.28, -.371, 1.06), (0, -.371, 1.04)], [range(4)], 'light plaster', leafy=True, vary=0)
        m.add([(.07, -.374, .84), (.22, -.374, .85), (.15, -.374, .98)], [range(3)], 'light red', leafy=True, vary=0)
        m.berry((.04, .04), (.15, -.375, 1.04), 'gold', vary=0)
        m.box((.2, .02, .06), (.22, -.372, 1.74), 'gold', vary=0, bevel=0)
    with m.at(.47):
        m.box((.82, .66, 1.84), (0, .05, 0), s.second, bevel=0)
        door(m, 0, -.3, .1, .74, .86, s.second, -1, 'light plaster')
        m.box((.7, .1, .8), (0, -.25, .98), 'dark wood', vary=0, bevel=0)
        for z in (1.0, 1.38):
            m.box((.76, .16, .04), (0, -.29, z), s.wood, vary=0)
        for i in range(3):
            jar(m, -.22 + i * .22, -.29, 1.04, ('ripe red', 'gold', 'dark grass')[i], 'light plaster', 1.3)
            jar(m, -.22 + i * .22, -.29, 1.42, ('dark orange', 'plum', 'light grass')[i], 'light plaster', 1.3)
        m.planks((.9, .8, .07), (0, 0, 1.82), s.wood, board=.45)
    vessel(m, [(.13, 0), (.2, .14), (.2, .17)], (.45, 0, 1.89), 'light wood')


@model(KITCHEN + 'wooden_kitchen_sink', 600, scale=1.8)
def sink(m):
    s = style('tk_')
    z = cupboard(m, s, 1.78, .78, .92, 4)
    m.box((.74, .56, .1), (-.25, -.14, z - .05), ENAMEL, bevel=.03, vary=0)
    m.box((.6, .4, .01), (-.25, -.12, z + .051), 'light stone/light water', vary=0, bevel=0)
    m.box((.7, .08, .26), (-.25, -.4, z - .22), ENAMEL, bevel=.02, vary=0)
    m.tube([(-.25, .26, z), (-.25, .26, z + .34), (-.25, .14, z + .42), (-.25, .02, z + .3)], .05, 'gold', sides=6, vary=0)
    for x in (-.4, -.1):
        m.lathe([(.03, 0), (.03, .08), (.06, .1), (.05, .13)], (x, .26, z), 'gold', sides=5, vary=0)
    m.box((.5, .42, .05), (.55, 0, z), s.wood, vary=0)
    for i in range(5):  # the plates are still wet
        m.skin([[(x, .2 * math.cos(a) * .8, .16 + .16 * math.sin(a)) for a in (math.tau * k / 8 for k in range(8))] for x in (.37 + i * .085, .39 + i * .085)],
               ('light plaster', 'light water')[i % 2], at=(0, 0, z + .05), vary=0)
    m.add([(-.78, -.405, z - .34), (-.58, -.405, z - .3), (-.58, -.395, z + .006), (-.78, -.395, z + .006)], [range(4)], 'light red', leafy=True, vary=0)


@model(KITCHEN + 'wood_stove', 800, scale=1.8)
def stove(m):
    """Cast iron on a brick foot; there is soup, and dry wood for tomorrow."""
    iron = ('dark stone', 'dark stone')
    m.box((1.78, .78, .14), (0, 0, 0), ('brick', 'light brick'), vary=0)
    with m.at(-.24):
        m.box((1.22, .64, .72), (0, .03, .14), iron, bevel=0)
        m.box((1.3, .74, .09), (0, 0, .86), ('stone', 'stone'), bevel=.025, vary=0)
        for x, w in ((-.3, .52), (.32, .5)):
            m.box((w, .05, .44), (x, -.3, .3), ('blue', 'dark water'), vary=0)
            m.beam((x - w * .3, -.36, .62), (x + w * .3, -.36, .62), .035, 'gold', vary=0)
        with m.part('Fire', glow=True):
            m.add([(-.46, -.328, .38), (-.14, -.328, .38), (-.14, -.328, .5), (-.3, -.328, .56), (-.46, -.328, .5)], [range(5)], ('dark orange', 'light orange'), leafy=True, vary=0)
        for x in (-.38, -.3, -.22):
            m.box((.025, .02, .2), (x, -.332, .37), iron, vary=0, bevel=0)
        m.tube([(.42, .2, .9), (.42, .2, 1.7), (.42, .2, 2.2)], .18, iron, sides=8, vary=0)
        m.lathe([(.115, 1.5), (.115, 1.56)], (.42, .2, 0), 'gold', sides=8, vary=0)
        vessel(m, [(.2, 0), (.22, .24), (.2, .24), (.19, .19), (0, .19)], (-.32, -.02, .95), ('red', 'light red'), sides=10)
        for x, y, c in ((-.38, .02, 'orange'), (-.26, -.06, 'light grass'), (-.3, .08, 'orange')):
            m.berry((.09, .07), (x, y, 1.14), c, vary=0)
        vessel(m, [(.13, 0), (.15, .09), (.08, .18), (0, .2)], (.1, -.08, .95), ('light water', 'light water'), sides=8)
        m.tube([(.2, -.08, 1.02), (.32, -.08, 1.12)], (.06, .03), 'light water', sides=4, vary=0)
    for r in range(3):
        for i in range(3 - (r == 2)):
            m.skin([[(.5 + i * .17 + .05 * (r % 2) + .08 * math.cos(a), y, .23 + r * .14 + .08 * math.sin(a)) for a in (math.tau * k / 6 for k in range(6))] for y in (-.28, .24)], ('wood', 'light wood'), vary=.12)
    for x in (.4, .87):
        m.box((.035, .1, .7), (x, 0, .14), iron, vary=0)


@model(KITCHEN + 'wooden_kitchen_shelf_house', 800, scale=1.8)
def kitchen_shelf(m):
    s = style('tk_')
    for x in (-.84, 0, .84):
        m.box((.07, .42, 1.85), (x, .12, 0), s.second)
    for z in (.12, .62, 1.12, 1.6):
        m.planks((1.72, .44, .055), (0, .1, z), s.wood, board=.86)
    m.prism([(-.9, 0), (.9, 0), (.9, .07), (.4, .1), (0, .2), (-.4, .1), (-.9, .07)], .5, (0, -.13, 1.85), s.wood)
    for i in range(4):
        jar(m, -.68 + i * .18, .05, 1.175, ('gold', 'ripe red', 'dark orange', 'plum')[i], 'light plaster', 1.4)
    books(m, .12, .06, 1.175, ['red', 'light gold', 'dark grass', 'water'])
    vessel(m, [(.08, 0), (.13, .1), (.1, .2)], (.62, .06, 1.175), ('light water', 'light water'), sides=8)
    for i in range(3):
        m.leaf((.62, .06, 1.36), .28, .08, ('dark grass', 'light grass'), heading=i * 120 + 200, lift=60, droop=90)
    for x, r, c in ((-.55, .2, 'dark orange'), (-.2, .15, 'dark gold')):
        vessel(m, [(r * .8, 0), (r, r), (r * .95, r * 1.05), (0, r * .9)], (x, .05, .675), c, sides=9)
    for i in range(4):
        m.lathe([(.07, i * .035), (.16, i * .035 + .05)], (.4, .05, .675), ('light plaster', 'light water')[i % 2], sides=8, vary=0)
    for x in (-.42, .42):
        m.box((.6, .36, .28), (x, .06, .175), ('wood', 'light wood'), vary=.06)
        for i in range(4):
            m.ball((.17, .17, .15), (x - .2 + i * .13, .02 + .07 * (i % 2), .47), ('light soil', 'light wood') if x < 0 else ('dark orange', 'orange'), rough=.08)
    for i in range(4):  # spoons on hooks
        x = -.7 + i * .17
        m.beam((x, -.12, 1.6), (x, -.12, 1.42), .022, 'light stone', vary=0)
        m.berry((.07, .08), (x, -.12, 1.4), ('light stone', 'light wood')[i % 2], vary=0)


@model(KITCHEN + 'wooden_sideboard_house', 800, scale=1.8)
def sideboard(m):
    s = style('tk_')
    z = cupboard(m, s, 1.78, .76, .95, 4)
    m.box((1.66, .05, .82), (0, .31, z), s.second, vary=0)
    for x in (-.82, .82):
        m.box((.07, .3, .84), (x, .2, z - .02), s.second)
    for dz in (.36,):
        m.box((1.62, .26, .045), (0, .19, z + dz), s.wood)
    m.planks((1.78, .38, .07), (0, .17, z + .8), s.wood, board=.6)
    for i in range(5):
        ring(m, -.62 + i * .31, .25, z + .54, .13, .02, ('light plaster', 'light red')[i % 2], 8)
        ring(m, -.62 + i * .31, .225, z + .54, .06, .01, ('light red', 'light plaster')[i % 2], 6)
    m.lathe([(.22, 0), (.25, .03)], (-.35, -.1, z), 'light plaster', sides=10, vary=0)
    m.lathe([(.19, .03), (.21, .11), (.13, .16), (0, .17)], (-.35, -.1, z), ('light wood', 'light gold'), sides=10, vary=0)  # a pie, one piece missed by all
    m.berry((.05, .05), (-.35, -.1, z + .19), 'ripe red', vary=0)
    vessel(m, [(.07, 0), (.12, .1), (.06, .2), (.08, .25)], (.35, 0, z), ('water', 'light water'), sides=8)
    for i in range(5):
        a = i * 1.26
        m.beam((.35, 0, z + .2), (.35 + .1 * math.cos(a), .08 * math.sin(a), z + .38), .018, 'grass', vary=0)
        m.berry((.11, .1), (.35 + .11 * math.cos(a), .08 * math.sin(a), z + .41), ('light gold', 'light red', 'light plaster')[i % 3])


@model(STORE + 'small_fridge', 500, scale=1.8)
def cold_cupboard(m):
    """A shop's old cooler: enamel, rounded, behind glass what is cold."""
    m.box((1.76, .78, 1.62), (0, .05, .1), ENAMEL, bevel=.09, vary=0)
    m.box((1.68, .84, .12), (0, .01, 0), 'dark stone', bevel=0)
    for x in (-.42, .42):
        m.box((.76, .1, 1.22), (x, -.36, .3), ('water', 'light water'), bevel=.03, vary=0)
        m.box((.58, .02, .94), (x, -.405, .44), ('blue', 'dark water'), vary=0, bevel=0)
        for z in (.62, .98):
            m.box((.56, .02, .025), (x, -.415, z), 'light stone', vary=0, bevel=0)
            for i in range(4):
                m.box((.09, .02, .17 - .04 * (i % 2)), (x - .2 + i * .13, -.417, z + .025), ('light plaster', 'orange', 'light grass', 'light red')[(i + int(z * 9)) % 4], vary=0, bevel=0)
        m.beam((x * .14, -.44, .8), (x * .14, -.44, 1.1), .045, 'light stone', vary=0)
    m.box((1.3, .5, .26), (0, .08, 1.72), STEEL, bevel=.03, vary=0)
    for i in range(5):
        m.box((1.1, .02, .022), (0, -.175, 1.76 + i * .04), 'dark stone', vary=0, bevel=0)
    m.berry((.07, .07), (.78, -.35, 1.56), 'light grass', vary=0)


@model(STORE + 'industrial_metal_fridge', 700, scale=1.8)
def cold_room(m):
    """Steel, with a lever like a safe's, two fans on the roof and ice at the seals."""
    m.box((1.78, .8, 2.2), (0, .05, .1), STEEL, bevel=.03, vary=0)
    m.box((1.7, .86, .12), (0, .01, 0), 'dark stone', bevel=0)
    for side in (-1, 1):
        m.box((.82, .1, 1.9), (side * .43, -.37, .26), ('light stone', 'light stone'), bevel=.025, vary=0)
        m.box((.62, .02, .5), (side * .43, -.425, .36), 'stone', vary=0, bevel=0)
        for z in (.55, 1.85):
            m.box((.2, .05, .08), (side * .78, -.425, z), 'dark stone', vary=0)
        m.beam((side * .12, -.48, 1.0), (side * .12, -.48, 1.45), .06, 'dark orange', vary=0)
        for z in (1.02, 1.42):
            m.beam((side * .12, -.4, z), (side * .12, -.48, z), .05, 'dark stone', vary=0)
        with m.at(side * .44, .05, 2.3):
            m.lathe([(.32, 0), (.32, .16), (.27, .16), (.25, .07), (0, .07)], (0, 0, 0), 'dark stone', sides=10, vary=0)
            for i in range(4):
                m.leaf((0, 0, .1), .25, .13, 'light stone', heading=i * 90, lift=8, droop=8)
    for i in range(7):
        m.berry((.06, .1 + .07 * (i * 5 % 3)), (-.78 + i * .26, -.42, 2.14), ('light water/light plaster', 'light plaster')[i % 2], vary=0)
    ring(m, .43, -.42, 1.75, .13, .03, 'light plaster', 10)
    m.beam((.43, -.455, 1.75), (.36, -.455, 1.82), .02, 'ripe red', vary=0)
    m.add([(-.43 + .15 * r * math.cos(a), -.423, 1.75 + .15 * r * math.sin(a)) for a, r in ((math.pi * i / 6, 1 if i % 2 == 0 else .35) for i in range(12))] + [(-.43, -.423, 1.75)],
          [(i, (i + 1) % 12, 12) for i in range(12)], 'water', leafy=True, vary=0)
