"""Pickups for those who have more to carry, or more to show."""
from _cars import *


def bed(m, front, rear, half, low, high, color, floor='light wood'):
    """A load bed of painted sides over boards."""
    middle, long = (front + rear) / 2, rear - front
    m.box((half * 2, long, .1), (0, middle, low), color, vary=0, bevel=0)
    for side in (-1, 1):
        m.box((.09, long, high - low - .04), (side * half, middle, low + .04), color, vary=0, bevel=.03)
    m.box((half * 2 - .06, .08, high - low - .06), (0, rear, low + .05), color, vary=0, bevel=.025)
    with m.trim():
        m.planks((half * 2 - .08, long - .05, .03), (0, middle, low + .09), floor, board=.3, bevel=0)


@model(FOLDER + 'orange_pickup', 2500, scale=4.6, yaw=90)
def double_cab(m):
    """Room for five and a dog: two rows of seats, a square orange face. What it carries are crates of the same oranges."""
    orange, cream = ('dark orange', 'orange'), ('plaster', 'light plaster')
    hood = [(-2.24, (.72, .78, .7), (.56, .8, 1.04)), (-2.14, (.76, .84, .76), (.5, .82, 1.1)), (.74, (.78, .86, .78), (.48, .84, 1.16)),
            (.8, (.76, .84, .76), (.5, .84, 1.14))]
    hull(m, hood, orange)
    base, top = (.78, -1.1, .78, 1.1), (.68, -.72, .66, 1.76)
    cabin(m, base, top, orange, bow=.08, cut=.06)
    windows(m, base, top, cut=.06, doors=2)
    underside(m, -1.42, 1.45, half=.6, z=.42)
    bed(m, .84, 2.26, .82, .56, 1.14, orange)
    with m.trim():
        for side in (-1, 1):
            m.skin([[(side * x, y, z) for y, z in ((-2.12, .8), (2.24, .82), (2.24, .95), (-2.12, .93))] for x in (.8, .885)], cream, vary=0)
        with m.part('Load'):
            for i, (x, y) in enumerate(((-.36, 1.2), (.36, 1.2), (-.34, 1.78))):
                m.box((.62, .5, .54), (x, y, .67), ('wood', 'light wood'), vary=.06, bevel=0)
                for k in m.some(range(6)):
                    m.berry((.2, .2), (x - .2 + .2 * (k % 3), y - .12 + .24 * (k // 3), 1.2), 'orange', vary=.12)
        m.box((1.5, .06, .12), (0, -.2, 1.86), cream, vary=0, bevel=.02)
        for x in (-.5, 0, .5):
            m.lathe([(.07, 0), (.1, .1), (0, .11)], (x, -.2, 1.99), 'light gold', turn=(90, 0, 0), sides=8, vary=0)
        m.box((.04, 1, .05), (0, 1, 1), CHROME, vary=0, bevel=0)
    for side in (-1, 1):
        fender(m, side * .88, -1.42, .48, .34, orange, first=5, last=178, height=.44, steps=5)
        fender(m, side * .88, 1.45, .48, .34, orange, first=5, last=178, height=.44, steps=5)
        lamp(m, side * .6, -2.3, .86, .15)
    grille(m, .8, .26, -2.3, .86, bars=3, across=True)
    with m.trim():
        m.box((1.86, .16, .18), (0, -2.3, .5), CHROME, vary=0, bevel=.04)
        m.box((1.8, .14, .16), (0, 2.36, .5), CHROME, vary=0, bevel=.04)
    tail(m, .7, 2.3, .94, size=.14)
    doors(m, .88, -.1, 1.02, mirror=(1.04, -.95, 1.32))
    wheels(m, .44, .28, (.9, -1.42), (.9, 1.45), rim=cream[1], hub='orange')


@model(FOLDER + 'pink_pickup', 2500, scale=4.6, yaw=90)
def flower_pickup(m):
    """The florist's: round as a bonbon, under a striped awning. What it carries are buckets of what has just been cut."""
    pink, cream = ('dark pink', 'pink'), ('plaster', 'light plaster')
    rows = [(-2.2, .4, .56, .9), (-2.06, .58, .48, 1.08), (-1.3, .7, .44, 1.24), (-.8, .78, .44, 1.3), (.3, .8, .44, 1.24), (.6, .8, .46, 1.2)]
    hull(m, [(y, (w * .94, w, w * .62), (low, low + (high - low) * .5, high)) for y, w, low, high in rows], pink)
    base, top = (.74, -.84, .5, 1.14), (.62, -.5, .34, 1.74)
    cabin(m, base, top, pink, bow=.16, cut=.16)
    windows(m, base, top, cut=.16)
    underside(m, -1.4, 1.42, half=.6, z=.4)
    bed(m, .5, 2.2, .78, .56, 1, pink, floor='light plaster')
    for side in (-1, 1):
        fender(m, side * .84, -1.4, .52, .44, pink, first=0, last=185, height=.44, steps=6)
        m.skin([[(side * x, y, z) for y, z in ((.62, .46), (.76, .8), (1.1, 1), (1.6, 1.02), (2.34, 1.24), (2.3, .82), (2.14, .46), (1.94, .46), (1.74, .82), (1.44, .92),
                                               (1.12, .82), (.94, .46))] for x in (.74, 1.06)], pink, vary=0)
        with m.trim():
            with m.part('Taillights'):
                m.ball((.16, .12, .16), (side * .9, 2.32, 1.03), 'light red', vary=0)
            m.beam((side * .76, .62, .96), (side * .76, .62, 1.86), .05, cream, vary=0)
            m.beam((side * .76, 2.14, .96), (side * .76, 2.14, 1.8), .05, cream, vary=0)
            m.skin([[(side * x, y, z) for y, z in ((-.95, .74), (-.95, .8), (.7, .8), (.7, .74))] for x in (.76, .83)], cream, vary=0)
        lamp(m, side * .62, -2.12, .86, .17, ring=cream)
    with m.trim():
        for i in range(7):  # the awning, scalloped along its sides
            y = .44 + .27 * i
            color = cream if i % 2 else ('dark pink', 'dark pink/light red')
            m.skin([[(x, yy, z) for x, z in ((-.98, 1.7), (-.96, 1.76), (0, 2.08), (.96, 1.76), (.98, 1.7), (0, 2.02))] for yy in (y, y + .27)], color, vary=0)
            for side in (-1, 1):
                m.add([(side * .975, y, 1.74), (side * .975, y + .27, 1.74), (side * 1, y + .22, 1.6), (side * 1, y + .05, 1.6)],
                      [range(4)[::-side]], color, vary=0, leafy=True)
        with m.part('Load'):
            for i, (x, y, bloom) in enumerate(((-.42, .84, 'light gold'), (.4, .9, 'ripe red'), (-.4, 1.4, 'light plum'), (.42, 1.46, 'light plaster'), (-.38, 1.92, 'orange'),
                                               (.4, 1.98, 'light gold'))):
                m.lathe([(.15, 0), (.2, .3), (0, .27)], (x, y, .66), CHROME, sides=6, caps=False, vary=0)
                m.ball((.44, .44, .36), (x, y, 1.08), ('dark grass', 'grass'), vary=.05)
                for k in m.some(range(4)):
                    m.berry((.15, .13), (x + .15 * math.cos(k * 1.57 + i), y + .15 * math.sin(k * 1.57 + i), 1.14 + .05 * (k % 2)), bloom, vary=.08)
    grille(m, .62, .36, -2.22, .78, bars=7)
    bumper(m, .98, -2.3, .5, .13, bow=.2)
    bumper(m, .9, 2.34, .48, .11, bow=-.1)
    doors(m, .82, .16, .98, mirror=(1, -.64, 1.36))
    wheels(m, .43, .26, (.88, -1.4), (.9, 1.42), rim=cream[1], hub='pink')


wheel_file('luxury_truck_wheel', .5, .36, rim='light gold', hub='dark soil', lugs=True)


def luxury_wheels(m):
    for side in (-1, 1):
        for y in (-1.7, 1.8):
            with m.at(side * 1.05, y, .5):
                wheel(m, .5, .36, rim='light gold', hub='dark soil', lugs=True)


@model(FOLDER + 'luxury_pickup', 2500, yaw=90, grounded=False, along=luxury_wheels)
def crane_pickup(m):
    """Night blue and gold, as wide as a gate, with a strong arm behind the cab that could lift the mayor's piano."""
    night, gold = ('dark plum/dark soil', 'dark water/dark plum'), ('dark gold', 'gold')
    hood = [(-2.6, (.86, .94, .84), (.62, .94, 1.24)), (-2.46, (.92, 1, .9), (.56, .98, 1.34)), (-.9, (.94, 1.02, .92), (.54, 1, 1.42)), (.56, (.94, 1.02, .92), (.54, 1, 1.4))]
    hull(m, hood, night)
    base, top = (.92, -1.04, .56, 1.36), (.78, -.58, .44, 1.98)
    cabin(m, base, top, night, bow=.07, cut=.08)
    windows(m, base, top, cut=.08, doors=2)
    with m.trim():
        m.box((1.2, 4.9, .26), (0, 0, .46), ('dark soil', 'dark stone'), vary=0)
        for y in (-1.7, 1.8):
            m.beam((-1, y, .5), (1, y, .5), .16, 'dark stone', vary=0)
        for side in (-1, 1):
            m.box((.24, 2.2, .07), (side * 1.08, .05, .5), gold, vary=0, bevel=.02)
            m.skin([[(side * x, y, z) for y, z in ((-2.4, 1.04), (.5, 1.04), (.5, 1.1), (-2.4, 1.1))] for x in (.95, 1.045)], gold, vary=0)
            m.lathe([(.06, 0), (.06, 1.02), (.085, 1.14), (.06, 1.12)], (side * .84, .7, 1.3), gold, sides=7, vary=0)
    bed(m, .64, 2.62, .96, .66, 1.3, night)
    for side in (-1, 1):
        fender(m, side * 1.04, -1.7, .58, .42, night, first=0, last=180, height=.5, steps=6)
        fender(m, side * 1.04, 1.8, .58, .42, night, first=0, last=180, height=.5, steps=6)
        for x in (.5, .76):
            lamp(m, side * x, -2.66, .98, .13, ring=gold)
    grille(m, .66, .56, -2.72, .96, bars=6, color=gold)
    with m.trim():
        m.box((2.2, .2, .24), (0, -2.7, .5), gold, vary=0, bevel=.05)
        m.box((2.1, .18, .2), (0, 2.72, .52), gold, vary=0, bevel=.05)
        for x in (-.45, -.15, .15, .45):
            m.lathe([(.06, 0), (.09, .1), (0, .11)], (x, -.45, 2.06), 'light gold', turn=(90, 0, 0), sides=7, vary=0)
        # The arm, folded to the rear, a lantern on its hook.
        m.lathe([(.26, 0), (.22, .14), (.17, .2), (.17, .72), (0, .74)], (0, 1, .76), gold, sides=9, vary=0)
        m.beam((0, 1, 1.4), (0, 1.16, 2.42), (.2, .24), gold, vary=0)
        m.beam((0, 1.1, 2.4), (0, 2.66, 2.22), (.16, .2), gold, vary=0)
        m.beam((0, 1.2, 1.66), (0, 1.86, 2.24), .09, CHROME, vary=0)
        m.lathe([(.14, -.12), (.14, .12)], (-.0, 1.16, 2.42), 'dark stone', turn=(0, 90, 0), sides=8, vary=0)
        m.tube([(0, 2.6, 2.2), (0, 2.62, 1.84)], .03, 'dark soil', sides=4, vary=0)
        m.lathe([(.02, 0), (.1, .05), (.1, .24), (.13, .25), (.03, .36)], (0, 2.62, 1.5), 'light gold', sides=7, vary=0)
    tail(m, .78, 2.66, 1.06, size=.16)
    doors(m, 1.04, -.2, 1.24, mirror=(1.22, -.86, 1.62))
