"""Rocks for the yard, from a pebble's big brother to a stone with a past."""
from _grow import rosette, bloom
from kit import *

ROOT = 'assets/models/farm/Props/rocks/'
SAND, OCHRE, GREY, MOSS = ('light soil/plaster', 'plaster'), ('light brick', 'light orange/plaster'), ('dark stone', 'light stone'), ('dark grass', 'light grass')


def rock(name, scale=1, budget=250):
    return model(ROOT + name, budget, scale=scale, many=True)


@rock('dg_rock_01', 70)
def crystals(m):
    for i, (x, y, h, r, lean) in enumerate(((0, .05, 1.15, .17, 4), (.24, 0, .8, .13, 20), (-.24, .06, .7, .12, -22), (.08, -.22, .5, .1, 8), (-.14, -.2, .36, .08, -14))):
        m.lathe([(r * .8, -.05), (r, h * .7), (0, h)], (x, y, 0), [('dark plum', 'plum'), ('plum', 'light plum'), ('plum', 'light pink')] * 2, sides=6, turn=(0, lean, 0), vary=.08)
    for i in range(5):
        m.rock((.42, .36, .26), (.36 * math.cos(i * 1.26), .34 * math.sin(i * 1.26), 0), ('dark stone', 'stone'))


@rock('dg_rock_02', 70)
def face(m):
    """Some say it smiles when nobody looks."""
    m.skin([[(x * w, y * d, z) for x, y in ((1, .5), (.6, 1), (-.6, 1), (-1, .5), (-.95, -.7), (.95, -.7))] for w, d, z in ((.5, .46, 0), (.52, .46, .5), (.44, .4, 1), (.3, .28, 1.16))], ('dark stone', 'light stone'), vary=.03)
    m.box((.72, .12, .14), (0, -.3, .72), 'stone', vary=0)
    m.prism([(-.1, 0), (.1, 0), (.05, .3), (-.05, .3)], .14, (0, -.44, .44), 'light stone', vary=0)
    for x in (-.2, .2):
        m.box((.16, .05, .08), (x, -.32, .62), 'dark soil', vary=0, bevel=0)
    m.prism([(-.22, .08), (0, 0), (.22, .08), (.16, .11), (0, .05), (-.16, .11)], .06, (0, -.36, .24), 'dark soil', vary=0)
    m.ball((.6, .5, .16), (.05, .02, 1.15), MOSS, rough=.1)
    m.rock((.3, .26, .2), (.42, -.3, 0), 'stone')


@rock('fa_rock_01')
def sand_boulder(m):
    m.rock((.95, .8, .72), (0, 0, 0), SAND, rough=.14)
    m.rock((.36, .32, .24), (.36, -.3, 0), SAND, rough=.12)


@rock('fa_rock_02')
def slabs(m):
    """Laid on each other as if to dry."""
    for i, (w, z, t) in enumerate(((.95, 0, 10), (.82, .17, -14), (.62, .33, 25), (.42, .48, -5))):
        m.lathe([(w * .46, z), (w * .5, z + .07), (w * .44, z + .18)], (.03 * (-1) ** i, .02 * i, 0), SAND if i % 2 else ('light soil/plaster', 'light wood/plaster'), sides=7, turn=(0, 0, t))


@rock('fa_rock_04')
def fang(m):
    m.lathe([(.42, -.02), (.36, .35), (.2, .85), (.04, 1.25)], (0, 0, 0), SAND, sides=6, turn=(0, 9, 20))
    m.lathe([(.24, -.02), (.2, .25), (.03, .62)], (.3, -.14, 0), SAND, sides=5, turn=(0, 18, 0))


@rock('fa_rock_05')
def dolmen(m):
    """Two hold the third; nobody knows who put it there."""
    for x, h in ((-.33, .75), (.33, .7)):
        m.ball((.38, .42, h * 1.2), (x, 0, h * .48), SAND, rough=.09)
    m.ball((1.08, .46, .4), (0, 0, .86), SAND, rough=.09)
    rosette(m, 6, .3, .06, MOSS, lift=60, at=(.05, .05, 0))


@rock('fa2_rock_01')
def banded(m):
    profile = [(.42, 0), (.46, .14), (.38, .16), (.4, .34), (.33, .36), (.37, .54), (.24, .57), (.26, .74)]
    for (a, z0), (b, z1), color in zip(profile[::2], profile[1::2], (OCHRE, ('brick', 'light brick'), OCHRE, ('light brick', 'light brick'))):
        m.lathe([(a, z0), (b, (z0 + z1) / 2), (a * .93, z1 + .02)], (.02 * a, 0, 0), color, sides=8)


@rock('fa2_rock_02')
def balanced(m):
    """Everyone has tried to push it."""
    m.lathe([(.4, 0), (.3, .22), (.14, .45), (.11, .56)], (0, 0, 0), ('brick', 'light brick'), sides=7)
    m.ball((.98, .8, .52), (.04, 0, .78), OCHRE, rough=.1)


@rock('fa2_rock_03')
def pillars(m):
    for i, (x, y, h) in enumerate(((0, .12, 1.1), (-.25, .02, .8), (.25, .04, .92), (-.1, -.22, .5), (.15, -.24, .64), (.36, -.18, .3), (-.36, -.2, .26))):
        m.lathe([(.155, 0), (.145, h)], (x, y, 0), (('brick', 'light brick'), OCHRE)[i % 2], sides=6)


@rock('fm_rock_04')
def field_stone(m):
    """Ploughed round for a hundred years; daisies use that."""
    m.ball((.92, .78, .66), (0, .04, .2), GREY, rough=.06, fine=True)
    m.ball((.56, .46, .16), (.06, .08, .49), MOSS, rough=.12)
    for x, y in ((-.38, -.3), (.05, -.42), (.4, -.28)):
        m.beam((x, y, 0), (x, y, .17), .014, 'grass', vary=0)
        bloom(m, (x, y, .17), .15, 'light plaster', 'gold', 5)


@rock('fvill_rock_07')
def rune_stone(m):
    m.skin([[(x * w, y * .17, z) for x, y in ((1, -.9), (1, .9), (-1, .9), (-1, -.9))] for w, z in ((.38, 0), (.42, .6), (.33, 1.1), (.14, 1.35))], GREY, turn=(0, 4, 0), vary=.03)
    for i, (a, b) in enumerate((((0, .4), (0, .95)), ((0, .7), (.15, .88)), ((0, .7), (-.15, .88)), ((-.12, .4), (.12, .4)))):
        m.beam((a[0] + .05, -.168 - .004 * i, a[1]), (b[0] + .05, -.168 - .004 * i, b[1]), .045, 'light water', vary=0)
    for i in range(4):
        m.rock((.26, .22, .16), (-.4 + .27 * i, -.25 - .05 * (i % 2), 0), 'stone')
    m.ball((.35, .3, .1), (.1, 0, 1.33), MOSS)


@rock('fvill_rock_08')
def tiny_home(m):
    """Somebody very small has moved in."""
    m.ball((1, .84, .9), (0, .06, .32), GREY, rough=.05, fine=True)
    m.prism([(-.12, 0), (.12, 0), (.12, .2), (.07, .29), (-.07, .29), (-.12, .2)], .3, (-.05, -.44, 0), 'light plaster', vary=0)
    m.prism([(-.09, 0), (.09, 0), (.09, .18), (.05, .25), (-.05, .25), (-.09, .18)], .3, (-.05, -.46, .01), ('red', 'light red'), vary=0)
    m.berry((.03, .03), (0, -.47, .13), 'gold', vary=0)
    m.lathe([(.07, 0), (.07, .16)], (.2, .12, .62), ('brick', 'light brick'), sides=5)
    m.box((.13, .14, .13), (.24, -.26, .3), 'light gold', vary=0, bevel=0)
    m.box((.02, .16, .15), (.24, -.26, .29), 'wood', vary=0, bevel=0)
    for i in range(3):
        m.rock((.13, .1, .05), (-.06 + .04 * i, -.55 - .1 * i, 0), 'light stone')


@rock('fvill_rock_09')
def split_rock(m):
    """A seed fell into the crack, long ago."""
    for side in (-1, 1):
        m.ball((.52, .72, .82), (side * .29, 0, .34), GREY, rough=.1)
    m.tube([(0, 0, .1), (.02, 0, .7), (-.03, 0, 1.05)], (.09, .05), 'wood', sides=5)
    for x, z, s in ((-.03, 1.12, .42), (.16, .97, .28), (-.2, .95, .26)):
        m.ball((s, s, s * .75), (x, 0, z), MOSS, rough=.1)
    rosette(m, 7, .32, .08, MOSS, lift=45, at=(-.3, -.3, .1))
