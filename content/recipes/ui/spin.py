"""The prize wheel: eight symbols, the machine's frame with a window for three reels, its pointer, a mascot, a flake."""
import math
import sys
from pathlib import Path

sys.path.insert(0, str(Path(__file__).resolve().parent.parent / 'icons_hud'))
import cairo
from drawing import Drawing, box, curve, disc, oval, poly, star
from palette import rgb
from signs import coin

# Where the frame is open, as shares of it; the game puts the reels there.
CUT = (.3086, .3223, .6904, .7393)


def coins(d, places, r):
    for x, y in places:
        coin(d, x, y, r)


def seed(d):
    d.add(box(26, 22, 48, 60, 5), 'plaster')
    d.add(box(26, 18, 48, 12, 4), 'grass')
    d.add(curve([(50, 74), (38, 56), (50, 38), (62, 56)]), 'light grass')
    d.add(curve([(50, 72), (50, 50)], closed=False), 'dark grass', line=3, rim=False)


def spins(d):
    d.add(disc(50, 50, 34), 'light water')
    d.add(disc(50, 50, 20), 'dark water')
    for turn in range(0, 360, 120):
        with d.at(50, 50, turn):
            d.add(poly([(-8, -46), (12, -36), (-8, -24)], 3), 'light gold')


def cosmetic(d):
    d.add(poly([(34, 22), (44, 28), (56, 28), (66, 22), (88, 36), (78, 54), (70, 48), (70, 82), (30, 82), (30, 48),
                (22, 54), (12, 36)], 5), 'light red')
    d.add(poly([(42, 27), (50, 36), (58, 27)], 2), 'plaster', rim=False)


def jackpot(d):
    d.add(poly([(14, 78), (10, 34), (32, 52), (50, 20), (68, 52), (90, 34), (86, 78)], 4), 'gold')
    d.add(box(14, 72, 72, 13, 4), 'light gold')
    for x, colour in ((28, 'light red'), (50, 'light water'), (72, 'light grass')):
        d.add(disc(x, 79, 4.5), colour, rim=False)


def blank(d):
    d.add(poly(star(50, 50, 26, 18, 8), 5), 'light stone')


SYMBOLS = {
    'coin_small': lambda d: coin(d, 50, 50, 26),
    'coin_medium': lambda d: coins(d, [(38, 60), (62, 44)], 24),
    'coin_big': lambda d: coins(d, [(32, 66), (68, 66), (50, 40)], 24),
    'spins': spins, 'seed': seed, 'cosmetic': cosmetic, 'jackpot': jackpot, 'blank': blank,
}


def chick(d):
    d.add(oval(50, 62, 30, 28), 'light gold')
    d.add(disc(50, 34, 20), 'light gold')
    d.add(poly([(44, 36), (56, 36), (50, 46)], 2), 'light brick')
    for x in (42, 58):
        d.add(disc(x, 30, 3.2), 'dark stone', rim=False)
    d.add(curve([(22, 56), (12, 66), (26, 72)]), 'gold')
    d.add(curve([(78, 56), (92, 46), (80, 70)]), 'gold')
    d.add(poly([(34, 18), (66, 18), (60, 4), (40, 4)], 3), 'light wood')
    d.add(box(28, 16, 44, 6, 3), 'wood')


def frame(path):
    d = Drawing(768, units=100, rim=1.2)
    d.add(box(17, 18, 66, 66, 7), 'wood')
    d.add(box(20, 22, 60, 60, 5), 'light wood')
    d.add(poly([(12, 12), (50, 1.5), (88, 12), (90.5, 27), (9.5, 27)], 5), 'light red')
    d.add(box(28.6, 30, 42.7, 46, 3), 'gold')
    for side in (24.3, 75.7):
        for i in range(8):
            d.add(disc(side, 32 + i * 5.7, 1.6), 'light gold' if i % 2 else 'light red', rim=False)
    d.add(box(10, 75.4, 80, 23.6, 5), 'dark wood')  # where its buttons are
    d.add(box(13, 77.6, 74, 19.2, 4), 'wood', rim=False)
    for x, y, turn in ((31, 11.6, -12), (50, 8.4, 0), (69, 11.6, 12)):
        d.add(poly(star(x, y, 4.2, 2, 5, turn), .6), 'light gold')
    d._paint()
    c = d.c  # the window
    c.set_operator(cairo.OPERATOR_CLEAR)
    left, top, right, bottom = (v * 100 for v in CUT)
    c.rectangle(left, top, right - left, bottom - top)
    c.fill()
    path.parent.mkdir(parents=True, exist_ok=True)
    d.picture.write_to_png(str(path))


def ground(path):
    d = Drawing(256, units=100, flat=True, rim=0)
    for i in range(12):
        a, b = math.tau * i / 12, math.tau * (i + 1) / 12
        d.add(poly([(50, 50), (50 + 80 * math.sin(a), 50 - 80 * math.cos(a)), (50 + 80 * math.sin(b), 50 - 80 * math.cos(b))]),
              ('light gold', 'light brick')[i % 2], rim=False)
    d.save(path)


def main(out):
    folder = out / 'assets/ui/spin'
    for name, draw in SYMBOLS.items():
        d = Drawing(128)
        draw(d)
        d.save(folder / f'spin_sym_{name}.png')
    frame(folder / 'spin_frame_panel.png')
    ground(folder / 'spin_bg.png')
    d = Drawing(64)
    d.add(poly([(10, 22), (86, 50), (10, 78)], 6), 'light red')
    d.save(folder / 'spin_win_pointer.png')
    d = Drawing(192)
    chick(d)
    d.save(folder / 'spin_mascot.png')
    d = Drawing(32)
    d.add(poly(star(50, 50, 44, 20, 4), 4), 'light gold')
    d.save(folder / 'spin_confetti_particle.png')


main(Path(sys.argv[1]))
