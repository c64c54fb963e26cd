"""Fast small cars in four factory colours, every one with a silhouette of its own."""
from _cars import *


@small_car(3, 5200)
def muscle(m):
    """All bonnet: an engine that does not fit under it, and orange stripes over everything."""
    hood = [(-2.12, (.66, .7, .6), (.5, .74, .9)), (-2.02, (.7, .78, .66), (.44, .76, .98)), (.1, (.72, .84, .68), (.4, .78, 1.04)),
            (1.5, (.76, .9, .7), (.42, .84, 1.08)), (2, (.74, .84, .7), (.5, .84, 1.06)), (2.1, (.7, .76, .64), (.56, .8, 1))]
    base, top = (.7, -.2, 1.7, 1.02), (.56, .24, .84, 1.46)

    def shape(color):
        hull(m, hood, color)
        cabin(m, base, top, color, bow=.06)
        for side in (-1, 1):
            fender(m, side * .84, -1.35, .44, .34, color, height=.38, steps=6)
            fender(m, side * .86, 1.25, .5, .4, color, height=.46, steps=6)
    bodies(m, shape)
    underside(m, -1.35, 1.25)
    windows(m, base, top)
    with m.trim():
        for side in (-1, 1):
            stripe(m, hood[1:3], side * .12 if side > 0 else -.34, .34 if side > 0 else -.12, 'orange')
            stripe(m, hood[3:5], side * .12 if side > 0 else -.34, .34 if side > 0 else -.12, 'orange')
            m.box((.22, .42, .02), (side * .23, .54, 1.515), 'orange', vary=0, bevel=0)
            for i in range(4):  # pipes
                m.tube([(side * .16, -1.2 + .18 * i, 1.02), (side * .3, -1.2 + .18 * i, 1.24), (side * .42, -1.17 + .18 * i, 1.2)], .08, CHROME, sides=5, vary=0)
            m.tube([(side * .92, -.75, .34), (side * .94, .6, .32), (side * .98, .72, .32)], .11, CHROME, sides=6, vary=0)
        m.box((.44, .8, .2), (0, -.94, .98), 'dark stone', vary=0, bevel=.03)
        m.box((.34, .46, .16), (0, -1.02, 1.17), CHROME, vary=0, bevel=.04)
        m.box((.26, .03, .08), (0, -1.26, 1.21), 'dark soil', vary=0, bevel=0)
        for side in (-1, 1):
            m.box((.08, .2, .2), (side * .62, 1.94, 1.02), 'dark stone', vary=0, bevel=0)
        m.box((1.66, .32, .05), (0, 2, 1.22), 'orange', vary=0, bevel=.02)
    for side in (-1, 1):
        lamp(m, side * .56, -2.16, .75, .13)
    grille(m, .8, .22, -2.16, .74, bars=9)
    bumper(m, .9, -2.2, .5, .1)
    bumper(m, .9, 2.2, .5, .1, bow=-.1)
    tail(m, .58, 2.08, .84)
    doors(m, .86, .9, .92)
    wheels(m, (.38, .46), .3, (.88, -1.35), (.88, 1.25), rim='light stone', hub='orange')


@small_car(8, 5200)
def arrow(m):
    """An arrow with a head and red feathers. It has never flown, though the neighbour's hens dispute that."""
    hood = [(-2.3, (.06, .08, .05), (.54, .6, .66)), (-1.7, (.4, .46, .3), (.44, .66, .84)), (-.7, (.66, .74, .5), (.38, .72, 1)),
            (.9, (.66, .74, .5), (.38, .74, 1.02)), (1.9, (.4, .44, .3), (.44, .72, .92))]
    base, top = (.56, -.7, .95, .92), (.4, -.1, .56, 1.38)

    def shape(color):
        hull(m, hood, color)
        cabin(m, base, top, color, bow=.08, cut=.1)
        for side in (-1, 1):
            fender(m, side * .8, -1.15, .42, .28, color, first=10, last=190, height=.36, steps=5)
            fender(m, side * .82, 1.22, .44, .3, color, first=0, last=180, height=.36, steps=5)
    bodies(m, shape)
    windows(m, base, top, cut=.1)
    underside(m, -1.15, 1.22, half=.4)
    with m.trim():
        m.skin([[(x * 1.03, y, .6 + (z - .6) * 1.05) for x, y, z in ring] for ring in (
            [(0, -2.42, .6)] * 6, [(.17, -2.08, .56), (.16, -2.08, .66), (.1, -2.08, .74), (-.1, -2.08, .74), (-.16, -2.08, .66), (-.17, -2.08, .56)])], CHROME, vary=0)
        for x, out, low in ((0, 0, .9), (-.3, -.62, .76), (.3, .62, .76)):  # the feathers
            for i in range(3):
                y = 1.05 + .36 * i
                m.skin([[(x + t, y, low), (x + t, y + .36, low), (x + out + t, y + .74, low + (.74 if not out else .56)), (x + out + t, y + .4, low + (.74 if not out else .56))]
                        for t in (-.025, .025)], ('dark ripe red', 'ripe red') if i != 1 else ('plaster', 'light plaster'), vary=0)
        for side in (-1, 1):
            m.beam((side * .5, -1.15, .42), (side * .78, -1.15, .42), .08, 'dark stone', vary=0)
    for side in (-1, 1):
        lamp(m, side * .52, -1.72, .72, .13)
    tail(m, .24, 1.9, .7, size=.1, plate=False)
    doors(m, .74, .35, .84)
    wheels(m, .37, .24, (.84, -1.15), (.84, 1.22), rim='ripe red', hub='light plaster')


@small_car(14, 5600)
def clockwork(m):
    """Steel, rivets and a key to wind it up. The clock on its bonnet is right twice a day."""
    brass = ('dark gold', 'gold')
    hood = [(-1.94, (.5, .56, .42), (.5, .78, 1.02)), (-1.86, (.56, .62, .48), (.46, .8, 1.08)), (-.6, (.64, .72, .54), (.4, .82, 1.12)),
            (1.1, (.7, .78, .6), (.4, .82, 1.12)), (1.7, (.58, .66, .46), (.44, .8, 1.04)), (1.86, (.46, .5, .34), (.52, .78, .94))]
    base, top = (.66, -.62, 1.1, 1.06), (.58, -.42, .92, 1.5)

    def shape(color):
        hull(m, hood, color)
        cabin(m, base, top, color, bow=.12, cut=.12)
        for side in (-1, 1):
            fender(m, side * .8, -1.22, .46, .34, color, first=10, last=170, height=.4, steps=5)
            fender(m, side * .8, 1.2, .46, .34, color, first=10, last=170, height=.4, steps=5)
    bodies(m, shape)
    windows(m, base, top, cut=.12)
    underside(m, -1.22, 1.2)
    with m.trim():
        with m.at(0, -1.98, .84):  # the clock between the lamps
            m.lathe([(.3, -.06), (.3, .04), (.25, .06), (0, .06)], (0, 0, 0), brass, turn=(90, 0, 0), sides=14, vary=0)
            m.lathe([(.24, .065), (.0, .07)], (0, 0, 0), 'light plaster', turn=(90, 0, 0), sides=14, vary=0, caps=False)
            m.beam((0, -.085, 0), (.06, -.085, .13), .03, 'dark soil', vary=0)
            m.beam((0, -.085, 0), (-.16, -.085, .08), .022, 'dark soil', vary=0)
        with m.at(0, 1.82, .9):  # the key
            m.lathe([(.07, 0), (.07, .42), (0, .42)], (0, 0, 0), brass, turn=(-90, 0, 0), sides=7, vary=0)
            for side in (-1, 1):
                ring = [Vector((side * .27 + .2 * math.cos(a), .42, .24 * math.sin(a))) for a in (math.tau * i / 10 for i in range(11))]
                m.tube(ring, .09, brass, sides=5, vary=0, caps=False)
        for y in (-1.3, -.9, .05, 1.45):  # bands with rivets
            t = next((a, b) for a, b in zip(hood, hood[1:]) if a[0] <= y <= b[0])
            k = (y - t[0][0]) / (t[1][0] - t[0][0])
            (a, b, c), (low, mid, high) = ([p + (q - p) * k for p, q in zip(t[0][n], t[1][n])] for n in (1, 2))
            if y != .05:
                hull(m, [(y + d, (a + .015, b + .02, c + .015), (low, mid, high + .015)) for d in (-.04, .04)], brass)
        for side in (-1, 1):
            m.tube([(side * .55, -1.05, .95), (side * .86, -.86, .78), (side * .9, .7, .5), (side * .95, .76, .5)], .1, brass, sides=6, vary=0)
    for side in (-1, 1):
        lamp(m, side * .56, -1.96, .84, .15, ring=brass)
    bumper(m, .84, -2.06, .46, .1, color=brass)
    bumper(m, .84, 2.04, .46, .09, bow=-.12, color=brass)
    tail(m, .6, 1.8, .72, plate=False)
    doors(m, .79, .35, .94)
    wheels(m, .4, .24, (.82, -1.22), (.82, 1.2), rim='gold', hub='dark brick')
