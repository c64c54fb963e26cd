"""Ivy, with what it has grown over; as wide as a yard wall is long."""
from _grow import *
from kit import *

ROOT, FRESH = 'assets/On_build/decoration/vegetation/', ('dark grass', 'light grass')


def ivy(name, budget=250):
    return model(ROOT + name, budget, scale=.45, many=True)


def cover(m, spots, size=.34, color=FRESH, facing=-90):
    """Leaves that hang like tiles before what they cover; each spot is (x, y, z)."""
    for i, (x, y, z) in enumerate(m.some(spots)):
        m.leaf((x, y, z), size * (1 + .25 * math.sin(i * 2.1)), size * .85, color, heading=facing + 55 * math.sin(i * 2.4), lift=-25, droop=45, blunt=.08, vary=.16)


@ivy('Ivy_01')
def carpet(m):
    for i, (x, y, luck) in enumerate(m.some(scatter(46, 2.9, 1.15, apart=.2, seed=2))):
        m.leaf((x, y, .03 + .1 * luck), .36, .3, FRESH, heading=i * 137, lift=30, droop=40, blunt=.08, vary=.15)
    m.tube([(-1.5, .2, .04), (-.5, -.2, .07), (.5, .25, .05), (1.5, -.1, .04)], .05, 'wood', sides=3)


@ivy('Ivy_02')
def ruined_wall(m):
    """The wall has been given up, the ivy has not."""
    for i, (x, h) in enumerate(((-1.35, .5), (-.82, .95), (-.28, 1.4), (.27, 1.15), (.8, .6), (1.33, .35))):
        m.box((.56, .42, h), (x, .1 + .02 * (i % 2), 0), (('dark stone', 'stone'), ('stone', 'light stone'))[i % 2], bevel=0)
    cover(m, [(-1.2 + .26 * i, -.14, .3 + .32 * (i * 3 % 4) * max(.25, 1 - abs(-1.1 + .26 * i) / 1.6)) for i in range(10)])
    cover(m, [(-.9 + .2 * i, -.12 + .2 * (i % 3), (.98, 1.0, 1.02, 1.42, 1.45, 1.2, 1.2, .7, .65)[i]) for i in range(9)])


@ivy('Ivy_03')
def willow_arch(m):
    """Two young willows, bound together by someone who liked someone."""
    for side in (-1, 1):
        m.tube([(side * 1.45, 0, 0), (side * 1.3, 0, 1.3), (side * .75, 0, 2.2), (0, 0, 2.5)], (.14, .08), 'wood', sides=5, caps=False)
    spots = []
    for i in range(30):
        t = math.pi * (i + .5) / 30
        spots.append((1.45 * math.cos(t) * (1.02 if i % 2 else .95), .14 * (-1) ** i, 2.5 * math.sin(t) ** .62 + .08))
    cover(m, spots, .4)
    m.ball((.22, .2, .16), (0, 0, 2.4), 'light red')


@ivy('Ivy_04')
def trellis(m):
    """A fan of laths that holds itself up."""
    for i in range(7):
        x = (i - 3) / 3
        m.beam((x * .5, .05, 0), (x * 1.5, .05, 2 - .35 * abs(x)), .06, 'light plaster', vary=0)
    for z, w in ((.6, .8), (1.2, 1.1)):
        m.beam((-w, .0, z), (w, .0, z), .06, 'light plaster', vary=0)
    spots = [(x * (.55 + .48 * z), -.05, z + .1) for z in (.35, .75, 1.15, 1.55) for x in (-.95, -.5, 0, .5, .9)]
    cover(m, spots, .38)


@ivy('Ivy_05')
def hedge(m):
    """So old that it stands without its fence; one picket still looks out."""
    for i in range(5):
        m.ball((.95, .72, 1.05 + .16 * (i % 2)), (-1.15 + .575 * i, .05, .52), ('dark grass', 'grass'), rough=.08)
    m.prism([(-.07, 0), (.07, 0), (.07, 1.3), (0, 1.4), (-.07, 1.3)], .05, (.55, -.02, 0), 'light plaster')
    cover(m, [(-1.4 + .165 * i, -.33 + .03 * (i % 2), .35 + .27 * (i * 3 % 4)) for i in range(18)], .33)


@ivy('Ivy_06')
def log(m):
    """A fallen trunk in bloom."""
    m.tube([(-1.5, .05, .26), (0, 0, .3), (1.45, -.05, .24)], (.56, .44), ('dark wood', 'wood'), sides=7)
    m.beam((.5, 0, .4), (.8, .2, .95), .13, 'wood')
    m.lathe([(.2, 0), (.18, .01)], (-1.505, .05, .26), 'light wood', sides=7, turn=(0, -90, 0), vary=0)
    cover(m, [(-1.1 + .17 * i, -.2 + .16 * (i % 3), .5 + .06 * (i % 3 == 1)) for i in range(14)], .34)
    for i in range(5):
        x = -1 + .46 * i
        bloom(m, (x, -.2 + .1 * (i % 2), .62), .22, ('light plaster', 'light plum')[i % 2], 'gold', 4)
