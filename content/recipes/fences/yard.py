"""Fences that are sold for the yard alone, as long and as high as their sisters around the plot."""
from kit import *

PROPS, WHITE = 'assets/models/farm/Props/', ('plaster', 'light plaster')


def piece(name, length, height):
    def mark(recipe):
        return model(PROPS + name, 210, tall=height, many=True)(lambda m: recipe(m, length, height))
    return mark


@piece('Fence_03', 2.4, 1.35)
def wattle(m, length, height):
    """Willow, woven around stakes."""
    if m.far:
        return m.box((length, .08, height * .85), (0, 0, .05), ('wood', 'light soil'), vary=0)
    count = 5
    for i in range(count):
        m.box((.09, .09, height * (1 if i == 0 else .9 + .03 * (i % 3))), (-length / 2 + .06 + i * length / count, 0, 0), 'dark wood', vary=.1)
    for row in range(4):
        line = [(-length / 2 + .06 + (i - .5) * length / count, .075 * (-1) ** (i + row), height * (.14 + .2 * row)) for i in range(1, count + 1)]
        line = [(-length / 2, 0, line[0][2])] + line + [(length / 2, 0, line[0][2])]
        m.tube(line, .15, ('wood', 'light wood') if row % 2 else 'light soil', sides=3)


@piece('medieval/Fence_07', 2, 1.5)
def battlements(m, length, height):
    """Hewn blocks with merlons; grass grows in the gaps."""
    for x in (-.5, .5):
        for row in range(2):
            shift = .12 * (row * 2 - 1)
            m.box((length / 2 + shift * (-1 if x > 0 else 1), .4 - .03 * row, height * .34), (x + shift / 2, 0, row * height * .34), ('stone', 'light stone', 'dark stone', 'stone')[row * 2 + (x > 0)], vary=.05)
    m.box((length, .48, .1), (0, 0, height * .68), 'light stone', vary=0)
    for x in (-.66, 0, .66):
        m.box((.38, .38, height * .32 - .1), (x, 0, height * .68 + .1), ('stone', 'light stone'), vary=.06)
    for i in range(0 if m.far else 4):
        m.leaf((.33, 0, height * .74), .28, .07, ('dark grass', 'light grass'), heading=i * 95, lift=55, droop=60)


@piece('city/Fence_02', 3, 1.25)
def white_arches(m, length, height):
    """White laths whose heights make a bow from post to post."""
    m.box((.15, .15, height - .08), (-length / 2 + .075, 0, 0), WHITE, vary=0)
    m.lathe([(.11, height - .1), (.06, height), (0, height + .04)], (-length / 2 + .075, 0, 0), 'light plaster', sides=4, vary=0)
    for z in (.2, .58):
        m.box((length - .15, .05, .09), (.075, .03, height * z), 'light plaster', vary=0)
    count = 5 if m.far else 11
    for i in range(count):
        t = (i + .5) / count
        m.box((.13, .035, height * (.66 + .24 * (2 * t - 1) ** 2)), (-length / 2 + .15 + t * (length - .15), -.012, .05), WHITE, vary=.05)


@piece('city/Fence_04', 3, 1.25)
def brown_panels(m, length, height):
    """Brown boards below, a row of crosses above."""
    m.box((.17, .17, height), (-length / 2 + .085, 0, 0), ('dark wood', 'wood'), vary=0)
    for z in (.04, .56, .88):
        m.box((length - .17, .1, .09), (.085, 0, height * z), 'dark wood', vary=0)
    for i in range(2 if m.far else 6):
        n = 2 if m.far else 6
        m.box(((length - .17) / n * .94, .05, height * .5), (-length / 2 + .17 + (length - .17) * (i + .5) / n, 0, height * .08), ('wood', 'light soil')[i % 2], vary=.06)
    for i in range(0 if m.far else 4):
        x, w = -length / 2 + .17 + (length - .17) * (i + .5) / 4, (length - .17) / 8
        for side in (-1, 1):
            m.beam((x - w, .012 * side, height * (.75 - .1 * side)), (x + w, .012 * side, height * (.75 + .1 * side)), .045, 'light wood', vary=0)


@piece('megapolis/Fence_02', 2.5, 1.45)
def woven_boards(m, length, height):
    """Wide boards that pass before and behind one another."""
    m.box((.14, .14, height), (-length / 2 + .07, 0, 0), 'dark stone', vary=0)
    for i in range(4):
        m.box(((length - .14) / 4 + .08, .045, height * .88), (-length / 2 + .14 + (length - .14) * (i + .5) / 4 - .035 * (i == 3) + .035 * (i == 0), .035 * (-1) ** i, .06), ('light wood', 'light soil')[i % 2], vary=.06)
    m.box((length - .14, .18, .07), (.07, 0, height * .94), 'dark stone', vary=0)


@piece('megapolis/Fence_03', 2.5, 1.45)
def planted_boards(m, length, height):
    """Planed boards with a trough of herbs for passers-by."""
    m.box((.14, .14, height), (-length / 2 + .07, 0, 0), 'light stone', vary=0)
    for i in range(5):
        m.box((length - .14, .06, height * .1), (.07, 0, height * (.4 + .118 * i)), 'light wood', vary=.08)
    m.box((length - .14, .4, .42), (.07, 0, .03), ('stone', 'light stone'), vary=0)
    for i in range(3 if m.far else 7):
        n = 3 if m.far else 7
        m.ball((.34, .32, .26), (-length / 2 + .3 + (length - .42) * i / (n - 1), -.02, .5), (('dark grass', 'light grass'), ('grass/stone', 'light plum'))[i % 2], rough=.1)
