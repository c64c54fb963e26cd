"""Frames and pills of the windows and the HUD: dark green glass in a wooden rim, with brass at the corners."""
import math
import sys
from pathlib import Path

import cairo
from drawing import RIM, Drawing, box, poly
from palette import rgb
from reels import reels

GLASS_TOP, GLASS_FOOT = '1c3a2c', '10241b'


def rounded(c, x, y, width, height, r):
    c.new_sub_path()
    for i, (cx, cy) in enumerate(((x + width - r, y + r), (x + width - r, y + height - r), (x + r, y + height - r),
                                  (x + r, y + r))):
        c.arc(cx, cy, r, (i - 1) * math.pi / 2, i * math.pi / 2)
    c.close_path()


class Plate:
    """A picture in its own pixels, made of rounded plates lying on each other."""

    def __init__(self, width, height):
        self.width, self.height = width, height
        self.picture = cairo.ImageSurface(cairo.FORMAT_ARGB32, width, height)
        self.c = cairo.Context(self.picture)

    def plate(self, x, y, width, height, r, top, foot=None, alpha=1., line=None, thick=0., across=False):
        """Filled from `top` to `foot`, its edge drawn inside."""
        c, low, high = self.c, rgb(foot or top), rgb(top)
        ends = (x, 0, x + width, 0) if across else (0, y, 0, y + height)
        fade = cairo.LinearGradient(*ends)
        fade.add_color_stop_rgba(0, *high, alpha)
        fade.add_color_stop_rgba(1, *low, alpha)
        rounded(c, x, y, width, height, r)
        c.set_source(fade)
        c.fill()
        if line:
            rounded(c, x + thick / 2, y + thick / 2, width - thick, height - thick, max(r - thick / 2, .1))
            c.set_source_rgb(*rgb(line))
            c.set_line_width(thick)
            c.stroke()

    def frame(self, x, y, width, height, r, rim, glass=.93, top=GLASS_TOP, foot=GLASS_FOOT):
        """Glass in a wooden rim. Everything is even along the straight edges, so that they can be tiled."""
        self.plate(x, y, width, height, r, RIM)
        self.plate(x + 1.5, y + 1.5, width - 3, height - 3, r - 1.5, 'c39257', '8c6239')
        self.plate(x + rim * .45, y + rim * .45, width - rim * .9, height - rim * .9, r - rim * .45, '8c6239',
                   '6b4a2c')
        inner = x + rim, y + rim, width - 2 * rim, height - 2 * rim
        rounded(self.c, *inner, r - rim)
        self.c.set_operator(cairo.OPERATOR_CLEAR)
        self.c.fill()
        self.c.set_operator(cairo.OPERATOR_OVER)
        self.plate(*inner, r - rim, top, foot, glass, RIM, 2)

    def stud(self, x, y, r):
        c = self.c
        for radius, colour in ((r + 1.4, RIM), (r, 'dark gold'), (r * .78, 'gold')):
            c.arc(x, y, radius, 0, math.tau)
            c.set_source_rgb(*rgb(colour))
            c.fill()
        c.arc(x - r * .25, y - r * .3, r * .3, 0, math.tau)
        c.set_source_rgb(*rgb('light gold'))
        c.fill()

    def well(self, left, top, right, bottom, r=10, alpha=.55):
        """A sunk field; the sides are shares of the picture."""
        x, y = left * self.width, top * self.height
        self.plate(x, y, (right - left) * self.width, (bottom - top) * self.height, r, '07120c', '0d1f16', alpha,
                   '2f5a45', 1.5)

    def save(self, path):
        path.parent.mkdir(parents=True, exist_ok=True)
        self.picture.write_to_png(str(path))


def panel():
    p = Plate(192, 192)
    p.plate(0, 0, 192, 192, 30, RIM)
    p.plate(2, 2, 188, 188, 28, 'b08350', 'b08350')
    p.plate(5, 5, 182, 182, 25, '85603a', '85603a')
    rounded(p.c, 10, 10, 172, 172, 20)
    p.c.set_operator(cairo.OPERATOR_CLEAR)
    p.c.fill()
    p.c.set_operator(cairo.OPERATOR_OVER)
    p.plate(10, 10, 172, 172, 20, '142b20', alpha=.96, line=RIM, thick=2.5)
    p.plate(15, 15, 162, 162, 15, '142b20', alpha=0, line='3b6b52', thick=1.5)
    for x in (17, 175):
        for y in (17, 175):
            p.stud(x, y, 6)
    return p


def inset():
    p = Plate(96, 96)
    p.plate(0, 0, 96, 96, 14, '0a1710', alpha=.72, line='3b6b52', thick=2)
    return p


def button(fill, line):
    """As flat as the buttons without a picture. End caps of 64 px; the middle is stretched."""
    p = Plate(192, 48)
    p.plate(0, 0, 192, 48, 13, fill, line=line, thick=1.5)
    return p


def player_badge():
    p = Plate(936, 330)
    p.frame(6, 10, 924, 300, 64, 14)
    p.plate(.06 * 936 - 14, .16 * 330 - 14, .265 * 936 + 28, .68 * 330 + 28, 56, RIM)
    p.plate(.06 * 936 - 11, .16 * 330 - 11, .265 * 936 + 22, .68 * 330 + 22, 53, 'ffdb82', 'b9822a')
    p.plate(.06 * 936 - 2, .16 * 330 - 2, .265 * 936 + 4, .68 * 330 + 4, 46, '3f7c62', '1f4a38')
    p.well(.35, .335, .47, .525, 20)
    p.well(.478, .37, .905, .50, 20)
    for left, right in ((.35, .61), (.625, .86)):
        p.well(left, .655, right, .885, 32)
    return p


def vitals_top():
    p = Plate(592, 170)
    p.frame(4, 4, 584, 158, 44, 11)
    for x in (24, 568):
        p.stud(x, 83, 6.5)
    return p


def vitals_foot():
    p = Plate(341, 116)
    for x in (54, 287):  # hangs on two cords
        p.c.set_source_rgb(*rgb('5b3d26'))
        p.c.set_line_width(7)
        p.c.move_to(x, 0)
        p.c.line_to(x, 26)
        p.c.stroke()
    p.frame(4, 18, 333, 92, 34, 9)
    return p


def quest_bubble():
    p = Plate(588, 180)
    c = p.c
    for grow, colours in ((0, (RIM, RIM)), (4, ('c39257', '8c6239')), (11, ('fbf5e4', 'eadfc4'))):
        fade = cairo.LinearGradient(0, 0, 0, 180)
        for i, colour in enumerate(colours):
            fade.add_color_stop_rgb(i, *rgb(colour))
        c.set_source(fade)
        rounded(c, 4 + grow, 16 + grow, 580 - 2 * grow, 146 - 2 * grow, 40 - grow)
        c.fill()
        c.move_to(70 + grow * 1.2, 26 + grow)  # it belongs to the badge above
        c.line_to(92, 0 + grow * 1.6)
        c.line_to(118 - grow * 1.2, 26 + grow)
        c.fill()
    return p


def quest_mark():
    """On the bubble while there is something to do."""
    p = Plate(50, 50)
    c = p.c
    for colour, reach in ((RIM, 25), ('d9a441', 22), ('ffdb82', 17)):
        c.arc(25, 25, reach, 0, math.tau)
        c.set_source_rgb(*rgb(colour))
        c.fill()
    c.set_source_rgb(*rgb('8a4030'))
    rounded(c, 21.5, 12, 7, 15, 3)
    c.fill()
    c.arc(25, 34, 3.8, 0, math.tau)
    c.fill()
    return p


def hotbar():
    p = Plate(1016, 254)
    p.frame(.2 * 1016, 2, .6 * 1016, 90, 26, 8)
    p.frame(4, 40, 1008, 208, 46, 13)
    # the tab's glass runs into the bar's
    p.c.rectangle(.2 * 1016 + 10, 36, .6 * 1016 - 20, 20)
    p.c.set_operator(cairo.OPERATOR_CLEAR)
    p.c.fill()
    p.c.set_operator(cairo.OPERATOR_OVER)
    p.plate(.2 * 1016 + 9, 36, .6 * 1016 - 18, 20, 1, '1a3629', '1a3629', .93)
    for x in (28, 988):
        for y in (64, 224):
            p.stud(x, y, 7)
    return p


def tree_sign(path):
    d = Drawing(128)
    d.add(box(43, 66, 14, 28, 4), 'wood')
    for y, wide, tall in ((74, 36, 34), (54, 29, 30), (36, 21, 28)):
        d.add(poly([(50 - wide, y), (50, y - tall), (50 + wide, y), (50, y + 7)], 9), 'grass')
    d.save(path)


def spin_sign(path):
    d = Drawing(128)
    reels(d)
    d.save(path)


PICTURES = {
    'chrome/pause_panel_9': panel, 'chrome/pause_inset_9': inset,
    'chrome/pause_fill_gold': lambda: button('b97f2a', 'e0ac52'),
    'chrome/pause_fill_dark': lambda: button('24332b', '44624f'),
    'chrome/pause_fill_quit': lambda: button('9c3d31', 'c96a58'),
    'chrome/hud_player_badge_frame': player_badge, 'chrome/hud_vitals_frame_part1': vitals_top,
    'chrome/hud_vitals_frame_part2': vitals_foot, 'chrome/hud_quest_bubble': quest_bubble,
    'chrome/hud_quest_mark': quest_mark,
    'chrome/hud_hotbar_frame': hotbar,
}
if __name__ == '__main__':
    out = Path(sys.argv[1]) / 'assets'
    for name, draw in PICTURES.items():
        draw().save(out / f'ui/{name}.png')
    spin_sign(out / 'ui/spin/spin_icon.png')
    (out / 'fonts').mkdir()
    tree_sign(out / 'fonts/tree.png')
