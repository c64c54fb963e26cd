"""Small cars that come in four factory colours, first those for every day."""
from _cars import *


@small_car(2, 5200)
def first_car(m):
    """What one can afford: as short as a shoe, and a rope for a bumper."""
    hood = [(-1.74, (.46, .5, .34), (.48, .68, .86)), (-1.64, (.56, .62, .48), (.42, .72, .97)), (-.8, (.66, .74, .58), (.38, .76, 1.06)),
            (.9, (.68, .76, .6), (.38, .76, 1.06)), (1.52, (.62, .68, .5), (.42, .72, .98)), (1.66, (.5, .54, .38), (.48, .68, .86))]
    base, top = (.7, -.8, 1, .98), (.6, -.52, .8, 1.6)

    def shape(color):
        hull(m, hood, color)
        cabin(m, base, top, color, bow=.1)
        for side in (-1, 1):
            for y in (-1.1, 1.08):
                fender(m, side * .78, y, .4, .34, color, height=.36, steps=5)
    bodies(m, shape)
    underside(m, -1.1, 1.08)
    windows(m, base, top)
    for side in (-1, 1):
        lamp(m, side * .5, -1.78, .8, .14)
    grille(m, .5, .18, -1.78, .62, bars=3, across=True)
    with m.trim():
        m.tube([(-.86, -1.66, .5), (-.5, -1.86, .46), (0, -1.9, .42), (.5, -1.86, .47), (.86, -1.66, .52)], .07, 'light wood', sides=5, vary=0)
        for x in (-.5, .52):
            m.berry((.13, .12), (x, -1.86, .4), 'light wood', vary=0)
    bumper(m, .78, 1.74, .46, .09, bow=-.1)
    tail(m, .5, 1.62, .76)
    doors(m, .77, .3, .9)
    wheels(m, .36, .24, (.8, -1.1), (.8, 1.08), rim='stone', hub='dark stone')


@small_car(6, 5200)
def saloon(m):
    """A long grey gentleman with flowing wings. His trunk is strapped on behind, and he has packed for the sea."""
    hood = [(-2.12, (.3, .34, .24), (.5, .84, 1.08)), (-2, (.38, .42, .32), (.46, .88, 1.14)), (-.7, (.62, .68, .5), (.42, .88, 1.16)),
            (1.1, (.7, .78, .62), (.42, .84, 1.1)), (1.7, (.62, .68, .5), (.44, .8, 1.02)), (1.92, (.5, .54, .36), (.5, .76, .9))]
    base, top = (.7, -.62, 1.36, 1.04), (.58, -.36, 1.06, 1.56)

    def shape(color):
        hull(m, hood, color)
        cabin(m, base, top, color, bow=.09)
        for side in (-1, 1):
            fender(m, side * .76, -1.34, .46, .4, color, first=0, last=185, height=.4)
            fender(m, side * .78, 1.3, .46, .36, color, first=-5, last=185, height=.4)
    bodies(m, shape)
    underside(m, -1.34, 1.3)
    windows(m, base, top, doors=2)
    for side in (-1, 1):
        lamp(m, side * .58, -2, .86, .16)
        with m.trim():
            m.skin([[(side * x, y, z) for x, z in ((.68, .34), (.98, .34), (.98, .4), (.68, .4))] for y in (-.95, .92)], CHROME, vary=0)
    grille(m, .46, .56, -2.17, .82, bars=5)
    with m.trim():
        m.tube([(0, -2.14, 1.12), (0, -2.12, 1.24), (0, -2, 1.27)], (.05, .02), 'gold', sides=5, vary=0)
        m.box((.86, .36, .46), (0, 2, .56), ('dark brick', 'brick'), vary=0, bevel=.04)
        for x in (-.25, .25):
            m.box((.07, .38, .48), (x, 2, .555), 'light wood', vary=0, bevel=0)
        m.lathe([(.16, 0), (.16, .03), (.08, .04), (.07, .13), (0, .14)], (0, 1.98, 1.02), 'light gold', sides=9, vary=0)
    bumper(m, .94, -2.2, .5, .11)
    bumper(m, .9, 2.28, .46, .1, bow=-.14)
    tail(m, .8, 1.8, .64, size=.12, plate=False)
    doors(m, .78, .12, .98, mirror=(.95, -.5, 1.2))
    wheels(m, .4, .22, (.8, -1.34), (.82, 1.3), rim='light plaster', hub='light stone')


@small_car(9, 5600)
def rover(m):
    """For valleys without roads: a box on tall wheels, its canoe on the roof and the spare wheel behind."""
    hood = [(-1.86, (.7, .74, .68), (.56, .84, 1.12)), (-1.78, (.74, .78, .72), (.52, .86, 1.18)), (1.72, (.74, .78, .72), (.52, .86, 1.18)),
            (1.8, (.7, .74, .68), (.56, .84, 1.12))]
    base, top = (.75, -.72, 1.74, 1.14), (.7, -.56, 1.66, 1.72)

    def shape(color):
        hull(m, hood, color)
        cabin(m, base, top, color, bow=.06, cut=.05)
        for side in (-1, 1):
            for y in (-1.2, 1.12):
                m.skin([[(side * x, y + dy, z) for dy, z in ((-.66, .6), (-.44, 1.02), (.44, 1.02), (.66, .6), (.56, .6), (.4, .95), (-.4, .95), (-.56, .6))]
                        for x in (.7, 1.04)], color, vary=0)
    bodies(m, shape)
    underside(m, -1.2, 1.12, z=.44)
    windows(m, base, top, cut=.05, doors=2)
    for side in (-1, 1):
        lamp(m, side * .55, -1.93, .95, .14)
    grille(m, .62, .3, -1.93, .93, bars=6)
    with m.trim():
        m.tube([(-.8, -1.95, .62), (-.5, -2.02, .62), (-.42, -2.08, 1.2), (.42, -2.08, 1.2), (.5, -2.02, .62), (.8, -1.95, .62)], .07, 'dark stone', sides=5, vary=0)
        m.box((1.7, .14, .16), (0, -1.96, .5), 'dark stone', vary=0, bevel=.02)
        m.box((1.6, .12, .14), (0, 1.86, .5), 'dark stone', vary=0, bevel=.02)
        for y in (-.3, 1.3):  # the rack and the canoe on it, keel up
            m.beam((-.72, y, 1.83), (.72, y, 1.83), .05, 'dark stone', vary=0)
        rings = [(-1.75, .02, .04), (-1.5, .17, .16), (-.8, .34, .27), (.5, .4, .3), (1.5, .32, .26), (2.1, .17, .16), (2.35, .02, .04)]
        m.skin([[(x * w, y, 1.86 + z * h) for x, z in ((-1, 0), (1, 0), (.92, .5), (.5, .9), (0, 1), (-.5, .9), (-.92, .5))] for y, w, h in rings],
               ('ripe red', 'light red'), vary=0)
        for y in (-.3, 1.3):
            m.tube([(-.5, y, 1.82), (-.34, y, 2.12), (0, y, 2.2), (.34, y, 2.12), (.5, y, 1.82)], .04, 'light gold', sides=4, vary=0)
        m.tube([(.86, -1, 1.1), (.86, -.6, 1.2), (.84, -.52, 1.85), (.84, -.66, 1.92)], .09, 'dark stone', sides=6, vary=0)
        with m.at(0, 1.95, .98, turn=90):
            wheel(m, .36, .2, rim='light plaster', hub='gold')
    tail(m, .64, 1.8, .82, plate=False)
    doors(m, .79, .3, 1.02, mirror=(1, -.6, 1.36))
    wheels(m, .45, .3, (.88, -1.2), (.88, 1.12), rim='light plaster', hub='dark stone')
