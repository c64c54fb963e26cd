"""Every short sound of the game: soft, wooden, slightly different each time."""
import sys
from pathlib import Path

import numpy as np
from _synth import buzz, dull, hiss, lay, lay_round, save, seconds, shape, strike, thin, throat
from _tuned import marimba, pitch


def wood(f, length=.2, body=.05, knock=.5, seed=1):
    """A knock on something wooden."""
    tones = [(f, 1, body), (f * 1.72, .55, body * .6), (f * 2.61, .35, body * .4), (f * 4.1, .2, body * .22)]
    return strike(length, tones, .0006, .3) + knock * hiss(length, 600, 5000, seed) * np.exp(-seconds(length) / .006)


def coin(f, seed):
    dice = np.random.RandomState(seed)
    return strike(.35, [(f * r * dice.uniform(.99, 1.01), a, fall) for r, a, fall in
                        ((1, .6, .07), (1.51, 1, .09), (2.43, .7, .06), (3.37, .4, .04))], .0005)


def coins():
    dice = np.random.RandomState(4)
    at = [0, .05, .10, .13, .19, .23, .30, .36]
    return lay(.6, *((t, coin(dice.uniform(1900, 2900), i) * (1 - t)) for i, t in enumerate(at)),
               (0, .5 * hiss(.3, 300, 1500, 5) * shape(.3, (0, 0), (.03, 1), (.3, 0))))


def ratchet(length, ticks):
    count = round(length * ticks)
    dice = np.random.RandomState(round(ticks * 10))
    return lay_round(length, *((i / ticks, wood(820 * dice.uniform(.96, 1.05), .09, .014, .35,
                                                i) * dice.uniform(.85, 1))
                               for i in range(count)))


def fanfare():
    notes = [(0, 67, .7), (.13, 72, .8), (.26, 76, .9), (.39, 79, 1), (.72, 76, .8), (.85, 79, .9), (.98, 84, 1.2),
             (.98, 79, .7), (.98, 76, .7), (.98, 60, .8)]
    sparkle = [(1.25 + i * .075, coin(2100 * 1.122 ** (i % 5), i) * .25 * (1 - i / 14)) for i in range(12)]
    brass = [(t, dull(buzz(np.full(int(d * 44100), pitch(n)), .62, n, .002), 2600)
              * shape(d, (0, 0), (.03, 1), (d * .6, .7), (d, 0)) * .16) for t, n, d in
             ((.39, 67, .3), (.39, 72, .3), (.98, 72, 1.1), (.98, 76, 1.1), (.98, 79, 1.1))]
    return lay(2.5, *((t, marimba(n, 1.3, a)) for t, n, a in notes), *sparkle, *brass)


def creak(length, start, end, seed, strength=.5):
    """Wood sticking and slipping: quick little knocks whose rate drifts."""
    dice, t, parts = np.random.RandomState(seed), 0., []
    while t < length - .04:
        share = t / length
        parts.append((t, strike(.035, [(610, 1, .007), (1130, .6, .006), (1980, .3, .004)]) * dice.uniform(.5, 1)
                      * np.sin(np.pi * min(1, share + .08)) ** .6))
        t += dice.uniform(.85, 1.15) / (start + (end - start) * share)
    return strength * dull(lay(length, *parts), 3200)


def latch(seed):
    return lay(.2, (0, strike(.06, [(1650, .6, .012), (2700, .4, .008)])), (.045, wood(420, .15, .02, .5, seed) * .8))


def door(opens, seed):
    if opens:
        return lay(.6, (0, latch(seed)), (.12, creak(.44, 70 + 9 * seed, 130 - 12 * seed, seed, .8)))
    thud = wood(115 + 9 * seed, .28, .05, .9, seed) + .5 * strike(.28, [(68, 1, .07)])
    return lay(.6, (0, creak(.3, 120, 80 + 10 * seed, seed + 5, .5)), (.3, 1.3 * thud), (.335, latch(seed + 2) * .5))


def cloth(seed):
    dice = np.random.RandomState(seed)
    folds = sum(np.exp(-((seconds(.35) - at) / wide) ** 2) * a for at, wide, a in
                zip(dice.uniform(.05, .28, 5), dice.uniform(.012, .035, 5), dice.uniform(.4, 1, 5)))
    return hiss(.35, 900 + 90 * seed, 5200, seed) * (folds + .15 * shape(.35, (0, 0), (.05, 1), (.35, 0)))


def chop(seed):
    return (wood(245 * (1 + .07 * seed), .25, .035, 1.1, seed) + .7 * strike(.25, [(96 + 6 * seed, 1, .045)])
            + .3 * hiss(.25, 1500, 7000, seed + 9) * np.exp(-seconds(.25) / .018))


def pick(seed):
    """Iron on stone: a short ring, with grit running off."""
    dice = np.random.RandomState(60 + seed)
    f = 1480 * (1 + .06 * seed)
    ring = strike(.34, [(f, 1, .05), (f * 1.47, .6, .04), (f * 2.09, .35, .028), (f * .52, .5, .03)], .0005, .15)
    dull_thud = strike(.34, [(150 + 8 * seed, 1, .035)])
    grit = lay(.34, *((dice.uniform(.03, .2), dice.uniform(.05, .16) * hiss(.03, 1200, 5200, seed + i) * np.exp(-seconds(.03) / .006))
                      for i in range(9)))
    return .55 * ring + .8 * dull_thud + .5 * hiss(.34, 900, 6500, seed + 3) * np.exp(-seconds(.34) / .012) + grit


def pouring():
    dice, length = np.random.RandomState(8), 2.5
    drops = []
    for _ in range(190):
        f, n = dice.uniform(420, 1250), dice.uniform(.02, .05)
        t = seconds(n)
        drops.append((dice.uniform(0, length),
                      dice.uniform(.1, .5) * np.sin(2 * np.pi * f * (t + 4.5 * t ** 2)) * np.sin(np.pi * t / n) ** 2))
    return lay_round(length, *drops) + .35 * hiss(length, 300, 2100, 9, loop=True)


def splash():
    dice = np.random.RandomState(12)
    drops = [(dice.uniform(.12, .8), dice.uniform(.05, .22) * strike(.05, [(dice.uniform(700, 1900), 1, .012)], .003,
                                                                     -1)) for _ in range(30)]
    slap = hiss(.9, 250, 3800, 13) * shape(.9, (0, 0), (.012, 1), (.09, .5), (.35, .16), (.9, 0))
    return lay(.9, (0, slap), (0, .9 * strike(.4, [(88, 1, .08), (140, .5, .06)], .004, -2)), *drops)


def footstep(ground, seed):
    dice = np.random.RandomState(100 + seed)
    if ground == 'grass':
        n = .18
        rustle = hiss(n, 1300, 6200, seed) * shape(n, (0, 0), (.02, .7), (.045, .35), (.075, .8), (.18, 0))
        return .55 * rustle + .9 * strike(n, [(82 * dice.uniform(.9, 1.1), 1, .028)],
                                          .006) + .25 * hiss(n, 150, 700, seed + 7) * np.exp(-seconds(n) / .03)
    n = .16
    heel = wood(190 * dice.uniform(.92, 1.1), n, .016, .9, seed)
    toe = wood(260 * dice.uniform(.92, 1.1), n, .011, .8, seed + 3) * .45
    grit = hiss(n, 2200, 7500, seed + 5) * shape(n, (0, 0), (.03, .5), (.06, .2), (.16, 0)) * .12
    return lay(n, (0, heel), (.052, toe), (0, grit))


def boots():
    return lay(.3, (0, footstep('concrete', 31)), (.02, footstep('grass', 32) * .5),
               (.15, footstep('concrete', 33) * .7))


def cow():
    n = 1.5
    t = seconds(n)
    pitch = shape(n, (0, 104), (.25, 128), (.75, 142), (1.1, 120),
                  (1.5, 84)) * (1 + .012 * np.sin(2 * np.pi * 5.2 * t))
    opened = shape(n, (0, 0), (.22, .1), (.5, 1), (1.05, .85), (1.5, .1))
    voice = buzz(pitch, .88, 3, .012) + .5 * hiss(n, 200, 3000, 4)
    sound = throat(voice, [(230 + 330 * opened, 70, 1), (700 + 480 * opened, 110, .15 + .6 * opened),
                           (2300, 220, .10 * opened)])
    return sound * shape(n, (0, 0), (.09, .6), (.45, 1), (1.1, .8), (1.5, 0))


def cluck(length, low, high, seed, strength=1.):
    pitch = shape(length, (0, low), (length * .35, high), (length, low * .82))
    voice = buzz(pitch, .8, seed, .02) + .4 * hiss(length, 800, 5000, seed)
    sound = throat(voice, [(950, 160, 1), (1750 + seed * 30, 240, .7), (3300, 400, .3)])
    return strength * sound / np.abs(sound).max() * shape(length, (0, 0), (.012, 1), (length * .6, .55), (length, 0))


def hens():
    return thin(lay(1.5, (0, cluck(.08, 330, 470, 1, .6)), (.17, cluck(.09, 320, 490, 2, .7)),
                    (.36, cluck(.08, 350, 500, 3, .6)),
                    (.53, cluck(.10, 340, 520, 4, .8)), (.70, cluck(.42, 430, 820, 5, 1)),
                    (1.2, cluck(.09, 310, 430, 6, .45)),
                    (.30, cluck(.07, 420, 560, 7, .2)), (1.02, cluck(.08, 400, 540, 8, .22))), 250)


SOUNDS = {
    'ui/click': lambda: wood(1150, .08, .010, .25), 'ui/coins': coins, 'ui/spin_jackpot': fanfare,
    'ui/confirm': lambda: lay(.35, (0, marimba(72, .3, .8)), (.09, marimba(79, .26))),
    'ui/error': lambda: dull(lay(.35, (0, marimba(58, .3, 1, .1)), (.11, marimba(53, .24, 1, .1))), 900),
    'water/splash': splash, 'footsteps/rpg_footstep_00': boots, 'animals/cow': cow, 'animals/hens': hens,
    'world/doorOpen_1': lambda: door(True, 1), 'world/doorOpen_2': lambda: door(True, 2),
    'world/doorClose_1': lambda: door(False, 1), 'world/doorClose_2': lambda: door(False, 2),
    **{f'world/cloth{i}': lambda i=i: cloth(i) for i in (1, 2, 3, 4)},
    **{f'tools/hammer_wood{end}': lambda i=i: chop(i) for i, end in enumerate(('', '_01', '_02'))},
    **{f'tools/pick_stone{end}': lambda i=i: pick(i) for i, end in enumerate(('', '_01', '_02'))},
    **{f'footsteps/footstep_grass_00{i}': lambda i=i: footstep('grass', i) for i in range(5)},
    **{f'footsteps/footstep_concrete_00{i}': lambda i=i: footstep('concrete', 10 + i) for i in range(4)},
}
LOOPS = {'ui/spin_reel_fast.ogg': lambda: ratchet(1, 10), 'ui/spin_reel_mid.ogg': lambda: ratchet(1, 6),
         'ui/spin_reel_slow.ogg': lambda: ratchet(2, 2.5), 'fuel/pour_loop.wav': pouring}
if __name__ == '__main__':
    folder = Path(sys.argv[1]) / 'assets/audio'
    for name, make in SOUNDS.items():
        save(folder / f'{name}.ogg', make())
    for name, make in LOOPS.items():
        save(folder / name, make(), loop=True)
