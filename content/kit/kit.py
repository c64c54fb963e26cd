"""The modelling kit: a recipe puts painted pieces together, the kit makes a light, shaded .glb of them.

    from kit import *

    @model('assets/models/town/bench', budget=200)
    def bench(m):
        m.box((1.6, .45, .1), (0, 0, .42), 'wood', bevel=.03)
        for x in (-.6, .6):
            m.box((.14, .4, .42), (x, 0, 0), 'dark wood')

content/make builds it, content/look draws it. Metres and degrees; z is up and the front looks to -y (in the file:
y up, front +z). A piece stands on its `at`. A color is a palette name, a
mean of some ('blue/light plaster'), or a pair (foot, tip) for a gradient.

A new model, step by step:
  1. The catalog (rules/building_*.cpp, vehicles.cpp, implements.cpp, animals.cpp) names its file and by what it scales
     it; give both to @model. `build/check_content` names what is missing.
  2. Write the recipe into a file of its family, content/recipes/FAMILY/*.py, one that takes less than half a minute.
     Colours and woods that several share come from tables: rooms.py for the fifteen rooms, styles.py for the prefixes.
     Four-legged animals begin with beasts.py, vehicles with recipes/vehicles/_vehicle.py.
  3. content/look RECIPE.py out.png WORD draws it beside a figure; change it until you would hang the picture up.
  4. content/make RECIPE writes data/PATH.glb with its coarser copies, and beside it PATH.png, the picture for shops and
     catalogs, if the model is one of those that are sold (see picture_of). content/made/ keeps the list; commit all.

m.part() makes meshes that move, glow or are glass; m.trim() keeps colours when a player paints the thing. A recipe that
builds its meshes without @model, such as a figure with bones, draws its picture with icons.companion().

Faces that nobody can see cost nothing: let pieces run into each other freely, but never end in the same plane.
Boxes, beams and planks get worn, lighter edges by themselves as far as the budget allows; bevel=0 keeps them sharp.
Each recipe runs again for the coarser copies seen from far away. The pieces simplify themselves then;
m.some() thins out what comes in numbers, and `if m.far:` may build something simpler altogether.
"""
import math
import random
from contextlib import contextmanager
from dataclasses import dataclass

import bmesh
from mathutils import Euler, Matrix, Vector

from building_parts import BuildingParts
from shapes import *

recipes = []  # an Order for everything marked with @model; finish.py builds them
icons = []    # (path, recipe or model files, direction of the view) of everything marked with @icon; icons.py draws them


@dataclass
class Order:
    """One file to make, see model()."""
    recipe: object
    path: str
    budget: int
    scale: object = 1      # by which the catalog multiplies the file, a number or (x, y, z) in the file's axes
    yaw: float = 0         # degrees by which the catalog turns the file; the recipe draws it with its front to -y all the same
    tall: float = 0        # brought to this height in metres; 0 leaves it as drawn
    wide: float = 0        # pressed together sideways where it would be wider than this
    center: bool = False   # moved until its bounds are centred on the origin, seen from above
    grounded: bool = True  # stands on the ground; a thing held in the hand or hung up does not
    many: bool = False     # drawn by the hundred: gets coarser copies however light it is
    small: bool = False    # also brings a copy for what is small on the screen, see Model.small; else the game makes one
    building: str = ''     # id under which the game's list of door sockets keeps its opening()s
    joins: tuple = ()      # (x, y): its like stand this far to both sides, 0 for none; shaded as one with them
    picture: object = None  # kind of its companion picture ('building', 'vehicle' ...), '' for none; None: by its folder
    along: object = None   # a recipe of what the picture shows with it, such as wheels that are files of their own


def model(path, budget, **how):
    """Marks a function as the recipe of the file `path` (below data/, without its ending), which should keep within
    `budget` triangles. `how` are further fields of Order. A family of models calls model(...)(recipe) in a loop."""
    def mark(recipe):
        recipes.append(Order(recipe, path, budget, **how))
        return recipe
    return mark


def icon(path, view=(.45, -1, .5)):
    """Marks a function as the recipe of a picture: the file `path` below data/assets/ui/icons/, without its ending.
    The function may instead answer the names of finished models, which are drawn together."""
    def mark(recipe):
        icons.append((path, recipe, view))
        return recipe
    return mark


class Model(BuildingParts):
    """Collects pieces. The far copy (far > 0) is built by the same recipe: it leaves out what is smaller than `far`."""

    def __init__(self, far=0, seed=1, edges=.09, small=False):
        self.far = far
        self.small = small    # a far copy for who stands a house's length away or more: no inside, no depth
        self.edges = edges    # pieces thicker than this get worn edges by themselves
        self.worn = []        # how thick each of those is
        self.painted = True   # see trim()
        self.inks = {}
        self.luck = random.Random(seed)
        self.here = Matrix()
        self.parts = {}  # what moves or glows by itself, see part()
        self.openings = []
        self.begin()

    def begin(self):
        self.bm = bmesh.new()
        self.color = self.bm.loops.layers.float_color.new('Color')
        self.ink = self.bm.faces.layers.int.new('ink')      # flat neighbours of one ink are merged
        self.leafy = self.bm.faces.layers.int.new('leafy')  # thin faces, seen from both sides; see also box()

    @contextmanager
    def part(self, name, pivot=(0, 0, 0), glow=False, glass=False):
        """What is made inside the `with` belongs to a mesh of its own, called `name`, that turns about `pivot`.
        What glows (bulbs, lit signs, window panes) shines by itself when the game switches it on; one looks through glass."""
        before = self.bm, self.color, self.ink, self.leafy
        if name in self.parts:
            self.bm, self.color, self.ink, self.leafy, *_ = self.parts[name]
        else:
            self.begin()
            self.parts[name] = self.bm, self.color, self.ink, self.leafy, self.here @ Vector(pivot), 'glow' if glow else 'glass' if glass or name == 'Glass' else ''
        yield
        self.bm, self.color, self.ink, self.leafy = before

    @contextmanager
    def at(self, x=0, y=0, z=0, turn=0, size=1):
        """What is made inside the `with` stands here, turned about the upright axis."""
        before = self.here
        self.here = (before @ Matrix.Translation((x, y, z)) @ Matrix.Rotation(math.radians(turn), 4, 'Z')
                     @ Matrix.Scale(size, 4))
        yield
        self.here = before

    @contextmanager
    def trim(self):
        """What is made inside the `with` keeps its colors when a player paints the thing: lamps, ironwork, undersides."""
        before, self.painted = self.painted, False
        yield
        self.painted = before

    @contextmanager
    def cut(self, at, away):
        """What is made inside the `with` ends at the plane through `at`; the side to which `away` points is cut off."""
        first = len(self.bm.faces)
        yield
        self.bm.faces.ensure_lookup_table()
        faces = self.bm.faces[first:]
        parts = dict.fromkeys(part for f in faces for part in (*f.verts, *f.edges))  # in order, unlike a set
        bmesh.ops.bisect_plane(self.bm, geom=faces + list(parts), plane_co=self.here @ Vector(at),
                               plane_no=self.here.to_3x3() @ Vector(away), clear_outer=True)

    def add(self, points, faces, color, at=(0, 0, 0), turn=(0, 0, 0), vary=.1, fade=None, leafy=False):
        """Every piece ends here. `vary` is its change of brightness by chance. `fade` bends the gradient, as a
        function of the height from 0 to 1, or gives it point by point."""
        low, high = ([f(p[i] for p in points) for i in range(3)] for f in (min, max))
        if max(h - l for l, h in zip(low, high)) < self.far:
            return
        foot, tip = (paint(c) for c in ((color, color) if isinstance(color, str) else color))
        light = 1 + self.luck.uniform(-vary, vary)
        if not isinstance(fade, list):
            fade = [(fade or float)((p[2] - low[2]) / (high[2] - low[2] or 1)) for p in points]
        place = self.here @ Matrix.Translation(at) @ Euler([math.radians(a) for a in turn]).to_matrix().to_4x4()
        spots = {}
        same = [spots.setdefault(tuple(round(c, 4) for c in p), i) for i, p in enumerate(points)]
        verts = {i: self.bm.verts.new(place @ Vector(points[i])) for i in spots.values()}
        for corners in faces:
            corners = list(dict.fromkeys(same[i] for i in corners))
            if len(corners) < 3:
                continue
            face = self.bm.faces.new([verts[i] for i in corners])
            face[self.ink] = self.inks.setdefault((color, light, self.painted), len(self.inks))
            face[self.leafy] = leafy
            for loop, i in zip(face.loops, corners):
                loop[self.color] = (*foot.lerp(tip, fade[i]) * light, self.painted)

    # Pieces

    def skin(self, rings, color, caps=True, **how):
        """Stretches a skin over rings of equally many points; without caps they run counterclockwise as seen from the last."""
        n, last = len(rings[0]), len(rings) - 1
        faces = [(r * n + i, r * n + (i + 1) % n, (r + 1) * n + (i + 1) % n, (r + 1) * n + i)
                 for r in range(last) for i in range(n)]
        points = [p for ring in rings for p in ring]
        if caps:
            faces += [range(n)[::-1], range(last * n, last * n + n)]
            inside = sum(Vector(points[f[0]]).cross(points[f[1]]).dot(points[f[2]]) +
                         Vector(points[f[0]]).cross(points[f[2]]).dot(points[f[-1]]) * (len(f) == 4) for f in faces[:last * n])
            whole = inside + sum(Vector(points[f[0]]).cross(points[a]).dot(points[b]) for f in faces[last * n:] for a, b in zip(f[1:], f[2:]))
            if whole < 0:  # the rings ran the other way round
                faces = [f[::-1] for f in faces]
        self.add(points, faces, color, **how)

    def edge(self, bevel, width, height):
        """The bevel asked for, or the small one of all that is thick enough to show it."""
        if self.far or bevel is not None or min(width, height) <= self.edges:
            return 0 if self.far else bevel or 0
        self.worn.append(min(width, height))
        return min(.025, width * .2, height * .2)

    def box(self, size, at, color, bevel=None, taper=0, **how):
        """A box; the bevel softens the four edges along its longest side, the taper narrows its top."""
        if self.far and size[1] < min(self.far, size[0] / 2, size[2] / 2):  # a board: its card knows the thickness in mm, see lift_boards()
            return self.add([(x * size[0] / 2, 0, z * size[2]) for x, z in ((-1, 0), (1, 0), (1, 1), (-1, 1))], [range(4)], color,
                            at=at, leafy=max(2, round(1000 * size[1] * self.here.to_scale().y)), **how)
        k = max(range(3), key=lambda i: size[i])
        a, b = (k + 1) % 3, (k + 2) % 3
        rings = []
        for end in (-size[k] / 2, size[k] / 2):
            ring = []
            for u, v in section(size[a], size[b], self.edge(bevel, size[a], size[b])):
                p = Vector()
                p[k], p[a], p[b] = end, u, v
                p.z += size[2] / 2
                narrow = 1 - taper * p.z / size[2]
                ring.append((p.x * narrow, p.y * narrow, p.z))
            rings.append(ring)
        self.skin(rings, color, at=at, **how)

    def planks(self, size, at, color, board=.35, **how):
        """A box sawn into boards, side by side from left to right: floors, doors, table tops, signs."""
        count = 1 if self.far else max(1, round(size[0] / board))
        for i in range(count):
            x = at[0] + size[0] * ((i + .5) / count - .5)
            self.box((size[0] / count, *size[1:]), (x, *at[1:]), color, **{'vary': .15, **how})

    def beam(self, a, b, thick, color, bevel=None, **how):
        """A beam from a to b; thick is one measure or (width, height)."""
        a, b = Vector(a), Vector(b)
        width, height = thick if isinstance(thick, tuple) else (thick, thick)
        turn = (b - a).to_track_quat('Z', 'Y')
        outline = [turn @ Vector((u, v, 0)) for u, v in section(width, height, self.edge(bevel, width, height))]
        self.skin([[end + p for p in outline] for end in (a, b)], color, **how)

    def prism(self, outline, depth, at, color, **how):
        """An upright outline of (x, z), counterclockwise from the front, running back by `depth`."""
        if self.far and depth < self.far:  # from far away a board is a card
            return self.add([(x, 0, z) for x, z in outline], [range(len(outline))], color, at=at, leafy=True, **how)
        self.skin([[(x, y, z) for x, z in outline[::-1]] for y in (0, depth)], color, at=at, **how)

    def lathe(self, profile, at, color, sides=8, **how):
        """Turned from (radius, height) pairs, from the foot up. A list of colors makes staves, each with one
        of them by chance, or in their order if there are as many as sides."""
        sides = max(4, sides // 2) if self.far else sides
        girth, high = max(r for r, _ in profile), profile[-1][1] - profile[0][1]
        if self.far and girth / 2 < high < 5 * self.far and girth < 2.5 * self.far:  # a fruit
            how.pop('caps', None)
            points, faces = lump(girth, profile[0][1], next(z for r, z in profile if r == girth), profile[-1][1])
            return self.add(points, faces, color[0] if isinstance(color, list) else color, at=at, **how)
        turns = [math.tau * (i + .5) / sides for i in range(sides)]
        rings = [[(r * math.cos(t), r * math.sin(t), z) for t in turns] for r, z in profile]
        if not isinstance(color, list):
            return self.skin(rings, color, at=at, **how)
        how.pop('caps', None)
        for i in range(sides):
            stave = [ring[k] for ring in rings for k in (i, (i + 1) % sides)]
            faces = [(k, k + 1, k + 3, k + 2) for k in range(0, len(stave) - 2, 2)]
            self.add(stave, faces, color[i] if len(color) == sides else self.luck.choice(color), at=at, **how)

    def tube(self, path, thick, color, sides=5, **how):
        """Along a path of points; thick is the diameter, or (first, last)."""
        path = [Vector(p) for p in (path[::2] if self.far and len(path) % 2 else path)]
        first, last = thick if isinstance(thick, tuple) else (thick, thick)
        sides, rings = 3 if self.far else sides, []
        side = (path[1] - path[0]).orthogonal()
        for i, p in enumerate(path):
            ahead = (path[min(i + 1, len(path) - 1)] - path[max(i - 1, 0)]).normalized()
            side = (side - ahead * side.dot(ahead)).normalized()
            r = (first + (last - first) * i / (len(path) - 1)) / 2
            rings.append([p + Matrix.Rotation(math.tau * k / sides, 3, ahead) @ side * r for k in range(sides)])
        self.skin(rings, color, **how)

    def ball(self, size, at, color, rough=0, fine=False, **how):
        """A round thing about its middle: 20 triangles, 80 if fine. Rough ones make rocks, bushes, crowns."""
        if self.far and max(size) < 4.5 * self.far:
            points, faces = lump(.5, -.5, -.1, .42)
        else:
            ball = bmesh.new()
            bmesh.ops.create_icosphere(ball, subdivisions=2 if fine and not self.far else 1, radius=.5)
            points, faces = [v.co.copy() for v in ball.verts], [[v.index for v in f.verts] for f in ball.faces]
            ball.free()
        points = [[c * s * (1 + self.luck.uniform(-rough, rough)) for c, s in zip(p, size)] for p in points]
        self.add(points, faces, color, at=at, **how)

    def berry(self, size, at, color, **how):
        """A small round or long fruit for 8 triangles; size is (width, height) and `at` its middle."""
        r, h = size[0] / 2, size[1] / 2
        points = [(0, 0, -h), (r, 0, 0), (0, r, 0), (-r, 0, 0), (0, -r, 0), (0, 0, h)]
        self.add(points, [f for i in range(4) for f in ((0, (i + 1) % 4 + 1, i + 1), (i + 1, (i + 1) % 4 + 1, 5))],
                 color, at=at, **how)

    def rock(self, size, at, color='stone', rough=.12, **how):
        """A boulder standing on `at`, sunk a little into the ground."""
        self.ball(size, Vector(at) + Vector((0, 0, size[2] * .4)), color, rough=rough, **how)

    def leaf(self, at, length, width, color, heading=0, lift=30, droop=50, blunt=.4, **how):
        """A bent leaf or blade: leaves `at` toward `heading`, rises by `lift` and then bends down by `droop`."""
        rise, fall, half = math.radians(lift), math.radians(lift - droop), length / 2
        x, z = half * math.cos(rise), half * math.sin(rise)
        tip = x + half * math.cos(fall), z + half * math.sin(fall)
        spine = [(0, 0, width * .3), (x, z, width), (*tip, width * blunt)]
        if self.far:  # fewer leaves, see some(), so wider ones
            spine = [(0, 0, width * .6), (*tip, width * 1.2)]
        points = [(x, side * w / 2, z) for x, z, w in spine for side in (-1, 1)]
        self.add(points, [(i, i + 2, i + 3, i + 1) for i in range(0, len(points) - 2, 2)], color, at=at,
                 turn=(0, 0, heading), fade=[i // 2 / (len(spine) - 1) for i in range(len(points))], leafy=True, **how)

    def opening(self, x, y, z, yaw=0):
        """Tells the game that a door may hang here: the middle of an opening, its sill and the way it runs."""
        spot = self.here @ Vector((x, y, z))
        turn = math.degrees(self.here.to_euler().z) + yaw
        self.openings.append((spot, turn))

    def flare(self, more, height):
        """Widens the model toward its top, by `more` at `height`: nothing in the village is quite upright."""
        for bm in [self.bm] + [part[0] for part in self.parts.values()]:
            for vert in bm.verts:
                wide = 1 + more * vert.co.z / height
                vert.co.x, vert.co.y = vert.co.x * wide, vert.co.y * wide

    def some(self, many):
        """All of them, or a third in the far copy: for leaves, stalks, apples. What spiral() sets around an axis keeps
        standing on all its sides."""
        many = list(many)
        if not self.far:
            return many
        picked = []
        for first in range(0, len(many), 3):
            picked.append(max(range(first, min(first + 3, len(many))),
                              key=lambda i: min((1 - math.cos((i - p) * 2.4) for p in picked[-4:]), default=-i)))
        return [many[i] for i in picked]
