"""The dance tune: a village band with marimba, guitar, accordion and a whistle, a little faster than a heart."""
import subprocess
import sys
from pathlib import Path

import numpy as np
from _synth import RATE, hiss, save, seconds, shape, strike
from _tuned import accordion, bass, guitar, marimba, whistle

BEAT = .5  # the dance has sixteen of them in its eight seconds
CHORDS = {'C': (48, 52, 55), 'Am': (45, 48, 52), 'F': (41, 45, 48), 'G': (43, 47, 50), 'Em': (40, 43, 47),
          'Dm': (50, 53, 57)}
# Tunes: notes and how many half beats they last; 0 rests. Each string is a bar of eight.
VERSE = ['76:1 79:1 0:1 79:1 81:1 79:1 76:2', '72:1 76:1 0:1 76:1 77:1 76:1 72:2',
         '69:1 72:1 0:1 72:1 74:1 72:1 69:2',
         '71:1 74:1 79:2 77:1 76:1 74:2', '76:1 79:1 0:1 79:1 81:1 79:1 84:2', '81:1 79:1 76:1 72:1 76:2 0:2',
         '77:1 76:1 74:1 72:1 74:1 71:1 67:2', '72:3 76:1 72:2 0:2']
CHORUS = ['84:2 81:1 84:1 0:1 81:1 77:2', '83:2 79:1 83:1 0:1 79:1 74:2', '83:1 79:1 76:2 79:1 83:1 79:2',
          '81:3 79:1 76:2 0:2',
          '84:2 81:1 84:1 0:1 81:1 77:2', '83:1 84:1 86:2 83:1 79:1 83:2', '84:1 79:1 76:1 79:1 84:1 79:1 76:1 79:1',
          '84:4 0:4']
QUIET = ['76:4 72:2 74:2', '77:4 76:2 72:2', '79:4 76:2 72:2', '74:6 0:2', '76:4 81:2 79:2', '77:3 76:1 74:2 72:2',
         '79:2 76:2 74:2 72:2', '71:4 74:4']
PARTS = [('intro', ['C', 'Am', 'F', 'G'], None), ('verse', ['C', 'Am', 'F', 'G', 'C', 'Am', 'G', 'C'], VERSE),
         ('chorus', ['F', 'G', 'Em', 'Am', 'F', 'G', 'C', 'C'], CHORUS),
         ('quiet', ['Am', 'F', 'C', 'G', 'Am', 'F', 'C', 'G'], QUIET),
         ('verse', ['C', 'Am', 'F', 'G', 'C', 'Am', 'G', 'C'], VERSE),
         ('chorus', ['F', 'G', 'Em', 'Am', 'F', 'G', 'C', 'C'], CHORUS)]


def scrape(length, seed):
    t = seconds(length)
    return hiss(length, 2500, 8000, seed) * (.55 + .45
                                             * np.sign(np.sin(2 * np.pi * 62
                                                              * t))) * shape(length, (0, 0), (.02, 1), (length, 0))


def drum(f, fall, seed):
    return strike(.3, [(f, 1, fall), (f * 1.59, .4, fall * .6)], .001,
                  .8) + .25 * hiss(.3, 300, 3000, seed) * np.exp(-seconds(.3) / .01)


def clap(seed):
    return sum(np.roll(hiss(.2, 900, 3500, seed + i) * np.exp(-seconds(.2) / .02),
                       int(i * .009 * RATE)) for i in range(3)) / 2


def play(sheet, tape, start, instrument, strength, shift=0):
    for bar, notes in enumerate(sheet):
        at = start + bar * 4 * BEAT
        for note, halves in (map(int, n.split(':')) for n in notes.split()):
            if note:
                put(tape, at, instrument(note + shift, max(.12, halves * BEAT / 2 * 1.02), strength))
            at += halves * BEAT / 2


def put(tape, at, sound):
    i = int(at * RATE)
    sound = sound[:len(tape) - i]
    tape[i:i + len(sound)] += sound


tape, bar = np.zeros(int((4 * BEAT * sum(len(p[1]) for p in PARTS) + 2.5) * RATE)), 0
for part, chords, tune in PARTS:
    start = bar * 4 * BEAT
    lively = part != 'quiet'
    for chord in chords:
        at, notes = bar * 4 * BEAT, CHORDS[chord]
        low = notes[0] - 12 if notes[0] > 44 else notes[0]
        for beat, note in ((0, low), (1.5, low), (2, low + 7), (3, low + (12 if lively else 7))):
            put(tape, at + beat * BEAT, bass(note, .5, .62))
        for half in (1, 3, 5, 7):  # the guitar answers the bass
            for i, note in enumerate(notes):
                put(tape, at + half * BEAT / 2 + i * .008, guitar(note + 12, .32, .16 if half % 4 == 1 else .2))
        for beat in range(4):
            put(tape, at + beat * BEAT, scrape(.2, bar) * .06)
            put(tape, at + (beat + .5) * BEAT, scrape(.08, bar + 1) * .07)
            put(tape, at + (beat + .75) * BEAT, scrape(.07, bar + 2) * .05)
        if lively:
            put(tape, at, drum(62, .09, 1) * .55)
            put(tape, at + 2 * BEAT, drum(62, .09, 2) * .5)
            for beat, f in ((1, 210), (1.5, 270), (3, 210), (3.5, 270), (3.75, 270)):
                put(tape, at + beat * BEAT, drum(f, .05, 3) * .17)
        if part == 'chorus':
            for beat in (1, 3):
                put(tape, at + beat * BEAT, clap(bar % 5) * .2)
            for note in notes:
                put(tape, at, accordion(note + 12, 4 * BEAT, .11))
        if part == 'quiet':
            for i, note in enumerate((*notes, notes[0] + 12) * 2):
                put(tape, at + i * BEAT / 2, marimba(note + 12, .6, .17, .1))
        bar += 1
    if part == 'quiet':
        play(tune, tape, start, whistle, .20)
    elif tune:
        play(tune, tape, start, lambda n, length, a: marimba(n, .7, a), .40)
        play(tune, tape, start, accordion, .14 if part == 'verse' else .2, -12)
for note in (36, 48, 60, 64, 67, 72, 84):
    put(tape, bar * 4 * BEAT, marimba(note, 2, .3) + guitar(note, 2, .12))
echo = np.zeros_like(tape)
for delay, share in ((.031, .12), (.047, .10), (.071, .08), (.103, .06)):
    echo[int(delay * RATE):] += tape[:-int(delay * RATE)] * share
song = Path(sys.argv[1]) / 'assets/audio/modo_dios.wav'
save(song, np.tanh((tape + echo) * .8))
subprocess.run(['lame', '--quiet', '-V', '6', song, song.with_suffix('.mp3')], check=True)
song.unlink()
