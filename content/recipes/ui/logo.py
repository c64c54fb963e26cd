"""The game's sign: a brook through tilled land at sunrise, on a wooden shield with the name on a ribbon."""
import math
import sys
from pathlib import Path

import cairo
from drawing import Drawing, box, curve, disc, oval, poly
from palette import rgb

d = Drawing(512, rim=1.9)
d.add(disc(50, 45, 41), 'dark wood')
d.add(disc(50, 45, 38), 'light wood', rim=False)
d.add(disc(50, 45, 34.5), '8fcfe0', light=.25)
d._paint()
c = d.c
c.save()
c.arc(50, 45, 33.9, 0, math.tau)
c.clip()
for i in range(16):  # rays
    a = math.tau * i / 16
    c.move_to(50, 40)
    c.line_to(50 + 60 * math.cos(a - .09), 40 + 60 * math.sin(a - .09))
    c.line_to(50 + 60 * math.cos(a + .09), 40 + 60 * math.sin(a + .09))
    c.set_source_rgba(1, .95, .72, .5)
    c.fill()
d.rim = 1.1
d.add(disc(50, 39, 13), 'light gold')
d.add(curve([(6, 50), (22, 39), (40, 47), (54, 50), (60, 90), (0, 90)]), '4f8a45')
d.add(curve([(46, 50), (64, 41), (82, 42), (98, 52), (98, 90), (40, 90)]), '66a04a')
d.add(curve([(10, 60), (34, 52), (66, 53), (92, 62), (96, 92), (4, 92)]), 'light grass')
for i in range(-4, 5):  # furrows to the right of the brook
    if i > -1:
        d.add(curve([(60 + i * 2.2, 54), (66 + i * 6, 66), (70 + i * 11, 86)], closed=False), 'soil', line=2.6,
              rim=False)
d.add(curve([(50, 52), (55, 52.5), (52, 58), (57, 66), (50, 78), (52, 92), (20, 92), (30, 76), (44, 66), (43, 58)]),
      'water')
d.add(curve([(50, 55), (47.5, 60), (50, 66), (42, 74), (38, 86)], closed=False), 'light water', line=1.6, rim=False)
with d.at(31, 55, 0, .27):  # the house by the brook
    d.add(box(-24, -30, 48, 36, 2), 'light plaster')
    d.add(box(-7, -16, 14, 22, 2), 'wood')
    d.add(box(10, -54, 9, 22, 1), 'dark brick')
    d.add(poly([(-34, -26), (0, -58), (34, -26), (30, -20), (-30, -20)], 4), 'light red')
d._paint()
c.restore()
d.rim = 1.9


def ear(x, y, turn, size):
    with d.at(x, y, turn, size):
        d.add(curve([(0, 0), (3, -26), (0, -58)], closed=False), 'dark gold', line=4)
        for i in range(6):
            for side in (-1, 1):
                d.add(oval(side * 7.5 + (1 if i < 3 else 0), -20 - i * 10, 5, 9, side * 32),
                      ('gold', 'light gold')[i % 2])
        d.add(oval(0, -83, 5, 9.5), 'light gold')


for side in (-1, 1):
    for away, turn, size in ((27, 34, .36), (30, 19, .42), (33, 3, .42)):
        ear(50 + side * away, 84, side * turn, size)
# ribbon
for side in (-1, 1):
    d.add(poly([(50 + side * 34, 76), (50 + side * 49, 79), (50 + side * 44.5, 86), (50 + side * 49, 94),
                (50 + side * 32, 91)], 1.5), 'dark brick')
d.add(curve([(9, 74), (30, 70.5), (50, 69.5), (70, 70.5), (91, 74), (90, 90), (70, 86.6), (50, 85.6), (30, 86.6),
             (10, 90)]), 'light red', light=.1)
d._paint()
c.select_font_face('Quicksand', cairo.FONT_SLANT_NORMAL, cairo.FONT_WEIGHT_BOLD)
c.set_font_size(15.6)
name, at = 'Tillbrook', 0
widths = [c.text_extents(letter).x_advance for letter in name]
at = 50 - sum(widths) / 2
for letter, width in zip(name, widths):  # along the ribbon's bow
    middle = at + width / 2
    c.save()
    c.translate(middle, 82.9 + (middle - 50) ** 2 * .00235)
    c.rotate((middle - 50) * .0042)
    c.move_to(-width / 2, 0)
    c.text_path(letter)
    c.set_line_width(2.4)
    c.set_source_rgb(*rgb('5a231b'))
    c.stroke_preserve()
    c.set_source_rgb(*rgb('fff6de'))
    c.fill_preserve()
    c.set_line_width(.35)
    c.stroke()
    c.restore()
    at += width
d.save(Path(sys.argv[1]) / 'assets/branding/tillbrook_logo.png')
