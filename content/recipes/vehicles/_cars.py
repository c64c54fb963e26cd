"""What the cars share beyond _vehicle.py: cabins with their windows, faces, tails and factory colours."""
from _vehicle import *
from palette import PALETTE

# The bodies to choose from, in the colours of the shop's swatches. The palette has neither such a blue nor a black.
PALETTE.update({'car silver': '898e98', 'car orange': 'd16129', 'car blue': '3861c7', 'car black': '242429'})
FACTORY = 'car silver', 'car orange', 'car blue', 'car black'


def small_car(number, budget=2500):
    """Its file's name ends like that of a body to choose, so all that has no name of its own is called Trim."""
    def mark(recipe):
        @model(f'{FOLDER}sm_bundle/SM_Vehicles_{number:02}_V1', budget, scale=1.4)
        def build(m):
            with m.part('Trim'):
                recipe(m)
        return build
    return mark


def bodies(m, shape):
    """Draws the body in each factory colour, as parts Body_V1 to Body_V4 of which the game shows one."""
    for i, color in enumerate(FACTORY):
        with m.part(f'Body_V{i + 1}'):
            shape(color)


def cabin(m, base, top, color, bow=.07, cut=.07):
    """A cabin from base to top, each (half width, front, back, height); its windows are windows()."""
    def ring(half, front, back, z):
        side = [(half - cut, front, z), (half, front + cut, z), (half, back - cut, z), (half - cut, back, z)]
        return side + [(-x, y, z) for x, y, z in side[::-1]]
    w, front, back, z = top
    m.skin([ring(*base), ring(*top), ring(w * .82, front + .13, back - .13, z + bow)], color, vary=0)


def windows(m, base, top, cut=.07, doors=1, back=True):
    """Panes in a cabin() of the same measures, `doors` of them on each side."""
    low, high = ([a + (b - a) * v for a, b in zip(base, top)] for v in (.14, .92))
    for name, k, way in (('front', 1, 1), ('back', 2, -1))[:1 + back]:
        pane(m, name, [(way * s * (row[0] - cut - .03), row[k], row[3]) for row, s in ((low, -1), (low, 1), (high, 1), (high, -1))])
    for side, name in ((-1, 'left'), (1, 'right')):
        for i in range(doors):
            corners = []
            for (w, f, b, z), u in ((low, i), (low, i + 1), (high, i + 1), (high, i)):
                first, last = f + cut + .03, b - cut - .03
                post = .04 * (u == i and i > 0) - .04 * (u > i and u < doors)
                corners.append((side * w, first + (last - first) * u / doors + post, z))
            pane(m, name + (str(i + 1) if doors > 1 else ''), corners if side > 0 else corners[::-1])


def stripe(m, stations, x0, x1, color):
    """Painted along the top of a hull() of these stations."""
    rows = [(y, high[2] + .012) for y, _, high in stations]
    with m.trim():
        m.add([(x, y, z) for y, z in rows for x in (x0, x1)], [(2 * i, 2 * i + 1, 2 * i + 3, 2 * i + 2) for i in range(len(rows) - 1)], color, vary=0)


def underside(m, front, rear, half=.55, z=.35):
    with m.trim():
        m.box((half * 2, rear - front + 1.2, .2), (0, (front + rear) / 2, z), ('dark soil', 'dark stone'), vary=0, bevel=0)
        for y in (front, rear):
            m.beam((-.8, y, z + .07), (.8, y, z + .07), .1, 'dark stone', vary=0)


def grille(m, width, height, y, z, bars=5, color=CHROME, across=False):
    """Between the lamps; y is its front."""
    with m.trim():
        w, h = width / 2, height / 2
        m.prism([(-w * .85, z - h), (w * .85, z - h), (w, z - h * .3), (w * .8, z + h), (-w * .8, z + h), (-w, z - h * .3)], .12, (0, y, 0), color, vary=0)
        for i in range(0 if m.far else bars):
            t = (i + .5) / bars - .5
            size, at = ((width * .8, .03, height * .5 / bars), (0, y - .01, z + t * height * .8)) if across else \
                ((width * .36 / bars, .03, height * .72), (t * width * .84, y - .01, z - height * .36))
            m.box(size, at, 'dark soil', vary=0, bevel=0)


def bumper(m, half, y, z, thick=.12, bow=.12, color=CHROME):
    """Bends round the corners; `bow` is how far its middle stands out, below 0 for the rear one."""
    with m.trim():
        m.tube([(-half, y + bow, z), (-half * .75, y, z), (half * .75, y, z), (half, y + bow, z)], thick, color, sides=6, vary=0)
        for x in (-half * .45, half * .45):
            m.beam((x, y, z), (x, y + math.copysign(.42, bow), z - .03), .06, 'dark stone', vary=0, bevel=0)


def tail(m, x, y, z, size=.13, plate=True):
    """Red lamps and the number plate."""
    with m.trim():
        with m.part('Taillights'):
            for side in (-1, 1):
                m.box((size, .05, size), (side * x, y, z), 'light red', vary=0, bevel=0)
        if plate:
            m.box((.34, .03, .14), (0, y + .02, z - .02), 'light plaster', vary=0, bevel=0)


def doors(m, x, y, z, mirror=None):
    """Handles at (x, y, z), and mirrors on stalks at `mirror`."""
    with m.trim():
        for side in (-1, 1):
            m.box((.04, .17, .035), (side * x, y, z), CHROME, vary=0, bevel=0)
            if mirror:
                mx, my, mz = mirror
                m.beam((side * (mx - .3), my, mz - .16), (side * mx, my, mz), .03, CHROME, vary=0)
                m.ball((.05, .16, .14), (side * (mx + .01), my, mz + .06), CHROME, vary=0)
