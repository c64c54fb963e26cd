"""Crops that stand upright: grain, corn, sunflowers and the vine on its trellis."""
from _plants import *


def tuft(m, stalks, height, color, ear=None, nod=0):
    for i, (x, y, luck) in enumerate(scatter(stalks, .8, .8, apart=.12, seed=4)):
        top, heading = height * (.75 + .35 * luck), math.degrees(math.atan2(y, x))
        if i % 2 or not ear:
            leaf(m, (x, y, 0), top * .9, .1, color, heading=heading + 200 * luck - 100, lift=80, droop=50, blunt=.1, bent=True)
        if not ear:
            continue
        tip = (x * 1.4, y * 1.4, top)
        if m.far:  # a stalk has one face, an ear two
            lean = .4 * math.hypot(x, y)
            leaf(m, (x, y, 0), math.hypot(lean, top), .045, color, heading=heading, lift=math.degrees(math.atan2(top, lean)), droop=0)
            leaf(m, tip, .42 * height, .16 * height, ear, heading=heading, lift=78 - nod * luck, droop=0, bent=True)
            continue
        m.tube([(x, y, 0), tip], .04, color, sides=3, caps=False)
        grain = [(0, -.03), (.065 * height, .13 * height), (0, .42 * height)]
        m.lathe(grain, tip, ear, sides=4, turn=(0, 12 + nod * luck, heading))


@crop('Wheat', (.25, .55, .95))
def wheat(m, stage):
    if not stage:
        return tuft(m, 18, .4, FRESH)
    if stage == 1:
        return tuft(m, 18, .7, ('dark grass', 'light grass'), ear=FRESH)
    tuft(m, 18, 1, ('dark gold', 'gold'), ear=('gold', 'light gold'), nod=45)


@crop('Corn', (.25, 1.05, 1.6))
def corn(m, stage):
    if not stage:
        return blades(m, places=FOUR, leaves=4, length=.4, width=.09)
    height = (1.1, 1.6)[stage - 1]
    for luck in stand(m, THREE):
        m.tube([(0, 0, 0), (.02, 0, height * .9)], (.07, .04), GREEN, sides=3, caps=False)
        for i in range(6):
            leaf(m, (0, 0, height * (.1 + .13 * i)), height * .42 + .1, .12, GREEN, heading=i * 165, lift=60, droop=95,
                 blunt=.1, bent=True)
        if stage == 2:
            for i in range(2):
                leaf(m, (0, 0, height * .86), .3, .04, ('gold', 'light gold'), heading=i * 180, lift=75, droop=45, blunt=.3)
            for i in (0, 1):
                place = (.1 - .2 * i, .03, height * (.42 + .14 * i))
                with m.at(*place):
                    m.lathe([(.05, 0), (.075, .1), (.06, .25), (0, .34)], (0, 0, 0), ('gold', 'light gold'), sides=5, caps=False,
                            turn=(0, 18 - 36 * i, 0))
                    if not m.far:
                        m.leaf((0, 0, -.02), .3, .16, FRESH, heading=180 * i + 60, lift=80, droop=20, blunt=.1)


@crop('Sunflower', (.25, 1.0, 1.6))
def sunflower(m, stage):
    if not stage:
        return sprouts(m, places=THREE, leaves=4, width=.17)
    height = (.95, 1.35)[stage - 1]
    for i, (x, y, size) in enumerate(((-.3, .08, 1.05), (.32, .22, .88), (.08, -.32, .72))):
        with m.at(x, y, size=size):
            m.tube([(0, .04, 0), (0, 0, height)], .07, GREEN, sides=3, caps=False)
            for k in range(6):
                leaf(m, (0, 0, height * (.15 + .12 * k)), .42, .26, DEEP, heading=k * 137.5 + i * 50, lift=30, droop=60,
                     blunt=.15, bent=True)
            with m.at(z=height, turn=(-14, 18, 0)[i]):
                tilt = (68, 0, 0)  # the face looks out to the front and a little up
                if stage == 1:
                    m.berry((.17, .2), (0, 0, .02), ('grass', 'light gold'))
                    continue
                if m.far:  # one star, the seeds flat before it
                    star = [(r * math.cos(math.pi * k / 9), r * math.sin(math.pi * k / 9), 0) for k, r in enumerate((.38, .26) * 9)]
                    m.add(star, [range(1, 18, 2), *((k - 1, k, (k + 1) % 18) for k in range(0, 18, 2))], ('dark gold', 'gold'), turn=tilt,
                          fade=[1, .6] * 9, leafy=True)
                    seeds = [(.18 * math.cos(math.tau * k / 6), .18 * math.sin(math.tau * k / 6), .05) for k in range(6)]
                    m.add(seeds, [range(6)], ('dark soil', 'soil'), turn=tilt, leafy=True)
                    continue
                for k in range(9):
                    a, half = math.tau * k / 9, math.pi / 9
                    petal = [(r * math.cos(a + side * half), r * math.sin(a + side * half), up)
                             for r, side, up in ((.13, -1, 0), (.27, -.9, .05), (.38, 0, .03), (.27, .9, .05), (.13, 1, 0))]
                    m.add(petal, [range(5)], ('dark gold', 'gold'), turn=tilt, fade=[0, .7, 1, .7, 0], leafy=True)
                m.lathe([(.17, -.04), (.17, .03), (.06, .06)], (0, 0, 0), ('dark soil', 'soil'), sides=8, turn=tilt)


@crop('Grape', (.25, .58, .95))
def grape(m, stage):
    if not stage:
        return sprouts(m, places=THREE, leaves=5, width=.18)
    height = (.62, 1)[stage - 1]
    for x in (-.56, .56):
        m.box((.08, .08, height), (x, 0, 0), 'wood')
    m.beam((-.62, 0, height * .86), (.62, 0, height * .86), .05, 'light wood')
    m.tube([(-.1, 0, 0), (-.06, .03, height * .4), (.02, 0, height * .85)], (.09, .05), ('dark wood', 'wood'), sides=4)
    for i, (x, y, luck) in enumerate(scatter(17, 1.15, .3, seed=3)):
        leaf(m, (x, y, height * (.7 + .2 * luck)), .3, .27, GREEN, heading=-90 + 180 * (i % 2) + 60 * luck, lift=35,
             droop=80, blunt=.3, bent=True)
    if stage == 2:
        for i, x in enumerate((-.44, -.3, -.16, 0, .14, .28, .42)):
            m.lathe([(0, 0), (.09, .13), (.125, .27), (0, .36)], (x, .15 - .3 * (i % 2), .28 + .04 * (i % 3)),
                    ('dark plum', 'plum') if i % 3 else ('plum', 'light plum'), sides=5, caps=False, vary=.08)
