"""What grows and lies about in the countryside. Trees carry no branch below a rider's head."""
from kit import *

LEAF, LIGHT, PINE = ('dark grass', 'grass'), ('grass', 'light grass'), ('dark grass', 'dark grass')
BARK = ('dark wood', 'wood')


def wild(name, tall, budget=300, folder='assets/models/nature/', **how):
    return model(folder + name, budget, tall=tall, many=True, **how)


def clumps(m, spots, color, leaves=0, rough=.07, fine=1):
    """Round masses of leaves; the first ones are finer."""
    for n, (x, y, z, r) in enumerate(spots):
        m.ball((2 * r, 2 * r, 1.6 * r), (x, y, z), color, rough=rough, fine=n < fine, vary=.1)
        for i in m.some(range(leaves)):
            a = i * 2.4 + n
            m.leaf((x + .85 * r * math.cos(a), y + .85 * r * math.sin(a), z - .1 * r), r * .6, r * .42, LIGHT,
                   heading=math.degrees(a), lift=5, droop=60, blunt=.2)


@wild('Tree_02', 7.6, budget=420)
def oak(m):
    m.tube([(0, 0, 0), (.1, 0, 1.2), (0, 0, 3.2), (.1, 0, 5)], (1, .5), BARK, sides=7, caps=False)
    m.beam((0, 0, 2.6), (1.7, .4, 4.3), .3, 'wood')
    m.beam((0, 0, 2.9), (-1.6, -.3, 4.4), .28, 'wood')
    clumps(m, [(0, 0, 6.1, 1.9), (1.7, .4, 4.9, 1.45), (-1.7, -.3, 5, 1.5), (.1, 1.6, 4.9, 1.35), (-.1, -1.7, 4.8, 1.4)], LEAF,
           leaves=4, fine=2)


@wild('Tree_03', 8.8, budget=350)
def poplar(m):
    m.tube([(0, 0, 0), (.08, 0, 2), (0, 0, 5)], (.55, .3), ('plaster', 'light plaster'), sides=6, caps=False)
    for i in range(0 if m.far else 4):
        a = i * 2.4
        m.box((.24, .1, .12), (.2 * math.cos(a), .2 * math.sin(a), .6 + .5 * i), 'dark stone', turn=(0, 0, math.degrees(a) + 90))
    crown = [(.2, 2.5), (1.15, 3.4), (1.5, 4.8), (1.25, 6.6), (.7, 8), (0, 8.8)]
    m.lathe(crown, (0, 0, 0), LIGHT, sides=8, vary=0)
    for i in m.some(range(22)):
        z = 3.2 + .24 * i
        r = 1.5 * math.sin(math.pi * min(1, (z - 2) / 7.4)) ** .8
        m.leaf(spiral(i, r * .74, z), .8, .5, ('grass', 'light gold'), heading=math.degrees(i * 2.4), lift=25, droop=60, blunt=.2)


@wild('Tree_04', 8.4)
def pine(m):
    m.tube([(0, 0, 0), (0, 0, 3)], (.7, .5), BARK, sides=6, caps=False)
    for i, (z, r, high) in enumerate(((2.4, 2.1, 2.9), (3.9, 1.7, 2.5), (5.3, 1.25, 2), (6.6, .8, 1.8))):
        sides = 5 if m.far else 9
        ring = []
        for k in range(sides * 2):  # a star, so that the edge looks like branches
            a, out = math.tau * k / sides / 2 + i, r if k % 2 else r * .78
            ring.append((out * math.cos(a), out * math.sin(a), z - (.22 if k % 2 else 0)))
        tip = [(0, 0, z + high)] * len(ring)
        if m.far:
            m.lathe([(r, z), (0, z + high)], (0, 0, 0), ('dark grass', 'grass'), sides=5, caps=False)
        else:
            m.skin([ring, tip], ('dark grass', 'grass'), caps=False, leafy=True)


@wild('Tree_05', 5.2)
def lumber(m):
    """The tree that is planted for its wood; small on a plot, at this size in the country."""
    m.tube([(0, 0, 0), (.06, 0, 1), (0, 0, 3.2)], (.6, .36), BARK, sides=6, caps=False)
    m.beam((0, 0, 2), (.8, .2, 2.9), .18, 'wood')
    clumps(m, [(0, 0, 3.9, 1.45), (.85, .3, 3.1, 1), (-.85, .1, 3.15, 1.05), (0, -.85, 3.1, .95)], LEAF, leaves=6)


@wild('Plant_01', 1.8)
def young_tree(m):
    m.tube([(0, 0, 0), (.04, 0, .8), (0, 0, 1.5)], (.14, .06), 'wood', sides=4, caps=False)
    for i in m.some(range(20)):
        up = i / 20
        m.leaf((0, 0, .35 + 1.25 * up), .75 - .3 * up, .36, LIGHT, heading=i * 137.5, lift=30 + 40 * up, droop=60, blunt=.2)


@wild('Plant_02', 1.1)
def fern(m):
    for i in m.some(range(13)):
        m.leaf((0, 0, .02 * i), 1.25 - .04 * i, .3, LEAF if i % 2 else LIGHT, heading=i * 137.5, lift=48 + 2.5 * i, droop=85, blunt=.05)
    for i in range(0 if m.far else 3):
        m.tube([(0, 0, 0), (.2 * math.cos(i * 2), .2 * math.sin(i * 2), .9)], .03, 'grass', sides=3, caps=False)
        m.berry((.16, .24), (.2 * math.cos(i * 2), .2 * math.sin(i * 2), .98), ('plum', 'light plum'))


def tuft(m, blades, spread, height, color, width=.09):
    for i, (x, y, luck) in enumerate(m.some(scatter(blades, spread, spread, apart=.07, seed=blades))):
        m.leaf((x, y, 0), height * (.7 + .5 * luck), width, color, heading=math.degrees(math.atan2(y, x)) + 60 * luck, lift=72,
               droop=45, blunt=.1)


@wild('Grass_03', .55, budget=80)
def grass(m):
    tuft(m, 14, .7, .6, ('grass', 'light grass'))


@wild('Grass_04', .6, budget=110)
def meadow(m):
    tuft(m, 12, .8, .6, ('grass', 'light grass'))
    for i in range(0 if m.far else 4):
        x, y, _ = spiral(i, .28, 0)
        m.leaf((x, y, 0), .62, .035, 'grass', heading=i * 90, lift=84, droop=8)
        m.berry((.13, .11), (x, y, .62 - .04 * i), ('light plaster', 'gold', 'light red', 'light plaster')[i])


@wild('Grass_01', .7, budget=80, folder='assets/On_build/decoration/vegetation/')
def tall_grass(m):
    tuft(m, 15, .6, .8, ('dark grass', 'light grass'), width=.08)


@wild('Grass_01', .45, budget=80, folder='assets/On_build/decoration/vegetation/more-vegetation/')
def dry_grass(m):
    tuft(m, 13, .9, .5, ('grass', 'light gold'), width=.1)


@wild('Stump_01', .7)
def stump(m):
    m.lathe([(.62, 0), (.46, .18), (.42, .7), (.36, .7)], (0, 0, 0), [BARK, ('dark wood', 'dark wood'), BARK], sides=9)
    m.lathe([(.38, .68), (.36, .73), (0, .73)], (0, 0, 0), ('light wood', 'light wood'), sides=9, vary=0)
    for i in m.some(range(4)):
        a = i * 1.7
        m.beam((.35 * math.cos(a), .35 * math.sin(a), .14), (.85 * math.cos(a), .85 * math.sin(a), 0), .2, 'dark wood')
    m.leaf((.3, .3, .66), .5, .3, LIGHT, heading=30, lift=60, droop=60)


def boulders(m, spots):
    """Rocks leaning on each other, with moss on their heads."""
    def moss(up):
        return max(0, (up - .72) * 3.5)
    for i, (x, y, size, high) in enumerate(spots):
        m.rock((size, size * .86, high), (x, y, 0), ('dark stone' if i else 'stone', 'grass'), rough=.13, fine=i == 0, fade=moss)


for name, tall, spots in (('Rock_02', .8, [(0, 0, 1.3, .8)]), ('Rock_03', 1, [(0, 0, 1.2, 1), (.7, .2, .8, .5)]),
                          ('Rock_04', .6, [(0, 0, 1.1, .6), (-.7, .1, .7, .42), (.2, .6, .6, .3)])):
    wild(name, tall)(lambda m, spots=spots: boulders(m, spots))

for number, tall, spots in ((1, 3.2, [(0, 0, 4, 3.2), (2, .6, 2.2, 1.6)]), (2, 4.4, [(0, 0, 3.6, 4.4), (-1.5, .8, 2.4, 2.2)]),
                            (3, 2.6, [(0, 0, 5, 2.6), (2.3, -.4, 2.2, 1.3), (-2, .9, 2, 1.1)]),
                            (4, 5.2, [(0, 0, 3.4, 5.2), (1.5, .4, 2.6, 3.2), (-1.2, .9, 2, 1.8)]),
                            (5, 3.6, [(0, 0, 4.4, 3.6), (-2, -.5, 2.6, 2.4), (1.6, 1.2, 2.2, 1.7)])):
    wild(f'BigRock_0{number}', tall, folder='assets/On_build/decoration/vegetation/')(lambda m, spots=spots: boulders(m, spots))


@model('assets/models/town/grove', 300, many=True)
def grove(m):
    """Seven trees in a group, 15 m across, for the edge of the town: seen from afar, but one may walk among them."""
    for x, y, luck in scatter(7, 13, 9, apart=3.6, seed=6):
        high = 5.6 + 3.4 * luck
        m.lathe([(.3, 0), (.2, high * .4)], (x, y, 0), BARK, sides=4, caps=False)
        if luck > .45:
            for low, wide in ((.28, 1.9), (.55, 1.35)):
                m.lathe([(wide, high * low), (0, high * (low + .45))], (x, y, 0), ('dark grass', 'grass'), sides=6, caps=False, vary=.08)
        else:
            m.ball((3.7, 3.5, high * .62), (x, y, high * .68), LEAF, rough=.07, vary=.12)
