"""Three engines that run round without a seam, and the dog's bark. The game turns an engine's pitch with its revolutions,
so each is recorded at an easy pace: soft thuds, one for each cylinder, over a purr."""
import subprocess
import sys
from pathlib import Path

import numpy as np
from _synth import buzz, dull, hiss, lay, lay_round, save, seconds, shape, strike, throat

FOLDER = Path(sys.argv[1]) / 'assets/audio'


def thud(f, body, seed, breath=.25):
    """One cylinder: a hollow knock and its puff."""
    t = seconds(.16)
    knock = strike(.16, [(f, 1, body), (f * 1.53, .5, body * .7), (f * 2.7, .22, body * .4)], .002, .4)
    puff = breath * hiss(.16, 120, 1400, seed) * np.exp(-t / .022) * np.clip(t / .005, 0, 1)
    return (knock + puff) * np.clip((.16 - t) / .03, 0, 1)


def engine(length, beats, tones, body, purr, seed, limp=.12, whirr=0):
    """`beats` thuds in `length` seconds, their tones in turn; no two cylinders are quite alike."""
    dice = np.random.RandomState(seed)
    like = [dice.uniform(1 - limp, 1 + limp) for _ in tones]
    parts = [(i * length / beats, thud(tones[i % len(tones)], body, seed + i % len(tones)) * like[i % len(tones)] * dice.uniform(.94, 1.06)) for i in range(beats)]
    t = seconds(length)
    hum = sum(np.sin(2 * np.pi * round(f * length) / length * t + p) / (k + 1) for k, (f, p) in enumerate(((purr, 0), (purr * 2, 1), (purr * 3, 2))))
    belts = whirr * hiss(length, 900, 2600, seed + 9, loop=True) * (1 + .4 * np.sin(2 * np.pi * round(6 * length) / length * t))
    return lay_round(length, *parts) + .16 * hum + belts + .05 * hiss(length, 80, 700, seed + 5, loop=True)


save(FOLDER / 'vehicles/engine_loop.ogg', engine(2, 56, (98, 104, 95, 101), .03, 56, 1), loop=True)
save(FOLDER / 'vehicles/tractor_engine_loop.ogg', engine(2.4, 36, (72, 78), .045, 30, 2, limp=.22), loop=True)
save(FOLDER / 'vehicles/harvester_engine_loop.ogg', engine(2.4, 54, (64, 69, 61), .04, 45, 3, limp=.1, whirr=.16), loop=True)


def woof(high, seed, length=.2):
    """Short, from the chest, the mouth opening and closing."""
    t = seconds(length)
    pitch = high * (1 + .5 * np.exp(-t / .03)) * np.exp(-t * 1.6)
    voice = buzz(pitch, .86, seed, .03) + .5 * hiss(length, 300, 4000, seed)
    open_ = shape(length, (0, 380), (.05, 760), (length, 420))
    mouth = throat(voice, [(open_, 130, 1), (open_ * 2.1, 220, .6), (2500, 500, .22)])
    return dull(mouth * shape(length, (0, 0), (.012, 1), (.08, .8), (length, 0)), 5200)


bark = FOLDER / 'pets/aslan_bark.wav'
save(bark, lay(.85, (0, woof(235, 1)), (.34, woof(250, 2, .22) * .95)))
subprocess.run(['lame', '--quiet', '-V', '5', '-m', 'm', bark, bark.with_suffix('.mp3')], check=True)
bark.unlink()
