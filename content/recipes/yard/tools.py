"""Tools that were put down just now, and two forges."""
from _yard import *
from kit import *
from styles import style


def thing(name, budget=300):
    return model(PROPS + name, budget)


def rail(m, wide):
    """What the tools lean on."""
    for x in (-wide / 2, wide / 2):
        m.beam((x, .16, 0), (x, .16, .85), .08, 'dark wood')
    m.beam((-wide / 2 - .08, .16, .8), (wide / 2 + .08, .16, .8), .07, 'wood')


@thing('Rake_01', 200)
def iron_rake(m):
    """Lies with its teeth down, as it should."""
    m.beam((-.75, 0, .05), (.62, .02, .08), .045, ('wood', 'light wood'))
    m.beam((.62, -.26, .09), (.62, .3, .09), .04, IRON, vary=0)
    for i in range(8):
        m.beam((.625, -.235 + .072 * i, .1), (.65, -.235 + .072 * i, 0), .02, 'stone', vary=0)
    for i in range(5):
        m.leaf((.5 - .05 * i, -.2 + .1 * i, .01), .16, .11, (('dark orange', 'light orange'), ('dark gold', 'light gold'))[i % 2], heading=i * 70, lift=15, droop=30)


@thing('Rake_02', 250)
def hay_rake(m):
    """All of wood; it stands in a post with a fork on top. One tooth is new."""
    m.beam((0, .1, 0), (0, .1, .9), .1, 'dark wood')
    m.beam((-.03, -.05, 0), (0, .05, 1.55), .045, ('wood', 'light wood'))
    m.beam((-.36, .05, 1.55), (.36, .05, 1.55), .055, 'light wood')
    for i in range(7):
        m.beam((-.3 + .1 * i, .05, 1.56), (-.3 + .1 * i, -.1, 1.5), .025, 'light plaster' if i == 4 else 'wood', vary=0)
    for side in (-1, 1):
        m.beam((0, .045, 1.25), (side * .22, .05, 1.54), .025, 'wood', vary=0)
    m.rock((.3, .26, .14), (.05, .1, 0), 'stone')


@thing('Shovel_01', 200)
def shovel(m):
    """Stuck in a molehill; the mole looks out."""
    m.lathe([(.42, 0), (.26, .16), (0, .25)], (0, 0, 0), ('dark soil', 'soil'), sides=8)
    m.beam((.02, 0, .35), (.12, 0, 1.15), .045, ('wood', 'light wood'))
    m.beam((.12, -.1, 1.17), (.12, .1, 1.17), .045, 'wood')
    m.prism([(-.02, .1), (.02, .1), (.05, .48), (.01, .5)], .24, (0, -.12, 0), IRON, vary=0)
    m.ball((.15, .15, .17), (-.2, -.12, .2), 'dark stone')
    m.berry((.05, .05), (-.23, -.2, .2), 'pink', vary=0)


def spade(m, x, lean, blade, color):
    m.beam((x, -.12, .06), (x + lean, .12, 1.25), .042, ('wood', 'light wood'))
    if blade == 'spade':
        m.prism([(-.09, .08), (-.04, 0), (.04, 0), (.09, .08), (.09, .3), (-.09, .3)], .025, (x, -.14, 0), color, turn=(-11, 0, 0), vary=0)
    elif blade == 'fork':
        for k in (-1, 0, 1):
            m.beam((x + .06 * k, -.13, 0), (x + .06 * k, -.09, .26), .02, color, vary=0)
        m.beam((x - .075, -.09, .26), (x + .075, -.09, .26), .03, color, vary=0)
    elif blade == 'hoe':
        m.box((.2, .03, .16), (x, -.16, 0), color, vary=0)
    elif blade == 'broom':
        m.lathe([(.14, 0), (.05, .3), (.04, .34)], (x, -.1, 0), STRAW, sides=7, turn=(-8, 0, 0))


@thing('fantasy/Tools_03')
def garden_tools(m):
    rail(m, .9)
    for x, lean, blade in ((-.34, .03, 'spade'), (-.1, -.02, 'fork'), (.14, .04, 'hoe'), (.37, -.03, 'broom')):
        spade(m, x, lean, blade, ('dark stone', 'light stone'))
    m.ball((.16, .16, .12), (.48, .16, .9), 'light red')  # a glove


@thing('fantasy/Tools_04', 350)
def wood_tools(m):
    """A chopping block with the axe in it, a saw and a mallet."""
    m.lathe([(.34, 0), (.28, .12), (.27, .5)], (0, 0, 0), [('dark wood', 'wood'), ('dark wood', 'light soil')], sides=9, caps=False)
    m.lathe([(.27, .5), (.14, .505), (0, .505)], (0, 0, 0), ('light wood', 'light gold/light wood'), sides=9, caps=False, vary=0)
    m.beam((.03, 0, .6), (.5, -.1, .98), .045, ('wood', 'light wood'))
    m.prism([(-.05, 0), (.05, .02), (.08, .18), (-.08, .2), (-.1, .02)], .05, (.02, -.03, .46), IRON, vary=0)
    with m.at(-.42, -.2, 0, turn=14):
        m.add([(-.26, 0, .1), (.26, 0, .04), (.26, 0, .1), (-.26, 0, .26)], [range(4)], 'light stone', leafy=True, vary=0, turn=(-14, 0, 0))
        m.box((.12, .05, .2), (-.31, 0, .08), 'red')
    m.beam((.2, -.42, .06), (.5, -.36, .06), .04, 'light wood')
    m.box((.13, .22, .12), (.2, -.42, 0), 'wood')
    for i in range(5):
        m.box((.12, .05, .03), (.4 * math.cos(i * 1.1 - 2.4), .45 * math.sin(i * 1.1 - 2.4), 0), 'light wood', turn=(0, 0, i * 50), bevel=0)


def anvil(m, x, y, z):
    m.box((.3, .2, .07), (x, y, z), IRON, vary=0)
    m.box((.16, .12, .1), (x, y, z + .06), IRON, vary=0)
    m.prism([(-.2, 0), (.2, 0), (.22, .12), (-.22, .12), (-.42, .1)], .16, (x, y - .08, z + .15), ('stone', 'light stone'), vary=0)


@thing('fantasy/Blacksmith_01', 400)
def smiths_place(m):
    """An anvil on its block, a horseshoe still red, a bucket that hisses."""
    m.lathe([(.28, 0), (.24, .1), (.24, .42)], (0, 0, 0), ['dark wood', 'wood'], sides=8)
    anvil(m, 0, 0, .42)
    with m.part('Glow', glow=True):
        m.tube([(.08 + .07 * math.cos(a), .07 * math.sin(a), .71) for a in (.6 + 5.1 * i / 6 for i in range(7))], .03, ('dark orange', 'light orange'), sides=4, vary=0)
    m.beam((-.08, -.02, .72), (-.42, -.16, .86), .035, 'light wood', vary=0)
    m.box((.07, .15, .08), (-.06, -.01, .69), 'dark stone', vary=0)
    staves(m, (.5, -.2, 0), .18, 0, .32, ['wood', 'light wood'], (.06, .24), 8, open_top=True)
    m.lathe([(.15, .26), (0, .265)], (.5, -.2, 0), 'light water', sides=8, caps=False, vary=0)


@thing('fantasy/Blacksmith_02', 600)
def forge(m):
    s = style('fv_')
    m.box((1.25, .85, .72), (0, 0, 0), ('dark stone', 'stone'), bevel=.03)
    for i in range(5):
        for z in (.06, .36):
            m.box((.21, .05, .24), (-.48 + .24 * i + .025 * (z > .3), -.42, z), ('light stone', 'stone')[i % 2], vary=.08, bevel=0)
    m.box((1.35, .95, .1), (0, 0, .72), ('light stone', 'light stone'))
    m.skin([[(x * w, y * d + o, z) for x, y in ((1, 1), (-1, 1), (-1, -1), (1, -1))] for w, d, o, z in ((.56, .4, .02, 1.35), (.2, .18, .14, 1.85), (.17, .16, .14, 2.5))], ('brick', 'light brick'))
    for x in (-.5, .5):
        for y in (-.34, .36):
            m.box((.09, .09, .55), (x, y, .82), s.second)
    for i in range(7):
        m.rock((.17, .15, .13), (.26 * math.cos(i * 2.4) * (i > 0), .18 * math.sin(i * 2.4) * (i > 0), .81), 'dark soil')
    flames(m, (0, 0, .84), .36)
    with m.at(.86, .1, .5):
        m.skin([[(x, r * math.cos(a), r * 1.1 * math.sin(a)) for a in (math.tau * i / 8 for i in range(8))] for x, r in ((-.2, .04), (-.1, .14), (.05, .24), (.1, .24))], ('dark wood', 'light soil'))
        m.beam((.08, 0, .2), (.3, 0, .36), .045, 'light wood')
        m.beam((0, 0, -.1), (0, 0, -.5), .09, 'wood')
