"""Where players make things: the cauldron over its fire, what burns there, and the sewing table."""
from kit import *
from styles import style

FOLDER = 'assets/models/farm/Props/crafting/'
IRON = ('dark stone', 'stone')


@model(FOLDER + 'cauldron', 500, scale=1.8)
def cauldron(m):
    """The pot is open: what simmers stands 1.15 m high and is 1.1 m wide; the fire has the room below it."""
    for i in range(9):
        a = math.tau * i / 9
        m.ball((.36, .3, .28), (.72 * math.cos(a), .72 * math.sin(a), .08), ('stone', 'light stone', 'dark stone')[i % 3], rough=.1)
    outside = [(.2, .62), (.5, .72), (.66, .95), (.64, 1.14), (.7, 1.2), (.7, 1.26)]
    inside = [(.6, 1.26), (.585, 1.1), (.5, .9), (0, .84)]
    if m.far:  # fewer rings, but round: it fills a good part of the picture for whoever cooks
        m.lathe([*outside[::2], outside[-1], inside[0], inside[-1]], (0, 0, 0), IRON, sides=20, caps=False, vary=0)
    else:
        m.lathe([*outside, *inside], (0, 0, 0), IRON, sides=12, caps=False, vary=0)
    m.lathe([(0, .62), (.2, .62)][::-1], (0, 0, 0), 'dark stone', sides=12, caps=False, vary=0)
    for i in range(3):  # on three legs that stand outside the flames
        a = math.tau * i / 3 + .52
        x, y = math.cos(a), math.sin(a)
        m.tube([(.52 * x, .52 * y, .78), (.64 * x, .64 * y, .5), (.6 * x, .6 * y, 0)], (.12, .08), 'dark stone', sides=5, vary=0)
    for side in (-1, 1):
        m.tube([(side * .66, -.13, 1.1), (side * .82, -.08, 1.13), (side * .82, .08, 1.13), (side * .66, .13, 1.1)], .045, 'dark gold', sides=4, vary=0)
    m.beam((.28, .3, 1.15), (.62, .62, 1.72), .055, ('wood', 'light wood'), vary=0)  # a spoon that is never cleared away
    m.ball((.12, .09, .14), (.63, .63, 1.74), 'light wood', vary=0)


def billet(m, a, b, thick, bark, cut):
    m.tube([a, b], thick, bark, sides=6, vary=.06, caps=False)
    for end, other in ((a, b), (b, a)):
        way = (Vector(end) - Vector(other)).normalized()
        turn = way.to_track_quat('Z', 'Y')
        m.add([Vector(end) + turn @ Vector((thick / 2 * math.cos(t), thick / 2 * math.sin(t), 0)) for t in (math.tau * i / 6 for i in range(6))], [range(6)], cut, vary=0)


def fuel(m, bark, cut):
    """Five billets leaning together, as the fire wants them; the middle lies at the origin."""
    for i in range(5):
        a = math.tau * i / 5
        billet(m, (.95 * math.cos(a), .95 * math.sin(a), -1.62), (.12 * math.cos(a + .5), .12 * math.sin(a + .5), -1), .34, bark, cut)


@model(FOLDER + 'wood_log_pile', 200, grounded=False, picture='')
def logs(m):
    fuel(m, ('dark wood', 'wood'), 'light wood')


@model(FOLDER + 'charcoal_logs', 200, grounded=False, picture='')
def charcoal(m):
    fuel(m, ('dark soil', 'dark stone'), 'dark orange')
    with m.part('Embers', glow=True):
        for x, y in ((0, 0), (.3, .1), (-.2, .25), (-.1, -.3)):
            m.berry((.2, .12), (x, y, -1.55), ('dark orange', 'light orange'), vary=0)


@model(FOLDER + 'vintage_sewing', 500, scale=1.8)
def sewing(m):
    """A treadle table with its black and gold machine; a half-finished shirt hangs over the edge."""
    s = style('')
    for x in (-.5, .5):
        for y in (-.22, .22):
            m.beam((x * 1.08, y * 1.1, 0), (x * .92, y, .74), .055, IRON, vary=0)
        m.beam((x, -.24, .12), (x, .24, .12), .05, 'dark stone', vary=0)
        m.tube([(x, -.2, .15), (x * .96, 0, .4), (x, .2, .15)], .035, 'dark gold', sides=4, vary=0)
    m.box((.5, .34, .035), (0, 0, .14), 'dark stone', vary=0)  # the treadle
    with m.at(.36, .2, .42):
        m.skin([[(r * math.cos(a), y, r * math.sin(a)) for a in (math.tau * i / 10 for i in range(10))] for r, y in ((.2, -.02), (.2, .02))], 'dark stone', vary=0)
    m.planks((1.35, .62, .06), (0, 0, .74), s.wood, board=.68, bevel=.02)
    for x in (-.52, .52):
        m.box((.26, .5, .14), (x, 0, .61), s.second, vary=0)
        m.berry((.045, .045), (x, -.27, .68), 'gold', vary=0)
    dark = ('dark soil', 'dark stone')
    m.box((.56, .2, .05), (0, .04, .8), dark, vary=0, bevel=.015)
    m.box((.12, .13, .3), (.2, .04, .84), dark, vary=0, bevel=.02)
    m.box((.47, .12, .1), (.015, .04, 1.1), dark, vary=0, bevel=.03)
    m.box((.09, .12, .22), (-.2, .04, .94), dark, vary=0, bevel=.02)
    m.beam((-.2, .04, .95), (-.2, .04, .85), .014, 'light stone', vary=0)
    m.box((.26, .125, .02), (0, .04, 1.14), 'gold', vary=0, bevel=0)
    with m.at(.3, .04, 1.13):
        m.skin([[(x, r * math.cos(a), r * math.sin(a)) for a in (math.tau * i / 8 for i in range(8))] for r, x in ((.1, 0), (.1, .035))], 'dark gold', vary=0)
    m.lathe([(.03, 0), (.03, .09)], (.06, .04, 1.2), 'ripe red', sides=6, vary=0)
    # The shirt: under the needle, over the edge.
    m.add([(-.46, -.12, .815), (-.02, -.12, .815), (-.02, -.33, .82), (-.46, -.33, .82), (-.44, -.36, .48), (-.05, -.36, .52)],
          [(3, 2, 1, 0), (4, 5, 2, 3)], ('water', 'light water'), leafy=True, vary=0)
    for x, z in ((-.36, .62), (-.15, .7)):
        m.add([(x, -.365, z), (x + .1, -.365, z - .01), (x + .1, -.365, z + .09), (x, -.365, z + .1)], [range(4)], 'light red', vary=0, leafy=True)
