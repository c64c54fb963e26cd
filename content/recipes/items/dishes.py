"""Pictures of what is cooked."""
from _food import *



def plate(m, color=('light stone', 'light plaster')):
    turned(m, [(.45, 0), (.95, .12), (1, .17), (.88, .16), (.6, .09), (0, .09)], color, sides=18)


def bowl(m, soup, color=('blue', 'water')):
    turned(m, [(.35, 0), (.42, .06), (.78, .36), (.84, .58), (.76, .58), (.7, .46)], color, sides=18, caps=False)
    turned(m, [(.79, .55), (.4, .57), (0, .57)], soup, sides=18, caps=False, fade=[.8] * 54)


def glass(m, juice, fruit, size=.5):
    turned(m, [(.3, 0), (.33, .05), (.42, 1.1), (0, 1.08)], juice, sides=16, fade=lambda up: min(1, up * 1.6))
    turned(m, [(.42, 1.06), (.44, 1.2), (.4, 1.2), (.39, 1.08)], ('light water', 'light plaster'), sides=16, caps=False)
    m.tube([(.05, .05, .9), (.2, .1, 1.5), (.42, .12, 1.62)], .07, ('ripe red', 'light plaster'), sides=6)
    with m.at(.52, -.42, 0, size=size):
        fruit(m)


def chunks(m, colors, radius=.5, z=.5, count=9, size=.24):
    for i in range(count):
        x, y, _ = spiral(i, radius * math.sqrt((i + .5) / count), 0)
        m.ball((size, size, size * .7), (x, y, z + .04), colors[i % len(colors)], rough=.1)


def herb(m, at, color=LEAF):
    for turn in (0, 120, 240):
        m.leaf(at, .2, .11, color, heading=turn, lift=20, droop=40, blunt=.1)


def egg(m, at):
    x, y, z = at
    m.ball((.78, .66, .12), at, WHITE, fine=True, rough=.08, vary=0)
    m.ball((.3, .3, .24), (x + .04, y - .02, z + .06), GOLD, fine=True, vary=0)


def dish(name, view=(.25, -1, .75)):
    return icon(f'dishes/dish_{name}', view=view)


@dish('fried_egg')
def fried_egg(m):
    plate(m)
    egg(m, (-.22, .1, .15))
    egg(m, (.28, -.2, .17))
    herb(m, (.5, .34, .16))


@dish('bacon_eggs')
def bacon_eggs(m):
    plate(m)
    egg(m, (-.25, .12, .15))
    for y, color in ((-.3, 'ripe red'), (-.38, 'light pink'), (-.46, 'dark ripe red')):
        m.tube([(-.1, y, .18), (.15, y - .06, .24), (.35, y + .04, .18), (.62, y + .02, .24)], (.13, .13), color, sides=4, vary=0)
    herb(m, (.5, .3, .16))


@dish('bacon_sandwich', view=(.35, -1, .35))
def bacon_sandwich(m):
    plate(m)
    for z, color, size in ((.12, TOAST, (1.2, 1, .2)), (.32, LEAF, (1.3, 1.08, .07)), (.39, ('dark ripe red', 'ripe red'), (1.24, .9, .1)),
                           (.49, GOLD, (1.22, 1.02, .06)), (.55, TOAST, (1.2, 1, .26))):
        m.box(size, (0, 0, z), color, bevel=.05, vary=.03)
    m.beam((0, 0, .7), (0, 0, 1.15), .05, 'light wood')
    m.ball((.18, .18, .2), (0, 0, 1.15), RED, fine=True)


@dish('corn_bread')
def corn_bread(m):
    plate(m)
    for x, y, z, turn in ((-.3, .15, .1, 8), (.34, .1, .1, -12), (0, -.2, .5, 30)):
        m.box((.6, .55, .4), (x, y, z), ('dark gold', 'gold'), bevel=.06, turn=(0, 0, turn), vary=.05)
        m.box((.62, .57, .08), (x, y, z + .36), ('light soil', 'light wood'), bevel=.03, turn=(0, 0, turn), vary=0)


@dish('wheat_meal')
def wheat_meal(m):
    bowl(m, ('dark gold', 'light gold'), ('light wood', 'wood'))
    chunks(m, [('gold', 'light gold'), ('dark gold', 'gold')], z=.52, count=14, size=.17)
    with m.at(.3, .2, .4, size=.55):
        wheat(m)


@dish('milk_porridge')
def milk_porridge(m):
    bowl(m, WHITE, ('red', 'light red'))
    for i in range(5):
        globe(m, (.2, .18), (*spiral(i, .28, .46)[:2], .5), RED if i % 2 else PLUM, sides=8, rings=4)
    herb(m, (0, 0, .62))


@dish('potato_stew')
def potato_stew(m):
    bowl(m, ('dark orange', 'orange'), ('dark brick', 'brick'))
    chunks(m, [('light wood', 'light gold'), ('dark orange', 'orange'), ('light wood', 'light gold'), LEAF], z=.54)


@dish('meat_stew')
def meat_stew(m):
    bowl(m, ('dark brick', 'brick'), ('dark stone', 'stone'))
    chunks(m, [('dark soil', 'light soil'), ('dark orange', 'orange'), ('soil', 'light soil'), ('light wood', 'light gold')], z=.54)
    herb(m, (.1, -.1, .66))


@dish('tomato_soup')
def tomato_soup(m):
    bowl(m, ('dark ripe red', 'ripe red'), WHITE)
    turned(m, [(.32, .58), (.2, .585), (0, .585)], WHITE, sides=12, caps=False)
    herb(m, (0, 0, .6))


@dish('pork_steak', view=(.2, -1, .9))
def pork_steak(m):
    plate(m)
    with m.at(-.1, -.35, .16):
        outline = [(.6 * math.cos(a) * (1 + .14 * math.sin(2 * a)), .42 * math.sin(a)) for a in (math.tau * i / 14 for i in range(14))]
        m.skin([[(x, .45 + y, z) for x, y in outline] for z in (0, .2)], ('light soil', 'light brick'), vary=0)
        for x in (-.3, 0, .3):
            m.beam((x - .1, .2, .21), (x + .1, .7, .21), (.07, .03), 'dark soil', vary=0)
    for x, y in ((.62, .1), (.55, -.25), (.66, -.08)):
        m.ball((.24, .24, .2), (x, y, .24), ('light wood', 'light gold'), fine=True)
    herb(m, (.5, .36, .16))


@dish('roast_chicken', view=(.3, -1, .5))
def roast_chicken(m):
    plate(m)
    with m.at(0, 0, .1, size=.95):
        roast(m, ('dark orange', 'light orange'))
    for x in (-.7, .74):
        herb(m, (x, -.25, .2))


@dish('lamb_roast', view=(.3, -1, .5))
def lamb_roast(m):
    plate(m)
    with m.at(-.1, 0, .55):
        turned(m, [(0, -.5), (.3, -.42), (.4, -.1), (.27, .3), (.12, .55), (.1, .8)], ('soil', 'light brick'), turn=(0, 62, 0))
        turned(m, [(.085, .76), (.085, 1), (.15, 1.08), (0, 1.16)], WHITE, turn=(0, 62, 0), sides=8)
    for x in (-.55, .1, .5):
        m.ball((.26, .26, .22), (x, -.56, .24), ('light wood', 'light gold'), fine=True)
    herb(m, (-.2, -.62, .3))


@dish('apple_pie', view=(.3, -1, .6))
def apple_pie(m):
    turned(m, [(.7, 0), (.95, .3), (1, .3), (1, .38), (.86, .42), (0, .46)], ('light soil', 'light gold'), sides=18)
    for i in range(4):
        x = -.6 + .4 * i
        reach = math.sqrt(max(0, .78 - x * x))
        m.beam((x, -reach, .46), (x, reach, .46), (.14, .08), TOAST)
        m.beam((-reach, x, .49), (reach, x, .49), (.14, .08), TOAST)
    with m.at(.62, -.72, 0, size=.52):
        apple(m)


@dish('fruit_bowl', view=(.2, -1, .5))
def fruit_bowl(m):
    bowl(m, WHITE, ('wood', 'light wood'))
    for fruit, x, y, z, size in ((apple, -.38, 0, .42, .6), (mango, .38, .05, .42, .55), (grape, .02, -.34, .32, .46), (apple, 0, .25, .6, .55)):
        with m.at(x, y, z, size=size):
            fruit(m)
    with m.at(.05, .3, .85, size=.55):
        banana(m)


@dish('roasted_sunflower')
def roasted_sunflower(m):
    bowl(m, ('dark soil', 'soil'), ('dark gold', 'gold'))
    for i in range(24):
        x, y, _ = spiral(i, .62 * math.sqrt((i + .5) / 24), 0)
        m.berry((.1, .24), (x, y, .56 + .1 * (1 - i / 24)), ('dark soil', 'light plaster'), turn=(75, 0, i * 70), vary=.2)


@dish('coconut_snack')
def coconut_snack(m):
    for x, y, turn in ((-.5, .2, 0), (.52, .05, 0)):
        turned(m, [(0, 0), (.32, .07), (.49, .34), (.5, .44)], ('dark soil', 'light soil'), at=(x, y, 0), sides=14, caps=False)
        turned(m, [(.5, .44), (.42, .44), (.25, .24), (0, .18)], WHITE, at=(x, y, 0), sides=14, caps=False)
    for i in range(4):
        m.box((.5, .14, .1), (-.25 + .2 * i, -.55 - .05 * (i % 2), .05), WHITE, bevel=.03, turn=(0, 0, 25 * i))


@dish('sunflower_oil', view=(.25, -1, .3))
def sunflower_oil(m):
    turned(m, [(.34, 0), (.38, .06), (.38, .85), (.14, 1.25), (.13, 1.5)], ('dark gold', 'light gold'), sides=14)
    turned(m, [(.17, 1.46), (.17, 1.64), (0, 1.66)], ('grass', 'light grass'), sides=12)
    with m.at(0, -.46, .48, size=.46):
        sunflower(m)


for name, juice, fruit, size in (('apple_juice', ('dark gold', 'light gold'), apple, .55), ('grape_juice', PLUM, grape, .48),
                                 ('watermelon_juice', RED, melon, .5), ('banana_smoothie', ('light gold', 'light plaster'), banana, .5)):
    dish(name, view=(.2, -1, .35))(lambda m, juice=juice, fruit=fruit, size=size: glass(m, juice, fruit, size))
