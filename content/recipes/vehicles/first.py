"""The first pickup and the first tractor."""
from _vehicle import *


@model(FOLDER + 'red_pickup', 2500, scale=4.6, yaw=90)
def classic_pickup(m):
    """A round-nosed pickup of grandfather's time; the dog's blanket lies in its bed. What it carries is a bale."""
    red, cream = ('dark ripe red', 'ripe red'), ('plaster', 'light plaster')
    with m.trim():
        m.box((1.3, 4, .22), (0, .05, .42), ('dark soil', 'dark stone'), vary=0)
        for y in (-1.42, 1.35):
            m.beam((-.8, y, .42), (.8, y, .42), .12, 'dark stone', vary=0)
    hull(m, [(-2.02, (.46, .5, .3), (.6, .82, 1.02)), (-1.95, (.52, .58, .4), (.52, .86, 1.14)), (-1.2, (.6, .68, .46), (.5, .92, 1.24)),
             (-.62, (.7, .78, .5), (.5, .95, 1.28))], red)
    hull(m, [(-.68, (.78, .84, .8), (.5, .9, 1.16)), (.52, (.78, .84, .8), (.5, .9, 1.16))], red)
    roof = [(-.52, .76, 1.14), (-.3, .7, 1.72), (-.12, .64, 1.86), (.34, .64, 1.86), (.46, .7, 1.72), (.5, .76, 1.14)]
    m.skin([[(side * w, y, z) for y, w, z in roof] for side in (-1, 1)], red, vary=0)
    pane(m, 'front', [(-.66, -.5, 1.2), (.66, -.5, 1.2), (.6, -.31, 1.68), (-.6, -.31, 1.68)])
    pane(m, 'back', [(.55, .5, 1.24), (-.55, .5, 1.24), (-.5, .46, 1.64), (.5, .46, 1.64)])
    for side in (-1, 1):
        corners = [(side * .765, -.4, 1.2), (side * .765, .38, 1.2), (side * .7, .34, 1.66), (side * .7, -.22, 1.66)]
        pane(m, 'left' if side < 0 else 'right', corners if side > 0 else corners[::-1])
        with m.trim():
            m.box((.04, .2, .04), (side * .86, .22, .98), CHROME, vary=0)
            m.beam((side * .8, -.5, 1.2), (side * 1, -.56, 1.32), .03, CHROME, vary=0)
            m.ball((.05, .18, .2), (side * 1.01, -.57, 1.4), CHROME, vary=0)
        fender(m, side * .84, -1.42, .46, .4, red, first=-5, last=200, height=.42)
        fender(m, side * .84, 1.35, .46, .36, red, first=-5, last=185, height=.42)
        with m.trim():
            m.box((.3, 1.9, .06), (side * .86, -.03, .4), 'dark stone', vary=0)
        lamp(m, side * .7, -2.16, .93, .17)
    # The bed: cream stakes over red boards.
    m.box((1.36, 1.66, .1), (0, 1.36, .62), red, vary=0)
    for side in (-1, 1):
        m.box((.08, 1.66, .42), (side * .68, 1.36, .66), red, vary=0, bevel=.02)
    m.box((1.3, .07, .4), (0, 2.16, .66), red, vary=0, bevel=.02)
    with m.trim():
        m.planks((1.28, 1.6, .03), (0, 1.35, .71), 'light wood', board=.26, bevel=0)
        for side in (-1, 1):
            for y in (.66, 1.36, 2.06):
                m.box((.07, .07, .42), (side * .68, y, 1.02), cream, vary=0, bevel=0)
            for z in (1.14, 1.32):
                m.box((.04, 1.6, .09), (side * .7, 1.36, z), cream, vary=.04, bevel=0)
        m.box((.5, .54, .05), (.04, 1.5, .74), 'water', vary=0, bevel=.015)
        m.box((.08, .55, .055), (.18, 1.5, .74), 'light plaster', vary=0, bevel=0)
        with m.part('Load'):
            m.box((.92, .5, .42), (0, .86, .74), ('dark gold', 'gold'), bevel=.05)
            for x in (-.22, .22):
                m.box((.04, .52, .44), (x, .86, .73), 'brick', vary=0, bevel=0)
        # Its face: a heart of a grille between two lamps, over a bumper of one piece.
        m.prism([(-.3, .66), (.3, .66), (.34, .92), (.2, 1.04), (-.2, 1.04), (-.34, .92)], .1, (0, -2.07, 0), CHROME, vary=0)
        for i in range(5):
            m.box((.03, .03, .28), (-.2 + .1 * i, -2.08, .7), 'dark soil', vary=0, bevel=0)
        m.tube([(-.98, -2.02, .5), (-.7, -2.2, .5), (.7, -2.2, .5), (.98, -2.02, .5)], .13, CHROME, sides=6, vary=0)
        m.tube([(-.86, 2.16, .5), (-.6, 2.26, .5), (.6, 2.26, .5), (.86, 2.16, .5)], .11, CHROME, sides=6, vary=0)
        with m.part('Taillights'):
            for side in (-1, 1):
                m.box((.12, .05, .12), (side * .8, 2.16, .72), 'light red', vary=0, bevel=0)
        m.box((.34, .02, .14), (0, 2.2, .78), 'light plaster', vary=0, bevel=0)
    wheels(m, .42, .26, (.86, -1.42), (.86, 1.35), rim=cream[1], hub='ripe red')


wheel_file('farm_blue/Tractor_Tire_1', .44, .24, rim='light gold', hub='dark gold')
wheel_file('farm_blue/Tractor_Tire_2', .44, .3, rim='light gold', hub='dark gold', lugs=True)


def tractor_wheels(m):
    """Those of the catalog's list, for the picture alone."""
    for side in (-1, 1):
        for x, y, z, r, w, lugs in ((1.1, -1.34, .5, .5, .27, False), (1.24, 1.26, .59, .59, .4, True)):
            with m.at(side * x, y, z):
                wheel(m, r, w, rim='light gold', hub='dark gold', lugs=lugs)


@model(FOLDER + 'farm_blue/Blue_Tractor_1', 2500, scale=4.2, yaw=90, grounded=False, along=tractor_wheels)
def blue_tractor(m):
    """An open tractor that looks at one kindly; somebody has stuck a sunflower into its chimney's clamp."""
    blue, gold = ('blue', 'water'), ('dark gold', 'gold')
    with m.trim():
        m.box((.62, 2.9, .34), (0, 0, .56), ('dark soil', 'dark stone'), vary=0)
        m.beam((-1.02, -1.34, .5), (1.02, -1.34, .5), .16, 'dark stone', vary=0)
        m.beam((-1.1, 1.26, .59), (1.1, 1.26, .59), .24, 'dark stone', vary=0)
        m.box((.4, .3, .3), (0, -1.34, .42), 'dark stone', vary=0)
    hull(m, [(-2.05, (.36, .4, .26), (.78, 1.1, 1.36)), (-1.96, (.42, .47, .32), (.72, 1.14, 1.48)), (-1, (.44, .52, .36), (.7, 1.2, 1.62)),
             (-.28, (.46, .55, .4), (.7, 1.22, 1.68))], blue)
    with m.trim():
        m.prism([(-.27, .84), (.27, .84), (.3, 1.16), (.2, 1.34), (-.2, 1.34), (-.3, 1.16)], .08, (0, -2.1, 0), gold, vary=0)
        for i in range(4):
            m.box((.44, .03, .035), (0, -2.1, .9 + .1 * i), 'dark soil', vary=0, bevel=0)
        for side in (-1, 1):
            for i in range(3):
                m.box((.02, .3, .06), (side * .515, -1.5 + .42 * i, 1.1), 'dark water', vary=0, bevel=0)
        m.tube([(.25, -1.05, 1.55), (.25, -1.05, 2.12), (.25, -.98, 2.28)], (.1, .12), 'dark stone', sides=7, vary=0)
        m.tube([(.16, -1.05, 1.6), (.14, -1.08, 2), (.12, -1.1, 2.1)], .025, 'grass', sides=4, vary=0)
        m.lathe([(.04, -.02), (.13, 0), (.04, .03)], (.12, -1.1, 2.14), 'light gold', sides=8, vary=0)
        m.berry((.09, .08), (.12, -1.1, 2.17), 'dark wood', vary=0)
    for side in (-1, 1):
        lamp(m, side * .66, -2.02, 1.12, .15, ring=('dark gold', 'gold'))
        with m.trim():
            m.beam((side * .45, -1.9, 1.1), (side * .62, -1.86, 1.12), .05, 'dark stone', vary=0)
        fender(m, side * 1.22, 1.26, .76, .5, blue, first=12, last=178, height=.62)
        m.box((.4, .8, .07), (side * .84, 1.28, 1.28), blue, vary=0)
        fender(m, side * 1.08, -1.34, .6, .3, blue, first=35, last=150, height=.5, steps=4)
        with m.trim():
            m.beam((side * .4, -1.34, .62), (side * 1.06, -1.34, 1.07), .05, 'dark stone', vary=0)
            m.box((.44, .5, .05), (side * .62, .28, .56), 'dark stone', vary=0)  # steps up to the seat
    # An open seat, its wheel in reach.
    m.box((1.3, 1.15, .1), (0, .42, .82), ('blue', 'blue'), vary=0)
    with m.trim():
        open_seat(m, .72, .92)
        m.beam((.34, .35, .9), (.38, .28, 1.42), .03, 'dark stone', vary=0)
        m.berry((.07, .07), (.38, .28, 1.44), 'light red', vary=0)
        m.box((.3, .5, .14), (0, 1.72, .5), 'dark stone', vary=0)  # the hitch
        m.box((.12, .16, .3), (0, 1.98, .46), 'stone', vary=0)
        with m.part('Taillights'):
            for side in (-1, 1):
                m.box((.1, .04, .1), (side * 1.22, 2.03, .95), 'light red', vary=0, bevel=0)
