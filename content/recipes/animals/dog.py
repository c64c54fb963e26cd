"""Aslan, the farm's dog: a sandy shepherd with a white chest, one ear that never stands, and a red scarf."""
from beasts import *

DOG = Build(hip=(0, .27, .5), shoulder=(0, -.2, .52), neck=(0, -.36, .68), nose=(0, -.62, .66),
            tail=((0, .36, .53), (0, .5, .6), (0, .6, .74)), ear=((.075, -.36, .79), (.1, -.34, .9)),
            front=((.1, -.2, .4), (.105, -.15, .24), (.105, -.19, .09), (.105, -.22, 0)),
            hind=((.1, .27, .42), (.11, .2, .27), (.11, .32, .13), (.11, .27, 0)))
COAT, WHITE, DARK = ('dark gold/light wood', 'light gold/light wood'), 'light plaster', 'dark soil'


def markings(p):
    if p.z < .09 or (p.y < -.06 and p.z < .44 and abs(p.x) < .09) or (p.y < -.52):  # socks, chest, muzzle
        return WHITE, .9
    if p.z > .55 and p.y > -.25 and abs(p.x) < .14:  # a darker saddle
        return 'wood', .75 * min(1, (p.z - .55) / .06)


def draw(m):
    hide(m, [(.38, .52, .03, .03), (.35, .5, .09, .1), (.24, .48, .135, .145), (.05, .47, .13, .14), (-.12, .47, .15, .17), (-.24, .5, .13, .16),
             (-.33, .6, .095, .11), (-.37, .68, .1, .1)], COAT, sides=12)
    hide(m, [(-.28, .72, .05, .05), (-.31, .72, .105, .11), (-.4, .725, .12, .115), (-.47, .705, .09, .09), (-.53, .675, .062, .058), (-.62, .665, .05, .045),
             (-.64, .665, .025, .025)], COAT, sides=10)
    limb(m, [(.1, -.2, .46), (.105, -.17, .3), (.105, -.19, .1), (.105, -.2, .05), (.105, -.22, 0)], (.07, .05, .035, .045, .05), COAT)
    limb(m, [(.09, .26, .5), (.11, .22, .32), (.11, .31, .15), (.11, .28, .05), (.11, .26, 0)], (.09, .07, .033, .042, .048), COAT)
    m.tube([(0, .34, .54), (0, .45, .56), (0, .54, .64), (0, .58, .76), (0, .56, .84)], (.07, .05), COAT, sides=6, vary=0)
    paint_over(m, markings)
    m.ball((.05, .045, .04), (0, -.65, .69), DARK, vary=0)
    for side in (-1, 1):
        m.ball((.042, .04, .052), (side * .078, -.47, .748), DARK, vary=0)
        if not m.far:
            m.ball((.016, .014, .016), (side * .088, -.49, .762), WHITE, vary=0)
        if side > 0:  # the ear that stands
            m.skin([[(.045, -.37, .8), (.115, -.36, .78), (.1, -.31, .78), (.05, -.32, .8)], [(.09, -.365, .93), (.1, -.36, .925), (.095, -.35, .925), (.088, -.355, .93)]],
                   ('wood', 'dark wood'), vary=0)
        else:
            m.skin([[(-.045, -.37, .8), (-.11, -.365, .79), (-.105, -.31, .79), (-.05, -.32, .8)], [(-.085, -.38, .87), (-.125, -.38, .85), (-.12, -.34, .85), (-.085, -.35, .87)],
                    [(-.12, -.43, .82), (-.15, -.42, .8), (-.148, -.41, .81), (-.12, -.42, .83)]], ('wood', 'dark wood'), vary=0)
    ring = [(.135 * math.cos(a), -.3 + .1 * math.sin(a), .6 + .085 * math.sin(a)) for a in (math.tau * i / 10 for i in range(11))]
    m.tube(ring, .05, ('dark ripe red', 'ripe red'), sides=4, vary=0, caps=False)
    m.prism([(-.085, .55), (0, .4), (.085, .55)], .02, (0, -.27, 0), 'ripe red', turn=(14, 0, 0), vary=0)


def still(seconds, loop=True, **rows):
    """On all fours, breathing; the tail and the ears have a life of their own."""
    return dict(seconds=seconds, loop=loop, rows={'Move': [(0, 0, 0, 0), (50, 0, 0, -.006)], 'Neck': [(0, 0, 0, 0), (30, 2, 6, 0), (70, 0, -8, 0)],
                                                  'Tail': [(i * 10, 4, 14 * (-1) ** i, 0) for i in range(10)], 'TailTip': [(i * 10 + 3, 0, 16 * (-1) ** i, 0) for i in range(10)],
                                                  'LeftEar': [(0, 0, 0, 0), (40, 0, 0, 0), (43, -14, 0, 0), (47, 0, 0, 0)], **rows})


# The game lowers the sitting dog by .12 m and the lying one by .34 m: so its feet are drawn up by that much. Who sits
# has its rump on the ground and its hocks flat before it.
SIT, LIE = .12, .34
SITS = dict(Hips=(38, 0, 0), Spine=(2, 0, 0), Neck=(-36, 0, 0), Head=(-2, 0, 0), Tail=(-38, 0, 0), Move=(0, 0, -.235),
            Front=(0, -.03, SIT, 0), Hind=(.04, .27, SIT, 65))
LIES = dict(Hips=(0, 0, 0), Spine=(0, 0, 0), Neck=(6, 0, 0), Head=(-4, 0, 0), Tail=(-30, 0, 0), Move=(0, 0, 0), Front=(.02, .2, LIE, 0), Hind=(.08, .3, LIE, 0))
SLEEPS = {**LIES, 'Neck': (-48, 22, 0), 'Head': (26, 10, 14), 'Tail': (-40, 50, 0)}
STANDS = {name: (0,) * len(row) for name, row in SITS.items()}


def between(a, b, seconds):
    """From one posture to another."""
    return dict(seconds=seconds, rows={name: [(0, *a[name]), (85, *b[name]), (100, *b[name])] for name in a})


def rest(posture, seconds, breath=1.5, **rows):
    """Staying in a posture, breathing."""
    held = {name: [(0, *row), (50, *row)] for name, row in posture.items()}
    a, b, c = posture['Spine']
    held['Spine'] = [(0, a, b, c), (45, a + breath, b, c)]
    return dict(seconds=seconds, loop=True, rows={**held, **rows})


paw = rest(SITS, 2, LeftFront=[(0, *SITS['Front']), (25, .02, .17, .3, -30), (40, .02, .18, .27, -30), (55, .02, .17, .31, -30), (75, .02, .18, .27, -30), (95, *SITS['Front'])],
           Head=[(0, -2, 0, 0), (30, 2, 0, 12), (80, 2, 0, 12)])
CLIPS = {
    'Idle': still(4), 'Walk': walk(1.85, .62), 'Run': gallop(3.4, .44),
    'Threaten': still(.8, loop=False, Neck=[(0, 0, 0, 0), (20, 14, 0, 0), (40, -6, 0, 0), (60, 14, 0, 0), (80, -6, 0, 0), (100, 0, 0, 0)],
                      Head=[(0, 0, 0, 0), (20, 12, 0, 0), (40, -4, 0, 0), (60, 12, 0, 0), (80, -4, 0, 0), (100, 0, 0, 0)]),
    'GivePaw': {**paw, 'loop': False}, 'Sit': between(STANDS, SITS, .7), 'SittingIdle': rest(SITS, 3.2, Head=[(0, -2, 0, 0), (30, -2, 14, 6), (70, 0, -12, 0)]),
    'LieDown': between(STANDS, LIES, 1), 'LyingIdle': rest(LIES, 4, Head=[(0, -4, 0, 0), (40, -2, 16, 0), (75, -6, -10, 0)]), 'Sleep': rest(SLEEPS, 4.4, breath=3),
    'GetUpSit': between(SITS, STANDS, .7), 'GetUpLie': between(LIES, STANDS, .9)}

creature('assets/models/pets/aslan_aw.glb', DOG, draw, CLIPS, scale=.85)
