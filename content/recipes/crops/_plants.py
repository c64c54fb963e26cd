"""What crops are put together from. A crop is drawn three times: stage 0 has sprouted, 1 grows, 2 is ripe.

The lowest 4 cm stand in the soil. One cell carries one large plant or a few small ones.
"""
from kit import *

GREEN, FRESH, DEEP = ('grass', 'light grass'), ('light grass', 'light grass'), ('dark grass', 'grass')
FIVE = [(-.34, -.3), (.36, -.28), (.02, .04), (-.36, .34), (.34, .36)]
FOUR = [(-.3, -.28), (.32, -.22), (-.26, .32), (.3, .36)]
THREE = [(-.3, -.2), (.33, -.1), (-.02, .36)]
SCALES = (.35, .5, .65)


def crop(name, heights, budget=300):
    """Marks plant(m, stage) as the recipe of the three files of a crop."""
    def mark(plant):
        for stage, tall in enumerate(heights):
            model(f'assets/models/crops/{name}Plant_0{stage + 1}', budget, scale=SCALES[stage], tall=tall,
                  wide=1.4, center=True, many=True)(lambda m, stage=stage: plant(m, stage))
        return plant
    return mark


def stand(m, places):
    """Each place in turn: what is made inside the loop stands there, every plant turned and sized a little apart. That is
    drawn before the first is made: the far copy has fewer pieces, and its plants would stand otherwise."""
    for (x, y), turn, size, luck in [(p, m.luck.uniform(0, 360), m.luck.uniform(.85, 1.1), m.luck.random()) for p in places]:
        with m.at(x, y, turn=turn, size=size):
            yield luck


def leaf(m, at, length, width, color, heading=0, lift=30, droop=50, blunt=.4, bent=False):
    """One that is there in the far copy, too, at its place and as long: else a bed would show two crops, for its far half
    is drawn from that copy a few steps away. A single triangle there, or two if it is bent."""
    if not m.far:
        return m.leaf(at, length, width, color, heading=heading, lift=lift, droop=droop, blunt=blunt)
    rise, fall, half = math.radians(lift), math.radians(lift - droop), length / 2
    x, z = half * math.cos(rise), half * math.sin(rise)
    tip = x + half * math.cos(fall), 0, z + half * math.sin(fall)
    points, faces, fade = [(0, -width * .8, 0), (0, width * .8, 0), tip], [(0, 2, 1)], [0, 0, 1]
    if bent:
        points, faces, fade = [(0, 0, 0), (x, -width / 2, z), (x, width / 2, z), tip], [(0, 1, 2), (1, 3, 2)], [0, .5, .5, 1]
    m.add(points, faces, color, at=at, turn=(0, 0, heading), fade=fade, leafy=True)


def rosette(m, leaves, length, width, color, lift=60, droop=60, z=0, blunt=.3, out=0):
    """Leaves around the middle, the inner ones steeper."""
    for i in range(leaves):
        inner = i / leaves
        leaf(m, spiral(i, out * (1 - inner), z + .02 * i), length * (1 - .3 * inner), width, color,
             heading=math.degrees(i * 2.4), lift=lift + (88 - lift) * inner * .7, droop=droop, blunt=blunt)


def sprouts(m, places=FIVE, leaves=4, color=FRESH, width=.13):
    """Broad seed leaves just out of the ground."""
    for _ in stand(m, places):
        for i in range(leaves):
            leaf(m, (0, 0, .03 + .02 * i), .26, width, color, heading=i * 137.5, lift=55, droop=70, blunt=.35)


def blades(m, places=FIVE, leaves=4, color=FRESH, length=.42, width=.05):
    """Narrow seed leaves, as grasses and onions have them."""
    for _ in stand(m, places):
        for i in range(leaves):
            leaf(m, (0, 0, 0), length, width, color, heading=i * 137.5, lift=78, droop=35, blunt=.1)


def bush(m, height, width, leaves, color=GREEN, clump=DEEP, reach=.62, droop=70):
    """Two dark clumps on a stem, leaves standing out all around."""
    m.tube([(0, 0, 0), (0, 0, height * .4)], .07, 'grass', sides=4, caps=False)
    for z, size in (.42, 1), (.74, .75):
        if m.far:
            m.berry((width * size * .7, height * .55), (0, 0, height * z), clump)
        else:
            m.ball((width * size * .62, width * size * .62, height * .5), (0, 0, height * z), clump, rough=.1)
    for i in range(leaves):
        up = i / leaves
        size = width * (reach - .2 * up)
        leaf(m, spiral(i, width * .15, height * (.22 + .68 * up)), size, size * .62, color,
             heading=math.degrees(i * 2.4), lift=25 + 35 * up, droop=droop, blunt=.2, bent=True)


def fruit(m, size, at, color, **how):
    """A berry about its middle. The far copy has each of them too, for half the triangles."""
    if not m.far:
        return m.berry(size, at, color, **how)
    r, h = size[0] * .62, size[1] / 2
    brim = [(r * math.cos(a), r * math.sin(a), h * .5) for a in (0, math.tau / 3, math.tau * 2 / 3)]
    m.add([(0, 0, -h), *brim], [(0, 2, 1), (0, 3, 2), (0, 1, 3), (1, 2, 3)], color, at=at, fade=[0, .5, .5, .5], **how)


def blossoms(m, count, radius, low, high, color, size=.07):
    for i in range(count):
        up = i / count
        how = {'at': spiral(i, radius * (1 - .2 * up), low + (high - low) * up), 'turn': (0, 55, math.degrees(i * 2.4)), 'leafy': True}
        if m.far:
            m.add([(1.4 * size * math.cos(a), 1.4 * size * math.sin(a), .03) for a in (0, math.tau / 3, math.tau * 2 / 3)], [range(3)], color, **how)
        else:
            m.lathe([(size, .04), (0, 0)], color=color, sides=5, caps=False, **how)


def gourd(m, size, at, colors, heading=0, lying=False):
    """A round fruit with ribs or stripes; lying ones rest on their side. It is made in parts of its width, so that a small
    one keeps its stripes in the far copy."""
    r, h = .5, size[1] / size[0]
    ribs, profile = 10, [(0, 0), (r * .8, .14 * h), (r, .5 * h), (r * .8, .86 * h), (0, .97 * h)]
    if m.far:
        ribs, profile = 6, [(0, 0), (r, .25 * h), (r, .75 * h), (0, .97 * h)]
    with m.at(at[0], at[1], at[2] + (size[0] / 2 if lying else 0), turn=heading, size=size[0]):
        m.lathe(profile, (0, h / 2, 0) if lying else (0, 0, 0), [colors[i % len(colors)] for i in range(ribs)],
                sides=2 * ribs if m.far else ribs, vary=.03, turn=(90, 0, 0) if lying else (0, 0, 0))
