"""What grows and lies about in the countryside. Trees carry no branch below a rider's head."""
from crowns import *
from kit import *

LEAF, LIGHT, CROWN = ('dark grass', 'grass'), ('grass', 'light grass'), ('dark grass', 'light grass')
BARK = ('dark wood', 'wood')


def wild(name, tall, budget=300, folder='assets/models/nature/', **how):
    return model(folder + name, budget, tall=tall, many=True, **how)


@wild('Tree_02', 7.6, budget=430)
def oak(m):
    m.tube([(0, 0, 0), (.1, 0, 1.2), (0, 0, 3.2), (.1, 0, 5)], (.95, .5), BARK, sides=7, caps=False)
    for a in range(0 if m.far else 5):
        t = a * 1.25
        m.beam((.25 * math.cos(t), .25 * math.sin(t), .4), (.8 * math.cos(t), .8 * math.sin(t), -.05), .28, 'dark wood')
    m.beam((0, 0, 2.4), (1.7, .4, 4.1), .3, 'wood')
    m.beam((0, 0, 2.7), (-1.6, -.3, 4.2), .28, 'wood')
    round_crown(m, (0, 0, 5.5), 2.9, 2, CROWN, 7.6, count=14, part=.5)


@wild('Tree_03', 8.8, budget=430)
def poplar(m):
    m.tube([(0, 0, 0), (.08, 0, 2), (0, 0, 5)], (.5, .28), ('plaster', 'light plaster'), sides=6, caps=False)
    for i in range(0 if m.far else 5):
        a = i * 2.4
        high = .5 + .45 * i
        out = .19 - .024 * high  # marks of the bark: they lie in the trunk, which leans and tapers
        m.box((.15, .08, .1), (.04 * high + out * math.cos(a), out * math.sin(a), high), 'dark stone', turn=(0, 0, math.degrees(a) + 90))
    clump(m, (0, 0, 5.4), (2.3, 2.3, 5.6), 2.4, 8.8, LIGHT, rough=.05)
    count = 15 if not m.far else 5 if m.far < .9 else 0
    for i in range(count):
        up, a = (i + .5) / count, i * 2.39996
        r = .83 * math.sin(math.pi * min(1, up * .86 + .12)) ** .7
        size = (1.5 - .5 * up) * (1.25 if m.far else 1)
        clump(m, (r * math.cos(a), r * math.sin(a), 3 + 5.3 * up), (size, size, size * 1.15), 2.4, 8.8, LIGHT)


@wild('Tree_04', 8.4, budget=430)
def pine(m):
    m.tube([(0, 0, 0), (0, 0, 3)], (.7, .5), BARK, sides=6, caps=False)
    tiers = (1.9, 2.15, 2.3), (3.0, 1.85, 2.2), (4.1, 1.5, 2.0), (5.2, 1.12, 1.8), (6.3, .74, 2.1)
    for i, (z, r, high) in enumerate(tiers):
        if m.far:
            m.lathe([(r, z), (0, z + high)], (0, 0, 0), ('dark grass', 'grass'), sides=5, caps=False)
            continue
        ring, inner = [], []
        for k in range(18):  # a star, so that the edge looks like branches
            a, out = math.tau * k / 18 + i * .35, r if k % 2 else r * .72
            ring.append((out * math.cos(a), out * math.sin(a), z - (.34 if k % 2 else 0)))
            inner.append((out * .45 * math.cos(a), out * .45 * math.sin(a), z + high * .42))
        top = i == len(tiers) - 1
        rings = [ring, inner] + ([[(0, 0, z + high)] * 18] if top else [])
        fade = [.75 if k % 2 else .25 for k in range(18)] + [.15] * 18 + ([.6] * 18 if top else [])
        m.skin(rings, ('dark grass', 'grass'), caps=False, leafy=True, fade=fade)


@wild('Tree_05', 5.2, budget=430)
def lumber(m):
    """The tree that is planted for its wood; small on a plot, at this size in the country."""
    m.tube([(0, 0, 0), (.06, 0, 1), (0, 0, 3.2)], (.6, .36), BARK, sides=6, caps=False)
    m.beam((0, 0, 1.9), (.8, .2, 2.9), .18, 'wood')
    round_crown(m, (0, 0, 3.6), 1.7, 1.5, CROWN, 5.2, count=11)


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
    """Seven trees in a group, 15 m across, for the edge of the town: seen from afar, but one may walk among them. Each is a
    part, so that only the one in sight gives way."""
    for i, (x, y, luck) in enumerate(scatter(7, 13, 9, apart=3.6, seed=6)):
        high = 5.6 + 3.4 * luck
        with m.part(f'Tree{i}', (x, y, 0)):
            m.lathe([(.3, 0), (.2, high * .4)], (x, y, 0), BARK, sides=4, caps=False)
            if luck > .45:
                for low, wide in ((.28, 1.9), (.55, 1.35)):
                    m.lathe([(wide, high * low), (0, high * (low + .45))], (x, y, 0), ('dark grass', 'grass'), sides=6, caps=False, vary=.08)
            else:
                m.ball((3.7, 3.5, high * .62), (x, y, high * .68), LEAF, rough=.07, vary=.12)
