"""Pictures of goods, materials, tiles, tools, animals and buildings; the last are the game's own models."""
# reads: made/recipes/farm/*.txt made/recipes/animals/*.txt made/recipes/tools/*.txt
from _food import *



def jar(m, filling, label=None, at=(0, 0, 0), fruit=None):
    """A glass of something, with a cloth or a fruit on top."""
    with m.at(*at):
        turned(m, [(.34, 0), (.42, .08), (.42, .72), (.34, .86)], filling)
        turned(m, [(.36, .84), (.4, .88), (.4, 1), (0, 1.02)], label or ('light plaster', 'light plaster'))
        if fruit:
            m.box((.5, .06, .34), (0, -.4, .22), 'light plaster', bevel=.02)
            with m.at(0, -.62, .18, size=.42):
                fruit(m)


def bottle(m, filling, cap):
    turned(m, [(.32, 0), (.36, .06), (.36, .8), (.17, 1.14), (.16, 1.36)], filling)
    turned(m, [(.2, 1.32), (.2, 1.48), (0, 1.5)], cap)


def cheese(m, color, spots=None):
    wedge = [(-.75, 0), (.75, 0), (.75, .62), (-.75, .62)]
    m.skin([[(-.8, .3, z), (.75, -.42, z), (.75, .62, z)] for z in (0, .62)], color, vary=0)
    for i, (x, y, z) in enumerate(((.1, -.12, .2), (.42, -.27, .42), (-.25, .05, .44), (.55, -.33, .14), (.3, .2, .62), (.55, .4, .62), (0, .22, .62))):
        m.ball((.15, .13, .15), (x, y, z), spots or (color[0], color[0]), vary=.1)


def steak(m, meat, fat, bone=True):
    outline = [(.75 * math.cos(a) * (1 + .16 * math.sin(2 * a)), .55 * math.sin(a) + .1 * math.cos(a)) for a in (math.tau * i / 16 for i in range(16))]
    with m.at(0, 0, .6, turn=0):
        m.prism([(x * 1.12, z * 1.14) for x, z in outline], .2, (0, 0, 0), fat, vary=0)
        m.prism(outline, .08, (0, -.05, 0), meat, vary=0)
        if bone:
            m.lathe([(.16, 0), (.16, .05), (0, .05)], (.3, -.04, .1), WHITE, sides=10, turn=(90, 0, 0), vary=0)


def cube_of(m, color, top):
    m.box((1.3, .8, .6), (0, 0, .1), color, bevel=.05, vary=0)
    m.box((1.5, 1.05, .1), (0, 0, 0), top, bevel=.03)


@icon('items/product_egg')
def egg(m):
    for x, y, color in ((-.34, .1, ('light wood', 'light gold')), (.34, .12, WHITE), (0, -.3, WHITE)):
        turned(m, [(0, 0), (.2, .04), (.31, .24), (.28, .5), (.15, .74), (0, .82)], color, at=(x, y, 0))


@icon('items/product_milk')
def milk(m):
    bottle(m, ('light plaster', 'light plaster'), ('blue', 'water'))
    turned(m, [(.375, .3), (.375, .62)], ('water', 'light water'), caps=False)


@icon('items/product_wool')
def wool(m):
    for x, y, z, s in ((0, 0, .42, .84), (-.44, 0, .34, .64), (.44, .02, .36, .66), (-.2, -.28, .3, .56), (.24, -.28, .3, .56), (0, 0, .8, .5)):
        m.ball((s, s * .9, s * .86), (x, y, z), WHITE, fine=True, vary=.04)


@icon('items/product_yarn')
def yarn(m):
    ball(m, ('red', 'light red'))
    m.tube([(.3, -.3, .06), (.65, -.4, .04), (.9, -.15, .04), (1.05, -.3, .04)], .07, 'light red', sides=5)


def ball(m, color):
    globe(m, (1.1, 1.06), (0, 0, 0), color)
    for i in range(7):
        turn = (70, 0, -60 + 18 * i) if i < 4 else (25, 30 + 16 * i, 0)
        turned(m, [(.555, -.035), (.575, 0), (.555, .035)], 'light red' if color[0] == 'red' else color[1], at=(0, 0, .53), sides=18, turn=turn, caps=False)


@icon('items/product_flour')
def flour(m):
    turned(m, [(.42, 0), (.56, .14), (.52, .7), (.32, .96), (.4, 1.12), (0, 1.06)], ('light wood', 'plaster'), sides=10)
    turned(m, [(.34, .92), (.34, 1)], 'red', sides=10, caps=False)
    with m.at(0, -.58, .18, size=.34):
        wheat(m)


@icon('items/product_butter')
def butter(m):
    cube_of(m, ('gold', 'light gold'), 'light water')
    m.box((.16, .82, .62), (.5, -.02, .1), ('gold', 'light gold'), vary=.1)


icon('items/product_cheese_white')(lambda m: cheese(m, ('plaster', 'light plaster'), 'plaster'))
icon('items/product_cheese_yellow')(lambda m: cheese(m, ('dark gold', 'gold')))
icon('items/product_cheese_spicy')(lambda m: cheese(m, ('orange', 'light orange'), 'ripe red'))
icon('items/product_cheese_herb')(lambda m: cheese(m, ('plaster', 'light gold'), 'grass'))
icon('items/product_yogurt')(lambda m: jar(m, ('plaster', 'light plaster'), ('water', 'light water')))
for name, filling, lid in (('strawberry', ('light pink', 'light plaster'), RED), ('banana', ('light gold', 'light plaster'), GOLD),
                           ('grape', ('light plum', 'light plaster'), PLUM), ('mango', ('light orange', 'light plaster'), ORANGE)):
    icon(f'items/product_yogurt_{name}')(lambda m, name=name, filling=filling, lid=lid: jar(m, filling, lid, fruit=CROPS[name]))


icon('items/product_beef', view=(.2, -1, .25))(lambda m: steak(m, ('dark ripe red', 'ripe red'), ('light pink', 'light plaster')))
icon('items/product_pork', view=(.2, -1, .25))(lambda m: steak(m, ('dark pink', 'pink'), ('light pink', 'light plaster')))


@icon('items/product_lamb')
def lamb(m):
    with m.at(0, 0, .5):
        turned(m, [(0, -.5), (.3, -.42), (.42, -.1), (.28, .3), (.12, .55), (.1, .95)], ('dark pink', 'pink'), turn=(0, 50, 0))
        turned(m, [(.085, .9), (.085, 1.2), (.15, 1.28), (0, 1.36)], WHITE, turn=(0, 50, 0), sides=8)


@icon('items/product_chicken')
def chicken(m):
    roast(m, ('pink', 'light pink'))


@icon('items/product_bacon', view=(.15, -1, .2))
def bacon(m):
    for y, x in ((0, -.2), (-.2, .22)):
        for k, (color, wide) in enumerate((('dark ripe red', .16), ('light pink', .09), ('ripe red', .15), ('light plaster', .08))):
            left = x - .24 + (0, .16, .25, .4)[k]
            rings = [[(left + .08 * math.sin(i * 1.1), y, .17 * i), (left + wide + .08 * math.sin(i * 1.1), y, .17 * i),
                      (left + wide + .08 * math.sin(i * 1.1), y + .06, .17 * i), (left + .08 * math.sin(i * 1.1), y + .06, .17 * i)] for i in range(9)]
            m.skin(rings, color, vary=0)


icon('items/product_fuel')(lambda m: [('assets/models/farm/Props/Gas_01', (0, 0, 0), 1)])


@icon('items/craft_scarf')
def scarf(m):
    stripes = [('red', 'light red'), ('light plaster', 'light plaster')]
    for i in range(5):
        m.box((1.2 - .04 * i, .8, .2), (0, 0, .2 * i), stripes[i % 2], bevel=.08, vary=0)
    for i in range(6):
        m.box((.1, .05, .34), (-.42 + .17 * i, -.44, .1), stripes[i % 2], vary=0)
    m.box((1.02, .1, .5), (0, -.42, .42), ('red', 'light red'), bevel=.04, vary=0)


@icon('items/item_wood')
def wood(m):
    for x, z in ((-.33, 0), (.33, 0), (0, .56)):
        turned(m, [(.32, 0), (.32, 1.2)], ('dark wood', 'wood'), at=(x, .6, z + .32), sides=10, turn=(90, 0, 0), fade=[.6] * 20)
        turned(m, [(.29, 0), (.29, .03), (0, .03)], ('light wood', 'light wood'), at=(x, -.6, z + .32), sides=10, turn=(90, 0, 0))
        turned(m, [(.17, .02), (.17, .045), (0, .045)], 'wood', at=(x, -.6, z + .32), sides=10, turn=(90, 0, 0))


@icon('items/item_stone')
def stone(m):
    for x, y, z, s in ((-.38, 0, .32, .9), (.42, .08, .3, .84), (.06, -.42, .22, .62), (.02, .08, .78, .72)):
        m.ball((s, s * .86, s * .76), (x, y, z), ('dark stone', 'light stone'), rough=.12)


@icon('items/item_salt')
def salt(m):
    turned(m, [(.4, 0), (.56, .12), (.5, .62), (.56, .74), (0, .66)], ('light wood', 'light wood'), sides=10)
    turned(m, [(.5, .62), (.3, .86), (0, 1)], ('light plaster', 'light plaster'), sides=10)
    for i in range(7):
        m.box((.12, .12, .12), (*spiral(i, .2, .8 + .02 * i),), 'light plaster', turn=(20 * i, 30, 40 * i))


for name, model_name, view in (('soil', 'grid_ground_brown', (.5, -1, .8)), ('floor', 'floor', (.5, -1, .9)), ('wall', 'wall', (.5, -1, .35))):
    icon(f'items/tile_{name}', view=view)(lambda m, model_name=model_name: [(f'assets/models/farm/{model_name}', (0, 0, 0), 1)])
for name, model_name in (('axe', 'axe_1'), ('hammer', 'hammer'), ('pickaxe', 'pickaxe')):
    icon(f'items/tool_{name}', view=(1, -.35, .25))(lambda m, model_name=model_name: [(f'assets/models/tools/{model_name}', (0, 0, 0), 1)])
for name in ('Cow', 'Hen', 'Pig', 'Sheep'):
    icon(f'items/animal_{name.lower()}', view=(.7, -1, .3))(lambda m, name=name: [(f'assets/models/animals/{name}', (0, 0, 0), 1)])
for name, model_name in (('barn_l1', 'Barn_02'), ('barn_l2', 'Barn_02'), ('storage_l1', 'Barn_01'), ('storage_l2', 'Barn_01'),
                         ('coop_l1', '\u0421hicken\u0421oop_01'), ('silo_l1', 'Elevator_01'), ('greenhouse_l1', 'Greenhouse_01')):
    icon(f'items/building_{name}', view=(.6, 1 if 'barn' in name else -1, .5))(
        lambda m, model_name=model_name: [(f'assets/models/farm/Buildings/{model_name}', (0, 0, 0), 1)])
icon('items/building_windmill_l1', view=(.5, 1, .3))(lambda m: [('assets/models/farm/Buildings/Windmill_01', (0, 0, 0), 1),
                                                               ('assets/models/farm/Buildings/Windmill_02', (0, 0, 6.5), 1)])


def folded(m, color, trim):
    """A folded shirt."""
    m.box((1.2, .32, 1.25), (0, 0, 0), color, bevel=.08, vary=0)
    for side in (-1, 1):
        m.skin([[(side * .12, y, 1.2), (side * .5, y, 1.28), (side * .34, y, .92)][::side] for y in (-.24, -.17)], trim, vary=0)
        m.box((.3, .36, .9), (side * .62, .03, .3), color, bevel=.08, turn=(0, side * -6, 0), vary=.05)
    m.box((.14, .06, 1.02), (0, -.18, .04), trim, vary=0)
    for i in range(4):
        m.ball((.07, .05, .07), (0, -.23, .18 + .24 * i), 'gold', vary=0)


icon('items/shirt_generic', view=(.2, -1, .2))(lambda m: folded(m, ('red', 'light red'), ('light plaster', 'light plaster')))


@icon('items/pants_generic', view=(.2, -1, .2))
def pants(m):
    for side in (-1, 1):
        m.box((.46, .32, 1.3), (side * .27, 0, 0), ('blue', 'blue'), bevel=.08, turn=(0, side * 4, 0), vary=.04)
        m.box((.48, .36, .14), (side * .29, 0, 0), ('water', 'light water'), bevel=.04, turn=(0, side * 4, 0), vary=0)
        m.box((.3, .05, .26), (side * .28, -.17, .9), ('blue', 'water'), vary=0)
    m.box((.98, .36, .4), (0, 0, 1.12), ('blue', 'blue'), bevel=.08, vary=0)
    m.box((1.02, .4, .12), (0, 0, 1.42), ('dark wood', 'wood'), vary=0)
    m.box((.16, .08, .15), (0, -.2, 1.4), 'gold', vary=0)


@icon('items/shoes_generic', view=(.7, -1, .45))
def shoes(m):
    for x in (-.32, .34):
        with m.at(x, .1 * x):
            m.box((.46, 1.12, .12), (0, -.12, 0), 'dark soil', bevel=.05, vary=0)
            m.ball((.46, .8, .5), (0, -.3, .26), ('dark wood', 'wood'), fine=True, vary=0)
            turned(m, [(.24, .1), (.25, .5), (.27, .82), (.2, .82), (.18, .5)], ('dark wood', 'wood'), at=(0, .14, 0), sides=12, caps=False)
            turned(m, [(.285, .72), (.285, .84)], ('light wood', 'light wood'), at=(0, .14, 0), sides=12, caps=False)
            for i in range(3):
                m.beam((-.12, -.1 - .13 * i, .5 - .05 * i), (.12, -.1 - .13 * i, .5 - .05 * i), .045, 'light plaster', vary=0)
