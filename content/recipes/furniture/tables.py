"""Tables, seats and shelves, rugs and two outhouses."""
from _joinery import *
from kit import *
from styles import style

PROPS = 'assets/models/farm/Props/'


@model(PROPS + 'Bench_01', 300)
def bench(m):
    s = style('')
    m.planks((1.5, .4, .07), (0, 0, .42), s.wood, board=.75, bevel=.02)
    for x in (-.58, .58):
        m.prism([(-.17, 0), (-.07, 0), (0, .13), (.07, 0), (.17, 0), (.13, .43), (-.13, .43)], .08, (x, -.04, 0), s.second)
        m.beam((x, .17, .3), (x * 1.03, .27, .95), (.09, .07), s.second)
    for z in (.62, .8):
        m.box((1.42, .05, .13), (0, .24 if z > .7 else .215, z), s.wood)
    m.box((.34, .3, .09), (.45, -.02, .49), s.cloth, bevel=.035, turn=(0, 0, 8))
    m.add([(.36, .209, .82), (.42, .209, .88), (.48, .209, .82), (.42, .209, .74)], [range(4)], s.accent, leafy=True, vary=0)


@model(PROPS + 'Chair_01', 300)
def chair(m):
    s = style('')
    legs(m, s, .5, .48, .44, .075)
    m.planks((.54, .52, .06), (0, 0, .44), s.wood, board=.27, bevel=.018)
    for x in (-.2, .2):
        m.beam((x, .21, .48), (x * 1.12, .29, 1.06), .07, s.second)
    for z, y in ((.64, .235), (.84, .262)):
        m.box((.42, .035, .12), (0, y, z), s.wood)
    m.prism([(-.3, 0), (.3, 0), (.27, .12), (0, .17), (-.27, .12)], .06, (0, .26, .99), s.wood)
    m.box((.4, .38, .05), (0, -.02, .5), s.cloth, bevel=.02)
    m.beam((-.21, -.2, .18), (.21, -.2, .2), .045, 'light wood', vary=0)  # the mended rung
    m.beam((.05, -.2, .165), (.05, -.2, .225), .06, 'light plaster', vary=0)


def shelving(m, s, tall):
    w, d = .98, .36
    for x in (-w / 2, w / 2):
        m.box((.07, d, tall), (x, 0, 0), s.second, turn=(0, s.crooked * x, 0))
    for i in range(4):
        m.box((w, d - .03, .05), (0, 0, .14 + i * (tall - .3) / 3), s.wood, vary=.08)
    m.box((w, .025, tall - .1), (0, d / 2 - .03, .05), s.second, vary=0)
    return [.19 + i * (tall - .3) / 3 for i in range(4)]


@model(PROPS + 'Shelving_01', 500)
def shelves(m):
    a, b, c, top = shelving(m, style(''), 1.7)
    m.box((.36, .28, .26), (-.24, -.02, a), 'light wood')
    for i in range(5):
        m.berry((.11, .11), (-.36 + .06 * i, -.05 + .08 * (i % 2), a + .28), ('ripe red', 'light grass')[i % 2])
    m.ball((.3, .26, .36), (.24, 0, a + .17), 'dark plaster', rough=.08)
    for i in range(4):
        jar(m, -.36 + i * .2, -.03, b, ('dark orange', 'ripe red', 'gold', 'plum')[i], 'light plaster', 1.15)
    books(m, -.42, 0, c, ['dark grass', 'red', 'blue', 'dark gold'])
    vessel(m, [(.07, 0), (.1, .16)], (.27, 0, c), 'light brick', sides=7)
    m.ball((.24, .22, .22), (.27, 0, c + .25), ('grass', 'light grass'), rough=.15)
    m.box((.3, .24, .14), (-.2, 0, top), 'wood')


@model(PROPS + 'fantasy/Shelving_01', 600)
def apothecary(m):
    s = style('fv_')
    a, b, c, top = shelving(m, s, 1.75)
    m.prism([(-.6, 0), (.6, 0), (.5, .1), (.16, .16), (0, .34), (-.16, .16), (-.5, .1)], .42, (0, -.21, 1.62), s.wood)
    m.berry((.1, .1), (0, -.22, 1.75), s.accent, vary=0)
    for i, color in enumerate(('light water', 'plum', 'light red', 'gold')):
        bottle(m, -.36 + i * .23, -.04, b, color, 1.15 - .15 * (i % 2))
    books(m, -.42, 0, c, ['plum', 'dark water', 'dark gold', 'red', 'dark grass', 'blue'])
    m.ball((.16, .16, .16), (.3, -.03, c + .13), 'light water', fine=True, vary=0)
    m.lathe([(.08, 0), (.05, .06)], (.3, -.03, c), s.iron, sides=6, vary=0)
    vessel(m, [(.12, 0), (.2, .12), (.18, .24), (.13, .27)], (-.22, 0, a), s.iron)
    for x, h in ((.15, .2), (.29, .27), (.4, .16)):
        m.lathe([(.035, 0), (.025, h - .05)], (x, -.02, a), 'light plaster', sides=5, vary=0)
        m.lathe([(.085, h - .06), (0, h + .02)], (x, -.02, a), 'light red', sides=6, vary=0)


def table(m, s, wide, deep, high=.76, thick=.08):
    legs(m, s, wide * .88, deep * .86, high - thick, .1)
    m.box((wide * .8, deep * .74, .1), (0, 0, high - thick - .1), s.second, vary=0, bevel=0)
    m.planks((wide, deep, thick), (0, 0, high - thick), s.wood, board=wide / 3, bevel=s.edge)
    return high


@model(PROPS + 'Table_01', 400)
def plain_table(m):
    z = table(m, style(''), 1.3, .82)
    m.add([(-.2, -.42, z - .16), (.2, -.42, z - .16), (.2, -.415, z + .006), (.2, .415, z + .006), (-.2, .415, z + .006), (-.2, -.415, z + .006)],
          [(0, 1, 2, 5), (5, 2, 3, 4)], 'light red', leafy=True, vary=0)
    m.lathe([(.08, 0), (.17, .09), (.15, .09), (0, .04)], (0, .05, z + .006), ('light water', 'light plaster'), sides=8, vary=0)
    for i in range(4):
        m.berry((.1, .1), (.07 * math.cos(i * 1.57), .05 + .07 * math.sin(i * 1.57), z + .1), ('ripe red', 'light grass', 'gold', 'ripe red')[i])
    mug(m, .45, -.18, z)


@model(PROPS + 'fantasy/Table_01', 500)
def study(m):
    """Someone was drawing a map and went to see for himself."""
    s = style('fv_')
    z = table(m, s, 1.35, .85, .78)
    m.add([(x, y, z + .005) for x, y in ((-.4, -.28), (.2, -.32), (.24, .18), (-.36, .22))], [range(4)], 'light plaster', leafy=True, vary=0)
    m.tube([(-.28, -.15, z + .01), (-.1, .02, z + .01), (.08, -.12, z + .01)], .018, 'red', sides=3, vary=0)
    books(m, .32, .2, z, ['plum', 'dark water', 'dark gold'])
    candle(m, .5, -.12, z)
    m.lathe([(.05, 0), (.03, .07)], (-.52, .1, z), 'dark water', sides=6, vary=0)
    m.leaf((-.52, .1, z + .05), .26, .05, 'light plaster', heading=40, lift=75, droop=30)


@model(PROPS + 'fantasy/Table_02', 500)
def stump(m):
    """A slice of an old trunk on its own roots; a mushroom never left."""
    s = style('fv_')
    for i in range(5):
        a = i * math.tau / 5
        m.tube([(.12 * math.cos(a), .12 * math.sin(a), .66), (.17 * math.cos(a), .17 * math.sin(a), .3), (.43 * math.cos(a + .2), .43 * math.sin(a + .2), .02)], (.2, .08), s.second, sides=5)
    m.lathe([(.5, .64), (.56, .7), (.54, .77)], (0, 0, 0), s.second, sides=11, vary=0)
    m.lathe([(.5, .765), (.48, .785)], (0, 0, 0), s.wood, sides=11, vary=0)
    m.lathe([(.26, .78), (.25, .79)], (0, 0, 0), 'light gold/light wood/plaster', sides=9, vary=0)
    for x, y, h in ((.44, -.2, .2), (.5, -.1, .13)):
        m.lathe([(.03, 0), (.025, h)], (x, y, .08), 'light plaster', sides=5, vary=0)
        m.lathe([(.09, h - .02), (0, h + .07)], (x, y, .08), 'light red', sides=6, vary=0)
    vessel(m, [(.07, 0), (.12, .08), (.1, .17), (.05, .2)], (.05, .12, .785), ('dark water', 'water'))
    mug(m, -.2, -.12, .785, 'gold')
    mug(m, .18, -.22, .785, 'gold')


@model(PROPS + 'fantasy/Table_03', 800)
def banquet(m):
    s = style('fv_')
    z = table(m, s, 1.5, .9, .8, .1)
    m.add([(-.76, -.24, z - .22), (-.76, .24, z - .22), (-.755, .24, z + .006), (.755, .24, z + .006), (.76, .24, z - .22), (.76, -.24, z - .22), (.755, -.24, z + .006), (-.755, -.24, z + .006)],
          [(0, 7, 2, 1), (7, 6, 3, 2), (6, 5, 4, 3)], s.cloth, leafy=True, vary=0)
    m.lathe([(.16, 0), (.24, .03)], (0, 0, z + .01), s.iron, sides=10, vary=0)
    m.ball((.32, .22, .18), (0, 0, z + .12), ('dark orange', 'light orange'), fine=True, vary=0)
    for x in (-.14, .15):
        m.berry((.07, .07), (x, -.1, z + .07), 'ripe red')
    for x in (-.42, .42):
        m.beam((x, 0, z), (x, 0, z + .3), .03, s.iron, vary=0)
        for dx in (-.1, 0, .1):
            top = z + .26 + .05 * (dx == 0)
            m.beam((x, 0, z + .2), (x + dx, 0, top), .02, 'gold', vary=0)
            m.beam((x + dx, 0, top), (x + dx, 0, top + .1), .035, 'light plaster', vary=0)
            m.berry((.025, .05), (x + dx, 0, top + .125), 'light orange', vary=0)
    mug(m, -.2, -.3, z, 'gold')
    mug(m, .24, .3, z, 'gold')


def fringe(m, x, wide, color):
    for i in m.some(range(9)):
        m.box((.07, .035, .015), (x, wide * ((i + .5) / 9 - .5), 0), color, vary=0, bevel=0)


@model(PROPS + 'fantasy/Rug_01', 200)
def striped_rug(m):
    for i, color in enumerate(('dark water', 'light plaster', 'light red', 'gold', 'light red', 'light plaster', 'dark water')):
        m.box((1.6 / 7, 1.1, .022), (-.8 + 1.6 * (i + .5) / 7, 0, 0), color, vary=.03, bevel=0)
    for x in (-.82, .82):
        fringe(m, x, 1.06, 'light plaster')


@model(PROPS + 'fantasy/Rug_02', 250)
def braided_rug(m):
    """Plaited from old shirts, ring by ring."""
    colors = ('dark grass', 'light grass', 'light plaster', 'light orange', 'red')
    for i, color in enumerate(colors):
        r = .72 - i * .14
        m.lathe([(r, 0), (r - .02, .02 + i * .003)], (0, 0, 0), color, sides=14, vary=.03)


@model(PROPS + 'fantasy/Rug_03', 300)
def star_rug(m):
    """A carpet of the kind that is said to fly."""
    m.box((1.8, 1.25, .02), (0, 0, 0), 'dark gold', vary=0, bevel=0)
    m.box((1.66, 1.11, .026), (0, 0, 0), 'dark plum', vary=0, bevel=0)
    m.box((1.5, .95, .03), (0, 0, 0), 'plum', vary=0, bevel=0)

    def star(r, inner, z, color, n=8):
        m.add([((r if i % 2 else inner) * math.cos(math.pi * i / n) * 1.15, (r if i % 2 else inner) * math.sin(math.pi * i / n), z) for i in range(2 * n)] + [(0, 0, z)],
              [(i, (i + 1) % (2 * n), 2 * n) for i in range(2 * n)], color, leafy=True, vary=0)
    star(.42, .22, .033, 'gold')
    star(.2, .1, .036, 'light plaster')
    for x in (-.62, .62):
        for y in (-.36, .36):
            m.add([(x + .07, y, .033), (x, y + .07, .033), (x - .07, y, .033), (x, y - .07, .033)], [range(4)], 'light gold', leafy=True, vary=0)
    for x in (-.94, .94):
        fringe(m, x, 1.2, 'gold')


def outhouse(m, s, walls, roof, high=1.95):
    """A hut of boards, its doorway to the front, a seat with a hole at the back."""
    w = .5
    for x in (-w, w):
        m.box((.06, 1, high), (x, .02, 0), walls)
    m.box((1, .06, high + .12), (0, .505, 0), walls)
    m.box((1, 1, .08), (0, 0, 0), s.second, bevel=0)
    m.box((.94, .45, .42), (0, .26, .06), s.wood)
    m.lathe([(.15, 0), (.15, .012)], (0, .24, .475), 'dark soil', sides=8, vary=0)
    m.box((1.1, .09, .16), (0, -.47, high - .16), s.second)
    for side in (-1, 1):
        m.skin([[(-side * .04, y, high + .32), (side * .72, y, high - .08), (side * .72, y, high - .01), (-side * .04, y, high + .4)] for y in (-.66, .62)], roof, vary=0)
    m.beam((0, -.68, high + .35), (0, .64, high + .35), .09, s.second, vary=0)
    m.prism([(-.5, 0), (.5, 0), (0, .32)], .05, (0, -.5, high), walls)
    m.prism([(-.5, 0), (.5, 0), (0, .32)], .05, (0, .45, high), walls)


def heart(m, x, y, z, size, color):
    m.add([(x + u * size, y, z + v * size) for u, v in ((0, -1), (.8, -.1), (.75, .5), (.35, .65), (0, .35), (-.35, .65), (-.75, .5), (-.8, -.1))], [(0, 1, 2, 3, 4), (0, 4, 5, 6, 7)], color, leafy=True, vary=0)


@model(PROPS + 'Toilet_01', 500)
def open_outhouse(m):
    """Its door has gone long ago; a curtain does."""
    s = style('')
    outhouse(m, s, s.wood, ('dark brick', 'brick'))
    m.beam((-.5, -.5, 1.74), (.5, -.5, 1.74), .04, 'dark wood', vary=0)
    for i in range(4):
        m.box((.1, .05, 1.45), (.42 - i * .11, -.5 + .03 * (i % 2), .27), s.cloth if i % 2 else 'light plaster', vary=0, bevel=0)
    m.lathe([(.05, 0), (.05, .1)], (-.38, .3, .48), 'light plaster', sides=6, vary=0)
    heart(m, 0, -.515, 1.86, .07, 'light red')


@model(PROPS + 'Toilet_02_door', 600)
def outhouse_with_door(m):
    s = style('cc_')
    outhouse(m, s, ('blue', 'water'), ('dark stone', 'stone'))
    m.planks((.92, .05, 1.7), (0, -.53, .08), ('light water/plaster', 'light plaster'), board=.23)
    for z in (.35, 1.4):
        m.box((.84, .03, .1), (0, -.565, z), 'light water', vary=0)
        m.box((.2, .02, .05), (-.4, -.585, z + .025), 'dark stone', vary=0, bevel=0)
    heart(m, 0, -.562, 1.62, .1, 'dark soil')
    m.berry((.06, .06), (.36, -.58, .95), 'gold', vary=0)
    m.lathe([(.16, 0), (.2, .26)], (.7, -.3, 0), 'wood', sides=7)  # flowers by the door
    for i in range(5):
        m.berry((.13, .13), (.7 + .11 * math.cos(i * 1.25), -.3 + .11 * math.sin(i * 1.25), .33 + .05 * (i % 2)), ('light red', 'light gold', 'pink')[i % 3])
    m.ball((.34, .34, .2), (.7, -.3, .26), 'grass')
    m.tube([(.35, .3, 1.9), (.35, .3, 2.55)], .09, 'stone', sides=6)
