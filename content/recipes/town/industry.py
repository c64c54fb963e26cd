"""Where the farmers' goods go: sawmill, grain factory, construction yard; and the windmill on its rise."""
from contextlib import nullcontext

from _street import *


def log(m, at, length, thick=.5, turn=0):
    with m.at(*at, turn=turn):
        m.skin([[(x, thick / 2 * math.cos(a), thick / 2 * (1 + math.sin(a))) for a in (math.tau * i / 7 for i in range(7))]
                for x in (-length / 2, length / 2)], ('dark wood', 'wood'), vary=.12)
        if not m.far:
            for side in (-1, 1):
                m.skin([[(side * (length / 2 + out), thick * .42 * math.cos(a) * side, thick / 2 + thick * .42 * math.sin(a))
                         for a in (math.tau * i / 7 for i in range(7))] for out in (-.02, .02)], 'light wood', vary=.1)


@model('assets/models/town/sawmill', 2900)
def sawmill(m):
    """An open shed with a saw as tall as a man, logs on one side and boards on the other."""
    w, d = 13, 8
    m.box((w + .4, d + .4, .2), (0, 0, 0), ('dark wood', 'wood'), vary=0)
    for x in (-6.2, -2, 2, 6.2):
        for y in (-3.7, 3.7):
            with before(m) if x > -3 and y < 0 else nullcontext():  # the others stand in the walls
                m.box((.36, .36, 4.4), (x, y, .1), TIMBER, bevel=.05)
    m.wall(d, 4.4, (-6.4, 0, .1), 'light wood', turn=-90, board=.8, thick=.14)
    m.wall(w, 4.4, (0, 3.9, .1), 'light wood', turn=180, board=.8, thick=.14, holes=[(0, 1.4, 3, 1.5)])
    with m.at(z=0, turn=90):
        m.roof([(0, 7.6), (3.9, 4.6), (4.7, 3.9)], w + 1.4, ['wood', 'dark wood', 'wood'], row=1.3, piece=1.8, trim='light wood')
        for x in (-w / 2, w / 2):
            m.prism([(-3.8, 4.5), (3.8, 4.5), (0, 7.5)], .2, (0, x - .1, 0), 'light wood')
    m.box((9.5, 1.1, .9), (.3, -.4, .2), ('dark wood', 'wood'), vary=0)  # the bench
    log(m, (-1.9, -.4, 1.1), 4.2, .8)
    m.box((3.4, .8, .16), (2.8, -.4, 1.1), 'light wood')
    with m.at(.5, -.4, 1.3):  # the saw
        teeth = 14
        ring = [((1.35 if i % 2 else 1.12) * math.cos(math.tau * i / 2 / teeth), (1.35 if i % 2 else 1.12) * math.sin(math.tau * i / 2 / teeth))
                for i in range(2 * teeth)]
        if not m.far:
            with m.at():
                m.prism(ring, .08, (0, -.04, 0), 'light stone', vary=0)
                m.lathe([(.35, 0), (.3, .2), (0, .2)], (0, -.04, 0), 'red', sides=8, turn=(90, 0, 0))
    rows = ((0, 4), (1, 3), (2, 2))
    for row, count in rows:
        for i in range(count):
            log(m, (-9.2, -1.35 + .72 * i + .36 * row, .62 * row), 4.4, .72, turn=0)
    for i in range(5):
        m.box((3.4, 1.5, .2), (9, .6, .1 + .34 * i), 'light wood', vary=.2)
        if not m.far:
            m.box((.2, 1.4, .16), (8, .6, .3 + .34 * i), 'wood')
            m.box((.2, 1.4, .16), (10, .6, .3 + .34 * i), 'wood')
    m.ball((2.2, 1.8, 1), (5, -2.4, .35), ('light soil', 'light gold'), rough=.08, fine=True)


@model('assets/models/town/grain_factory', 2950)
def grain_factory(m):
    """A tall mill house between two silos; the trucks unload under its porch."""
    m.foot(7, 7, height=.6)
    m.house(7, 7, 8.6, 3.2, ('light brick', 'brick'))
    m.roof([(0, 11.9), (3.5, 8.7), (4, 8.2)], 8, ['blue', 'blue', 'dark water'], row=1.2, piece=1.7, trim='light plaster')
    m.box((7.2, 7.2, .25), (0, 0, 4.4), 'light plaster', vary=0)
    for x in (-1.8, 1.8):
        m.window(1.1, 1.4, (x, -3.5, 5.6), 'light plaster')
    m.window(1, 1, (0, -3.5, 8.4), 'light plaster')
    with m.at(turn=180):
        for x in (-1.8, 1.8):
            for z in (1.4, 5.6):
                m.window(1.1, 1.4, (x, -3.5, z), 'light plaster', bars=False)
    m.box((4.4, .1, 3.4), (0, -3.6, 0), 'dark soil', vary=0)
    with before(m):
        for x in (-2.5, 2.5):
            m.box((.36, .36, 3.9), (x, -6.3, 0), TIMBER, bevel=.05)
        m.skin([[(x, -3.4, 4.5), (x, -7, 3.7), (x, -7, 3.95), (x, -3.4, 4.75)][::-1] for x in (3.1, -3.1)], ('blue', 'blue'))
    m.box((5, 1.2, .3), (0, -4, 0), ('dark stone', 'stone'))
    for side, high in ((-1, 9), (1, 7.6)):
        with m.at(side * 5.7, .4):
            m.lathe([(2.25, 0), (2.25, .5), (2.1, .55)], (0, 0, 0), STONE, sides=12, caps=False)
            m.lathe([(2.1, .4), (2.1, high)], (0, 0, 0), ['light plaster', 'plaster', 'light plaster'], sides=14, caps=False)
            for z in m.some((2.4, 4.6, 6.8)):
                m.lathe([(2.08, 0), (2.2, .04), (2.2, .2), (2.08, .24)], (0, 0, z), 'dark stone', sides=14, caps=False)
            hat = [(2.5, high - .25), (2.5, high - .1), (1.7, high + .9), (1.78, high + .82), (.9, high + 1.8), (.98, high + 1.72),
                   (.2, high + 2.5), (0, high + 2.5)]
            m.lathe([hat[0], hat[1], hat[-1]] if m.far else hat, (0, 0, 0), ('red', 'red'), sides=14)
    m.beam((-5.7, .4, 11.2), (0, .4, 12.4), .5, 'light wood')
    m.beam((5.7, .4, 9.8), (0, .4, 12), .5, 'light wood')
    m.box((1.5, 1.5, 1.5), (0, .4, 11.6), 'light wood')
    m.hip((1.5, 1.5), (0, .4, 13.1), 1, ('blue', 'water'), rows=2, over=.25)
    with m.at(0, -7.1, 4.1):
        board(m, 2.6, 1.5, (0, 0, -.1))
        with m.part('Sign', glow=True):
            for i in range(3):
                for side in (-1, 1):
                    m.berry((.22, .42), (side * .2, -.16, .3 + .24 * i), ('gold', 'light gold'), turn=(0, side * 32, 0))
            m.berry((.22, .46), (0, -.16, 1.1), ('gold', 'light gold'))


@model('assets/models/town/construction_yard', 2400)
def construction_yard(m):
    """Stone, sand and a wooden crane; an office hut beside them."""
    with m.at(-5.5, 2):
        m.foot(4.6, 4, height=.4)
        m.house(4.6, 4, 2.8, 1.5, ('dark gold', 'gold'))
        m.roof([(0, 4.5), (2.3, 2.85), (2.75, 2.55)], 4.7, ['brick', 'light brick'], row=1, piece=1.5, trim='dark wood')
        shopdoor(m, (-.9, -2, .1), color=('dark wood', 'wood'))
        m.window(1.1, 1, (1, -2, 1.1), 'dark wood')
    with m.at(.2, 1.5):  # the crane
        m.box((2.4, 2.4, .3), (0, 0, 0), STONE)
        for x in (-.7, .7):
            for y in (-.7, .7):
                m.beam((x, y, .2), (x * .55, y * .55, 7.6), .22, ('dark wood', 'wood'))
        for z in m.some((1.6, 3.4, 5.2)):
            for turn in (0, 90, 180, 270):
                with m.at(turn=turn):
                    s = .72 - .045 * z
                    m.beam((-s, -s, z), (s - .06, -s, z + 1.5), .12, 'light wood')
        m.box((1.3, 1.3, .3), (0, 0, 7.5), TIMBER)
        m.beam((-2.4, 0, 7.9), (5.2, 0, 9), (.34, .4), 'light wood', bevel=.05)
        m.box((1, .9, .9), (-2.1, 0, 7.1), 'dark stone', bevel=.1)
        m.tube([(4.9, 0, 8.9), (4.9, 0, 3.6)], .07, 'dark wood', sides=3)
        m.box((1.5, 1, .75), (4.9, 0, 2.9), ('stone', 'light stone'), bevel=.08)
    for i, (x, y, luck) in enumerate(scatter(9, 3.4, 2.6, apart=.95, seed=8)):
        m.rock((1.3 + luck, 1.1, .9 + .5 * luck), (7.6 + x, 2 + y, 0), rough=.15)
    m.ball((4, 3.2, 2.2), (-.6, -2.9, .1), ('light soil', 'light gold'), rough=.05, fine=True)
    for row, count in ((0, 3), (1, 2)):
        for i in range(count):
            m.box((1.2, .9, .6), (3.2 + 1.3 * i + .65 * row, -2.8, .6 * row), ('stone', 'light stone'), vary=.12, bevel=.04)


@model('assets/models/town/windmill', 2400)
def windmill(m):
    """White tower on a stone ring; the sails are a part of their own and turn about the front axis."""
    m.lathe([(4.3, 0), (4.2, .9), (3.4, 1.1), (0, 1.1)], (0, 0, 0), [STONE, ('stone', 'stone')], sides=12)
    m.lathe([(3, .9), (2.7, 4.5), (2.2, 9), (2.3, 9.1), (2.3, 9.4), (0, 9.4)], (0, 0, 0), WALL, sides=12, vary=0)
    m.lathe([(2.85, 0), (2.85, .25), (2.6, .3)], (0, 0, 4.4), TIMBER, sides=12, caps=False)
    hat = [(2.75, 9.2), (2.75, 9.4), (1.9, 10.5), (2, 10.4), (1, 11.6), (1.1, 11.5), (0, 12.6)]
    m.lathe([hat[0], hat[1], hat[-1]] if m.far else hat, (0, 0, 0), ('red', 'red'), sides=12)
    shopdoor(m, (0, -2.85, 1.05), color=('blue', 'water'))
    m.box((2.4, 1.8, .55), (0, -3.6, 0), STONE)
    m.box((2, 1, 1.05), (0, -3.3, 0), STONE)
    m.window(.8, 1.1, (0, -2.5, 5.8), 'light wood')
    for turn in (100, 180, 260):
        with m.at(turn=turn):
            m.window(.8, 1.1, (0, -2.55, 5.2), 'light wood')
    m.tube([(0, -1, 8.9), (0, -3.4, 9)], .5, 'dark wood', sides=6)
    with m.part('Sails', pivot=(0, -3.2, 9)):
        m.lathe([(.5, 0), (.45, .35), (0, .5)], (0, -3.2, 9), 'dark gold', sides=8, turn=(90, 0, 0))
        for i in range(4):
            a = math.tau * (i + .35) / 4
            out, side = Vector((math.cos(a), 0, math.sin(a))), Vector((-math.sin(a), 0, math.cos(a)))
            hub = Vector((0, -3.45, 9))
            m.beam(hub, hub + out * 6.2, .2, 'wood')
            cloth = [hub + out * 1.4 + side * .1, hub + out * 6 + side * .1, hub + out * 6 + side * 1.5, hub + out * 1.4 + side * 1.3]
            m.add([p + Vector((0, .03, 0)) for p in cloth], [range(4)], ('plaster', 'light plaster'), leafy=True)
            for k in range(0 if m.far else 5):
                spot = hub + out * (1.4 + 1.15 * k)
                m.beam(spot, spot + side * 1.5, .09, 'light wood')
            m.beam(hub + out * 1.4 + side * 1.3, hub + out * 6 + side * 1.5, .09, 'light wood')
