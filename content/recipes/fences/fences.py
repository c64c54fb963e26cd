"""Fences around a plot, the post of its gate and the mailbox. A piece runs along x; the game stretches it to its place.

Some 118 pieces stand around every plot, so they are light, and neighbours meet without a post standing twice.
"""
from kit import *

PROPS = 'assets/models/farm/Props/'
WHITE = ('plaster', 'light plaster')


def piece(name, length, height, budget=200):
    """Marks a recipe that draws a piece of this length and height."""
    def mark(recipe):
        return model(PROPS + name, budget, tall=height, many=True)(lambda m: recipe(m, length, height))
    return mark


def board(m, outline, depth, at, color, **how):
    """An upright board; from far away both its faces, as a single card is as bright from behind as in the sun."""
    if not m.far:
        return m.prism(outline, depth, at, color, **how)
    count = len(outline)
    front, back = [(x, 0, z) for x, z in outline], [(x, depth, z) for x, z in outline[::-1]]
    m.add(front + back, [range(count), range(count, 2 * count)], color, at=at, **how)


def slab(m, size, at, color, **how):
    """A box along the fence; from far away without its ends, which meet the next one."""
    if not m.far:
        return m.box(size, at, color, **how)
    x, y, z = size[0] / 2, size[1] / 2, size[2]
    m.add([(-x, -y, 0), (x, -y, 0), (x, -y, z), (-x, -y, z), (x, y, 0), (-x, y, 0), (-x, y, z), (x, y, z)],
          [(0, 1, 2, 3), (4, 5, 6, 7), (3, 2, 7, 6)], color, at=at, **how)


def pickets(m, length, height, count, color, rail, pointed=True, gap=.55):
    for z in (.26, .68):
        slab(m, (length, .07, .13), (0, 0, height * z), rail, vary=0)
    step = length / count
    gap *= 1.15 if m.far else 1  # a card has no sides that could be seen
    for i in range(count):
        high = height if i == 1 else height * (.93 + .06 * m.luck.random())
        w = step * gap / 2
        outline = [(-w, 0), (w, 0), (w, high - .12), (0, high), (-w, high - .12)] if pointed else [(-w, 0), (w, 0), (w, high), (-w, high)]
        board(m, outline, .07, (-length / 2 + step * (i + .5), -.105, 0), color, vary=.1)


@piece('Fence_01', 2.4, 1.35)
def picket(m, length, height):
    pickets(m, length, height, 6, 'light wood', 'wood')


@piece('Fence_02', 2.4, 1.35)
def rails(m, length, height):
    m.box((.2, .2, height), (-length / 2 + .1, 0, 0), 'dark wood', bevel=.04)
    for z, lean in ((.3, .04), (.62, -.05), (.95, .03)):
        m.beam((-length / 2, .04, height * (z - .1) + lean), (length / 2, .04, height * (z - .1) - lean), (.1, .15), 'wood')


@piece('Fence_white_01', 2.4, 1.35)
def white_picket(m, length, height):
    pickets(m, length, height, 6, WHITE, 'light plaster')


@piece('Fence_white_02', 2.4, 1.35)
def white_cross(m, length, height):
    m.box((.18, .18, height), (-length / 2 + .09, 0, 0), WHITE, bevel=.03)
    for z in (.2, .88):
        m.box((length - .18, .09, .13), (.09, 0, height * z - .06), 'light plaster', vary=0)
    for a, b in ((.22, .84), (.84, .22)):
        m.beam((-length / 2 + .18, 0, height * a), (length / 2, 0, height * b), (.07, .11), 'light plaster')


@piece('city/Fence_01', 3, 1.25)
def iron(m, length, height):
    """Wrought iron, painted white."""
    for z in (.16, .8):
        slab(m, (length, .05, .08), (0, 0, height * z), 'light plaster', vary=0)
    bars = [-length / 2 + length * (i + .5) / 8 for i in range(8)]
    if m.far:
        for x in bars:
            board(m, [(-.035, 0), (.035, 0), (.035, height * .9), (-.035, height * .9)], .06, (x, -.03, 0), 'light plaster')
        tips = [((x + s * .05, s * .02, height * .89), (x - s * .05, s * .02, height * .89), (x, s * .02, height)) for x in bars for s in (-1, 1)]
        # All at once: a single one is too small to stay.
        return m.add([p for tip in tips for p in tip], [range(3 * i, 3 * i + 3) for i in range(len(tips))], 'gold')
    for x in bars:
        m.beam((x, 0, .02), (x, 0, height * .9), .06, 'light plaster')
        m.berry((.1, .16), (x, 0, height * .93), 'gold')


@piece('city/Fence_03', 3, 1.25)
def brown(m, length, height):
    """A low wall of dark logs, with two rails above."""
    for z in (0, .25):
        m.box((length - .2, .26, .25), (.1, 0, z), ('dark wood', 'wood'), vary=.1)
    m.box((length - .2, .34, .09), (.1, 0, .5), 'light wood', vary=0)
    m.box((.34, .34, height - .1), (-length / 2 + .17, 0, 0), ('dark wood', 'wood'), vary=0)
    m.box((.44, .44, .12), (-length / 2 + .22, 0, height - .12), 'light wood', vary=0)
    for z in (.78, 1):
        m.box((length - .34, .08, .1), (.17, 0, z), 'wood', vary=0)


def panel(m, length, height, color, frame, lines, flat, coping=None):
    """Modern panels: boards lying one above the other, or standing side by side."""
    m.box((.14, .14, height), (-length / 2 + .07, 0, 0), frame, vary=0)
    for i in range(lines):
        if flat:
            slab(m, (length - .14, .06, height * .8 / lines), (.07, 0, height * (.08 + .9 * i / lines)), color, vary=.08)
        else:
            slab(m, ((length - .14) / lines * .8, .06, height * .92), (-length / 2 + .14 + (length - .14) * (i + .5) / lines, 0, .06), color, vary=.08)
    if coping:
        m.box((length - .14, .17, .08), (.07, 0, height * .93), coping, vary=0)


for number, how in (('01', ('light wood', 'dark stone', 5, True)), ('04', (WHITE, 'dark wood', 7, False)),
                    ('05', (WHITE, 'dark stone', 4, True)), ('06', (WHITE, 'blue', 5, False, 'blue'))):
    piece(f'megapolis/Fence_{number}', 2.5, 1.45)(lambda m, length, height, how=how: panel(m, length, height, *how))


@piece('medieval/Fence_06', 2, 1.5)
def stones(m, length, height):
    """Rough blocks in three courses."""
    for row, count in enumerate((3, 2, 3)):
        edges = [-length / 2 + length * min(1, max(0, (i - (.25 if row == 1 else 0)) / (count - (.5 if row == 1 else 0)))) for i in range(count + 1)]
        for a, b in zip(edges, edges[1:]):
            slab(m, (b - a, .42 - .04 * row, height / 3 + .01), ((a + b) / 2, m.luck.uniform(-.02, .02), row * height / 3),
                 m.luck.choice(['stone', 'light stone', 'dark stone']), vary=.08)
    if m.far:  # where the wall stops
        for side in (-1, 1):
            m.add([(side * length / 2, side * y, z) for y, z in ((-.21, 0), (.21, 0), (.17, height), (-.17, height))], [range(4)], 'stone')


def cane(m, a, b, height, crossed):
    """Canes between two posts, from a to b."""
    a, b = Vector((*a, 0)), Vector((*b, 0))
    up, along = Vector((0, 0, 1)), (b - a)
    for z in (.25, .85):
        m.beam(a + up * height * z, b + up * height * z, .09, 'light wood')
    if crossed:
        for s, e, thick in ((.25, .85, .066), (.85, .25, .074)):
            m.beam(a + up * height * s, a + along * .5 + up * height * e, thick, ('dark gold', 'gold'))
            m.beam(a + along * .5 + up * height * s, b + up * height * e, thick, ('dark gold', 'gold'))
        return
    count = 4 if m.far else 7
    for i in range(count):
        spot = a + along * (i + .7) / (count + .4)
        m.beam(spot, spot + up * height * (.93 + .05 * (i % 2)), .1, ('dark gold', 'gold'), vary=.12)


def post(m, height, x, y=0):
    m.lathe([(.11, 0), (.09, height), (0, height)], (x, y, 0), ('dark wood', 'wood'), sides=6)


for ending, crossed in (('', False), ('_02', True)):
    def straight(m, length, height, crossed=crossed):
        post(m, height, -length / 2 + .11)
        cane(m, (-length / 2 + .1, 0), (length / 2, 0), height, crossed)
    piece(f'tropical_city/Fence_straight{ending}', 2, 1.4)(straight)

    def corner(m, length, height, crossed=crossed):
        """The origin is the corner; the arms run to -x and, in the game, to -z."""
        post(m, height, 0)
        cane(m, (0, 0), (-length, 0), height, crossed)
        cane(m, (0, 0), (0, length), height, crossed)
    piece(f'tropical_city/Fence_corner{ending}', 2, 1.4, budget=300)(corner)


@model('assets/On_build/decoration/fences/FenceBig_03', 420, tall=1.35, many=True)
def gate_post(m):
    """What a farmer sees first of all he owns: a post on fieldstones under a small roof, with a sheaf and flowers at its foot."""
    if m.far:
        m.box((.56, .54, .3), (0, 0, 0), ('dark stone', 'stone'))
        m.box((.3, .3, .85), (0, 0, .3), ('wood', 'light wood'))
        if m.far < .16:
            for z in (.42, 1.02):
                m.box((.33, .33, .06), (0, 0, z), 'dark stone', vary=0)
            for side in (-1, 1):
                for i in (-1, 0, 1):
                    m.leaf((0, side * .155, .56), .34, .12, ('dark gold', 'light gold'), heading=90 * side + 40 * i, lift=84 - 12 * abs(i), droop=14)
            m.lathe([(.1, 1.36), (.1, 1.5), (0, 1.5)], (0, 0, 0), 'gold', sides=4)
        return m.lathe([(.36, 1.12), (0, 1.43)], (0, 0, 0), ('red', 'light red'), sides=4, caps=False)
    m.box((.58, .56, .16), (0, 0, 0), ('dark stone', 'stone'), bevel=.03)
    for x, tone in ((-.125, 'stone'), (.13, 'light stone')):
        m.box((.27, .48, .16 + .05 * (x > 0)), (x, 0, .15), tone, vary=.1)
    m.box((.29, .29, .86), (0, 0, .3), ('wood', 'light wood'), bevel=.035)
    for z in (.42, 1.02):
        m.box((.325, .325, .05), (0, 0, z), 'dark stone', vary=0)
    m.lathe([(.36, 1.13), (.2, 1.27), (.035, 1.43)], (0, 0, 0), ('red', 'light red'), sides=4, caps=False)
    m.box((.4, .4, .05), (0, 0, 1.11), 'dark wood')
    m.ball((.11, .11, .12), (0, 0, 1.46), ('dark gold', 'gold'))
    for side in (-1, 1):  # a sheaf on both fronts
        for i in range(5):
            m.leaf((0, side * .155, .56), .36 - .03 * abs(i - 2), .07, ('dark gold', 'light gold'), heading=90 * side + 24 * (i - 2), lift=86 - 9 * abs(i - 2), droop=14)
        m.box((.12, .03, .04), (0, side * .17, .64), 'red', vary=0)
    for i in range(4):
        a = i * 2.4
        x, y = .3 * math.cos(a), .3 * math.sin(a)
        m.leaf((x, y, 0), .26, .09, ('grass', 'light grass'), heading=math.degrees(a), lift=62, droop=50)
        if i % 2 == 0:
            m.berry((.1, .09), (x * 1.15, y * 1.15, .2 + .02 * i), ('light plaster', 'light gold', 'light red', 'light plum')[i // 2])


@model('assets/models/props/mailbox_complete', 500)
def mailbox(m):
    """Post and box; lid and flag are parts of their own that the game moves."""
    m.box((.14, .14, .95), (0, 0, 0), 'dark wood', bevel=.03)
    m.box((.34, .5, .06), (0, 0, .9), 'light wood')
    m.beam((0, -.02, .62), (0, -.2, .9), .07, 'dark wood')
    arch = [(-.17, 0), (.17, 0), (.17, .2), (.12, .3), (0, .345), (-.12, .3), (-.17, .2)]
    m.prism(arch, .5, (0, -.24, .955), ('blue', 'water'), vary=0)
    m.leaf((.1, .1, 0), .3, .1, ('grass', 'light grass'), heading=20, lift=60)
    m.leaf((-.1, .05, 0), .26, .1, ('grass', 'light grass'), heading=150, lift=65)
    with m.part('Mailbox_02', pivot=(0, -.25, .965)):  # the lid, hinged at its foot
        m.prism([(x * 1.08, z * 1.04) for x, z in arch], .035, (0, -.285, .953), 'light plaster', vary=0)
        m.box((.06, .05, .04), (0, -.3, 1.2), 'gold', vary=0)
    with m.part('Mailbox_03', pivot=(.195, .08, 1.1)):  # the flag: its arm points to the front at rest
        m.box((.025, .3, .035), (.195, -.05, 1.082), 'red', vary=0)
        m.box((.03, .12, .13), (.195, -.15, 1.07), ('ripe red', 'light red'), vary=0)
