"""Trees that are planted on a plot: apple, banana, coconut and achiote, drawn large and brought to their size."""
from crowns import *
from kit import *

LEAF, LIGHT, CROWN = ('dark grass', 'grass'), ('grass', 'light grass'), ('dark grass', 'light grass')
FOLDER = 'assets/models/farm/Plants/'


def tree(name, scale, tall, budget=300):
    """Heights are those on a plot; a file used at several scales is made for the largest."""
    return model(FOLDER + name, budget, scale=scale, tall=tall, many=True)


def sapling(m, leaves=11, color=LIGHT):
    m.tube([(0, 0, 0), (.05, 0, .6), (0, 0, 1.15)], (.12, .05), 'wood', sides=4)
    m.box((.08, .08, 1), (.16, .05, 0), 'light wood')
    for i in m.some(range(leaves)):
        m.leaf((.02, 0, .45 + .07 * i), .46, .26, color, heading=i * 137.5, lift=50, droop=70)


def apple_trunk(m):
    m.tube([(0, 0, 0), (.1, 0, .5), (0, .05, 1.2), (.1, 0, 2)], (.5, .24), ('dark wood', 'wood'), sides=6, caps=False)


@tree('AppleTree_01', .45, 1.1)
def apple_sapling(m):
    sapling(m)


@tree('AppleTree_02', .55, 1.8)
def apple_young(m):
    apple_trunk(m)
    round_crown(m, (0, 0, 2.5), 1.45, 1.05, CROWN, 3.6, count=9)


def apple(m, fruit):
    apple_trunk(m)
    hangs = round_crown(m, (0, 0, 2.7), 1.7, 1.25, CROWN, 4, count=12)
    for at in m.some(hangs if fruit else []):
        m.berry((.36, .34), at, ('dark ripe red', 'ripe red'))


@tree('AppleTree_04', .65, 2.2, budget=420)
def apple_ripe(m):
    apple(m, fruit=True)


@tree('AppleTree_04_picked', .65, 2.2)
def apple_picked(m):
    apple(m, fruit=False)


def fronds(m, count, top, length, width, color, lift=55, droop=100, blunt=.15):
    """Large leaves out of one crown; near ones have three joints and hang down at the end."""
    for i in range(6 if m.far else count):
        heading = i * 360 / (6 if m.far else count) + 12 * (i % 2)
        rise = math.radians(lift + 12 * (i % 3))
        if m.far:
            m.leaf(top, length * 1.05, width * .8, color, heading=heading, lift=lift - droop * .25, droop=1)
            continue
        middle = Vector(top) + Vector((math.cos(math.radians(heading)) * math.cos(rise), math.sin(math.radians(heading)) * math.cos(rise),
                                       math.sin(rise))) * length * .4
        m.leaf(middle, length * .75, width, color, heading=heading, lift=lift - droop * .45, droop=droop * .6, blunt=blunt)
        m.beam(top, middle, (width * .3, .05), color[0])


def banana(m, height, fruit):
    m.tube([(0, 0, 0), (.04, 0, height * .5), (0, 0, height)], (.5, .3), ('dark gold', 'light grass'), sides=7, caps=False)
    fronds(m, 8, (0, 0, height), 2.3, .72, LIGHT)
    m.leaf((0, 0, height), 1.6, .5, ('light grass', 'light grass'), heading=40, lift=85, droop=20)
    if fruit:
        m.tube([(0, 0, height), (.4, -.3, height - .1), (.52, -.42, height - 1)], .1, 'grass', sides=4)
        for ring in range(3):
            for i in m.some(range(5)):
                a = i * math.tau / 5 + ring * .6
                m.berry((.17, .46), (.52 + .2 * math.cos(a), -.42 + .2 * math.sin(a), height - .35 - .27 * ring), ('dark gold', 'gold'))
        m.berry((.24, .36), (.52, -.42, height - 1.2), ('dark plum', 'plum'))


@tree('BananaTree_01', .5, 1.1)
def banana_sapling(m):
    banana(m, 1, fruit=False)


@tree('BananaTree_02', .72, 2.2, budget=420)
def banana_ripe(m):
    banana(m, 2.4, fruit=True)


@tree('BananaTree_02_picked', .72, 2.2, budget=420)
def banana_picked(m):
    banana(m, 2.4, fruit=False)


def coconut(m, fruit):
    trunk = [(0, 0, 0), (.25, 0, 1.1), (.3, 0, 2.3), (.1, 0, 3.5)]
    m.tube(trunk, (.46, .28), ('wood', 'light wood'), sides=7, caps=False)
    for i in range(0 if m.far else 3):
        m.lathe([(.25, 0), (.19, .12)], (.2 + .05 * i, 0, .7 + .8 * i), 'dark wood', sides=6, caps=False)
    fronds(m, 9, (.1, 0, 3.5), 2.2, .6, LEAF, lift=40, droop=95, blunt=.05)
    for i in range(5 if fruit else 0):
        m.ball((.36, .36, .38), (.1 + .3 * math.cos(i * 1.26), .3 * math.sin(i * 1.26), 3.25), ('dark wood', 'wood'))


@tree('PalmTree_01', .75, 2.2, budget=350)
def palm(m):
    coconut(m, fruit=True)


@tree('PalmTree_01_picked', .75, 2.2, budget=350)
def palm_picked(m):
    coconut(m, fruit=False)


def achiote(m, height, pods):
    """A many-stemmed shrub tree with broad leaves and bristly red pods."""
    for x, y in ((-.25, .05), (.22, -.1), (.02, .25)):
        m.tube([(x * .3, y * .3, 0), (x, y, height * .55)], (.22, .12), ('dark wood', 'wood'), sides=5, caps=False)
    hangs = round_crown(m, (0, 0, height * .68), 1.15, height * .28, CROWN, 3.5, count=10)
    for x, y, z in m.some(hangs if pods else []):
        for side in (-1, 1):
            m.berry((.24, .36), (x - .1 * side * y, y + .1 * side * x, z + .08 * side), ('dark ripe red', 'light red'))


@tree('AchioteTree_01', .48, 1.1)
def achiote_sapling(m):
    sapling(m, color=('grass', 'light brick'))


@tree('AchioteTree_02', .58, 1.8)
def achiote_young(m):
    achiote(m, 2.6, pods=False)


@tree('AchioteTree_03', .7, 2.2, budget=420)
def achiote_ripe(m):
    achiote(m, 3, pods=True)


@tree('AchioteTree_03_picked', .7, 2.2, budget=420)
def achiote_picked(m):
    achiote(m, 3, pods=False)
