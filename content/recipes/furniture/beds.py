"""Beds: short and high, as people here like them. The head is at the back."""
from _joinery import *
from kit import *
from styles import style

PROPS = 'assets/models/farm/Props/'


def bedding(m, wide, long, z, cover, fold='light plaster', pillows=1, y=0):
    """Mattress, a cover that hangs over the sides, and pillows; z is where the mattress lies."""
    m.box((wide - .1, long - .06, .16), (0, y, z), 'light plaster', bevel=.03, vary=0)
    m.box((wide - .02, long * .66, .2), (0, y - long * .16, z + .01), cover, bevel=.05, vary=0)
    m.box((wide - .01, .16, .21), (0, y + long * .15, z + .015), fold, bevel=.05, vary=0)
    for i in range(pillows):
        x = (i - (pillows - 1) / 2) * (wide - .1) / pillows
        m.box(((wide - .2) / pillows - .04, .32, .13), (x, y + long * .35, z + .15), 'light plaster', bevel=.05, vary=0, turn=(12, 0, 4 - 7 * i))


def frame(m, s, wide, long, z=.3):
    for x in (-wide / 2, wide / 2):
        m.box((.07, long, .17), (x, 0, z - .04), s.wood)
    m.box((wide, long - .1, .05), (0, 0, z - .03), s.second, bevel=0, vary=0)


@model(PROPS + 'fantasy/Bed_01', 550)
def village_bed(m):
    """Someone counted his sheep on the footboard."""
    s = style('fv_')
    frame(m, s, 1.05, 1.8)
    for y, high in ((.9, 1.05), (-.9, .62)):
        for x in (-.52, .52):
            turned(m, x, y, high, s.second, .13)
            m.ball((.14, .14, .14), (x, y, high + .04), s.iron)
        m.prism([(-.48, 0), (.48, 0), (.48, high * .5), (.2, high * .68), (-.2, high * .68), (-.48, high * .5)], .06, (0, y - .03, .22), s.wood)
    for i in range(4):
        m.box((.015, .01, .12), (-.2 + .05 * i, -.935, .42), 'dark wood', vary=0, bevel=0)
    bedding(m, 1, 1.72, .3, s.cloth)


@model(PROPS + 'fantasy/Bed_02', 700)
def canopy_bed(m):
    s = style('fv_')
    frame(m, s, 1.2, 1.85, .34)
    for x in (-.6, .6):
        for y in (-.92, .92):
            turned(m, x, y, 1.95, s.second, .12)
            m.ball((.13, .13, .15), (x, y, 2.04), s.iron)
    m.prism([(-.56, 0), (.56, 0), (.56, .62), (0, .9), (-.56, .62)], .06, (0, .88, .3), s.wood)
    m.prism([(-.56, 0), (.56, 0), (.56, .3), (-.56, .3)], .06, (0, -.94, .3), s.wood)
    for y0, y1 in ((-.96, 0), (0, .96)):  # the canopy sags
        m.add([(-.64, y0, 1.9 + .14 * (y0 == 0)), (.64, y0, 1.9 + .14 * (y0 == 0)), (.64, y1, 1.9 + .14 * (y1 == 0)), (-.64, y1, 1.9 + .14 * (y1 == 0))], [range(4)], 'water', leafy=True, vary=0)
    for side in (-1, 1):
        m.add([(side * .64, -.96, 1.9), (side * .64, 0, 2.04), (side * .64, .96, 1.9), (side * .64, .96, 1.74), (side * .64, .48, 1.8), (side * .64, 0, 1.78), (side * .64, -.48, 1.8), (side * .64, -.96, 1.74)],
              [(0, 1, 5, 6, 7), (1, 2, 3, 4, 5)], 'gold', leafy=True, vary=0)
        m.lathe([(.05, .5), (.13, .75), (.05, 1.2), (.15, 1.88)], (side * .6, .8, 0), s.cloth, sides=6, vary=0)
        m.lathe([(.06, 1.17), (.06, 1.24)], (side * .6, .8, 0), 'gold', sides=6, vary=0)
    bedding(m, 1.12, 1.75, .34, ('dark plum', 'plum'), 'light gold', 2)
    m.berry((.12, .12), (0, .86, 1.02), 'gold', vary=0)


def bunk(m, s, covers):
    for x in (-.52, .52):
        for y in (-.9, .9):
            m.box((.1, .1, 1.78), (x, y, 0), s.second)
    for z, cover in zip((.3, 1.15), covers):
        with m.at(z=z - .3):
            frame(m, s, 1.04, 1.8)
            bedding(m, .96, 1.68, .3, cover)
        for y in (-.9, .9):
            m.box((1, .05, .16), (0, y, z + .22), s.wood)


def ladder(m, s, mended=-1):
    for y in (-.66, -.34):
        m.beam((-.72, y, 0), (-.56, y, 1.5), .06, s.second, vary=0)
    for i in range(4):
        z = .25 + i * .32
        x = -.72 + .16 * z / 1.5
        m.beam((x, -.66, z), (x, -.34, z + (.04 if i == mended else 0)), .05, 'light wood' if i == mended else s.wood, vary=0)


@model(PROPS + 'dungeon/Bed_05', 600)
def bunk_bed(m):
    s = style('dg_')
    bunk(m, s, (s.cloth, ('dark grass', 'grass')))
    ladder(m, s, 2)


@model(PROPS + 'dungeon/Bed_06', 800)
def curtained_bunk(m):
    """The lower berth has a curtain, the upper one a roof and a shield to dream of."""
    s = style('dg_')
    bunk(m, s, (('dark ripe red', 'red'), ('dark water', 'water')))
    ladder(m, s)
    for side in (-1, 1):
        m.skin([[(-side * .02, y, 2.3), (side * .66, y, 2), (side * .66, y, 2.06), (-side * .02, y, 2.37)] for y in (.15, 1.0)], s.wood, vary=0)
        m.beam((side * .52, .9, 1.7), (side * .52, .9, 2.08), .08, s.second, vary=0)
        m.beam((side * .52, .22, 1.5), (side * .52, .22, 2.08), .08, s.second, vary=0)
    for i in range(4):
        m.box((.05, .14, .78), (.585 + .02 * (i % 2), -.78 + i * .13, .34), 'dark ripe red' if i % 2 else 'red', vary=0, bevel=0)
    m.beam((.6, -.9, 1.14), (.6, .9, 1.14), .035, s.iron, vary=0)
    m.prism([(0, -.22), (.17, -.02), (.17, .17), (-.17, .17), (-.17, -.02)], .04, (0, -.97, 1.45), 'light stone', vary=0)
    m.prism([(0, -.16), (.04, -.02), (.04, .14), (-.04, .14), (-.04, -.02)], .02, (0, -.985, 1.45), 'ripe red', vary=0)


def double(m, s, cover, fold, head):
    frame(m, s, 1.5, 1.85, .34)
    m.prism(head, .1, (0, .88, .1), s.wood)
    m.prism([(-.78, 0), (.78, 0), (.78, .42), (0, .52), (-.78, .42)], .09, (0, -.97, .1), s.wood)
    bedding(m, 1.44, 1.76, .34, cover, fold, 2)


@model(PROPS + 'dungeon/Bed_07', 600)
def lords_bed(m):
    s = style('dg_')
    double(m, s, s.cloth, 'light plum', [(-.8, 0), (.8, 0), (.8, .95), (.5, 1.05), (.5, 1.2), (.2, 1.2), (.2, 1.32), (-.2, 1.32), (-.2, 1.2), (-.5, 1.2), (-.5, 1.05), (-.8, .95)])
    for x in (-.78, .78):
        m.box((.14, .14, .75), (x, -.92, 0), s.second)
        m.ball((.17, .17, .17), (x, -.92, .8), s.iron)
    m.prism([(-.2, 0), (.2, 0), (.2, .22), (0, .34), (-.2, .22)], .03, (0, .86, .98), 'light plum', vary=0)
    m.box((.5, .3, .34), (.3, -1.2, 0), s.second)  # a chest for boots
    m.box((.54, .34, .07), (.3, -1.2, .33), s.wood)


@model(PROPS + 'dungeon/Bed_08', 900)
def royal_bed(m):
    """Four posts, heavy cloth, a crown: here sleeps who owns the castle."""
    s = style('dg_')
    double(m, s, ('dark ripe red', 'ripe red'), 'gold', [(-.8, 0), (.8, 0), (.8, 1.1), (.4, 1.4), (0, 1.5), (-.4, 1.4), (-.8, 1.1)])
    for x in (-.78, .78):
        for y in (-.93, .93):
            m.lathe([(.1, 0), (.1, .4), (.06, .5), (.075, 1.2), (.05, 1.3), (.07, 2.1)], (x, y, 0), s.second, sides=6)
            m.ball((.16, .16, .2), (x, y, 2.28), 'gold')
    m.box((1.74, 2.04, .12), (0, 0, 2.08), s.wood)
    for side in (-1, 1):
        m.add([(side * .885, -1.03 + i * .258, 2.1 if j else 1.86 - .1 * (i % 2)) for j in (0, 1) for i in range(9)], [(i, i + 1, i + 10, i + 9) for i in range(8)], 'ripe red', leafy=True, vary=0)
        for y in (-.8, .8):
            m.lathe([(.05, .55), (.14, .8), (.05, 1.25), (.15, 2.08)], (side * .78, y, 0), ('dark ripe red', 'ripe red'), sides=6, vary=0)
            m.lathe([(.065, 1.21), (.065, 1.29)], (side * .78, y, 0), 'gold', sides=6, vary=0)
    m.add([(-.87 + i * .2175, -1.035, 2.1 if j else 1.86 - .1 * (i % 2)) for j in (0, 1) for i in range(9)], [(i, i + 1, i + 10, i + 9) for i in range(8)], 'ripe red', leafy=True, vary=0)
    m.prism([(-.2, 0), (.2, 0), (.26, .24), (.11, .12), (0, .28), (-.11, .12), (-.26, .24)], .04, (0, -1.06, 2.14), 'gold', vary=0)
