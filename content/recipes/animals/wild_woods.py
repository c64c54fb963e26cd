"""Those that come out of the woods: deer and stag, fox and wolf."""
from _kinds import *


def antlers(m, k):
    """Each with three tines, like a branch in winter."""
    bone = ('light wood', 'plaster')
    root = k.head[2]
    for side in (-1, 1):
        a = Vector(k.on_head(.04, side * root * .5, root * .7))
        way = [a, a + Vector((side * .12, .06, .16)), a + Vector((side * .25, .04, .34)), a + Vector((side * .26, -.08, .56))]
        m.tube(way, (.075, .03), bone, sides=5, vary=0)
        for i, tip in ((1, (side * .02, -.2, .14)), (2, (side * .14, -.1, .2)), (2, (-side * .06, .14, .2))):
            m.tube([way[i], way[i] + Vector(tip) * .6 + Vector((0, 0, -.02)), way[i] + Vector(tip)], (.05, .018), bone, sides=4, vary=0)


def speckles(m, k):
    """Spots on the young coat: in three rows along the flanks."""
    for side in (-1, 1):
        for i in m.some(range(12)):
            y = k.front + .04 + (i // 3) * k.long * .3 + (i % 3) * .05
            z = k.mid + .11 - (i % 3) * .075
            x = k.trunk[0] * math.sqrt(max(.1, 1 - ((z - k.mid) / k.trunk[1]) ** 2)) * (1.0 if i < 9 else .97)
            m.ball((.024, .05, .045), (side * x * 1.0, y, z), 'light plaster', vary=0)


DEER = Kind(high=.94, long=.62, trunk=(.17, .185), neck=(.2, .34, .175, .1), head=(.36, .2, .118, .062), leg=.045, coat='brick/light wood', ear=(.18, .06, .15), tail=('scut', .16),
            more=speckles)
DEER.marks = (lambda p: ('light plaster', min(1, (.66 - p.z) / .1)) if .5 < p.z < .66 and abs(p.x) < .12 and abs(p.y) < .3 else None, around((0, DEER.hip + .24, .76), 'light plaster', .17), around(DEER.nose, 'dark soil', .075), hooves('dark soil', .045))
DEER.make('Deer', .328, 2, 5.5, bow=9)

STAG = Kind(high=1.16, long=.76, trunk=(.22, .235), neck=(.24, .4, .24, .15), head=(.44, .24, .142, .078), leg=.056, coat='soil/brick', ear=(.18, .06, .15), tail=('scut', .17),
            more=antlers, stiff=True)
STAG.marks = (around(STAG.on_neck(.5, -.3)[0], 'dark soil', .42),  # the ruff
              under('dark soil', .5, .2), around((0, STAG.hip + .3, .95), 'light wood', .2), around(STAG.nose, 'dark soil', .09), hooves('dark soil', .05))
STAG.make('Stag', .344, 2, 5.6, bow=8)


def muzzle_tip(m, k):
    """A wet nose."""
    size = k.head[3] * .95
    m.ball((size, size, size * .85), k.on_head(1.02, 0, k.head[3] * .05 - .06 * k.head[0]), 'dark soil', vary=0)


def hunter(k, dark, light, tip):
    y, z = k.hip + k.long * .24 + k.tail[1] * .84, k.high - k.trunk[1] * .5 - k.tail[1] * .66
    cheek = k.on_head(.5, 0, -k.head[2] * .8)
    return (lambda p: (dark, .8 * min(1, (p.z - k.mid) / (k.trunk[1] * .8))) if dark and p.z > k.mid and p.y > k.front - .1 and p.y < k.hip + .1 else None,
            lambda p: (light, 1) if p.y < k.front + .04 and abs(p.x) < k.trunk[0] * .75 and p.z < k.high - k.trunk[1] * .3 and p.z > .3 * k.high else None,
            around(cheek, light, k.head[0] * .4), under('dark soil', k.high * .32, k.high * .12) if k is FOX else under(light, k.high * .3, k.high * .1),
            around((0, y, z), tip, k.tail[1] * .38))


FOX = Kind(high=.44, long=.36, trunk=(.1, .105), neck=(.11, .09, .09, .078), head=(.25, .08, .095, .035), leg=.034, coat='dark orange/orange', ear=(.13, .05, .045), tail=('brush', .46),
           paws=True, more=muzzle_tip)
FOX.marks = hunter(FOX, None, 'light plaster', 'light plaster')
FOX.make('Fox', .205, 2.2, 5.8, bow=13)

WOLF = Kind(high=.8, long=.6, trunk=(.165, .185), neck=(.2, .12, .165, .135), head=(.4, .13, .145, .064), leg=.055, coat='stone/light wood', ear=(.15, .06, .04), tail=('brush', .52), paws=True,
            more=muzzle_tip)
WOLF.marks = hunter(WOLF, 'dark soil/dark stone', 'light plaster', 'dark soil')
WOLF.make('Wolf', .299, 2.1, 5.5, bow=11)
