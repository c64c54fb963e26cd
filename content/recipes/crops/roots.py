"""Crops whose harvest sits in the ground and looks out of it when ripe."""
from _plants import *


@crop('Carrot', (.25, .5, .75))
def carrot(m, stage):
    if not stage:
        return blades(m, leaves=5, length=.3)
    for _ in stand(m, FIVE):
        if stage == 2:
            m.lathe([(.06, 0), (.125, .1), (.11, .19), (.03, .23)], (0, 0, 0), ('dark orange', 'orange'), sides=5)
        rosette(m, 6, .62, .2, GREEN, lift=62, droop=50, z=.16 if stage == 2 else 0, blunt=.15)


@crop('Onion', (.25, .5, .75))
def onion(m, stage):
    if not stage:
        return blades(m, leaves=3, length=.4)
    for _ in stand(m, FIVE):
        if stage == 2:
            m.lathe([(.05, 0), (.15, .1), (.13, .2), (.03, .3)], (0, 0, 0), ('light plum', 'plum'), sides=6, caps=False)
        rosette(m, 5, .6, .07, ('grass', 'light grass'), lift=70, droop=25, z=.24 if stage == 2 else 0, blunt=.1)


@crop('Garlic', (.25, .5, .7))
def garlic(m, stage):
    if not stage:
        return blades(m, places=FOUR, leaves=3, length=.36, width=.06)
    for _ in stand(m, FIVE):
        if stage == 2:
            ribs = ['light plaster', 'plaster'] * 3
            m.lathe([(.07, 0), (.14, .08), (.1, .18), (.03, .3)], (0, 0, 0), ribs, sides=6)
        rosette(m, 5, .55, .09, DEEP if stage == 1 else ('light grass', 'light gold'), lift=62, droop=65,
                z=.26 if stage == 2 else 0, blunt=.1)


@crop('Potato', (.25, .5, .65))
def potato(m, stage):
    if not stage:
        return sprouts(m, places=FOUR, color=DEEP)
    for luck in stand(m, THREE):
        rosette(m, 9, .42, .24, DEEP, lift=35, droop=60, z=.05, out=.05)
        blossoms(m, 2, .12, .32, .4, 'light plaster')
        if stage == 2:
            for i in range(2):
                m.ball((.27, .19, .17), (*spiral(i + luck, .36, .1)[:2], .1), ('light soil', 'light wood'), rough=.12,
                       turn=(0, 0, i * 70))


@crop('Yuca', (.25, .55, .95))
def yuca(m, stage):
    if not stage:
        return sprouts(m, places=THREE, leaves=5, width=.09)
    for luck in stand(m, THREE[:2 + (stage == 1)]):
        m.tube([(0, 0, 0), (.03, 0, .7)], (.07, .04), ('light wood', 'light brick'), sides=4, caps=False)
        for i in range(5):  # each leaf is a hand of fingers
            a = i * 2.4
            hand = .18 * math.cos(a), .18 * math.sin(a), .5 + .09 * i
            for finger in (-55, 0, 55):
                leaf(m, hand, .36, .09, GREEN, heading=math.degrees(a) + finger, lift=15, droop=50, blunt=.1)
        if stage == 2:
            for i in range(4):
                a = i * 1.57 + luck
                m.tube([(0, 0, .12), (.25 * math.cos(a), .25 * math.sin(a), .13),
                        (.44 * math.cos(a), .44 * math.sin(a), .04)], (.18, .07), ('dark wood', 'wood'), sides=4)
