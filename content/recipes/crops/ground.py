"""Crops that lie on the ground among their leaves."""
from _plants import *


def carpet(m, leaves, radius, length, width, color, high=.12):
    """Leaves on short stalks all over the bed."""
    for i in range(leaves):
        out = radius * math.sqrt((i + .5) / leaves)
        leaf(m, spiral(i, out, high * (1.3 - out / radius * .6)), length, width, color, heading=math.degrees(i * 2.4) + 40,
             lift=25, droop=50, blunt=.55, bent=True)


@crop('Strawberry', (.2, .32, .42))
def strawberry(m, stage):
    if not stage:
        return sprouts(m, places=FIVE, leaves=3, width=.16)
    for luck in stand(m, FIVE):
        rosette(m, 6, .34, .24, DEEP, lift=38, droop=60, z=.04, blunt=.6)
        if stage == 1:
            blossoms(m, 2, .14, .26, .3, 'light plaster', size=.08)
            continue
        for i in range(3):
            a = i * 2.1 + luck * 6
            fruit(m, (.17, .2), (.27 * math.cos(a), .27 * math.sin(a), .13), ('ripe red', 'dark ripe red'), vary=.05)


@crop('Watermelon', (.2, .34, .55))
def watermelon(m, stage):
    if not stage:
        return sprouts(m, places=FOUR, leaves=4, width=.19)
    carpet(m, 24, .55, .32, .3, DEEP, high=.16 if stage == 2 else .22)
    if stage == 1:
        return blossoms(m, 5, .4, .26, .3, 'gold', size=.08)
    for x, y, size, heading in ((-.2, -.12, .56, 25), (.32, .2, .44, 100)):
        gourd(m, (size, size * 1.25), (x, y, 0), ['dark grass', 'light grass'], heading=heading, lying=True)


@crop('Pumpkin', (.2, .36, .62))
def pumpkin(m, stage):
    if not stage:
        return sprouts(m, places=FOUR, leaves=4, color=DEEP, width=.2)
    carpet(m, 18, .58, .38, .36, GREEN, high=.16 if stage == 2 else .25)
    if stage == 1:
        return blossoms(m, 5, .4, .3, .36, 'orange', size=.12)
    for x, y, size in ((-.14, -.08, .74), (.42, .3, .4)):
        gourd(m, (size, size * .74), (x, y, 0), ['orange', 'dark orange'])
        m.tube([(x, y, size * .68), (x + .02, y, size * .76), (x + .08, y, size * .84)], (.1, .07), 'grass', sides=4)


@crop('Pineapple', (.25, .55, .95))
def pineapple(m, stage):
    if not stage:
        return blades(m, places=THREE, leaves=6, length=.32, width=.07)
    rosette(m, 20, .72, .12, ('dark grass', 'light grass'), lift=28, droop=45, z=0, blunt=.1, out=.12)
    if stage == 2:
        skin = ['dark gold', 'gold', 'dark orange', 'gold', 'dark gold', 'orange', 'gold', 'dark orange']
        m.lathe([(.12, 0), (.2, .13), (.2, .33), (0, .5)], (0, 0, .28), skin, sides=8)
        rosette(m, 9, .36, .09, GREEN, lift=45, droop=40, z=.7, blunt=.1)
