"""Where the town buys and sells: supermarket, tailor, wholesale and the stalls of the market."""
from _street import *


@model('assets/models/town/supermarket', 3050)
def supermarket(m):
    """A long hall under three gables; the loading dock is at its back."""
    m.box((15.4, 11.4, .3), (0, 0, 0), STONE, vary=0)
    m.box((14.6, 10.4, 4.3), (0, .2, .2), WALL, vary=0)
    m.box((14.8, 10.6, .9), (0, .2, .2), ('dark brick', 'brick'), vary=0)
    for x in (-4.9, 0, 4.9):
        with m.at(x, .2):
            m.house(4.6, 10.46, .2, 2.1, WALL, at=(0, 0, 4.3))
            m.roof([(0, 6.65), (2.3, 4.55), (2.62, 4.25)], 11.2, ['dark grass', 'grass', 'dark grass'], row=1.2, piece=1.9,
                   trim='light wood')
            if x:
                m.window(1.2, 1, (0, -5.2, 4.7), 'light wood')
    m.box((15, .4, .35), (0, -5.1, 4.05), 'light wood', vary=0, bevel=.05)
    for x in (-4.9, 4.9):
        showcase(m, 3.9, 1.8, (x, -5, 1.3))
        awning(m, 4.6, 1.7, (x, -5.1, 4), ('grass', 'light plaster'))
        for i in range(4):
            fruits = (('ripe red', 'light red'), ('dark orange', 'orange'), ('grass', 'light grass'), ('dark gold', 'gold'))
            crates(m, (x - 1.4 + .93 * i, -5.75, .3), fruits[i])
    shopdoor(m, (-.65, -5, .3), color=('dark grass', 'grass'))
    shopdoor(m, (.65, -5, .3), color=('dark grass', 'grass'))
    awning(m, 3.4, 1.5, (0, -5.15, 3.7), ('light plaster', 'grass'))
    basket(m, (0, -5.35, 4.45))
    with m.at(turn=180):  # the dock for the farmers' trucks
        m.box((6, 2.2, 1), (2.4, -5.9, 0), ('dark stone', 'stone'), vary=0)
        m.box((4.4, .1, 2.9), (2.4, -5.05, 1), 'light wood', vary=0)
        m.planks((4, .06, 2.7), (2.4, -5.15, 1), 'blue', board=1)
        m.window(1.6, 1, (-3.6, -5, 2), 'light wood')
        barrel(m, (-6, -5.6, .25))
        for spot in ((-.1, -5.6, 1), (.2, -6.4, 1)):
            m.box((.9, .8, .7), spot, 'light wood', vary=.15)


def basket(m, at):
    """The sign: a basket full of vegetables, as large as a cart."""
    with m.at(*at):
        m.lathe([(.75, 0), (1.05, .8), (1.15, .85), (1.15, 1), (0, 1)], (0, 0, 0), ['light wood', 'wood'] * 5, sides=10)
        with m.part('Sign', glow=True):
            m.ball((.75, .75, .7), (-.45, -.2, 1.2), ('dark ripe red', 'ripe red'))
            m.ball((.8, .8, .72), (.4, -.25, 1.22), ('dark orange', 'orange'))
            m.ball((.7, .7, .7), (0, .35, 1.4), ('grass', 'light grass'))
            for turn, lift in ((60, 60), (100, 75), (140, 50)):
                m.leaf((0, 0, 1.5), 1.1, .36, ('grass', 'light grass'), heading=turn, lift=lift, droop=40)


@model('assets/models/town/tailor', 2400)
def tailor(m):
    """The clothes shop: narrow, tall and lilac, with a dress in the window."""
    m.foot(6.6, 7.4, height=.5)
    m.house(6.6, 7.4, 6.1, 3.4, ('light plum', 'light plaster'))
    m.roof([(0, 9.6), (3.3, 6.15), (3.75, 5.7)], 8.4, ['blue', 'blue', 'dark water'], row=1.1, piece=1.5, trim='light plaster')
    m.box((6.9, 7.7, .25), (0, 0, 3.25), 'light plaster', vary=0)
    showcase(m, 2.6, 1.9, (-1.5, -3.7, .9), color='light plaster')
    shopdoor(m, (1.6, -3.7, .15), color=('plum', 'light plum'), frame='light plaster')
    awning(m, 6.4, 1.4, (0, -3.8, 3.3), ('light plum', 'light plaster'), high=.6)
    for x in (-1.6, 1.6):
        m.window(1.1, 1.5, (x, -3.7, 4.1), 'light plaster', shutters='plum', flowers=True)
    m.window(.9, 1, (0, -3.7, 6.9), 'light plaster')
    with m.at(0, -4.25, 3.5):  # the sign: a shirt
        m.beam((0, .5, 1.25), (0, -.55, 1.25), .1, 'dark wood')
        with m.part('Sign', glow=True):
            shirt = [(-.28, 0), (.28, 0), (.3, .6), (.48, .44), (.62, .64), (.3, .98), (.12, .9), (-.12, .9), (-.3, .98),
                     (-.62, .64), (-.48, .44), (-.3, .6)]
            with m.at(turn=90):
                m.prism(shirt, .14, (-.1, -.07, .2), ('light red', 'gold'), vary=0)
    for side in (-1, 1):
        with m.at(side * 3.3, turn=90 * side):
            for z in (1.1, 4.1):
                m.window(1.1, 1.5, (-1.4 * side, 0, z), 'light plaster')
    with m.at(turn=180):
        m.window(1.1, 1.5, (-1, -3.7, 4.1), 'light plaster')
        m.box((1.3, .1, 2.2), (1.4, -3.8, 0), 'plum')
    chimney(m, (1.9, 1.8, 6.2), 3)


@model('assets/models/town/wholesale', 2600)
def wholesale(m):
    """A timber warehouse with a hoist over its gate, for whoever buys by the sack."""
    w, d = 9.6, 9
    m.foot(w, d, height=.6, gap=(0, 3.4))
    m.house(w, d, 4.6, 3.7, ('light wood', 'light wood'))
    m.roof([(0, 8.45), (4.8, 4.65), (5.3, 4.2)], d + 1.2, ['brick', 'brick', 'dark brick'], row=1.15, piece=1.6,
           trim='dark wood')
    timber(m, w, 4.6, (0, -d / 2, 0), floors=(3.3,))
    for side in (-1, 1):
        with m.at(side * w / 2, turn=90 * side):
            timber(m, d, 4.6, (0, 0, 0), floors=(2.4,), braces=False)
            for y in (-2.4, 2.4):
                m.window(1.3, 1.1, (y, -.02, 2.8), 'dark wood')
    m.box((3.7, .1, 3.2), (0, -d / 2 - .1, 0), 'dark wood', vary=0)
    for side in (-1, 1):
        m.planks((1.6, .12, 2.9), (side * 2.35, -d / 2 - .25, .1), 'light red', board=.8)
        m.beam((side * 1.7, -d / 2 - .36, .5), (side * 3, -d / 2 - .36, 2.6), (.06, .18), 'light plaster')
    m.box((3.1, .04, 2.8), (0, -d / 2 - .2, .05), 'dark soil', vary=0)  # the dark inside
    m.box((1.7, .1, 1.6), (0, -d / 2 - .1, 5.3), 'dark wood', vary=0)
    m.box((1.4, .08, 1.35), (0, -d / 2 - .2, 5.4), ('dark gold', 'gold'), bevel=.03)
    m.beam((0, -d / 2, 7.5), (0, -d / 2 - 1.9, 7.5), (.24, .26), 'dark wood')
    m.tube([(0, -d / 2 - 1.6, 7.4), (0, -d / 2 - 1.6, 4.4)], .05, 'light wood', sides=3)
    m.ball((.8, .7, .9), (0, -d / 2 - 1.6, 4), ('light wood', 'plaster'), rough=.08)
    with m.part('Sign', glow=True):  # an ear of wheat on the gable
        if m.far:  # its outline: of the grains only the topmost would be left
            m.add([(3.1 + x, -d / 2 - .28, z) for x, z in ((0, 3.3), (.42, 3.6), (.34, 4.5), (0, 5), (-.34, 4.5), (-.42, 3.6))], [range(6)],
                  ('dark gold', 'gold'), leafy=True)
        for i in range(0 if m.far else 4):
            for side in (-1, 1):
                m.berry((.26, .5), (side * .23 + 3.1, -d / 2 - .28, 3.55 + .26 * i), ('dark gold', 'gold'), turn=(0, side * 32, 0))
        if not m.far:
            m.berry((.26, .55), (3.1, -d / 2 - .28, 4.75), ('dark gold', 'gold'))
    for i, (x, y, luck) in enumerate(scatter(7, 2.6, 1.2, apart=.75, seed=5)):
        m.ball((.85, .7, .62), (-3.4 + x * .8, -d / 2 - 1 + y * .6, .3), ('light wood', 'plaster'), rough=.08, turn=(0, 0, i * 40))
    barrel(m, (4, -d / 2 - .8, 0))
    barrel(m, (3.2, -d / 2 - .7, 0), size=.85)


def stall(m, colors, goods):
    """A market stall: four posts, a striped roof and a counter heaped with goods."""
    for x in (-1.45, 1.45):
        for y, high in ((-.95, 2.35), (.95, 2.7)):
            m.box((.13, .13, high), (x, y, 0), 'light wood')
    m.box((3.1, 1.1, .85), (0, -.35, 0), ('wood', 'light wood'), vary=.05)
    m.box((3.3, 1.35, .12), (0, -.4, .85), 'light wood', bevel=.03)
    if not m.far:
        m.planks((3, .08, .6), (0, -.94, .12), colors[0], board=.6)
    striped(m, 3.5, 2.5, (0, 1.2, 2.95), colors, high=.55)
    for i, (x, color) in enumerate(zip((-1.05, 0, 1.05), goods)):
        with m.at(x, -.4, .97):
            m.box((.9, .85, .16), (0, 0, 0), 'wood')
            m.ball((.86, .8, .5), (0, 0, .14), color, rough=.1)
            for k in range(0 if m.far else 5):
                m.berry((.24, .24), spiral(k, .24, .34 - .02 * k), color)
    for x in (-1, .9):
        m.box((.7, .5, .4), (x, 1, 0), 'light wood', vary=.15)


FRUIT = {'red': ('dark ripe red', 'ripe red'), 'orange': ('dark orange', 'orange'), 'gold': ('dark gold', 'gold'),
         'green': ('grass', 'light grass'), 'plum': ('dark plum', 'plum'), 'bread': ('light soil', 'light wood')}
for number, cloth, goods in ((1, 'red', ('red', 'green', 'gold')), (2, 'blue', ('plum', 'orange', 'green')),
                             (3, 'dark gold', ('bread', 'bread', 'gold'))):
    model(f'assets/models/town/stall_{number}', 700)(
        lambda m, cloth=cloth, goods=goods: stall(m, (cloth, 'light plaster'), [FRUIT[g] for g in goods]))
