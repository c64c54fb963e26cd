"""The four animals of a farm. They look to the front and stand still: the game sways the whole."""
from kit import *

FOLDER = 'assets/models/animals/'


def animal(name, tall, scale):
    return model(FOLDER + name, 800, tall=tall, scale=scale)


def body(m, rings, color, sides=8, **how):
    """A body along y from tail to head; rings are (y, half width, half height, middle height)."""
    turns = [math.tau * (i + .5) / sides for i in range(sides)]
    m.skin([[(w * math.cos(t), y, z + h * math.sin(t)) for t in turns] for y, w, h, z in rings], color, **how)


def eyes(m, x, y, z, size=.1):
    for side in (-1, 1):
        m.ball((size, size * .7, size * 1.25), (side * x, y, z), 'dark soil', vary=0)
        if not m.far:
            m.ball((size * .4, size * .4, size * .4), (side * x * .97, y - size * .35, z + size * .3), 'light plaster', vary=0)


def legs(m, spots, length, thick, color, hoof):
    for x, y in spots:
        m.lathe([(thick * .62, 0), (thick * .5, length * .25)], (x, y, 0), hoof, sides=6, caps=False, vary=0)
        m.lathe([(thick * .46, length * .22), (thick * .55, length)], (x, y, 0), color, sides=6, caps=False, vary=.03)


@animal('Cow', 1.45, .01)
def cow(m):
    hide, patch, pink = ('plaster', 'light plaster'), ('dark soil', 'soil'), ('pink', 'light pink')
    legs(m, ((-.24, -.46), (.24, -.46), (-.25, .6), (.25, .6)), .75, .17, hide, 'dark soil')
    body(m, [(.95, .12, .16, .95), (.85, .34, .34, .92), (.3, .42, .42, .88), (-.35, .4, .41, .9), (-.72, .27, .3, 1), (-.85, .16, .2, 1.08)], hide,
         sides=10, vary=0)
    for x, y, z, size in ((.33, .25, 1.02, .5), (-.36, .6, .95, .42), (-.33, -.25, 1.08, .4), (.1, .1, 1.24, .44)):
        m.ball((size * .5 if abs(x) > .2 else size, size, size if abs(x) > .2 else size * .3), (x, y, z), patch, rough=.1, vary=0)
    m.ball((.4, .4, .22), (0, .42, .5), pink, vary=0)
    body(m, [(-.7, .16, .17, 1.15), (-.92, .22, .22, 1.2), (-1.12, .19, .19, 1.12), (-1.28, .17, .14, 1.05)], hide, vary=0)
    body(m, [(-1.16, .2, .15, 1.04), (-1.36, .17, .12, 1.02)], pink, vary=0)
    for side in (-1, 1):
        m.ball((.05, .04, .06), (side * .08, -1.37, 1.05), 'dark brick', vary=0)
        m.ball((.28, .07, .15), (side * .29, -.88, 1.27), patch, turn=(0, side * 12, 0), vary=0)
        m.lathe([(.05, 0), (.035, .1), (0, .2)], (side * .13, -.86, 1.36), ('light wood', 'light plaster'), sides=5, turn=(0, side * 28, 0))
    eyes(m, .165, -1.06, 1.23, .085)
    m.tube([(0, .95, 1.05), (0, 1.1, .8), (0, 1.08, .5)], (.07, .05), hide, sides=4)
    m.ball((.12, .12, .2), (0, 1.08, .44), patch, vary=0)
    m.lathe([(.2, 0), (.22, .06)], (0, -.74, .98), 'red', sides=8, turn=(60, 0, 0), caps=False, vary=0)
    m.ball((.13, .13, .15), (0, -.92, .86), ('dark gold', 'gold'), vary=0)


@animal('Pig', .8, .006)
def pig(m):
    skin, dark = ('pink', 'light pink'), ('dark pink', 'pink')
    legs(m, ((-.18, -.28), (.18, -.28), (-.18, .34), (.18, .34)), .4, .15, skin, 'dark soil')
    body(m, [(.62, .1, .12, .5), (.52, .27, .27, .5), (.1, .34, .33, .47), (-.34, .3, .3, .5), (-.52, .2, .2, .54)], skin, sides=10, vary=0)
    body(m, [(-.42, .2, .2, .58), (-.62, .22, .21, .58), (-.78, .16, .15, .54)], skin, vary=0)
    m.lathe([(.11, 0), (.115, .12), (0, .13)], (0, -.77, .52), dark, sides=8, turn=(90, 0, 0), vary=0)
    for side in (-1, 1):
        m.ball((.035, .03, .055), (side * .04, -.9, .53), 'dark brick', vary=0)
        m.leaf((side * .13, -.56, .74), .2, .17, dark, heading=-90 + side * 35, lift=45, droop=105, blunt=.3)
    eyes(m, .13, -.735, .645, .06)
    m.tube([(0, .6, .56), (.07, .68, .62), (0, .72, .68), (-.06, .68, .63)], .05, dark, sides=4)


@animal('Sheep', .95, .22)
def sheep(m):
    wool, face = ('plaster', 'light plaster'), ('dark soil', 'dark soil')
    legs(m, ((-.17, -.28), (.17, -.28), (-.17, .32), (.17, .32)), .42, .14, face, 'dark soil')
    m.ball((.78, 1.12, .72), (0, .05, .62), wool, fine=True, rough=.05, vary=0)
    for i in m.some(range(13)):  # curls
        a, b = i * 2.4, .2 + .5 * math.sin(i * 1.7)
        m.ball((.34, .34, .3), (.34 * math.cos(a) * math.cos(b), .05 + .5 * math.sin(a) * math.cos(b), .64 + .32 * math.sin(b)), wool, vary=.05)
    body(m, [(-.42, .12, .13, .82), (-.6, .14, .15, .82), (-.78, .1, .11, .74), (-.84, .06, .06, .72)], face, vary=0)
    m.ball((.36, .3, .24), (0, -.52, .96), wool, rough=.06, vary=0)
    for side in (-1, 1):
        m.ball((.22, .05, .1), (side * .21, -.56, .85), face, turn=(0, side * 20, 0), vary=0)
    for side in (-1, 1):
        m.ball((.06, .05, .07), (side * .11, -.7, .86), 'light plaster', vary=0)
        m.ball((.03, .03, .04), (side * .115, -.73, .86), 'dark soil', vary=0)
    m.ball((.2, .2, .22), (0, .64, .66), wool, vary=0)


@animal('Hen', .4, .009)
def hen(m):
    plume, red, beak = ('light wood', 'light plaster'), ('ripe red', 'light red'), ('dark gold', 'gold')
    for side in (-1, 1):
        m.tube([(side * .07, .02, 0), (side * .07, .02, .14)], .025, beak, sides=4, caps=False)
        for turn in (-115, -90, -65):
            m.leaf((side * .07, .02, .015), .09, .025, beak, heading=turn, lift=2, droop=4)
    body(m, [(.2, .05, .06, .31), (.12, .12, .11, .27), (-.02, .15, .14, .24), (-.14, .11, .13, .27), (-.19, .07, .09, .33)], plume, vary=0)
    body(m, [(-.08, .08, .08, .34), (-.15, .075, .075, .42), (-.2, .065, .06, .44), (-.235, .03, .03, .43)], plume, vary=0)
    for i in range(5):
        m.leaf((0, .13, .3), .24, .08, ('soil', 'light wood'), heading=90 + (i - 2) * 22, lift=62, droop=30, blunt=.5)
    for side in (-1, 1):
        m.ball((.06, .22, .14), (side * .14, .02, .26), ('light wood', 'light gold'), vary=.04)
    for i in range(3):
        m.ball((.03, .06, .07), (0, -.2 + .045 * i, .505 - .008 * i), red, vary=0)
    m.ball((.03, .04, .07), (0, -.235, .375), red, vary=0)
    m.lathe([(.028, 0), (0, .07)], (0, -.235, .43), beak, sides=4, turn=(95, 0, 0), vary=0)
    eyes(m, .062, -.2, .455, .028)
