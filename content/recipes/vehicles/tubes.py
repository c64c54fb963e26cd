"""The machine that somebody built of what a brewery left behind."""
from _cars import *

wheel_file('tire_tubicon', .42, .34, rim='dark gold', hub='light brick')


def its_wheels(m):
    for side in (-1, 1):
        for y in (-1.35, 1.25):
            with m.at(side * .95, y, .42):
                wheel(m, .42, .34, rim='dark gold', hub='light brick')


@model(FOLDER + 'tubicon', 2500, yaw=-90, grounded=False, along=its_wheels)
def boiler(m):
    """A copper boiler on wheels, with portholes, organ pipes behind and a teapot's lid on top. It whistles on Sundays."""
    copper, brass, dark = ('dark brick', 'light brick'), ('dark gold', 'gold'), 'dark stone'
    mid, r = 1.12, .72

    def round_disc(name, at, turn, radius, ring):
        """A porthole: its frame, and the pane in it."""
        with m.at(*at, turn=turn):
            with m.trim():
                m.lathe([(radius * 1.22, -.12), (radius * 1.22, .04), (radius, .05), (radius, .02)], (0, 0, 0), ring, turn=(90, 0, 0), sides=12, vary=0, caps=False)
            pane(m, name, [(radius * 1.02 * math.cos(a), -.012, radius * 1.02 * math.sin(a)) for a in (math.tau * i / 12 for i in range(12))], out=.016)
    m.lathe([(0, -2.14), (.42, -2.06), (.64, -1.9), (r, -1.62), (r, 1.5), (.66, 1.74), (.58, 1.8), (0, 1.8)], (0, 0, mid), copper, turn=(90, 0, 0), sides=16, vary=0)
    with m.trim():
        for y in (-1.56, -.38, .56, 1.5):  # hoops, between the portholes
            m.lathe([(r, -.07), (r + .045, -.06), (r + .045, .06), (r, .07)], (0, -y, mid), brass, turn=(90, 0, 0), sides=16, vary=0, caps=False)
        m.box((.9, 3.5, .24), (0, -.05, .36), ('dark soil', 'dark stone'), vary=0)
        for y in (-1.35, 1.25):
            m.beam((-.95, y, .42), (.95, y, .42), .14, dark, vary=0)
    round_disc('front', (0, -1.8, mid + .12), 0, .42, brass)
    for side, name in ((-1, 'left'), (1, 'right')):
        for i, y in enumerate((-1.08, -.14, .9)):
            round_disc(f'{name}{i + 1}', (side * r, y, mid + .16), 90 * side, .22 if i else .3, brass)
    for side in (-1, 1):
        lamp(m, side * .62, -1.86, .86, .17, ring=brass)
        fender(m, side * .94, -1.35, .5, .36, copper, first=5, last=175, height=.42, steps=6)
        fender(m, side * .94, 1.25, .5, .36, copper, first=5, last=175, height=.42, steps=6)
        with m.trim():
            m.beam((side * .4, -1.72, .84), (side * .62, -1.7, .86), .07, dark, vary=0)
            m.box((.3, 1.5, .06), (side * .92, -.05, .42), brass, vary=0, bevel=.015)
            for i in range(3):  # the organ
                m.tube([(side * (.14 + .19 * i), 1.7, .8), (side * (.14 + .19 * i), 2.04, .86), (side * (.14 + .19 * i), 2.1, 1.1), (side * (.14 + .19 * i), 2.1, 2.2 - .22 * i)], (.13, .15), brass,
                       sides=7, vary=0)
            m.tube([(side * .74, -1.5, 1.1), (side * .86, -1.2, .96), (side * .86, 1.2, .96), (side * .7, 1.6, 1.1)], .09, brass, sides=6, vary=0)
    with m.trim():
        m.lathe([(.36, 0), (.34, .1), (.2, .22), (.05, .26), (.04, .3), (.1, .36), (.08, .42), (0, .44)], (0, -.3, mid + r - .05), brass, sides=12, vary=0)
        m.tube([(0, .72, 1.78), (0, .74, 2.06), (0, .62, 2.16)], (.12, .09), brass, sides=6, vary=0)
        m.lathe([(.16, 0), (.16, .03), (0, .035)], (0, -2.06, .74), 'light plaster', turn=(90, 0, 0), sides=10, vary=0)
        m.beam((0, -2.11, .74), (.08, -2.11, .8), .02, 'light red', vary=0)
        m.tube([(0, -1.76, .62), (0, -2, .62), (0, -2.03, .74)], .07, brass, sides=5, vary=0)
    bumper(m, .92, -2.24, .48, .12, color=brass)
    tail(m, .66, 1.84, .66, plate=False)
