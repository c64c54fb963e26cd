"""Crops that hang on a bush or a small tree."""
from _plants import *


@crop('Tomato', (.25, .55, .95))
def tomato(m, stage):
    if not stage:
        return sprouts(m, places=FOUR, leaves=5)
    m.box((.07, .07, 1.4 if stage == 2 else 1), (-.06, .06, 0), 'light wood')
    bush(m, (.85, 1.25)[stage - 1], (.8, 1.05)[stage - 1], 22)
    if stage == 1:
        return blossoms(m, 7, .32, .35, .8, 'gold')
    for i in range(7):
        m.ball((.27, .27, .24), spiral(i + .5, .5 - .03 * i, .3 + .13 * i), ('dark ripe red', 'ripe red'))


@crop('SweetPepper', (.25, .55, .9))
def sweet_pepper(m, stage):
    if not stage:
        return sprouts(m, places=FOUR, color=DEEP)
    bush(m, .9, 1, 20, color=DEEP, reach=.55)
    if stage == 1:
        return blossoms(m, 8, .4, .25, .75, 'light plaster')
    for i in range(8):
        color = (('dark ripe red', 'ripe red'), ('dark gold', 'gold'), ('dark orange', 'orange'))[i % 3]
        m.lathe([(.05, 0), (.11, .06), (.13, .2), (0, .24)], spiral(i, .5 - .025 * i, .08 + .085 * i), color, sides=4,
                caps=False)


@crop('Pepper', (.25, .55, .85))
def chilli(m, stage):
    if not stage:
        return sprouts(m, places=THREE, leaves=5, width=.1)
    bush(m, .85, .85, 18, reach=.5)
    if stage == 1:
        return blossoms(m, 7, .33, .25, .75, 'light plaster')
    for i in range(14):
        x, y, z = spiral(i, .47 - .016 * i, .1 + .045 * i)
        color, turn = ('ripe red', 'dark ripe red'), (0, 14, math.degrees(i * 2.4))
        if m.far:
            fruit(m, (.1, .27), (x, y, z + .13), color, turn=turn)
        else:
            m.lathe([(0, 0), (.05, .2), (0, .25)], (x, y, z), color, sides=4, caps=False, turn=turn)


@crop('Eggplant', (.25, .55, .9))
def eggplant(m, stage):
    if not stage:
        return sprouts(m, places=THREE, leaves=5, color=DEEP, width=.17)
    bush(m, .95, 1, 16, reach=.66)
    if stage == 1:
        return blossoms(m, 7, .4, .25, .75, 'light plum', size=.1)
    for i in range(6):
        place = spiral(i, .53 - .03 * i, .06 + .1 * i)
        m.lathe([(0, 0), (.13, .1), (.075, .34)], place, ('dark plum', 'plum'), sides=5, caps=False, vary=.04)
        if not m.far:
            m.lathe([(.1, .31), (0, .4)], place, 'grass', sides=4, caps=False)


@crop('Coffee', (.25, .55, .95))
def coffee(m, stage):
    if not stage:
        return sprouts(m, places=THREE, leaves=6, color=DEEP)
    for luck in stand(m, THREE[:2] if stage == 2 else THREE):
        m.tube([(0, 0, 0), (0, 0, .95)], (.07, .03), 'wood', sides=4, caps=False)
        for tier in range(4):
            for i in range(4):
                heading = i * 90 + tier * 45
                leaf(m, (0, 0, .25 + .2 * tier), .48 - .07 * tier, .2, DEEP, heading=heading, lift=22, droop=40, blunt=.15, bent=True)
                if stage == 2 and i % 2 == 0 and tier < 3:
                    a = math.radians(heading + 30)
                    fruit(m, (.13, .13), (.24 * math.cos(a), .24 * math.sin(a), .3 + .2 * tier), ('dark ripe red', 'ripe red'))


@crop('Cocoa', (.25, .55, .95))
def cocoa(m, stage):
    if not stage:
        return sprouts(m, places=THREE, leaves=5, color=('grass', 'light brick'), width=.12)
    height = (.75, 1.15)[stage - 1]
    m.tube([(0, 0, 0), (.05, 0, height * .5), (0, 0, height * .8)], (.17, .1), ('dark wood', 'wood'), sides=6)
    for tier, (leaves, length, lift) in enumerate(((8, .85, 12), (6, .7, 35), (4, .5, 65))):
        for i in range(leaves):
            leaf(m, (0, 0, height * (.66 + .08 * tier)), length, .26, DEEP if tier < 2 else ('grass', 'light brick'),
                 heading=i * 360 / leaves + tier * 20, lift=lift, droop=85, blunt=.15, bent=True)
    if stage == 2:
        for i in range(7):
            a, z = i * 2.4, .2 + .08 * i
            m.lathe([(.02, 0), (.095, .1), (.08, .2), (.03, .27)], (.17 * math.cos(a), .17 * math.sin(a), z - .08),
                    (('dark orange', 'orange'), ('dark gold', 'gold'), ('dark brick', 'ripe red'))[i % 3], sides=4)


@crop('Mango', (.25, .55, .95))
def mango(m, stage):
    if not stage:
        return sprouts(m, places=THREE, leaves=6, color=('grass', 'light orange'), width=.09)
    m.tube([(0, 0, 0), (.04, 0, .3), (0, 0, .6)], (.16, .1), ('dark wood', 'wood'), sides=6)
    clumps = ((0, 0, .85, .8), (-.32, .1, .66, .55), (.33, -.08, .68, .55), (.02, -.34, .64, .5))
    for x, y, z, size in clumps[:3 if stage == 1 else 4]:
        m.ball((size, size, size * .7), (x, y, z), DEEP, rough=.06)
    for i in range(18):
        leaf(m, spiral(i, .36 - .01 * i, .6 + .03 * i), .3, .13, GREEN, heading=math.degrees(i * 2.4), lift=10, droop=60,
             blunt=.1)
    if stage == 2:
        for i in range(8):
            place = spiral(i + .4, .56 - .03 * i, .42 + .07 * i)
            fruit(m, (.2, .25), place, ('ripe red', 'gold') if i % 3 else ('orange', 'light gold'), vary=.04)
