"""Those of the hills: bull and alpaca."""
from _kinds import *


def horns(m, k):
    """Wide horns, a ring in the nose, and the hump of a good spring."""
    for side in (-1, 1):
        a = Vector(k.on_head(.02, side * k.head[2] * .6, k.head[2] * .72))
        m.tube([a, a + Vector((side * .18, 0, .03)), a + Vector((side * .3, -.05, .14)), a + Vector((side * .31, -.1, .28))], (.1, .025), ('plaster', 'dark stone'), sides=6, vary=0)
    ring = [Vector(k.on_head(1.02, .055 * math.cos(t), -.1 + .055 * math.sin(t))) for t in (math.tau * i / 8 for i in range(9))]
    m.tube(ring, .022, 'gold', sides=4, vary=0, caps=False)
    m.ball((.34, .34, .24), k.on_head(.1, 0, k.head[2] * .74), 'dark soil', rough=.08, vary=0)


BULL = Kind(high=1.42, long=.96, trunk=(.36, .37), neck=(.36, .02, .31, .235), head=(.52, .34, .2, .145), leg=.098, coat='dark soil/dark brick', ear=(.02, .07, .2), tail=('tuft', .85),
            more=horns, stiff=True, belly=1.02)
BULL.marks = (lambda p: ('dark soil', min(1, (BULL.front + .35 - p.y) / .4)) if p.y < BULL.front + .35 else None, around(BULL.nose, 'light wood', .22), under('dark soil', .45, .2),
              hooves('stone', .07))
BULL.make('Bull', .359, 1.4, 3.8, bow=5)


def wool(m, k):
    """It wears its wool like a cloud, a tuft over its eyes, and a red tassel in one ear."""
    fleece = ('plaster', 'light plaster')
    m.ball((.56, 1.02, .56), (0, .03, k.mid + .03), fleece, fine=True, rough=.06, vary=0)
    m.ball((.4, .4, .44), (0, k.front - .05, k.mid + .14), fleece, fine=True, rough=.06, vary=0)
    m.ball((.23, .22, .2), k.on_head(.06, 0, k.head[2] * .9), fleece, vary=0)
    m.ball((.035, .035, .09), k.on_head(-.02, k.head[2] * .5 + .04, k.head[2] * .66 + .06), 'ripe red', vary=0)


ALPACA = Kind(high=.94, long=.56, trunk=(.22, .22), neck=(.13, .56, .19, .125), head=(.28, .1, .108, .066), leg=.062, coat='plaster', ear=(.15, .045, .05), tail=('scut', .24), more=wool)
ALPACA.marks = (around(ALPACA.nose, 'light wood', .13), hooves('dark soil', .04))
ALPACA.make('Alpaca', .287, 1.6, 4.2, bow=5)
