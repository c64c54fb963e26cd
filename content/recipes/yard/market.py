"""Market day: a roof and a table of one's own, four stalls of the old village, and two carts."""
from _yard import *
from kit import *
from styles import style
from vessels import vessel


def awning(m, wide, front, back, z_front, z_back, colors, drop=.18):
    """Striped cloth on poles, with a scalloped edge."""
    n = round(wide / .3)
    for i in range(n):
        x0, x1 = -wide / 2 + wide * i / n, -wide / 2 + wide * (i + 1) / n
        mid = ((front + back) / 2, (z_front + z_back) / 2 - .05)
        m.add([(x0, front, z_front), (x1, front, z_front), (x1, *mid), (x0, *mid), (x1, back, z_back), (x0, back, z_back),
               (x0, front, z_front - drop * .6), ((x0 + x1) / 2, front, z_front - drop), (x1, front, z_front - drop * .6)],
              [(0, 1, 2, 3), (3, 2, 4, 5), (6, 7, 8, 1, 0)], colors[i % len(colors)], leafy=True, vary=0)


@model(PROPS + 'Market_Roof_01', 400, scale=1.5)
def roof(m):
    s = style('')
    for x in (-1.5, 1.5):
        for y in (-1, 1):
            m.box((.12, .12, 2.45 if y > 0 else 2.2), (x, y, 0), s.second)
        m.beam((x, -1.05, 2.2), (x, 1.05, 2.45), .09, s.wood)
    for y, z in ((-1, 2.12), (1, 2.36)):
        m.beam((-1.6, y, z), (1.6, y, z), .09, s.wood)
    awning(m, 3.5, -1.35, 1.1, 2.2, 2.62, ('light red', 'light plaster'))
    for i in range(7):
        x = -1.35 + .45 * i
        m.berry((.12, .16), (x, -1.05, 1.96 - .08 * (i % 2)), ('gold', 'water', 'light red')[i % 3])


@model(PROPS + 'Market_Table_01', 500)
def table(m):
    s = style('')
    for x in (-.75, .75):
        for side in (-1, 1):
            m.beam((x, side * .3, 0), (x, -side * .3, .74), .07, s.second)
    m.planks((1.8, .8, .06), (0, 0, .74), s.wood, board=.6)
    for i, colors in enumerate((('ripe red', 'light red'), ('orange', 'light orange'), ('light grass', 'grass'))):
        x = -.58 + .58 * i
        m.box((.52, .62, .12), (x, 0, .8), 'light wood', bevel=0, vary=.1)
        wares(m, x, 0, .95, .5, .58, colors, .14, 8)
    m.box((.3, .03, .2), (.58, -.4, .5), 'light plaster', vary=0, turn=(0, 4, 0))


def stall(m, s, colors, wide=2.1):
    """Counter, poles and awning; answers the height of the counter."""
    for x in (-wide / 2 + .07, wide / 2 - .07):
        m.beam((x, -.5, 0), (x * 1.02, -.5, 1.98), .09, s.second)
        m.beam((x, .5, 0), (x * 1.02, .5, 2.28), .09, s.second)
    m.planks((wide - .1, .5, .74), (0, -.25, .05), s.second, board=.34)
    m.planks((wide + .06, .68, .07), (0, -.28, .8), s.wood, board=.7)
    awning(m, wide + .3, -.95, .6, 1.98, 2.42, colors)
    return .87


def stall_model(number):
    return model(PROPS + f'fantasy/Market_0{number}', 750)


@stall_model(1)
def greengrocer(m):
    z = stall(m, style('fv_'), ('dark grass/grass', 'light plaster'))
    for i, colors in enumerate((('ripe red', 'light red'), ('orange', 'light orange'), ('plum', 'light plum'))):
        x = -.66 + .66 * i
        m.box((.58, .52, .12), (x, -.27, z), 'light wood', bevel=0, turn=(8, 0, 0))
        wares(m, x, -.27, z + .15, .54, .46, colors, .15, 6)
    m.ball((.4, .38, .32), (.8, -.95, .15), ('dark orange', 'orange'))
    m.ball((.3, .3, .24), (.48, -.98, .12), ('orange', 'light orange'))


@stall_model(2)
def baker(m):
    """The pretzel is as large as the baker's pride."""
    z = stall(m, style('fv_'), ('light gold', 'light plaster'))
    for i in range(5):
        m.ball((.3, .22, .16), (-.78 + .3 * i, -.34 + .1 * (i % 2), z + .07), ('light soil', 'light gold'), vary=.08)
    for i in range(4):
        m.beam((.55 + .1 * i, -.1, z + .05), (.62 + .1 * i, -.5, z + .35), .075, ('light soil', 'light wood'))
    m.box((.5, .4, .12), (.7, -.28, z), 'wood')
    bow = [(.14, -.22), (0, .02), (-.15, .2), (-.3, .17), (-.34, 0), (-.22, -.19), (0, -.27), (.22, -.19), (.34, 0), (.3, .17), (.15, .2), (0, .02), (-.14, -.22)]
    m.tube([(x, -1.03 + .008 * i, 2.72 + z) for i, (x, z) in enumerate(bow)], .095, ('light soil', 'light orange'), sides=5, vary=0)
    m.beam((0, -.93, 1.98), (0, -.95, 2.5), .04, 'dark gold', vary=0)


@stall_model(3)
def potter(m):
    """Jugs below, bowls above, and one piece nobody has broken yet."""
    z = stall(m, style('fv_'), ('water', 'light water'))
    for i, (c, d) in enumerate((('water', 'light water'), ('brick', 'light brick'), ('dark gold', 'light gold'), ('plum', 'light plum'), ('brick', 'light brick'))):
        s = .9 + .25 * (i % 2)
        vessel(m, [(.07 * s, 0), (.13 * s, .12 * s), (.06 * s, .26 * s), (.09 * s, .32 * s)], (-.8 + .4 * i, -.25, z), (c, d))
    m.planks((1.9, .24, .04), (0, .36, 1.35), 'light wood', board=.95)
    for i in range(5):
        vessel(m, [(.05, 0), (.14, .1), (.1, .08), (0, .04)], (-.72 + .36 * i, .36, 1.39), ('light brick', 'light water', 'light gold')[i % 3], sides=7)
    vessel(m, [(.17, 0), (.3, .3), (.26, .55), (.13, .72), (.19, .8)], (.86, -.95, 0), [('brick', 'light brick'), ('light brick', 'light gold')])


@stall_model(4)
def curios(m):
    """Elixirs, stars in jars, and a cage whose door stands open."""
    z = stall(m, style('fv_'), ('dark plum', 'plum'))
    for i, c in enumerate(('light water', 'light red', 'light grass', 'gold', 'light plum')):
        vessel(m, [(.08, 0), (.09, .1), (.03, .18), (.035, .27)], (-.84 + .24 * i, -.35 + .14 * (i % 2), z), c, sides=6)
        m.berry((.06, .05), (-.84 + .24 * i, -.35 + .14 * (i % 2), z + .28), 'wood', vary=0)
    with m.part('Bulb', glow=True):
        m.ball((.27, .27, .27), (.52, -.27, z + .2), ('light plum', 'light water'), fine=True, vary=0)
    vessel(m, [(.13, 0), (.08, .08)], (.52, -.27, z), 'gold', sides=7)
    m.beam((.86, -.85, 1.95), (.86, -.85, 1.72), .02, 'gold', vary=0)
    for i in range(7):
        a = math.tau * i / 7
        m.tube([(.86 + .13 * math.cos(a), -.85 + .13 * math.sin(a), 1.4), (.86 + .13 * math.cos(a), -.85 + .13 * math.sin(a), 1.62), (.86, -.85, 1.74)], .014, 'gold', sides=3, vary=0)
    m.lathe([(.15, 1.37), (.15, 1.4)], (.86, -.85, 0), 'dark gold', sides=8, vary=0)
    for i in range(5):
        a = math.tau * i / 5 + .3
        m.add([(-.3 * (1 - i) + 0, -.965, 1.99), (-.3 * (1 - i) + .06, -.965, 2.05), (-.3 * (1 - i), -.965, 2.13), (-.3 * (1 - i) - .06, -.965, 2.05)], [range(4)], 'light gold', leafy=True, vary=0)


def cart(m, s, long, wheels, r):
    """Answers the height of its floor. The shafts point to the right."""
    floor = r + .12
    for x in wheels:
        m.beam((x, -.56, r), (x, .56, r), .07, s.iron, vary=0)
        for y in (-.56, .56):
            wheel(m, x, y, r, s)
    m.planks((long, .92, .06), (0, 0, floor), s.wood, board=.4)
    for y in (-.4, .4):
        m.beam((-long / 2, y, floor - .03), (long / 2 + .75, y * .8, floor - .14), .07, s.second)
    for y in (-.44, .44):
        m.box((long, .05, .32), (0, y, floor + .05), s.wood)
        for x in (-.42, .42):
            m.box((.07, .04, .4), (long * x, y * 1.08, floor), s.second)
    for x in (-long / 2, long / 2):
        m.box((.05, .86, .3), (x, 0, floor + .05), s.wood)
    return floor + .06


@model(PROPS + 'fantasy/Cart_01', 700)
def hand_cart(m):
    """Two wheels and a stone before one of them."""
    s = style('fv_')
    z = cart(m, s, 1.35, (-.05,), .42)
    m.skin([[(x, y, h) for y, h in ((-.4, z + .2), (.4, z + .2), (.3, z + .52), (-.26, z + .56))] for x in (-.6, .6)], STRAW)
    for x, y, c in ((-.3, -.1, 'orange'), (.05, .12, 'dark orange'), (.34, -.08, 'orange')):
        m.ball((.34, .34, .27), (x, y, z + .6), (c, 'light orange'))
        m.beam((x, y, z + .7), (x + .02, y, z + .8), .04, 'dark grass', vary=0)
    m.rock((.2, .16, .14), (.44, -.58, 0), 'stone')
    m.beam((.6, 0, z - .1), (.66, 0, 0), .07, s.second)


@model(PROPS + 'fantasy/Cart_02', 1000)
def travelling_shop(m):
    """A covered cart on four wheels: pots, rugs and news."""
    s = style('fv_')
    z = cart(m, s, 1.75, (-.6, .6), .34)
    arc_ = [(.47 * math.cos(a), z + .62 + .62 * math.sin(a)) for a in (math.pi * i / 6 for i in range(7))]
    hoops = [-.86, -.43, 0, .43, .86]
    for k, (x0, x1) in enumerate(zip(hoops, hoops[1:])):
        points = [(x, y, h) for x in (x0, x1) for y, h in [(.47, z + .28), *arc_, (-.47, z + .28)]]
        m.add(points, [(i, i + 1, i + 10, i + 9) for i in range(8)], (('plum', 'light plum'), ('dark gold', 'light gold'))[k % 2], leafy=True, vary=0)
    for i, c in enumerate(('dark gold', 'light brick', 'light stone')):
        x = -.5 + .42 * i
        m.beam((x, -.5, z + .62), (x, -.54, z + .45), .015, 'dark wood', vary=0)
        vessel(m, [(.07, 0), (.11, .08), (.1, .13)], (x, -.56, z + .32), c, sides=7)
    m.box((.3, .6, .26), (.7, 0, z), 'light red')
    vessel(m, [(.1, 0), (.1, .1), (.02, .2)], (.93, -.36, z + .3), 'gold', sides=6)
