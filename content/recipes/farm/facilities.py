"""What a farm works with: pens, coop, warehouse, silo, greenhouse, windmill, generator and parking place.

Bounds are centred on the footprint, and the spots where players use a building stay free.
"""
from kit import *

FOLDER = 'assets/models/farm/Buildings/'
STONE, TRIM = ('stone', 'light stone'), 'light plaster'


def facility(name, scale, budget=3000, **how):
    return model(FOLDER + name, budget, scale=scale, **how)


@facility('Barn_02', 1.1, center=True)
def pen(m):
    """A red barn without a front: it is open to the yard at its back (-z in the game), where the animals stand."""
    w, roof = 6.5, [(0, 5.1), (1.85, 4.3), (3.25, 2.75), (3.42, 2.5)]
    with m.at(turn=180):
        m.foot(w, w, height=.3, gap=(0, w - .6))
        m.wall(w, roof, (0, w / 2, 0), 'red', turn=180, board=.55)
        for side in (-1, 1):
            m.wall(w - .4, 2.75, (side * w / 2, 0, 0), 'red', turn=90 * side, board=.55, holes=[(0, 1.2, 1.1, .8)])
            with m.at(x=side * w / 2, turn=90 * side):
                m.frame(1.1, .8, (0, 0, 1.2), TRIM)
            post = [(3.085, 0), (3.365, 0), (3.365, 2.52), (3.085, 2.84)]  # its top under the roof
            for y in (-w / 2 + .1, w / 2):
                m.skin([[(side * x, y + end, z) for x, z in post[::-side]] for end in (-.11, .17)], TRIM)
        with m.part('Fades'):  # over the open front: the view of whoever is inside passes it
            m.prism([(-1.95, 3.15), (1.95, 3.15), (1.8, 4.18), (0, 4.96), (-1.8, 4.18)], .16, (0, -w / 2 + .02, 0), 'red', vary=0)
            m.prism([(-3.18, 2.78), (3.18, 2.78), (2.9, 3.12), (-2.9, 3.12)], .28, (0, -w / 2 - .04, 0), TRIM)  # its ends under the roof
            for side in (-1, 1):
                m.beam((side * (w / 2 - .1), -w / 2 + .1, 2), (side * (w / 2 - 1.1), -w / 2 + .1, 2.9), .2, TRIM)
        m.roof(roof, w + .4, ['wood', 'wood', 'dark wood'], row=.85, piece=1.1, trim=TRIM)
        m.box((w - .8, .5, .55), (0, w / 2 - .5, 0), ('dark wood', 'wood'))  # the manger
        m.box((w - 1, .36, .2), (0, w / 2 - .5, .5), ('dark gold', 'gold'), bevel=.08)


@facility('\u0421hicken\u0421oop_01', 1.75, budget=2000, center=True)
def coop(m):
    """A little house for hens, open toward the yard in front, and high enough for who fetches the eggs."""
    w, roof = 4.2, [(0, 3.85), (2.1, 2.45), (2.32, 2.3)]
    m.foot(w, w, height=.25, gap=(0, w - .5))
    m.wall(w, roof, (0, w / 2, 0), 'light wood', turn=180, board=.5)
    for side in (-1, 1):
        m.wall(w - .4, 2.45, (side * w / 2, 0, 0), 'light wood', turn=90 * side, board=.5, holes=[(0, 1, 1, .6)])
        with m.at(x=side * w / 2, turn=90 * side):
            m.frame(1, .6, (0, 0, 1), TRIM, thick=.12)
        m.box((.2, .2, 2.43), (side * (w / 2 - .03), -w / 2 + .07, 0), TRIM, bevel=.03)
    with m.part('Fades'):
        m.prism([(-2, 2.4), (2, 2.4), (0, 3.75)], .14, (0, -w / 2, 0), ('light wood', 'light wood'), vary=0)
        m.beam((-w / 2, -w / 2 + .06, 2.37), (w / 2, -w / 2 + .06, 2.37), (.2, .22), TRIM)
    m.roof(roof, w + .4, ['brick', 'light brick', 'brick'], row=.6, piece=.85, trim=TRIM)
    for i in range(4):  # nests on the back wall
        m.box((.82, .55, .5), (-1.41 + .94 * i, w / 2 - .45, .55), 'wood', vary=.08)
        m.ball((.62, .45, .26), (-1.41 + .94 * i, w / 2 - .5, 1.06), ('dark gold', 'gold'), rough=.1)
    m.beam((-1.9, 1, 1.35), (1.9, 1, 1.35), .09, 'dark wood')


@facility('Barn_01', 1.1, center=True)
def warehouse(m):
    """A hall that is clear for 9.4 x 9.6 m and 4 m up; its sliding gate stands open in front."""
    w, d, high = 9.68, 9.84, 4.25
    roof = [(0, 7.3), (2.7, 6.1), (w / 2, high)]
    how = dict(color=('light wood', 'light wood'), thick=.11, board=1.1, relief=.012)
    m.wall(w, roof, (0, -d / 2, 0), holes=[(0, 0, 4.2, 3.5), (0, 4.7, 1.3, 1)], **how)
    m.wall(w, roof, (0, d / 2, 0), turn=180, **how)
    for side in (-1, 1):
        m.wall(d - .3, high, (side * w / 2, 0, 0), turn=90 * side, holes=[(-2.6, 2.6, 1.2, .8), (2.6, 2.6, 1.2, .8)], **how)
        with m.at(x=side * w / 2, turn=90 * side), m.part('Windows', glow=True):
            for y in (-2.6, 2.6):
                m.add([(y + u * .6, .05, 2.6 + v * .8) for u, v in ((-1, 0), (1, 0), (1, 1), (-1, 1))], [range(4)], ('dark water', 'water'),
                      leafy=True)
        m.planks((2.15, .05, 3.5), (side * 3.2, -d / 2 - .04, .05), 'brick', board=.75)
        m.beam((side * 2.3, -d / 2 - .06, .4), (side * 4.1, -d / 2 - .06, 3.2), (.04, .2), TRIM)
        for y in (-d / 2 + .07, d / 2 - .07):
            m.box((.1, .2, high - .02), (side * (w / 2 - .01), y, 0), 'dark wood')
    m.box((8.9, .07, .2), (0, -d / 2 - .045, 3.57), 'dark stone', vary=0)
    m.box((1.1, .3, .5), (0, -d / 2 + .2, 4.7), ('dark gold', 'gold'), bevel=.1)
    for side in (0, 180):
        with m.at(turn=side):
            for a, b in zip(roof, roof[1:]):
                m.slope(Vector((a[0], 0, a[1] + .03)), Vector((b[0], 0, b[1] + .03)), d + .1, ['dark wood', 'wood', 'wood'], 1, 1.6, .06)
    m.beam((0, -d / 2 - .07, 7.42), (0, d / 2 + .07, 7.42), (.4, .24), 'dark wood', bevel=.06)


@facility('Elevator_01', .55, center=True)
def silo(m):
    """Two wooden tanks with a lift between them."""
    for side, high in ((-1, 4.9), (1, 4.3)):
        with m.at(side * 1.24, .1):
            m.lathe([(1.1, 0), (1.1, .4), (1.02, .45)], (0, 0, 0), [STONE, ('dark stone', 'stone')], sides=12)
            m.lathe([(1.02, .35), (1.02, high)], (0, 0, 0), ['light wood', 'wood', 'light wood'], sides=14)
            for z in m.some((1.3, 2.5, 3.7)):
                m.lathe([(1, 0), (1.08, .03), (1.08, .13), (1, .16)], (0, 0, z), 'dark stone', sides=14, caps=False)
            hat = [(1.16, high - .12), (1.16, high - .02), (.75, high + .6), (.8, high + .55), (.1, high + 1.25), (0, high + 1.25)]
            m.lathe([hat[0], hat[1], hat[-1]] if m.far else hat, (0, 0, 0), ('red', 'red'), sides=12)
    m.box((.9, .9, 6.2), (0, .5, 0), ('light brick', 'brick'), vary=.02)
    m.hip((.9, .9), (0, .5, 6.2), .7, ('blue', 'dark water'), rows=2, over=.2)
    for side, end in ((-1, 6), (1, 5.4)):
        m.beam((0, .5, 6), (side * 1.2, .2, end), .3, 'light wood')
    m.box((1.3, .7, 1.7), (0, -.6, 0), ('light wood', 'light wood'), vary=0)
    m.frame(.8, 1.2, (0, -.95, .2), TRIM, thick=.12)
    m.box((.8, .12, 1.2), (0, -.92, .2), 'dark soil', vary=0)
    m.skin([[(x, -.1, 2.1), (x, -1.45, 1.72), (x, -1.45, 1.84), (x, -.1, 2.25)] for x in (-.85, .85)], ('red', 'red'))
    with m.at(-1.24, .1, turn=-35):
        for x in (-.2, .2):
            m.beam((x, -1.2, 0), (x, -1.1, 4.7), .07, 'dark wood')
        for i in range(0 if m.far else 11):
            m.beam((-.2, -1.19, .35 + .4 * i), (.2, -1.19, .35 + .4 * i), .05, 'dark wood')


@facility('Greenhouse_01', .5, budget=1500, center=True)
def greenhouse(m):
    """White ribs under glass, a doorway at each end."""
    w, d, high, ridge = 7.2, 4.7, 2, 3.3
    for y in (-d / 2 + .11, d / 2 - .11):
        m.box((w, .2, .5), (0, y, 0), ('brick', 'light brick'), vary=.05)
        m.beam((-w / 2, y, high), (w / 2, y, high), .12, TRIM)
    m.beam((-w / 2, 0, ridge), (w / 2, 0, ridge), .16, TRIM)
    for i in range(5):
        x = (w / 2 - .06) * (i / 2 - 1)
        for side in (-1, 1):
            y = side * (d / 2 - .1)
            m.box((.1, .1, high), (x, y, 0), TRIM)
            m.beam((x, y, high), (x, 0, ridge), .1, TRIM)
    for x in (-w / 2 + .06, w / 2 - .06):
        for y in (-.6, .6):
            m.box((.12, .12, 2.55), (x, y, 0), TRIM)
        m.box((.12, 1.2, .12), (x, 0, 2.25), TRIM)
        for side in (-1, 1):
            m.box((.18, d / 2 - .75, .5), (x, side * (d / 4 + .27), 0), ('brick', 'light brick'), vary=.05)
    with m.part('Glass'):
        a, e = w / 2 - .08, d / 2 - .12
        for side in (-1, 1):
            m.add([(-a, side * e, .5), (a, side * e, .5), (a, side * e, high), (-a, side * e, high)], [range(4)], 'light water', leafy=True)
            m.add([(-a, side * e, high), (a, side * e, high), (a, 0, ridge), (-a, 0, ridge)], [range(4)], 'light water', leafy=True)
            m.add([(side * a, -e, .5), (side * a, -.6, .5), (side * a, -.6, high + .9), (side * a, -e, high)], [range(4)], 'light water', leafy=True)
            m.add([(side * a, e, .5), (side * a, .6, .5), (side * a, .6, high + .9), (side * a, e, high)], [range(4)], 'light water', leafy=True)
            m.add([(side * a, -.6, 2.35), (side * a, .6, 2.35), (side * a, .6, high + .9), (side * a, 0, ridge), (side * a, -.6, high + .9)],
                  [range(5)], 'light water', leafy=True)


AXIS = 6.5 * .45  # height of the sails' axis, which the game keeps in the tower's own units


@facility('Windmill_01', .45, budget=2000)
def mill(m):
    """The tower; its door is in front, the sails stand at its back."""
    m.lathe([(1.5, 0), (1.46, .35), (1.24, .4)], (0, 0, 0), [STONE, ('dark stone', 'stone')], sides=12)
    m.lathe([(1.25, .3), (1.08, 2), (.96, 3.5)], (0, 0, 0), ('plaster', 'light plaster'), sides=12, vary=0, caps=False)
    m.lathe([(1.19, 0), (1.19, .12), (1.08, .14)], (0, 0, 1.75), 'dark wood', sides=12, caps=False)
    hat = [(1.2, 3.4), (1.2, 3.52), (.8, 4.05), (.86, 4), (.1, 4.8), (0, 4.8)]
    m.lathe([hat[0], hat[1], hat[-1]] if m.far else hat, (0, 0, 0), ('red', 'red'), sides=12)
    m.box((1, .3, 1.75), (0, -1.2, .1), TRIM, vary=0)
    m.box((.75, .4, 1.55), (0, -1.2, .15), ('blue', 'water'))
    m.box((1.1, .42, .16), (0, -1.63, 0), STONE)
    m.window(.5, .6, (0, -1.05, 2.3), 'light wood')
    for turn in (90, 270):
        with m.at(turn=turn):
            m.window(.5, .6, (0, -1.06, 2.2), 'light wood')
    with m.at(-1.35, -1.2):
        for x, y, s in ((0, 0, .5), (.34, -.28, .44), (.1, -.05, .4)):
            m.ball((s, s * .8, s), (x, y, s * .45 + (.3 if s == .4 else 0)), ('light wood', 'plaster'), rough=.08)


@facility('Windmill_02', .45, budget=700, grounded=False)
def sails(m):
    """Hub, shaft and four sails; all of it turns about the axis that runs through its origin."""
    m.lathe([(.2, .4), (.2, 1.42), (.3, 1.45), (.28, 1.7), (0, 1.82)], (0, 0, 0), ['dark wood', 'wood'], sides=8, turn=(-90, 0, 0))
    for i in range(4):
        a = math.tau * i / 4 + .4
        out, side = Vector((math.cos(a), 0, math.sin(a))), Vector((-math.sin(a), 0, math.cos(a)))
        hub = Vector((0, 1.56, 0))
        m.beam(hub, hub + out * 2.32, .1, 'wood')
        cloth = [hub + out * .55 + side * .05, hub + out * 2.3 + side * .05, hub + out * 2.3 + side * .52, hub + out * .55 + side * .46]
        m.add([p - Vector((0, .03, 0)) for p in cloth], [range(4)], ('plaster', 'light plaster'), leafy=True)
        for k in range(0 if m.far else 4):
            spot = hub + out * (.55 + .58 * k)
            m.beam(spot, spot + side * .5, .05, 'light wood')
        m.beam(hub + out * .55 + side * .46, hub + out * 2.3 + side * .52, .05, 'light wood')


@facility('power_light_station', 2.2, budget=2000, center=True)
def generator(m):
    """A boiler with a flywheel under a roof of its own; wires leave from the mast."""
    m.box((4.9, 3.1, .2), (0, .3, 0), STONE, vary=0)
    m.box((2.6, 2.2, 2.1), (-.9, .4, .15), ('brick', 'light brick'), vary=0)
    m.hip((2.6, 2.2), (-.9, .4, 2.25), .9, ('blue', 'blue'), rows=3, top=(1, 0), over=.25)
    m.box((.6, .6, 1.9), (-1.6, .9, 2.2), ('dark brick', 'brick'))
    m.box((.75, .75, .16), (-1.6, .9, 4), 'light stone')
    m.window(.8, .7, (-1.3, -.7, 1), 'light wood')
    m.box((.7, .1, 1.5), (-.3, -.72, .2), ('blue', 'water'))
    with m.at(1.35, .5, 1.1):  # boiler and wheel
        m.lathe([(0, -.85), (.55, -.75), (.62, 0), (.55, .75), (0, .85)], (0, 0, 0), ('dark gold', 'gold'), sides=10, turn=(90, 0, 0))
        for y in (-.45, .45):
            m.lathe([(.62, -.06), (.68, 0), (.62, .06)], (0, y, 0), 'dark stone', sides=10, turn=(90, 0, 0), caps=False)
            m.box((1, .2, .6), (0, y, -1), 'dark stone')
        m.lathe([(.6, 0), (.6, .12), (.46, .12), (.46, 0)], (0, -1.1, 0), ('red', 'light red'), sides=12, turn=(90, 0, 0), caps=False)
        for i in range(0 if m.far else 3):
            a = math.pi * i / 3
            m.beam((-.5 * math.cos(a), -1.16, -.5 * math.sin(a)), (.5 * math.cos(a), -1.16, .5 * math.sin(a)), .08, 'red')
        m.tube([(0, .3, .5), (0, .3, 1.5), (-.9, .1, 1.8)], .2, 'dark stone', sides=6)
    m.box((.16, .16, 4.2), (2.2, 1.6, 0), 'dark wood')
    m.box((1, .12, .12), (1.95, 1.6, 3.8), 'dark wood')
    with m.part('Bulb', glow=True):
        for x in (1.55, 2.35):
            m.ball((.2, .2, .26), (x, 1.6, 4.04), 'light gold')
    m.box((2, .4, .1), (0, -1.45, 0), 'stone')


@facility('parking_lot_individual', (10, 4, 7.5), budget=200, center=True)
def parking(m):
    """One place of 5 x 7.5 m; the catalog turns it. It stands below the grass, which is 0.12 m high."""
    m.box((5, 7.5, .17), (0, 0, 0), ('dark stone', 'stone'), vary=0)
    for x in (-2.2, 2.2):
        m.box((.14, 6.9, .19), (x, 0, 0), 'light plaster', vary=0)
    m.box((4.26, .14, .19), (0, 3.38, 0), 'light plaster', vary=0)
    for i in range(0 if m.far else 4):
        m.box((.9, .2, .195), (-1.35 + .9 * i, -3.3, 0), 'gold' if i % 2 else 'light plaster', vary=0)
