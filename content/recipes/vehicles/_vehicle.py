"""What vehicles are made of. Recipes draw them as they drive: the front looks to -y, the road lies at 0, and FL is the
front wheel at negative x. Everything inside m.trim() keeps its colour when a player has the body painted."""
from kit import *

FOLDER = 'assets/models/vehicles/'
RUBBER, CHROME = ('dark soil', 'dark stone'), ('stone', 'light stone')


def disc(m, radius, x0, x1, color, sides=14, **how):
    """A short cylinder along x about the point where one is."""
    m.skin([[(x, r * math.cos(a), r * math.sin(a)) for a in (math.tau * (i + .5) / sides for i in range(sides))] for r, x in ((radius, x0), (radius, x1))],
           color, **{'vary': 0, **how})


def wheel(m, radius, width, rim='light plaster', hub='light red', lugs=False):
    """A wheel about its hub, the same from both sides; lugs make the toothed tread of a tractor's tyre."""
    sides = 8 if m.far else 14
    turns = [math.tau * (i + (0 if sides % 4 else .5)) / sides for i in range(sides)]  # at rest it stands on a side, not on an edge

    def ring(r, x, tooth=0):
        bites = [1 - .085 * (lugs and (i + tooth) % 2 == 0) * (tooth > 0) for i in range(sides)]
        return [(x, r * k * math.cos(a), r * k * math.sin(a)) for a, k in zip(turns, bites)]
    m.skin([ring(radius * .64, -width * .47), ring(radius * .95, -width * .5, 1), ring(radius, 0, 2) if lugs else ring(radius, -width * .25),
            *([] if lugs else [ring(radius, width * .25)]), ring(radius * .95, width * .5, 1), ring(radius * .64, width * .47)], RUBBER, caps=False, vary=0)
    far, m.far = m.far, min(m.far, .05)  # small as it is, the hub is what one sees of a wheel
    for side in (-1, 1):
        m.skin([ring(radius * .66, side * width * .465)[::side], ring(radius * .08, side * width * .36)[::side]], rim, caps=False, vary=0)
        m.add([(side * width * .44, radius * .26 * math.cos(a), radius * .26 * math.sin(a)) for a in turns[::2 * side]], [range(sides // 2)], hub, vary=0)
    m.far = far


def wheels(m, radius, width, front, rear, **how):
    """Four wheels as parts _FL to _RR; `front` and `rear` are (x, y) of the right-hand one, the radius may be a pair, too."""
    radii = radius if isinstance(radius, tuple) else (radius, radius)
    for name, (x, y), side, r in (('FL', front, -1, radii[0]), ('FR', front, 1, radii[0]), ('RL', rear, -1, radii[1]), ('RR', rear, 1, radii[1])):
        spot = side * x, y, r
        with m.trim(), m.part(f'Wheel_{name}', pivot=spot), m.at(*spot):
            wheel(m, r, width, **how)


def wheel_file(name, radius, width, yaw=90, **how):
    """A wheel that is a file of its own; the game turns it by the catalog's yaw and sets it on the vehicle's hubs."""
    @model(FOLDER + name, 260, yaw=yaw, grounded=False, picture='')
    def build(m):
        with m.trim():
            wheel(m, radius, width, **how)


def hull(m, stations, color, **how):
    """A rounded body along y. Each station is (y, half width at the belly, at the shoulder, at the top; height of each)."""
    rings = []
    for y, (a, b, c), (low, mid, high) in stations:
        half = [(a * .92, low), (a, low + (mid - low) * .25), (b, mid), (c + (b - c) * .45, mid + (high - mid) * .72), (c, high)]
        rings.append([(x, y, z) for x, z in half] + [(-x, y, z) for x, z in half[::-1]])
    m.skin(rings, color, **{'vary': 0, **how})


def fender(m, x, y, radius, width, color, first=-15, last=195, height=0, steps=7):
    """A mudguard over the wheel whose hub stands at (x, y, height)."""
    rings = []
    for i in range((3 if m.far else steps) + 1):
        a = math.radians(first + (last - first) * i / (3 if m.far else steps))
        c, s = math.cos(a), math.sin(a)
        rings.append([(x + u * width / 2, y - r * c, height + r * s) for u, r in ((-1, radius * .97), (-1, radius * 1.04), (-.55, radius * 1.13), (.55, radius * 1.13),
                                                                                 (1, radius * 1.04), (1, radius * .97))])
    m.skin(rings, color, vary=0)


def lamp(m, x, y, z, radius, ring=CHROME):
    """A round headlamp that looks ahead; its glass stands at y."""
    turns = [math.tau * i / 10 for i in range(10)]
    with m.trim():
        m.skin([[(x + r * math.cos(a), yy, z + r * math.sin(a)) for a in turns] for r, yy in ((radius * .55, y + radius * 1.5), (radius, y + radius * .5), (radius, y))],
               ring, vary=0)
        m.add([(x + radius * .8 * math.cos(a), y - .012, z + radius * .8 * math.sin(a)) for a in turns], [range(10)], 'light gold', vary=0)


def pane(m, name, corners, frame=None, out=.02):
    """A window called Window_`name`: dark behind, glass in front. Corners run counterclockwise as seen from outside."""
    points = [Vector(c) for c in corners]
    normal = (points[1] - points[0]).cross(points[2] - points[0]).normalized()
    with m.trim():
        m.add([p + normal * out * .5 for p in points], [range(len(points))], ('dark water', 'dark water'), vary=0)
        with m.part(f'Window_{name}', glass=True):
            m.add([p + normal * out for p in points], [range(len(points))], 'light water', vary=0)


def open_seat(m, y, floor):
    """A seat under the open sky: who sits there has his feet on the floor and the steering wheel in his hands."""
    with m.at(0, y, floor + .36):
        m.box((.5, .48, .12), (0, 0, 0), ('dark brick', 'brick'), vary=0, bevel=.04)
        m.box((.5, .12, .42), (0, .25, .06), ('brick', 'light brick'), vary=0, bevel=.045)
        m.beam((0, 0, -.38), (0, 0, .01), .12, 'dark stone', vary=0)
        hub, way = Vector((0, -.42, .52)), Vector((0, .32, .32)).normalized()
        m.beam((0, -.68, -.38), (0, -.68, .28), .06, 'dark stone', vary=0)
        m.beam((0, -.69, .25), hub, .05, 'dark stone', vary=0)
        turn = way.to_track_quat('Z', 'Y')
        m.tube([hub + turn @ Vector((.2 * math.cos(a), .2 * math.sin(a), 0)) for a in (math.tau * i / 10 for i in range(11))], .035,
               'dark soil', sides=4, vary=0, caps=False)
        for a in (.5, 2.6, 4.7):
            m.beam(hub, hub + turn @ Vector((.2 * math.cos(a), .2 * math.sin(a), 0)), .025, 'light stone', vary=0)
