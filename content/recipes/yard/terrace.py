"""For evenings outside: grills, an oven, places to sit, lie and swing."""
from _yard import *
from kit import *
from styles import style

FOLDER = PROPS + 'decoration/'


def set_piece(name, scale, budget=500):
    return model(FOLDER + name, budget, scale=scale)


def sausages(m, x, y, z, count=4):
    for i in range(count):
        m.beam((x + .1 * i, y - .1, z), (x + .1 * i + .02, y + .1, z), .05, ('red', 'light red'), vary=.08)


@set_piece('barbecue_grill', 1.8)
def kettle_grill(m):
    """Round and red on three legs, one of them on a brick."""
    for i in range(3):
        a = i * 2.094 + .5
        m.beam((.42 * math.cos(a), .42 * math.sin(a), .06 * (i == 0)), (.2 * math.cos(a), .2 * math.sin(a), .66), .05, IRON, vary=0)
    m.box((.2, .14, .07), (.37, .2, 0), 'light brick')
    m.lathe([(.12, .52), (.34, .6), (.46, .84), (.43, .84), (.3, .7), (0, .7)], (0, 0, 0), ('dark ripe red', 'ripe red'), sides=12, vary=0)
    with m.part('Embers', glow=True):
        m.lathe([(.4, .76), (0, .78)], (0, 0, 0), ('dark orange', 'light orange'), sides=8, caps=False, vary=0)
    for i in range(7):
        x = -.33 + .11 * i
        m.beam((x, -math.sqrt(.19 - x * x), .835), (x, math.sqrt(.19 - x * x), .835), .018, 'light stone', vary=0)
    sausages(m, -.16, -.08, .865)
    with m.at(.1, .44, .86):
        m.skin([[(r * math.cos(a), y, .38 + r * math.sin(a)) for a in (math.tau * i / 12 for i in range(12))] for r, y in ((.46, 0), (.4, .14), (.16, .26))], ('dark ripe red', 'ripe red'), vary=0)
    m.planks((.42, .6, .04), (-.68, 0, .8), ('wood', 'light wood'), board=.14)
    m.beam((-.5, 0, .65), (-.84, 0, .8), .04, IRON, vary=0)
    m.lathe([(.05, 0), (.05, .14), (.02, .2)], (-.72, .12, .84), 'gold', sides=6, vary=0)


@set_piece('barbecue_smoker', 1.8)
def smoker(m):
    """Once it was a boiler on the railway."""
    for x in (-.45, .45):
        for y in (-.24, .24):
            m.beam((x, y * 1.3, 0), (x, y, .7), .055, IRON, vary=0)
    m.skin([[(x, r * math.cos(a), .92 + r * math.sin(a)) for a in (math.tau * i / 12 for i in range(12))] for x, r in ((-.58, .26), (-.54, .33), (.54, .33), (.58, .26))], ('dark stone', 'dark stone'), vary=0)
    for x in (-.3, .3):
        m.skin([[(x + d, .34 * math.cos(a), .92 + .34 * math.sin(a)) for a in (math.tau * i / 12 for i in range(12))] for d in (-.025, .025)], 'dark gold', vary=0)
    m.box((.42, .46, .4), (.78, 0, .52), ('dark stone', 'stone'), vary=0)
    with m.part('Embers', glow=True):
        m.box((.2, .02, .1), (.78, -.235, .6), ('dark orange', 'light orange'), vary=0, bevel=0)
    m.tube([(-.46, 0, 1.15), (-.46, 0, 1.85)], .13, IRON, sides=7)
    m.lathe([(.12, 1.85), (0, 1.96)], (-.46, 0, 0), 'stone', sides=7, vary=0)
    m.beam((-.2, -.4, .98), (.2, -.4, .98), .04, 'light wood', vary=0)
    for x in (-.2, .2):
        m.beam((x, -.3, .98), (x, -.4, .98), .03, 'dark gold', vary=0)
    m.planks((1, .26, .04), (0, -.5, .68), ('wood', 'light wood'), board=.25)
    m.beam((0, -.22, .72), (0, -.5, .7), .04, 'dark stone', vary=0)
    for r in range(2):
        for i in range(3 - r):
            m.beam((-.3 + .16 * i + .08 * r, -.2, .1 + .12 * r), (-.3 + .16 * i + .08 * r, .2, .1 + .12 * r), .13, ('wood', 'light wood'))
    m.box((1, .5, .04), (0, 0, .0), 'stone', vary=0)


@set_piece('brick_barbecue_grill', 2.15, 700)
def brick_grill(m):
    """Built in one summer and never quite plumb."""
    brick = ('brick', 'light brick')
    for x in (-.5, .5):
        m.box((.18, .8, .86), (x, .1, 0), brick)
    m.box((1.16, .2, 1.2), (0, .45, 0), ('dark brick', 'brick'), bevel=0)
    for z in (.86,):
        for x in (-.5, .5):
            m.box((.24, .86, .07), (x, .1, z), 'light stone')
    m.skin([[(x * w, .4 + y * d, z) for x, y in ((1, .5), (-1, .5), (-1, -1), (1, -1))] for w, d, z in ((.58, .5, 1.22), (.24, .2, 1.65), (.2, .18, 2.3))], brick)
    m.box((.5, .4, .08), (0, .35, 2.28), 'light stone')
    m.box((.84, .6, .05), (0, .05, .58), 'dark stone', vary=0)
    with m.part('Embers', glow=True):
        m.box((.7, .45, .04), (0, .05, .62), ('dark orange', 'light orange'), vary=0, bevel=0)
    for i in range(8):
        m.beam((-.36 + .103 * i, -.28, .84), (-.36 + .103 * i, .36, .84), .02, 'light stone', vary=0)
    sausages(m, -.3, 0, .87, 3)
    m.ball((.24, .2, .1), (.2, .05, .89), ('dark soil', 'red'))
    for r in range(2):
        for i in range(4):
            m.beam((-.28 + .18 * i, -.2, .09 + .16 * r), (-.28 + .18 * i, .3, .09 + .16 * r), .16, ('wood', 'light wood'), vary=.1)
    m.box((.28, .76, .7), (.75, .1, 0), brick)
    m.planks((.34, .84, .07), (.75, .1, .7), ('wood', 'light wood'), board=.34)
    m.lathe([(.09, 0), (.12, .1)], (.75, 0, .77), 'light plaster', sides=7)
    m.ball((.2, .2, .12), (.75, 0, .89), 'light grass', rough=.1)


@set_piece('earthen_clay_oven_w_base', 1.1, 700)
def clay_oven(m):
    """The cat is on it, so it is warm."""
    if m.far:
        m.skin([[(.73 * math.cos(a), .73 * math.sin(a), z) for a in (math.tau * i / 12 for i in range(12))] for z in (0, .62)], ('stone', 'light stone'), caps=False, vary=0)
    for i in range(0 if m.far else 12):
        a = math.tau * i / 12
        for row in range(2):
            with m.at(.62 * math.cos(a + .26 * row), .62 * math.sin(a + .26 * row), .3 * row, turn=math.degrees(a + .26 * row) + 90):
                m.box((.34, .22, .31), (0, 0, 0), ('stone', 'light stone', 'dark stone')[(i + row) % 3], bevel=0)
    m.lathe([(.74, .58), (.74, .66), (0, .68)], (0, 0, 0), 'light stone', sides=12, vary=0)
    m.lathe([(.62, .66), (.62, .9), (.46, 1.2), (.2, 1.38), (0, 1.4)], (0, .04, 0), ('light soil', 'light brick/plaster'), sides=12)
    m.prism([(-.28, 0), (.28, 0), (.28, .2), (.16, .36), (-.16, .36), (-.28, .2)], .4, (0, -.66, .67), ('light brick', 'plaster'), vary=0)
    m.add([(x, -.668, z) for x, z in ((-.19, .68), (.19, .68), (.19, .86), (.1, .96), (-.1, .96), (-.19, .86))], [range(6)], 'dark soil', leafy=True, vary=0)
    flames(m, (0, -.67, .69), .2)
    m.lathe([(.1, 1.3), (.09, 1.62), (.12, 1.66)], (.1, .3, 0), ('light brick', 'brick'), sides=7)
    m.ball((.3, .2, .14), (-.2, .05, 1.36), ('dark stone', 'stone'), fine=True)
    m.ball((.13, .12, .12), (-.35, -.02, 1.38), 'dark stone')
    m.beam((.5, -.6, 0), (.6, -.45, 1.25), .04, 'light wood')
    m.lathe([(.13, 0), (.13, .02)], (.6, -.45, 1.3), 'light wood', sides=8, turn=(82, 0, 0))


@set_piece('hammock_stilized', 2.15)
def hammock(m):
    """Between two crossed stands; a book lies open on its belly."""
    s = style('yd_')
    for side in (-1, 1):
        for y in (-.38, .38):
            m.beam((side * .72, y, 0), (side * .92, 0, 1.2), .08, s.second)
        m.beam((side * .78, -.26, .4), (side * .78, .26, .4), .06, s.wood)
    m.beam((-.78, 0, .1), (.78, 0, .1), .08, s.second)
    colors = ('light red', 'light plaster', 'water', 'light plaster', 'light red', 'light gold')
    n = 8
    for k in range(6):
        y0, y1 = -.36 + .12 * k, -.24 + .12 * k
        points = [(x, y * (1 - .75 * abs(x / .74) ** 3), .5 + .5 * (x / .74) ** 2 + .5 * y * y) for x in (-.74 + 1.48 * i / n for i in range(n + 1)) for y in (y0, y1)]
        m.add(points, [(i, i + 2, i + 3, i + 1) for i in range(0, 2 * n, 2)], colors[k], leafy=True, vary=0)
    for side in (-1, 1):
        for y in (-.08, .08):
            m.beam((side * .74, y, 1), (side * .9, 0, 1.14), .02, 'light wood', vary=0)
    m.ball((.34, .36, .13), (-.42, 0, .74), 'light plaster', vary=0)
    m.prism([(-.13, .05), (0, 0), (.13, .05), (.13, .07), (0, .025), (-.13, .07)], .2, (.12, -.1, .53), 'dark water', vary=0)


@set_piece('wooden_picnic_table', 2.15)
def picnic(m):
    s = style('yd_')
    for x in (-.6, .6):
        for side in (-1, 1):
            m.beam((x, side * .62, 0), (x, -side * .22 + side * .44, .74), (.08, .1), s.second)
        m.beam((x, -.82, .4), (x, .82, .4), (.07, .1), s.second)
    m.planks((1.8, .78, .06), (0, 0, .74), s.wood, board=.45)
    for side in (-1, 1):
        m.planks((1.8, .28, .06), (0, side * .74, .44), s.wood, board=.9)
    for i in range(5):
        for k in range(3):
            m.box((.13, .13, .006), (-.26 + .13 * i, -.13 + .13 * k, .8), ('light red', 'light plaster')[(i + k) % 2], vary=0, bevel=0)
    m.lathe([(.15, 0), (.2, .07), (0, .08)], (-.55, .05, .8), 'light wood', sides=8, vary=0)
    m.beam((-.68, .05, .91), (-.42, .05, .91), .09, ('light soil', 'light gold'))
    m.lathe([(.09, 0), (.11, .1), (.06, .2), (.08, .25)], (.5, .1, .8), ('light gold', 'light gold'), sides=8, vary=0)
    for x, y in ((.3, -.2), (.62, -.16)):
        m.lathe([(.035, 0), (.045, .11)], (x, y, .8), 'light water', sides=6, vary=0)
    m.lathe([(.15, 0), (.11, .05)], (0, 0, .806), 'light plaster', sides=8, vary=0)
    m.prism([(-.1, 0), (.1, 0), (.07, .08), (-.07, .08)], .14, (0, -.07, .83), ('ripe red', 'light red'), vary=0)


@set_piece('wooden_pergola', 5.5, 900)
def pergola(m):
    """Under its vine it is cool even in August."""
    s = style('yd_')
    for x in (-2.4, 2.4):
        for y in (-2.2, 2.2):
            m.box((.24, .24, 2.6), (x, y, 0), s.second)
            m.box((.4, .4, .2), (x, y, 0), 'stone')
            m.beam((x * .96, y, 1.95), (x * .72, y, 2.55), .12, s.second)
    for y in (-2.2, 2.2):
        m.box((5.5, .16, .26), (0, y, 2.5), s.wood)
    for i in range(8):
        m.box((.12, 5.1, .2), (-2.45 + .7 * i, 0, 2.72), s.wood)
    for i in range(4):
        m.box((5.3, .08, .08), (0, -1.6 + 1.07 * i, 2.9), 'light wood')
    m.tube([(2.55, 2.3, 0), (2.3, 2.4, 1.2), (2.55, 2.1, 2.4), (1.4, 1.2, 3), (-.4, .4, 3), (-2, -.8, 2.98)], (.16, .06), ('dark wood', 'wood'), sides=5)
    for i, (x, y, luck) in enumerate(m.some(scatter(42, 5, 4.6, apart=.45, seed=4))):
        if x + y * .7 > -1.6:
            m.leaf((x, y, 2.98), .62, .5, ('dark grass', 'light grass'), heading=i * 137, lift=18, droop=50, blunt=.1)
    for i in range(6):
        x, y = -1.2 + .62 * i, (1.3, -.4, .7)[i % 3]
        m.lathe([(.02, 2.32), (.11, 2.5), (.13, 2.64), (.04, 2.76)], (x, y, 0), ('dark plum', 'plum'), sides=6)
    with m.part('Bulb', glow=True):
        for i in range(9):
            m.berry((.1, .13), (-2.2 + .55 * i, -2.3, 2.38 - .16 * (1 - (2 * (i % 4) / 4 - 1) ** 2)), 'light gold', vary=0)


@set_piece('wooden_swing', 2.55)
def swing(m):
    """For two, or for one who lies down."""
    s = style('yd_')
    for x in (-.98, .98):
        for side in (-1, 1):
            m.beam((x * 1.04, side * .85, 0), (x * .96, side * .02, 2.05), .1, s.second)
        m.beam((x, -.5, .72), (x, .5, .72), .08, s.wood)
    m.beam((-1.05, 0, 2.05), (1.05, 0, 2.05), .13, s.wood)
    m.planks((1.4, .48, .05), (0, -.02, .5), s.wood, board=.7)
    for z in (.66, .82, .98):
        m.box((1.36, .04, .1), (0, .2 + (z - .66) * .25, z), s.wood)
    for x in (-.68, .68):
        m.beam((x, .2, .5), (x, .32, 1.1), .06, s.second)
        m.box((.07, .46, .05), (x, -.02, .76), s.second)
        m.beam((x, -.21, .52), (x, -.21, .78), .045, s.second)
        for y in (-.2, .24):
            m.beam((x, y, .76), (x, 0, 2), .025, 'light gold', vary=0)
    m.box((.36, .12, .32), (-.4, .12, .57), ('light red', 'light red'), bevel=.05, turn=(-14, 6, 0))
    m.box((.34, .12, .3), (.42, .12, .57), ('light water', 'light water'), bevel=.05, turn=(-14, -8, 0))
    for side in (-1, 1):
        m.skin([[(x, 0, 2.32), (x, side * .62, 2.08), (x, side * .62, 2.12), (x, 0, 2.37)] for x in (-1.05, 1.05)], s.cloth, vary=0)
    for i in range(7):
        m.add([(-1.05 + .3 * i, -.622, 2.1), (-.75 + .3 * i, -.622, 2.1), (-.9 + .3 * i, -.622, 1.97)], [(2, 1, 0)], ('light red', 'light plaster')[i % 2], leafy=True, vary=0)


@set_piece('wooden_workbench', 1.8)
def workbench(m):
    """Half a birdhouse, and all the shavings."""
    s = style('yd_')
    for x in (-.62, .62):
        for y in (-.24, .24):
            m.box((.11, .11, .78), (x, y, 0), s.second)
    m.planks((1.3, .55, .05), (0, 0, .2), s.second, board=.65)
    m.planks((1.5, .72, .09), (0, 0, .78), s.wood, board=.5)
    m.planks((1.5, .05, .72), (0, .34, .87), s.wood, board=.3)
    for x, z in ((-.5, 1.16), (-.25, 1.12), (0, 1.16)):
        m.beam((x, .29, z), (x, .29, z + .28), .035, 'light wood', vary=0)
    m.box((.15, .05, .07), (-.5, .29, 1.1), IRON, vary=0)
    m.prism([(-.05, 0), (.05, 0), (.03, -.02), (-.03, -.02)][::-1], .03, (-.25, .28, 1.1), 'light stone', vary=0)
    m.add([(.16, .3, 1.3), (.55, .3, 1.22), (.55, .3, 1.28), (.16, .3, 1.45)], [range(4)], 'light stone', leafy=True, vary=0)
    m.box((.1, .05, .2), (.12, .29, 1.28), 'red')
    m.box((.2, .2, .2), (.2, -.02, .87), 'light gold/light wood')
    m.lathe([(.035, 0), (.035, .01)], (.2, -.125, .99), 'dark soil', sides=6, vary=0, turn=(90, 0, 0))
    m.beam((.06, -.03, 1.08), (.22, -.03, 1.2), (.26, .03), 'light red', vary=0)
    m.box((.2, .16, .14), (-.66, -.4, .74), IRON, vary=0)
    m.beam((-.66, -.5, .78), (-.66, -.62, .78), .035, 'stone', vary=0)
    for i in range(6):
        m.leaf((-.3 + .11 * i, -.2 + .05 * (i % 3), .875), .1, .05, 'light gold', heading=i * 75, lift=60, droop=140)
