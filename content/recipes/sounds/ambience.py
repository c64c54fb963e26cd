"""What one hears of places and hours: rain, wind, birds by day, crickets and an owl by night. All but the owl are loops."""
import sys
from pathlib import Path

import numpy as np
from _synth import RATE, dull, hiss, lay, lay_round, save, seconds, shape, thin

RAIN_S, WIND_S, BIRDS_S, NIGHT_S = 9, 14, 24, 18


def swell(length, dice, waves=5, depth=1.):
    """A slow up and down around 1 that ends where it began."""
    t = seconds(length) / length
    line = sum(np.sin(2 * np.pi * (k * t + dice.rand())) / k ** .5 for k in range(1, waves + 1))
    return 1 + depth * line / np.abs(line).max()


def afar(sound, length, seed, share=.35, tail=.7):
    """The same with the echo of open land, as a loop."""
    echo = np.random.RandomState(seed).randn(int(tail * RATE)) * np.exp(-seconds(tail) * 6)
    n = int(length * RATE)
    wet = np.fft.irfft(np.fft.rfft(sound, n) * np.fft.rfft(dull(echo, 3500), n), n)
    return sound + share * wet / np.abs(wet).max() * np.abs(sound).max()


def rain():
    dice = np.random.RandomState(5)
    bed = hiss(RAIN_S, 500, 5200, 1, True) + .5 * hiss(RAIN_S, 120, 700, 2, True)
    drops = []
    for _ in range(1500):
        n, pitch = .02 + .02 * dice.rand(), dice.uniform(900, 4200)
        t = seconds(n)
        drop = np.sin(2 * np.pi * pitch * t * (1 + 4 * t)) * np.exp(-t * 260) * np.clip(t / .0008, 0, 1)
        drops.append((dice.rand() * RAIN_S, drop * dice.rand() ** 3 * .5))
    return bed * swell(RAIN_S, dice, 4, .12) + lay_round(RAIN_S, *drops)


def wind():
    dice = np.random.RandomState(8)
    low = hiss(WIND_S, 60, 260, 3, True) * swell(WIND_S, dice, 4, .45)
    leaves = hiss(WIND_S, 500, 2200, 4, True) * swell(WIND_S, dice, 6, .8) ** 2
    return low + .16 * leaves


def note(length, pitches, breath=.1):
    """A whistled note through (time share, Hz) pairs."""
    pitch = shape(length, *((share * length, hertz) for share, hertz in pitches))
    phase = 2 * np.pi * np.cumsum(pitch) / RATE
    body = np.sin(phase) + breath * np.sin(2 * phase)
    return body * np.sin(np.pi * np.linspace(0, 1, len(body))) ** .7


def tit(dice):
    high = dice.uniform(3900, 4500)
    for i in range(dice.randint(3, 6)):
        yield i * .34, note(.11, [(0, high), (1, high * .98)])
        yield i * .34 + .15, note(.13, [(0, high * .78), (1, high * .76)]) * .8


def blackbird(dice):
    at = 0
    for _ in range(dice.randint(4, 7)):
        n, pitch = dice.uniform(.12, .3), dice.uniform(1700, 2700)
        yield at, note(n, [(0, pitch), (.4, pitch * dice.uniform(.85, 1.25)), (1, pitch * dice.uniform(.8, 1.15))])
        at += n + dice.uniform(.02, .09)


def sparrow(dice):
    for i in range(dice.randint(3, 8)):
        pitch = dice.uniform(3000, 3700)
        yield i * dice.uniform(.2, .24), note(.07, [(0, pitch * .8), (.35, pitch * 1.25), (1, pitch * .75)], .3) * .7


def birds():
    dice = np.random.RandomState(21)
    songs, at = [], 0.
    while at < BIRDS_S:
        song, near = (tit, blackbird, blackbird, sparrow)[dice.randint(4)], dice.uniform(.3, 1)
        songs += [(at + start, sound * near) for start, sound in song(dice)]
        at += dice.uniform(.7, 1.7)
    return afar(lay_round(BIRDS_S, *songs), BIRDS_S, 3)


def night():
    dice = np.random.RandomState(34)
    chirps = []
    for near, pitch, every in ((1, 4150, .62), (.55, 4480, .72), (.35, 3900, .5625), (.3, 4700, .9)):
        first = dice.rand()
        for k in range(round(NIGHT_S / every)):
            if dice.rand() < .12:
                continue
            for pulse in range(3):
                chirps.append((first + k * every + pulse * .042 + dice.rand() * .004,
                               note(.03, [(0, pitch), (1, pitch * .985)], .05) * near * (.7 + .15 * pulse)))
    return afar(lay_round(NIGHT_S, *chirps), NIGHT_S, 4, .25, .4) + .03 * hiss(NIGHT_S, 2500, 6000, 6, True)


def owl():
    def hoot(length, pitch):
        call = note(length, [(0, pitch * .93), (.25, pitch), (.7, pitch * .99), (1, pitch * .9)], .16)
        return call + .05 * hiss(length, 250, 900, 7)[:len(call)] * np.abs(call)

    call = lay(4.2, (.05, hoot(.5, 372)), (.95, hoot(.17, 366) * .6), (1.2, hoot(.2, 372) * .75), (1.5, hoot(.95, 380)))
    return thin(afar(call, 4.2, 9, .3, 1.1), 150)


if __name__ == '__main__':
    folder = Path(sys.argv[1]) / 'assets/audio/ambient'
    for name, make in {'farm_rain': rain, 'farm_wind': wind, 'farm_birds_layer': birds, 'farm_night': night}.items():
        save(folder / f'{name}.ogg', make(), loop=True, quality=1)
    save(folder / 'farm_owl.ogg', owl(), quality=1)
