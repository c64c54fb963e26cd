"""What grows where it is hot or wet: palms and cacti in the desert, reeds and shells at the shore, and the tumbleweed."""
from kit import *

GREEN, DRY, SAND = ('dark grass', 'grass'), ('light soil', 'dark gold/light wood'), ('dark plaster', 'light plaster')


def wild(name, tall, budget=300, **how):
    return model('assets/models/nature/' + name, budget, tall=tall, many=True, **how)


def palm(m, trunk, leaves, long):
    """A ringed trunk along a bow, and a head of bent fronds with its nuts."""
    top = trunk[-1]
    m.tube(trunk, (.5, .28), ('wood', 'light wood'), sides=7, caps=False)
    for a, b in zip(trunk, trunk[1:]) if not m.far else ():
        middle = Vector(a).lerp(Vector(b), .55)
        m.lathe([(.28 - .015 * middle.z, 0), (.2 - .012 * middle.z, .16)], middle, 'dark wood', sides=7, caps=False)
    for i in m.some(range(leaves)):
        m.leaf(top, long * (1 - .02 * i), .5, (('dark grass', 'grass'), ('grass', 'light grass'))[i % 2], heading=i * 137.5, lift=52 - 3 * i,
               droop=92, blunt=.08)
    for i in range(0 if m.far else 4):
        x, y, _ = spiral(i, .26, 0)
        m.ball((.34, .34, .38), (top[0] + x, top[1] + y, top[2] - .2), ('dark wood', 'wood'))


@wild('Palm_01', 7.4)
def tall_palm(m):
    palm(m, [(0, 0, 0), (.35, 0, 1.6), (.55, 0, 3.4), (.5, 0, 5.2), (.3, 0, 6.6)], 17, 3.1)


@wild('Palm_02', 4.6)
def bent_palm(m):
    palm(m, [(0, 0, 0), (.7, 0, 1), (1.2, 0, 2.3), (1.4, 0, 3.7)], 14, 2.8)


@wild('Cactus_01', 4.2)
def arms_cactus(m):
    """Two arms raised, one higher than the other, and a flower behind the ear."""
    m.lathe([(.3, 0), (.38, .5), (.4, 2.4), (.34, 3.8), (.18, 4.1), (0, 4.2)], (0, 0, 0), ['dark grass', 'grass'] * 5, sides=10, vary=.03)
    for way, low, high in ((1, 1.5, 3), (-1, 1.1, 2.2)):
        m.tube([(way * .25, 0, low), (way * .85, 0, low + .12), (way * 1.02, 0, low + .55), (way * 1.02, 0, high)], (.42, .34), GREEN, sides=7)
        m.ball((.34, .34, .34), (way * 1.02, 0, high), 'grass')
    for i in m.some(range(3)):
        m.berry((.26, .24), (.1 * i - .05, -.16 + .1 * (i % 2), 4.15 - .08 * i), 'light pink')


@wild('Cactus_02', 1)
def ball_cactus(m):
    """Three balls, each with a flower on its head."""
    for x, y, size, flower in ((0, 0, .95, 'light red'), (.62, .15, .6, 'gold'), (-.35, -.45, .46, 'light pink')):
        m.lathe([(.3 * size, 0), (.52 * size, .3 * size), (.5 * size, .62 * size), (.26 * size, .9 * size), (0, .96 * size)], (x, y, 0), GREEN, sides=9)
        if not m.far:
            m.berry((.3 * size, .24 * size), (x, y, size), flower)


@wild('Cactus_03', 1.5)
def pear_cactus(m):
    """Flat ears that grow out of each other, red fruit on their rims."""
    for x, z, wide, high, turn in ((0, 0, .75, .95, 0), (-.32, .68, .55, .68, -28), (.34, .72, .6, .72, 26), (.02, .86, .48, .6, 3)):
        m.ball((wide, .2, high), (x, .03 * x, z + high / 2 - .05), GREEN, turn=(0, turn, 0))
        if not m.far and z:
            for side in (-.5, .5):
                spot = Vector((side * wide * .7, 0, high * .42))
                spot.rotate(Euler((0, math.radians(turn), 0)))
                m.berry((.13, .18), (x + spot.x, 0, z + high / 2 + spot.z), ('dark ripe red', 'light red'))


@wild('DryBush_01', .8)
def dry_bush(m):
    for i in m.some(range(16)):
        m.leaf((0, 0, 0), .95 - .02 * i, .07, DRY, heading=i * 137.5, lift=32 + 3 * i, droop=-14, blunt=.1)


@wild('Reed_01', 1.9, budget=110)
def reeds(m):
    """A stand of blades with brown heads, for the edge of the water."""
    for i, (x, y, luck) in enumerate(m.some(scatter(13, 1, .8, apart=.13, seed=4))):
        m.leaf((x, y, 0), 1.35 + .5 * luck, .1, GREEN if i % 3 else ('grass', 'light grass'), heading=luck * 720, lift=84, droop=22 + 14 * luck, blunt=.1)
    for i in range(0 if m.far else 4):
        x, y, _ = spiral(i, .26, 0)
        m.leaf((x, y, 0), 1.66 - .12 * i, .035, 'grass', heading=i * 90, lift=87, droop=4)
        m.berry((.11, .34), (x, y, 1.68 - .12 * i), ('dark wood', 'wood'))


@wild('Shells_01', .12, budget=90)
def shells(m):
    """A starfish and two shells, washed ashore; larger than life, as all that is meant to be found."""
    for i in range(5):
        m.leaf((0, 0, .05), .2, .11, ('orange', 'light orange'), heading=72 * i, lift=4, droop=18, blunt=.2)
    for x, y, color in ((.36, .12, SAND), (-.3, .3, ('pink', 'light pink'))):
        m.lathe([(.12, 0), (.1, .05), (.03, .1), (0, .12)], (x, y, 0), color, sides=6)


@model('assets/models/nature/nest', 300, grounded=False)
def tumbleweed(m):
    """A ball of dry twigs about its own middle, 0.55 m in radius, so that it can roll."""
    m.ball((.72, .72, .72), (0, 0, 0), ('soil', 'light soil'), rough=.12)
    for i in m.some(range(34)):
        up = 1 - 2 * (i + .5) / 34
        flat, a = math.sqrt(1 - up * up), i * 2.39996
        out = Vector((flat * math.cos(a), flat * math.sin(a), up))
        side = out.cross(Vector((math.sin(i), math.cos(i * 1.7), .3))).normalized()
        spots = [(out * .42 - side * .3).normalized() * .5, out * .55, (out * .42 + side * .34).normalized() * .5]
        wide = out.cross(side) * .045
        m.add([p for s in spots for p in (s - wide, s + wide)], [(0, 2, 3, 1), (2, 4, 5, 3)], ('light soil', 'light wood'), leafy=True)
