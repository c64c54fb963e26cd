"""Instruments of the village: each plays a note by its number (60 is middle C)."""
import numpy as np
from _synth import buzz, dull, hiss, seconds, shape, strike, thin


def pitch(note):
    return 440 * 2 ** ((note - 69) / 12)


def marimba(note, length=.5, strength=1., hard=.25):
    f = pitch(note)
    bar = strike(length, [(f, 1, .16 * (440 / f) ** .5), (f * 3.93, .22, .05), (f * 9.2, .08 * hard * 4, .015)])
    return strength * (bar + hard * .5 * dull(hiss(length, 500, 4000, int(note)) * np.exp(-seconds(length) / .004),
                                              5000))


def guitar(note, length=.4, strength=1.):
    f = pitch(note)
    return strength * strike(length, [(f * k * (1 + .0004 * k * k), .75 ** k * abs(np.sin(k * .7)),
                                       .34 / k ** .7) for k in range(1, 12)], .002)


def bass(note, length=.5, strength=1.):
    f = pitch(note)
    body = strike(length, [(f, 1, .3), (f * 2, .5, .16), (f * 3, .22, .09), (f * 4, .1, .05)], .004)
    return strength * body * shape(length, (0, 1), (length * .8, .8), (length, 0))


def accordion(note, length, strength=1.):
    n = int(length * 44100)
    reeds = buzz(np.full(n, pitch(note) * .9985), .74, note, .001) + buzz(np.full(n, pitch(note) * 1.0025), .74,
                                                                          note + 1, .001)
    return strength * .25 * thin(dull(reeds, 3200), 250) * shape(length, (0, 0), (.035, 1),
                                                                 (max(.04, length - .05), .8), (length, 0))


def whistle(note, length, strength=1.):
    t = seconds(length)
    f = pitch(note) * (1 + .005 * np.sin(2 * np.pi * 5.3 * t) * np.clip(t / .2, 0, 1))
    phase = 2 * np.pi * np.cumsum(f) / 44100
    tone = np.sin(phase) + .16 * np.sin(2 * phase) + .05 * np.sin(3 * phase)
    breath = hiss(length, 1500, 6000, note) * .07
    return strength * (tone + breath) * shape(length, (0, 0), (.03, 1), (max(.04, length - .05), .85), (length, 0))
