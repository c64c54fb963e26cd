"""Horses and their kin, bay, white and grey."""
from _kinds import *


def mane(color, thick=1):
    def draw(m, k):
        """A crest along the neck, and a forelock."""
        count = 4 if m.far else 7
        for i in range(count):
            p, size = k.on_neck(.1 + .8 * i / (count - 1), .86)
            m.ball((.12 * thick, .26 * thick, .3 * thick), tuple(p), color, vary=.04)
        m.ball((.11, .22, .12), k.on_head(.14, 0, k.head[2] * .95), color, vary=0)
    return draw


def horse(coat, hair, marks):
    kind = Kind(high=1.5, long=.98, trunk=(.31, .33), neck=(.36, .42, .31, .18), head=(.6, .4, .185, .12), leg=.088, coat=coat, ear=(.17, .045, .03), tail=('mane', .8),
                more=mane(hair))
    kind.tuft = hair
    kind.marks = marks(kind)
    return kind


BAY = horse('brick/soil', 'dark soil', lambda k: (
    lambda p: ('dark soil', min(1, (.5 - p.z) / .2)) if p.z < .5 else None,
    lambda p: ('light plaster', 1) if abs(p.x) < .05 and p.y < k.poll.y - .12 and (p - k.poll).dot(k.up) > .05 else None,  # the blaze
    lambda p: ('light plaster', .95) if .06 < p.z < .24 and p.y > 0 and p.x > 0 else None,  # one white sock
    hooves('dark stone')))
BAY.make('Horse', .373, 2, 6)

WHITE = horse('light plaster', 'light stone', lambda k: (around(k.nose, 'pink/light stone', .2), hooves('stone')))
WHITE.make('Horse_White', .373, 2, 6)

DONKEY = Kind(high=1.14, long=.78, trunk=(.26, .265), neck=(.26, .26, .23, .16), head=(.52, .33, .175, .118), leg=.072, coat='stone/light wood', ear=(.32, .055, .07), tail=('tuft', .66),
              more=mane('dark soil', .7), belly=1.06)
DONKEY.marks = (
    lambda p: ('dark soil', .85) if abs(p.x) < .05 and p.z > 1.08 and p.y > DONKEY.front - .1 else None,  # the cross on its back
    lambda p: ('light plaster', min(1, (.66 - p.z) / .1)) if p.z < .66 and abs(p.x) < .2 and abs(p.y) < .42 and p.z > .5 else None,
    around(DONKEY.nose, 'light plaster', .24), hooves('dark soil', .05))
DONKEY.make('Donkey', .342, 1.5, 3.6)
