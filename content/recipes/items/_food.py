"""What is harvested, drawn large and round for small pictures. Each piece stands on its foot at the origin."""
from kit import *

GREEN, LEAF = ('dark grass', 'grass'), ('grass', 'light grass')
RED, ORANGE, GOLD = ('dark ripe red', 'ripe red'), ('dark orange', 'orange'), ('dark gold', 'gold')
PLUM, WHITE, TOAST = ('dark plum', 'plum'), ('plaster', 'light plaster'), ('light soil', 'light wood')


def globe(m, size, at, color, sides=14, rings=7, **how):
    """A smooth round body standing on `at`; size is (width, height)."""
    r, h = size[0] / 2, size[1] / 2
    arc = [(r * math.sin(math.pi * i / rings), h - h * math.cos(math.pi * i / rings)) for i in range(rings + 1)]
    m.lathe(arc, at, color, sides=sides, **{'vary': .02, **how})


def turned(m, profile, color, at=(0, 0, 0), sides=14, **how):
    m.lathe(profile, at, color, sides=sides, **{'vary': .02, **how})


def sprig(m, at, count=3, length=.5, width=.2, color=LEAF, lift=65, droop=50):
    for i in range(count):
        m.leaf(at, length, width, color, heading=i * 360 / count - 70, lift=lift, droop=droop, blunt=.15)


def stem(m, at, height=.2, thick=.08, color='dark wood'):
    x, y, z = at
    m.tube([at, (x + .03, y, z + height * .6), (x + .1, y, z + height)], thick, color, sides=5)


def carrot(m):
    for turn, x in ((24, -.2), (-14, .18)):
        with m.at(x, 0, 1.25):
            turned(m, [(0, -1.25), (.1, -1), (.23, -.2), (.22, -.04), (.1, .02)], ORANGE, turn=(0, turn, 0))
        sprig(m, (x + .02, 0, 1.25), 4, .62, .2, lift=72)


def potato(m):
    for x, y, z, s, turn in ((-.36, 0, .3, .8, 20), (.38, .1, .28, .75, -30), (.05, -.28, .36, .7, 60), (0, .1, .72, .72, 10)):
        m.ball((s, s * .74, s * .66), (x, y, z), ('light soil', 'light wood'), rough=.05, fine=True, turn=(0, 0, turn))


def onion(m):
    turned(m, [(.1, 0), (.38, .1), (.55, .42), (.4, .74), (.13, .9), (.07, 1.15), (0, 1.2)], ('plum', 'light plum'), sides=12)
    sprig(m, (0, 0, 1.05), 3, .42, .09, lift=80, droop=25)


def garlic(m):
    ribs = ['light plaster', 'plaster'] * 6
    turned(m, [(.12, 0), (.42, .08), (.52, .34), (.36, .62), (.12, .82), (.07, 1.15), (0, 1.17)], ribs, sides=12, vary=0)


def yuca(m):
    for x, turn, y in ((-.12, 28, 0), (.22, 8, .2)):
        with m.at(x, y, .75):
            turned(m, [(0, -.85), (.12, -.7), (.22, 0), (.2, .5), (.1, .62)], ('dark soil', 'light soil'), turn=(0, turn, 0), sides=9)
            turned(m, [(.11, .6), (.11, .64), (0, .64)], 'light plaster', turn=(0, turn, 0), sides=9)


def tomato(m):
    globe(m, (1, .84), (0, 0, 0), RED)
    sprig(m, (0, 0, .8), 5, .3, .13, color=GREEN, lift=25, droop=50)
    stem(m, (0, 0, .8), .16, .07, 'grass')


def pepper(m):
    ribs = ['ripe red', 'dark ripe red', 'ripe red'] * 4
    turned(m, [(.16, .06), (.3, 0), (.42, .25), (.5, .7), (.36, .92), (.1, .86)], ribs, sides=12, vary=.04)
    stem(m, (0, 0, .84), .3, .13, 'grass')


def chilli(m):
    for x, lean in ((-.22, 18), (.2, -12)):
        with m.at(x, 0, 1.2):
            turned(m, [(0, -1.2), (.08, -.95), (.17, -.3), (.17, -.05), (.06, 0)], ('ripe red', 'dark ripe red'), turn=(0, lean, 0), sides=9)
            turned(m, [(.18, -.1), (.05, .04), (.04, .25), (0, .26)], 'grass', turn=(0, lean, 0), sides=7)


def corn(m):
    turned(m, [(.16, 0), (.27, .25), (.27, .75), (.17, 1.2), (0, 1.38)], [('dark gold', 'gold'), ('gold', 'light gold')] * 6, sides=12, vary=.03)
    for heading in (-165, -15, 90):
        m.leaf((0, 0, .02), 1.12, .46, LEAF, heading=heading, lift=86, droop=48, blunt=.1)


def wheat(m):
    for lean in (-22, 0, 22):
        tip = math.sin(math.radians(lean))
        m.tube([(tip * .1, 0, 0), (tip * .5, 0, .9)], .05, GOLD, sides=4)
        for i in range(4):
            for side in (-1, 1):
                m.berry((.15, .3), (tip * (.5 + .14 * i) + side * .09, 0, .85 + .16 * i), ('gold', 'light gold'), turn=(0, lean + side * 28, 0))
        m.berry((.15, .34), (tip * 1.14, 0, 1.55), ('gold', 'light gold'), turn=(0, lean, 0))
    turned(m, [(.13, .34), (.13, .46)], 'red', sides=8, caps=False)


def strawberry(m):
    turned(m, [(0, 0), (.2, .12), (.42, .55), (.36, .82), (0, .9)], ('dark ripe red', 'ripe red'))
    for i in range(15):
        up = .2 + .036 * i
        r = .44 * math.sin(min(1.4, up * 2.2)) + .02
        m.berry((.05, .08), spiral(i, r, up), 'light gold')
    sprig(m, (0, 0, .86), 6, .36, .17, color=GREEN, lift=18, droop=45)


def melon(m):
    ribs = ['dark grass', 'light grass'] * 7
    with m.at(-.1, .3):
        globe(m, (1.2, 1.1), (0, 0, 0), ribs, vary=0)
    for ring, color, thick in ((.56, 'dark grass', .16), (.5, 'light plaster', .17), (.45, 'ripe red', .18)):
        half = [(ring * math.cos(a), ring * math.sin(a)) for a in (math.pi * i / 10 + math.pi for i in range(11))]
        m.prism(half, thick, (.3, -.62 - thick / 2, ring + .02), color, vary=0)
    for x, z in ((.12, .36), (.3, .2), (.48, .36), (.3, .42)):
        m.berry((.05, .09), (x, -.72, z), 'dark soil')


def pumpkin(m):
    ribs = ['orange', 'dark orange'] * 7
    turned(m, [(.1, .06), (.4, 0), (.66, .32), (.6, .66), (.3, .8), (0, .72)], ribs, sides=14, vary=0)
    stem(m, (0, 0, .7), .34, .16, 'grass')


def sunflower(m):
    for count, near, far, shift in ((13, .28, .78, 0), (13, .28, .7, .24)):
        for i in range(count):
            a, half = math.tau * i / count + shift, math.pi / count * .95
            petal = [(r * math.cos(a + side * half), shift * .1, r * math.sin(a + side * half)) for r, side in
                     ((near, -1), (far * .72, -.85), (far, 0), (far * .72, .85), (near, 1))]
            m.add(petal, [range(5)], GOLD, fade=[0, .7, 1, .7, 0], leafy=True)
    turned(m, [(.36, -.02), (.34, .08), (.18, .13), (0, .14)], ('dark soil', 'soil'), turn=(90, 0, 0))
    for i in range(12):
        x, z, _ = spiral(i, .085 * math.sqrt(i + .5), 0)
        m.berry((.06, .06), (x, -.14, z), 'light soil')


def eggplant(m):
    with m.at(0, 0, .5):
        turned(m, [(0, -.5), (.3, -.38), (.42, -.08), (.3, .34), (.16, .62), (0, .68)], PLUM, turn=(0, 22, 0))
        turned(m, [(.24, .48), (.12, .68), (.07, .72), (.06, .92), (0, .93)], 'grass', turn=(0, 22, 0), sides=9)


def pineapple(m):
    skin = ['dark gold', 'gold', 'dark orange', 'gold'] * 3
    for i in range(5):
        r = (.36, .43, .44, .4, .3)[i]
        turned(m, [(r * .84, .2 * i), (r, .2 * i + .1), (r * .84, .2 * i + .2)], skin, sides=12, vary=.1)
    for i in range(14):
        m.leaf((0, 0, .95), .62 - .02 * i, .13, LEAF, heading=i * 137.5, lift=50 + 3 * i, droop=35, blunt=.05)


def mango(m):
    with m.at(0, 0, .5):
        turned(m, [(0, -.56), (.2, -.5), (.4, -.16), (.42, .1), (.26, .42), (0, .52)], ('gold', 'ripe red'), turn=(0, 38, 0),
               fade=lambda up: max(0, up * 1.5 - .5))
    stem(m, (.3, 0, .86), .16, .06)
    m.leaf((.3, 0, .94), .6, .24, LEAF, heading=200, lift=20, droop=40, blunt=.05)


def grape(m):
    for row, count in enumerate((1, 2, 3, 4, 4, 3)):
        for i in range(count):
            x = (i - (count - 1) / 2) * .26
            globe(m, (.31, .31), (x, -.04 * (row % 2) - (.1 if 0 < i < count - 1 else 0), .2 * row), PLUM if (i + row) % 3 else ('plum', 'light plum'),
                  sides=9, rings=5)
    stem(m, (0, 0, 1.25), .25, .07)
    m.leaf((.04, -.1, 1.36), .5, .42, LEAF, heading=-20, lift=15, droop=50, blunt=.3)


def coffee(m):
    for x, y, z, turn in ((-.36, 0, .1, 30), (.32, .06, .1, -35), (0, -.3, .14, 80), (-.02, .1, .42, 10)):
        with m.at(x, y, z, turn=turn):
            m.ball((.56, .4, .32), (0, 0, .1), ('dark soil', 'soil'), fine=True, vary=.05)
            m.box((.5, .05, .06), (0, -.03, .245), 'dark soil', vary=0)


def cocoa(m):
    ribs = ['dark orange', 'dark brick'] * 5
    with m.at(-.1, 0, .62):
        turned(m, [(0, -.66), (.2, -.5), (.33, 0), (.22, .45), (.05, .6)], ribs, turn=(0, 32, 0), sides=10, vary=0)
    for x, y in ((.42, -.2), (.6, .05), (.3, .2)):
        m.ball((.28, .2, .2), (x, y - .1, .1), ('dark soil', 'soil'), fine=True)


def apple(m):
    turned(m, [(0, .05), (.24, 0), (.48, .3), (.5, .6), (.3, .84), (.08, .76)], RED)
    stem(m, (0, 0, .74), .28, .06)
    m.leaf((.05, 0, .92), .42, .22, LEAF, heading=10, lift=25, droop=40, blunt=.05)


def banana(m):
    for i, y in enumerate((-.14, .02, .18)):
        path = [(-.62 + .06 * i, y, .62 - .05 * i), (-.38, y, .2 - .04 * i), (.02, y, .02), (.42, y, .14), (.62 - .04 * i, y, .46)]
        m.tube(path, (.21, .21), GOLD, sides=9, vary=.06)
        m.ball((.12, .12, .12), path[0], 'dark soil', vary=0)
    m.ball((.26, .42, .24), (.62, .02, .52), ('dark wood', 'dark gold'), vary=0)


def achiote(m):
    for x, turn in ((-.25, 16), (.28, -16)):
        with m.at(x, 0, .42):
            turned(m, [(0, -.42), (.24, -.22), (.3, 0), (.18, .32), (0, .46)], RED, turn=(0, turn, 0), sides=10)
            for i in range(12):
                m.berry((.05, .16), spiral(i, .3 * math.sin(math.pi * (i + 2) / 15) + .03, -.34 + .06 * i), 'light red', turn=(0, 40, math.degrees(i * 2.4)))
    sprig(m, (0, 0, .8), 2, .5, .3, lift=30)


def coconut(m):
    globe(m, (.95, .95), (-.18, .15, 0), ('dark soil', 'light soil'))
    for x, z in ((-.32, .66), (-.12, .7), (-.24, .54)):
        m.ball((.1, .06, .1), (x, -.26, z), 'dark soil', vary=0)
    turned(m, [(0, 0), (.3, .06), (.42, .3), (.42, .36), (.35, .36), (.2, .2), (0, .16)], ('light soil', 'light plaster'), at=(.42, -.45, 0))


def roast(m, skin):
    m.ball((1.1, .9, .8), (0, 0, .42), skin, fine=True, vary=0)
    m.ball((.62, .7, .5), (-.34, -.06, .5), skin, fine=True, vary=0)
    for y, z in ((-.38, .36), (.3, .42)):
        with m.at(.3, y, z):
            turned(m, [(0, -.3), (.22, -.2), (.24, .05), (.1, .36)], skin, turn=(0, 62, 0), sides=10)
            turned(m, [(.07, .3), (.07, .52), (.13, .58), (0, .66)], WHITE, turn=(0, 62, 0), sides=8)


CROPS = dict(wheat=wheat, corn=corn, carrot=carrot, potato=potato, onion=onion, strawberry=strawberry, tomato=tomato, watermelon=melon,
             sweet_pepper=pepper, pepper=chilli, grape=grape, pumpkin=pumpkin, sunflower=sunflower, eggplant=eggplant, pineapple=pineapple,
             mango=mango, garlic=garlic, yuca=yuca, coffee=coffee, cocoa=cocoa, apple=apple, banana=banana, achiote=achiote, coconut=coconut)
