"""Sounds from nothing: struck wood and metal, rustling noise, voices. A sound is an array of samples at RATE."""
import subprocess
import wave

import numpy as np
from scipy.signal import butter, lfilter, sosfilt, sosfiltfilt

RATE = 44100


def seconds(length):
    return np.arange(int(length * RATE)) / RATE


def strike(length, tones, attack=.0012, bend=0.):
    """Something struck: (frequency, strength, time until it has fallen to a third) for each of its tones."""
    t = seconds(length)
    sound = sum(a * np.exp(-t / fall) * np.sin(2 * np.pi * f * (t + bend * .02 * (1 - np.exp(-t / .02)))) for f, a,
                fall in tones)
    return sound * np.clip(t / attack, 0, 1)


def hiss(length, low, high, seed, loop=False):
    """Noise between two frequencies; as a loop it has no seam."""
    n = int(length * RATE)
    dice = np.random.RandomState(seed)
    if loop:
        f = np.fft.rfftfreq(n, 1 / RATE)
        gain = 1 / np.sqrt((1 + (low / np.maximum(f, 1)) ** 4) * (1 + (f / high) ** 4))
        noise = np.fft.irfft(np.fft.rfft(dice.randn(n)) * gain, n)
    else:
        noise = sosfilt(butter(2, [low, min(high, RATE * .45)], 'band', fs=RATE, output='sos'),
                        dice.randn(n + 2000))[2000:]
    return noise / np.abs(noise).max()


def shape(length, *points):
    """A line through (time, level) pairs, rounded a little."""
    t, level = zip(*points)
    return np.interp(seconds(length), t, level)


def lay(length, *parts):
    """Sounds on one tape, each a pair of start time and samples."""
    tape = np.zeros(int(length * RATE))
    for start, sound in parts:
        i = int(start * RATE)
        sound = sound[:len(tape) - i]
        tape[i:i + len(sound)] += sound
    return tape


def lay_round(length, *parts):
    """The same for a loop: what runs over the end goes on at the beginning."""
    tape = np.zeros(int(length * RATE))
    for start, sound in parts:
        np.add.at(tape, (int(start * RATE) + np.arange(len(sound))) % len(tape), sound)
    return tape


def dull(sound, above):
    return sosfilt(butter(2, above, fs=RATE, output='sos'), sound)


def thin(sound, below):
    return sosfilt(butter(2, below, 'high', fs=RATE, output='sos'), sound)


def throat(source, formants):
    """A voice's source through its mouth: (frequency, width, strength) pairs, each an array or a number."""
    result, step = np.zeros(len(source)), 256
    for frequency, width, strength in formants:
        frequency, strength = (np.broadcast_to(v, len(source)) for v in (frequency, strength))
        state = np.zeros(2)
        for i in range(0, len(source), step):
            r, w = np.exp(-np.pi * width / RATE), 2 * np.pi * frequency[i] / RATE
            part, state = lfilter([strength[i] * (1 - r) * 2 * np.sin(w)], [1, -2 * r * np.cos(w), r * r],
                                  source[i:i + step], zi=state)
            result[i:i + step] += part
    return result


def buzz(pitch, bright=.7, seed=1, rough=.01):
    """A voice's source: a saw of changing pitch, softened, a little unsteady."""
    dice = np.random.RandomState(seed)
    wobble = sosfiltfilt(butter(1, 18, fs=RATE, output='sos'), dice.randn(len(pitch)))
    phase = np.cumsum(pitch * (1 + rough * wobble / wobble.std())) / RATE
    total = np.zeros(len(pitch))
    for k in range(1, 40):
        total += np.sin(2 * np.pi * k * phase) * bright ** (k - 1) * (pitch * k < RATE * .4)
    return total


def save(path, sound, loop=False, quality=3):
    """Mono, its peak at -3 dB, beginning at once and ending in silence."""
    sound = sound - sound.mean()
    if not loop:
        begin = np.argmax(np.abs(sound) > np.abs(sound).max() * .02)
        sound = sound[max(0, begin - 20):]
        fade = min(len(sound) // 6, 600)
        sound[-fade:] *= np.linspace(1, 0, fade)
        sound[:20] *= np.linspace(0, 1, 20)
    samples = np.rint(sound / np.abs(sound).max() * 10 ** (-3 / 20) * 32767).astype('<i2')
    path.parent.mkdir(parents=True, exist_ok=True)
    plain = path.with_suffix('.wav')
    with wave.open(str(plain), 'wb') as file:
        file.setparams((1, 2, RATE, 0, 'NONE', ''))
        file.writeframes(samples.tobytes())
    if path.suffix == '.ogg':
        subprocess.run(['oggenc', '-Q', '-q', str(quality), '--serial', '1', plain, '-o', path], check=True)
        plain.unlink()
