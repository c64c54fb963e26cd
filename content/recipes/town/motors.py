"""Where the town's vehicles are sold, filled and mended."""
from _street import *


@model('assets/models/town/dealership', 2800)
def dealership(m):
    """A showroom with a round wheel over the door; the yard lies before it."""
    m.box((14.4, 8.6, .25), (0, 0, 0), STONE, vary=0)
    m.box((13.4, 7.4, 4.4), (0, .2, .1), WALL, vary=0)
    m.box((13.8, 7.8, .5), (0, .2, 4.3), ('blue', 'blue'), vary=0, bevel=.08)
    m.hip((13, 7), (0, .2, 4.8), 2.2, ('blue', 'water'), rows=3, top=(7, 0), over=.5)
    for x in (-4.4, 4.4):
        showcase(m, 3.8, 2.6, (x, -3.5, .7), color='light plaster')
        awning(m, 4.4, 1.2, (x, -3.6, 4.2), ('blue', 'light plaster'), high=.5)
    m.house(4, 1.2, 5.6, 1.2, 'light plaster', at=(0, -3.4, .1))
    m.roof([(0, 7.1), (2, 5.85), (2.4, 5.55)], 1.7, ['blue'], at=(0, -3.4, 0), row=1.2, piece=2, trim='light wood')
    shopdoor(m, (0, -4, .25), width=1.9, height=2.5)
    with m.at(0, -4.12, 4.5):  # the sign: a tractor's wheel
        m.lathe([(1, 0), (1, .3), (.62, .3), (.62, .12), (0, .12)], (0, 0, 0), ('dark stone', 'dark soil'), sides=12, turn=(90, 0, 0),
                vary=0)
        for i in range(0 if m.far else 12):
            a = math.tau * i / 12
            m.box((.3, .34, .14), (math.cos(a), -.13, math.sin(a) - .07), 'dark soil', turn=(0, 0, 0))
        with m.part('Sign', glow=True):
            m.lathe([(.6, 0), (.34, .1), (.14, .1), (.14, .22), (0, .22)], (0, -.13, 0), ('dark gold', 'gold'), sides=10,
                    turn=(90, 0, 0))
    for side in (-1, 1):
        with m.at(side * 6.7, .2, turn=90 * side):
            for y in (-2, 2):
                m.window(1.7, 1.7, (y, 0, 1.3), 'light plaster')
    with m.at(turn=180):
        for x in (-4, 0, 4):
            m.window(1.7, 1.2, (x, -3.9, 2), 'light plaster')


@model('assets/models/town/dealer_counter', 900)
def counter(m):
    """The dealer's booth in the yard: a counter under its own little roof."""
    for x in (-1.5, 1.5):
        for y in (-.8, .9):
            m.box((.16, .16, 2.6), (x, y, 0), 'light wood')
    m.box((2.9, .7, 1), (0, -.6, 0), ('blue', 'water'), vary=0)
    m.box((3.2, .95, .12), (0, -.6, 1), 'light wood', bevel=.03)
    m.hip((3, 1.8), (0, 0, 2.6), 1.1, ('blue', 'water'), rows=2, top=(1, 0))
    m.box((.5, .35, .3), (-.8, -.6, 1.12), 'light plaster')
    m.ball((.16, .16, .16), (.6, -.75, 1.18), 'gold')
    m.lathe([(.24, 0), (.24, .06), (.08, .08), (.08, .6), (0, .6)], (0, .5, 0), 'dark wood', sides=7)
    m.lathe([(.28, 0), (.3, .12), (0, .12)], (0, .5, .6), 'red', sides=7)


@model('assets/models/town/barrier_post', 300)
def barrier_post(m):
    m.box((.5, .5, .18), (0, .3, 0), STONE)
    m.box((.36, .4, 1.25), (0, .3, .1), ('dark gold', 'gold'), bevel=.06)
    m.box((.46, .5, .12), (0, .3, 1.3), 'dark wood', bevel=.03)


@model('assets/models/town/barrier_arm', 200, grounded=False)
def barrier_arm(m):
    """Pivot at its origin, pointing to +x; the weight hangs on the other side."""
    for i in range(6):
        m.box((.8, .09, .16), (.2 + .8 * i, 0, -.08), 'ripe red' if i % 2 else 'light plaster', vary=.03)
    m.box((.5, .2, .36), (-.42, 0, -.18), 'dark stone', bevel=.05)


@model('assets/models/town/no_entry', 120, grounded=False)
def no_entry(m):
    """The disc that hangs on a barrier, toward whoever must not drive through; its middle is its origin."""
    m.lathe([(.4, 0), (.4, .03), (0, .03)], (0, 0, 0), 'light plaster', sides=14, turn=(90, 0, 0), vary=0)
    m.lathe([(.35, 0), (.35, .02), (0, .02)], (0, -.03, 0), 'ripe red', sides=14, turn=(90, 0, 0), vary=0)
    m.box((.48, .03, .13), (0, -.06, -.065), 'light plaster', vary=0, bevel=0)


@model('assets/models/town/parking_bay', 60, many=True)
def parking_bay(m):
    """Painted lines of one parking place, 3.5 x 7 m, open to the front."""
    for x in (-1.69, 1.69):
        m.box((.12, 6.8, .03), (x, 0, 0), 'light plaster', vary=0)
    m.box((3.26, .12, .03), (0, 3.34, 0), 'light plaster', vary=0)


@model('assets/models/town/gas_station', 2800)
def gas_station(m):
    """A kiosk and a broad canopy; the pumps stand under it as models of their own."""
    with m.at(0, 7.7):
        m.box((7.4, 4.4, .25), (0, 0, 0), STONE, vary=0)
        m.box((6.6, 3.6, 3.3), (0, .2, .1), WALL, vary=0)
        m.box((6.8, 3.8, .8), (0, .2, .1), ('red', 'light red'), vary=0)
        m.hip((6.6, 3.6), (0, .2, 3.4), 1.7, ('red', 'red'), rows=3, top=(3, 0))
        showcase(m, 2.6, 1.5, (-1.6, -1.6, 1.1), color='light plaster')
        shopdoor(m, (1.5, -1.6, .25), color=('red', 'light red'), frame='light plaster')
        awning(m, 3, 1, (-1.6, -1.65, 3.2), ('ripe red', 'light plaster'), high=.4)
        for side in (-1, 1):
            with m.at(side * 3.3, .2, turn=90 * side):
                m.window(1.3, 1.1, (0, 0, 1.3), 'light plaster')
    m.box((11, 2, .14), (0, -1.5, 0), STONE, vary=0)  # the island of the pumps
    for x in (-4.4, 4.4):
        with before(m):
            m.lathe([(.4, 0), (.34, .3), (.2, .5), (.2, 4.1), (.42, 4.5)], (x, -1.5, 0), ('light plaster', 'light plaster'), sides=8,
                    caps=False)
    with before(m):  # whoever sits high on a harvester is seen below it
        m.box((13, 6.4, .35), (0, -1.5, 4.4), 'light plaster', vary=0, bevel=.1)
        m.box((13.2, 6.6, .3), (0, -1.5, 4.72), ('red', 'light red'), vary=0, bevel=.1)
        m.box((9.5, 3.6, .3), (0, -1.5, 5), 'light plaster', vary=0, bevel=.1)
    with m.part('Fades_Bulb', glow=True):
        for x in (-3.5, 0, 3.5):
            m.box((1.4, .5, .08), (x, -1.5, 4.34), 'light gold', vary=0)
    with m.at(0, 7.9, 4.9):  # the sign, a drop: on the kiosk, which stays when the canopy gives way
        m.lathe([(1, 0), (.9, .3), (0, .3)], (0, 0, 0), ('light plaster', 'light plaster'), sides=10)
        with m.part('Sign', glow=True):
            m.lathe([(.3, 0), (.75, .4), (.72, .8), (.4, 1.3), (0, 2)], (0, 0, .25), ('ripe red', 'orange'), sides=9)


@model('assets/models/town/pump', 400)
def pump(m):
    m.box((.8, .55, .14), (0, 0, 0), STONE)
    m.box((.66, .44, 1.5), (0, 0, .1), ('red', 'light red'), bevel=.08)
    m.box((.52, .1, .5), (0, -.2, .95), 'light plaster', vary=0)
    with m.part('Sign', glow=True):
        m.ball((.42, .42, .42), (0, 0, 1.78), 'light gold', fine=True)
    m.box((.12, .3, .3), (.38, 0, .85), 'dark wood')
    with m.part('Hose'):  # gone while a tank is filled with it
        m.tube([(.36, .1, .5), (.62, .05, .25), (.6, -.02, .7), (.44, 0, 1.05)], .06, 'dark soil', sides=4)


@model('assets/models/town/workshop', 2900)
def workshop(m):
    """Two bays with their doors up, under a saw-toothed roof. One can look in, but the floor stays outside."""
    w, d = 14, 8
    m.box((w + .6, d + .6, .12), (0, 0, 0), STONE, vary=0)
    m.box((w, d - 2.6, 4.2), (0, 1.3, 0), ('dark brick', 'brick'), vary=0)
    for x in (-6.8, -2.1, 2.4, 6.8):
        m.box((.5 if abs(x) > 5 else .9, 2.7, 4.2), (x, -2.65, 0), ('dark brick', 'brick'), vary=0)
    m.box((w - .1, 2.6, .9), (0, -2.62, 3.35), ('brick', 'light brick'), vary=0)
    for x in (-4.5, .15, 4.7):
        m.planks((4, .12, .5), (x, -3.8, 2.95), 'light wood', board=1.3)
    for x in (-4.66, 0, 4.66):  # three teeth
        tooth = [(-2.33, 0), (2.33, 0), (2.33, .35), (-2.33, 2.1)]
        with m.at(x, 0, 4.2):
            m.prism(tooth, d, (0, -d / 2, 0), ('brick', 'light brick'), vary=0)
            m.skin([[(-2.55, y, 2.15), (-2.5, y, 2.42), (2.6, y, .5), (2.6, y, .25)][::-1] for y in (d / 2 + .3, -d / 2 - .3)],
                   ('blue', 'blue'), vary=.05)
    for x in (-4.4, .2, 4.6):
        with m.at(x, -.05):
            m.box((1.6, .3, 1), (-.8, -.1, 0), ('red', 'light red'), bevel=.04)
            m.box((1.7, .36, .1), (-.8, -.1, 1), 'dark wood')
            m.lathe([(.42, 0), (.42, .26), (.2, .26), (.2, 0)], (1.1, -.3, 0), 'dark soil', sides=9)
            m.lathe([(.42, 0), (.42, .26), (.2, .26), (.2, 0)], (1.1, -.3, .27), ('dark soil', 'dark stone'), sides=9)
    with m.at(0, -4.5, 4.6):  # the sign: a spanner
        board(m, 3.6, 1.3, (0, 0, -.6))
        with m.part('Sign', glow=True):
            spanner = [(-1.35, .1), (-1.05, -.05), (-1.05, .2), (-.85, .2), (-.85, -.1), (-.6, .02), (.7, .02), (.95, -.1),
                       (1.3, 0), (1.1, .13), (1.1, .27), (1.3, .4), (.95, .5), (.7, .38), (-.6, .38), (-.85, .5), (-1.2, .45)]
            m.prism(spanner[:1] + spanner[5:], .08, (0, -.2, -.15), ('light stone', 'light plaster'), vary=0)
    for side in (-1, 1):
        with m.at(side * w / 2, turn=90 * side):
            m.window(2.2, 1.1, (1.4 * side, 0, 2), 'light wood')
    barrel(m, (7.5, 1.5, 0))
    chimney(m, (5.6, 2.9, 4), 3.2, color=('dark brick', 'brick'))
