"""The four animals of a farm. They stand still: the game sways the whole."""
from _kinds import *

FOLDER = 'assets/models/animals/'


def horns_and_bell(m, k):
    for side in (-1, 1):
        a = Vector(k.on_head(.02, side * k.head[2] * .5, k.head[2] * .76))
        m.tube([a, a + Vector((side * .1, 0, .06)), a + Vector((side * .13, -.03, .17))], (.07, .02), ('light wood', 'light plaster'), sides=6, vary=0)
        m.ball((.04, .03, .055), k.on_head(1.01, side * .065, .0 - .05 * k.head[0]), 'dark brick', vary=0)
    p, size = k.on_neck(.55)
    ring = [p + Vector((size * .78 * math.cos(t), -size * .5 * math.sin(t), size * 1.05 * math.sin(t))) for t in (math.tau * i / 10 for i in range(11))]
    m.tube(ring, .05, ('dark ripe red', 'ripe red'), sides=4, vary=0, caps=False)
    m.lathe([(.085, 0), (.07, .05), (.05, .12), (0, .13)], (0, p.y + size * .42 - .12, p.z - size * 1.1 - .15), ('dark gold', 'gold'), sides=7, vary=0)
    m.ball((.34, .36, .2), (0, k.hip - .1, k.mid - k.trunk[1] * .95), ('pink', 'light pink'), vary=0)


COW = Kind(high=1.22, long=.9, trunk=(.34, .36), neck=(.26, .14, .28, .2), head=(.46, .26, .18, .125), leg=.082, coat='light plaster', ear=(.03, .075, .2), tail=('tuft', .78),
           more=horns_and_bell, belly=1.08, fine=2,
           patches=(((1, .34, 1), (-1, 0, -.1), .25, 'dark soil/soil'), ((1, -.26, .86), (-1, 0, 0), .19, 'dark soil/soil'), ((-1, .42, .86), (1, 0, 0), .2, 'dark soil/soil'),
                    ((-1, -.12, 1.02), (1, 0, -.1), .25, 'dark soil/soil'), ((.04, .06, 2), (0, 0, -1), .15, 'dark soil/soil')))
COW.marks = (around(COW.on_head(.3, .17, .02), 'dark soil/soil', .2), around(COW.nose, 'pink/light pink', .2), hooves('dark soil', .07))
statue(FOLDER + 'Cow', 1.45, .01, COW.draw)


def snout(m, k):
    pink = ('dark pink', 'pink')
    at = Vector(k.on_head(.98, 0, -.08 * k.head[0]))
    m.lathe([(.1, 0), (.118, .03), (.112, .09), (0, .1)], tuple(at), pink, sides=10, turn=(102, 0, 0), vary=0)
    for side in (-1, 1):
        m.ball((.035, .03, .06), (side * .042, at.y - .1, at.z - .02), 'dark brick', vary=0)
    y, z = k.hip + k.long * .28, k.mid + .1
    m.tube([(0, y, z), (.05, y + .07, z + .05), (0, y + .1, z + .11), (-.06, y + .09, z + .06), (-.02, y + .13, z + .01), (.04, y + .16, z + .05)], (.045, .025), pink, sides=5, vary=0)


PIG = Kind(high=.7, long=.54, trunk=(.27, .26), neck=(.17, -.1, .2, .19), head=(.26, .09, .19, .12), leg=.058, coat='light pink/pink', ear=(.09, .08, .07), tail=('scut', .05), more=snout, belly=1.07,
           fine=2, patches=(((1, .2, .66), (-1, 0, -.3), .12, 'dark soil/dark pink'), ((-1, -.08, .66), (1, 0, -.3), .1, 'dark soil/dark pink')))
PIG.marks = (hooves('dark soil', .05), under('pink', .32, .2))
statue(FOLDER + 'Pig', .8, .006, PIG.draw)


def fleece(m, k):
    """A cloud with a face, and a daisy that it did not eat."""
    wool = ('plaster', 'light plaster')
    m.ball((.74, 1.06, .68), (0, .02, k.mid + .02), wool, fine=True, rough=.05, vary=0)
    for i in range(0 if m.far else 12):
        a, b = i * 2.4, .2 + .55 * math.sin(i * 1.7)
        m.ball((.32, .34, .3), (.3 * math.cos(a) * math.cos(b), .02 + .44 * math.sin(a) * math.cos(b), k.mid + .03 + .28 * math.sin(b)), wool, vary=0)
    m.ball((.32, .3, .2), k.on_head(.04, 0, k.head[2] * .95), wool, fine=True, rough=.05, vary=0)
    x, y, z = k.on_head(.1, .13, k.head[2] * 1.0)
    m.ball((.09, .05, .09), (x, y - .06, z + .02), 'light plaster', vary=0)
    m.ball((.045, .05, .045), (x, y - .085, z + .02), 'gold', vary=0)


SHEEP = Kind(high=.78, long=.5, trunk=(.24, .25), neck=(.2, .04, .17, .12), head=(.3, .17, .13, .075), leg=.052, coat='dark soil', ear=(.015, .05, .15), tail=('scut', .16), more=fleece)
statue(FOLDER + 'Sheep', .95, .22, SHEEP.draw)


def hen(m):
    """Round as a loaf; the longest feather of her tail is not her own."""
    plume, red, beak = 'light wood/light plaster', ('dark ripe red', 'ripe red'), ('dark gold', 'gold')
    for side in (-1, 1):
        m.tube([(side * .065, .02, .16), (side * .065, .02, .015), (side * .065, -.05, .01)], (.03, .022), beak, sides=5, vary=0)
        for turn in (-24, 24):
            m.tube([(side * .065, .02, .012), (side * .065 + .06 * math.sin(math.radians(turn)), -.04, .01)], (.022, .014), beak, sides=4, vary=0)
    hide(m, between_rings([(.19, .33, .03, .03), (.15, .3, .1, .1), (.05, .255, .145, .135), (-.06, .25, .145, .14), (-.13, .29, .11, .12), (-.17, .35, .078, .085), (-.19, .41, .07, .07),
                           (-.21, .45, .04, .035)], 2), plume, sides=12)
    for i in range(5):  # the tail
        a = math.radians((i - 2) * 20)
        tip = Vector((.16 * math.sin(a), .3 - .02 * abs(i - 2), .48 - .035 * abs(i - 2)))
        m.tube([(0, .12, .32), tuple(Vector((0, .2, .4)).lerp(tip, .4)), tuple(tip)], (.09, .05), ('soil', 'light wood') if i != 2 else ('blue', 'water'), sides=5, vary=0)
    for side in (-1, 1):  # wings
        m.skin([[(side * (.145 + t), y, z) for y, z in ((-.1, .3), (-.02, .32), (.1, .3), (.19, .25), (.08, .2), (-.05, .21))] for t in (-.05, .02)], 'light wood/wood', vary=0)
        m.ball((.016, .034, .04), (side * .06, -.215, .435), 'dark soil', vary=0)
        m.ball((.03, .03, .055), (side * .025, -.245, .375), red, vary=0)
    for i in range(3):
        m.ball((.028, .062, .07), (0, -.225 + .045 * i, .497 - .008 * abs(i - 1)), red, vary=0)
    m.lathe([(.032, 0), (.02, .04), (0, .08)], (0, -.245, .425), beak, sides=6, turn=(98, 0, 0), vary=0)
    paint_over(m, lambda p: ('wood/light wood', .9) if .36 < p.z < .4 and p.y < -.12 and abs(p.x) > .035 else None)


statue(FOLDER + 'Hen', .4, .009, hen)
