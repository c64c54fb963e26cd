"""What one hears while the workshop is at a vehicle: the spray gun, an impact wrench among tools, blows on metal, the lift,
and the bell when it is done."""
import sys
from pathlib import Path

import numpy as np
from _synth import dull, hiss, lay, lay_round, save, seconds, shape, strike, thin
from _tuned import marimba

FOLDER = Path(sys.argv[1]) / 'assets/audio/auto_service'


def blow(f, seed, length=.45):
    """A hammer on sheet metal: dull at first, then the sheet rings."""
    t = seconds(length)
    ring = strike(length, [(f, 1, .09), (f * 1.48, .6, .07), (f * 2.31, .45, .05), (f * 3.9, .2, .025)], .001, .3)
    return ring + .5 * dull(hiss(length, 300, 3500, seed) * np.exp(-t / .012), 4000)


def spray():
    """Air and paint in slow strokes, to and fro."""
    length = 3.
    t = seconds(length)
    strokes = .62 + .38 * np.sin(2 * np.pi * 2 / length * t) ** 2
    return dull(hiss(length, 1400, 7000, 1, loop=True), 8000) * strokes + .25 * hiss(length, 300, 900, 2, loop=True)


def wrench(beats, seed):
    """An air wrench: quick soft knocks that slow down as the nut sits."""
    parts, at = [], 0.
    for i in range(beats):
        parts.append((at, .5 * strike(.08, [(310, 1, .012), (720, .5, .008)], .001)))
        at += .034 + .0011 * i
    whine = dull(hiss(at + .1, 700, 2600, seed), 3000) * shape(at + .1, (0, 0), (.05, .3), (at, .16), (at + .1, 0))
    return lay(at + .1, (0, whine), *parts)


def engine_work():
    """Somebody busy under the bonnet: a ratchet, a nut, a spanner laid down."""
    clicks = [(.1 + .07 * i, .3 * strike(.05, [(1500, 1, .006), (2350, .5, .004)], .0006)) for i in range(7)]
    spanner = .35 * strike(.4, [(880, 1, .06), (1920, .5, .04), (3100, .2, .02)], .001)
    return lay_round(4., *clicks, (.95, wrench(16, 3)), (2.1, spanner), (2.17, .6 * spanner),
                     *[(t + 2.55, s) for t, s in clicks[:5]], (3.2, wrench(9, 4)))


def hydraulic():
    length = 1.1
    t = seconds(length)
    pump = np.sin(2 * np.pi * np.cumsum(78 + 26 * t) / 44100) + .4 * np.sin(4 * np.pi * np.cumsum(78 + 26 * t) / 44100)
    air = thin(hiss(length, 900, 4200, 5), 700) * shape(length, (0, 0), (.78, 0), (.82, .7), (length, 0))
    return pump * shape(length, (0, 0), (.08, .7), (.74, .7), (.8, 0), (length, 0)) + air


save(FOLDER / 'paint_spray.ogg', spray(), loop=True)
save(FOLDER / 'engine_work.ogg', engine_work(), loop=True)
save(FOLDER / 'tools_metal_a.ogg', blow(420, 1))
save(FOLDER / 'tools_metal_b.ogg', blow(505, 2))
save(FOLDER / 'hydraulic.ogg', hydraulic())
save(FOLDER / 'done.ogg', lay(1.2, (0, marimba(76, .6)), (.13, marimba(83, 1., .9))))
