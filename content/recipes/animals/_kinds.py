"""Four-legged animals by numbers: a row for each kind, from which come its bones, its hide and its gaits."""
import sys

import glb
from beasts import *


@dataclass
class Kind:
    """In metres, `high` at the withers. Half widths and half heights where a part is thick."""
    high: float
    long: float           # from the hip to the shoulder
    trunk: tuple          # half width, half height
    neck: tuple           # how far the head's joint lies before and above the withers, half height at foot and top
    head: tuple           # length, how far the nose hangs below the joint, half heights of skull and muzzle
    leg: float            # half width of a forearm
    coat: object
    marks: tuple = ()     # functions for paint_over()
    ear: tuple = (.16, .06, .1)  # length, half width, how far it leans out
    tail: tuple = ('brush', .5)  # kind and length
    paws: bool = False
    more: object = None   # draws horns, manes and the like: more(m, kind)
    stiff: bool = False   # what stands above the skull follows the head alone
    belly: float = 1
    fine: int = 1         # rings for one of the plain trunk
    patches: tuple = ()   # of the trunk, see patch()

    def __post_init__(self):
        (w, d), (ahead, above, _, _), (length, hang, _, _) = self.trunk, self.neck, self.head
        self.hip, self.front, self.mid = self.long / 2, -self.long / 2, self.high - d
        self.poll = Vector((0, self.front - ahead, self.high + above))
        self.way = Vector((0, -math.sqrt(max(.01, length ** 2 - hang ** 2)), -hang)).normalized()
        self.nose = self.poll + self.way * length
        self.up = Vector((0, self.way.z, -self.way.y))

    def on_head(self, along, side=0, up=0):
        """A place on the head: `along` from its joint (0) to the nose (1)."""
        p = self.poll + self.way * self.head[0] * along + self.up * up
        return side, p.y, p.z

    def on_neck(self, t, out=0):
        """The neck's middle from its foot (0) to the head (1), moved by `out` half heights toward the crest; and that half height."""
        ahead, above, foot, top = self.neck
        a, b = Vector((0, self.front + .06 * self.long, self.mid + .3 * self.trunk[1])), self.poll - self.up * top * .2
        way, size = (b - a).normalized(), foot + (top - foot) * (1 - max(0, 1 - t) ** 1.4)
        return a.lerp(b, t) + Vector((0, -above * .18, -ahead * .1)) * math.sin(math.pi * t) + Vector((0, way.z, -way.y)) * size * out, size

    def legs(self):
        """Joints of a front and a hind leg: root, knee, ankle, toe."""
        h, w, f, r, z = self.high, self.trunk[0] * .6, self.front, self.hip, self.mid
        if self.paws:
            return ((w, f, z - .12 * h), (w, f + .08 * h, .37 * h), (w, f + .02 * h, .13 * h), (w, f - .03 * h, 0)), \
                   ((w, r, z - .1 * h), (w, r - .11 * h, .42 * h), (w, r + .08 * h, .2 * h), (w, r, 0))
        return ((w, f, z - .1 * h), (w, f - .035 * h, .34 * h), (w, f, .1 * h), (w, f - .02 * h, 0)), \
               ((w, r, z - .04 * h), (w, r - .09 * h, .5 * h), (w, r + .08 * h, .29 * h), (w, r + .03 * h, 0))

    def build(self):
        front, hind = self.legs()
        root = 0, self.hip + self.long * .26, self.high - self.trunk[1] * .5
        long = self.tail[1]
        r = self.head[2]
        return Build(hip=(0, self.hip, self.mid + .1 * self.high), shoulder=(0, self.front, self.mid + .12 * self.high), neck=tuple(self.poll), nose=tuple(self.nose),
                     tail=(root, (0, root[1] + long * .3, root[2] - long * .35), (0, root[1] + long * .4, root[2] - long)),
                     ear=(self.on_head(.02, r * .7, r * .8), self.on_head(-.1, r * .7 + self.ear[2], r * .8 + self.ear[0])), front=front, hind=hind)

    def draw(self, m):
        (w, d), (ahead, above, foot, top), (length, _, skull, muzzle) = self.trunk, self.neck, self.head
        l, z, f, r, h, coat = self.long, self.mid, self.front, self.hip, self.high, self.coat
        trunk = [(r + .3 * l, z + .3 * d, .2 * w, .25 * d), (r + .24 * l, z + .14 * d, .66 * w, .7 * d), (r + .06 * l, z + .03 * d, w, .98 * d),
                 (r - .4 * l, z - .06 * d, w * self.belly, .94 * d * self.belly), (f + .12 * l, z - .02 * d, w * 1.02, d), (f - .1 * l, z + .05 * d, .86 * w, .92 * d),
                 (f - .26 * l, z + .16 * d, .5 * w, .56 * d)]
        hide(m, trunk if m.far else between_rings(trunk, self.fine), coat, sides=12)
        for row in self.patches:
            patch(m, *row)
        rings = [self.on_neck(t) for t in (0, .4, .75, 1)]
        a, b = rings[0][0], rings[-1][0]
        hide(m, [(p.y, p.z, size * .7, size) for p, size in rings + [(b + (b - a).normalized() * top * .5, top * .5)]], coat, sides=10)
        spots = [(-.16, .5, 0), (0, .95, .02), (.3, 1, .02), (.56, .62, -.06), (.84, .08, -.06), (1, -.2, -.08)]
        rings = [(self.on_head(t, 0, lower * length), muzzle + (skull - muzzle) * k) for t, k, lower in spots]
        hide(m, [(p[1], p[2], size * .8, size) for p, size in rings], coat, sides=10)
        front, hind = self.legs()
        t, foot_wide = self.leg, 1.25 if self.paws else 1.1
        limb(m, [(front[0][0] * .7, front[0][1], front[0][2] + .16 * h), (front[0][0] * .92, front[0][1], front[0][2] + .03 * h), front[1], front[2],
                 (front[3][0], front[3][1], .05 * h), front[3]], (t * .9, t * 1.7, t * 1.05, t * .66, t * .85, t * foot_wide), coat, sides=8)
        limb(m, [(hind[0][0] * .7, hind[0][1] + .01 * h, hind[0][2] + .12 * h), (hind[0][0] * .92, hind[0][1] + .01 * h, hind[0][2] - .01 * h), hind[1], hind[2],
                 (hind[3][0], hind[3][1] + .02 * h, .06 * h), hind[3]], (t * 1.1, t * 2.2, t * 1.55, t * .7, t * .8, t * foot_wide), coat, sides=8)
        self.draw_tail(m)
        self.draw_ears(m)
        for mark in self.marks:
            paint_over(m, mark)
        for side in (-1, 1):
            eye = self.on_head(.34, side * (skull * .73), skull * .34)
            size = .3 * skull + .012
            m.ball((size * .5, size, size * 1.15), eye, 'dark soil', vary=0)
            if not m.far:
                m.ball((size * .3, size * .32, size * .32), (eye[0] + side * size * .16, eye[1] - size * .22, eye[2] + size * .26), 'light plaster', vary=0)
        if self.more:
            self.more(m, self)

    def draw_ears(self, m):
        (long, half, out), skull, coat = self.ear, self.head[2], self.coat
        for side in (-1, 1):
            root, tip = (Vector(self.on_head(*at)) for at in ((.03, side * skull * .5, skull * .66), (-.04, side * (skull * .5 + out), skull * .66 + long)))
            way, across = (tip - root).normalized(), Vector((side, -.6, 0)).normalized()
            m.skin([[root + way * long * k + across * u * half * s + Vector((0, v * half * s, 0)) for u, v in ((-1, 0), (0, -.35), (1, 0), (0, .5))]
                    for k, s in ((0, .6), (.45, 1), (1, .12))], coat, vary=0)

    def draw_tail(self, m):
        kind, long = self.tail
        x, y, z = 0, self.hip + self.long * .24, self.high - self.trunk[1] * .5
        if kind == 'brush':
            rings = [(y, z, .3), (y + .24 * long, z - .1 * long, .8), (y + .5 * long, z - .3 * long, 1), (y + .74 * long, z - .54 * long, .8), (y + .92 * long, z - .74 * long, .1)]
            hide(m, [(a, b, long * .17 * s, long * .17 * s) for a, b, s in rings], self.coat, sides=7)
        elif kind == 'mane':
            rings = [(y, z, .5), (y + .14 * long, z - .06 * long, .8), (y + .24 * long, z - .4 * long, 1), (y + .26 * long, z - .75 * long, .8), (y + .22 * long, z - long, .15)]
            hide(m, [(a, b, long * .1 * s, long * .12 * s) for a, b, s in rings], self.tuft, sides=6)
        elif kind == 'tuft':
            m.tube([(0, y, z), (0, y + .12 * long, z - .3 * long), (0, y + .12 * long, z - .72 * long)], (.05, .035), self.coat, sides=5, vary=0)
            m.ball((.09, .1, .26 * long), (0, y + .12 * long, z - .82 * long), self.tuft, vary=0)
        else:
            m.ball((long * .7, long * .6, long), (0, y + long * .2, z + long * .1), self.coat, vary=0)
    tuft = 'dark soil'

    def clips(self, speed, run, bow=6, ears=True, **idle):
        """Idle, Idle_2 (it grazes or sniffs), Walk and Gallop; the strides are as long as its legs."""
        h = self.high
        down = math.degrees(math.atan2(self.neck[1], self.neck[0])) + 42  # the neck slopes to the ground then
        head = down - 80 + math.degrees(math.atan2(-self.way.z, -self.way.y))  # and the head hangs from it
        low = [(0, 0, 0, -.03 * h), (12, 0, 0, -.022 * h), (25, 0, 0, -.03 * h), (37, 0, 0, -.022 * h), (50, 0, 0, -.03 * h), (62, 0, 0, -.022 * h), (75, 0, 0, -.03 * h), (87, 0, 0, -.022 * h)]
        ear = dict(LeftEar=[(0, 0, 0, 0), (40, 0, 0, 0), (43, -16, 12, 0), (48, 0, 0, 0)], RightEar=[(0, 0, 0, 0), (70, 0, 0, 0), (73, -16, 12, 0), (78, 0, 0, 0)]) if ears else {}
        still = dict(Ear=[(0, 0, 0, 0)]) if not ears else {}
        swing = [(i * 12.5, 0, 12 * (-1) ** i, 0) for i in range(8)]
        return {
            'Idle': dict(seconds=5, loop=True, rows={'Move': [(0, 0, 0, 0), (25, 0, 0, -.005 * h), (50, 0, 0, 0), (75, 0, 0, -.005 * h)],
                                                     'Neck': [(0, 0, 0, 0), (25, 3, 10, 0), (45, 3, 10, 0), (70, -2, -12, 0), (85, 0, -8, 0)], 'Head': [(0, 0, 0, 0), (30, -3, 8, 0), (70, 2, -8, 0)],
                                                     'Tail': swing, 'TailTip': [(t + 4, 0, 1.3 * a, 0) for t, _, a, _ in swing], **ear, **idle}),
            'Idle_2': dict(seconds=6, loop=True, rows={'Neck': [(0, 0, 0, 0), (18, -down, 0, 0), (50, -down, 7, 0), (80, -down, -6, 0), (97, -4, 0, 0)],
                                                       'Head': [(0, 0, 0, 0), (18, head, 0, 0), (30, head - 7, 0, 0), (40, head, 0, 0), (50, head - 7, 0, 0), (60, head, 0, 0),
                                                                (70, head - 7, 0, 0), (80, head, 0, 0), (97, 0, 0, 0)],
                                                       'Spine': [(0, 0, 0, 0), (18, -9, 0, 0), (80, -9, 0, 0), (97, 0, 0, 0)], 'Tail': swing, **ear}),
            'Walk': walk(speed, .52 * h / (speed * .64), lift=.09 * h, Move=low, **still),
            'Gallop': gallop(run, .66 * h / (run * .3), lift=.17 * h, bow=bow, Move=[(0, 0, 0, -.05 * h), (30, 0, 0, .01 * h), (55, 0, 0, -.04 * h), (85, 0, 0, .05 * h)], **still)}

    def make(self, name, scale, speed, run, **how):
        top = self.head[2] * .55
        creature(f'assets/models/wildlife/{name}.gltf', self.build(), self.draw, self.clips(speed, run, ears=not self.stiff, **how), scale=scale,
                 stiff=(lambda p: 'Head' if p.y < self.poll.y + .25 * self.high and (p - self.poll).dot(self.up) > top and p.z > self.poll.z - .1 * self.high else None) if self.stiff else None)


def between_rings(rings, fine):
    """As many rings for each one, on a smooth way through them."""
    if fine < 2:
        return rings
    out = []
    for i in range(len(rings) - 1):
        a, b, c, d = (Vector(rings[max(0, min(k, len(rings) - 1))]) for k in range(i - 1, i + 3))
        for t in (k / fine for k in range(fine)):
            out.append(tuple(b + .5 * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)))))
    return out + [rings[-1]]


def patch(m, at, way, radius, color):
    """Paints a patch with a clean edge on all that is drawn so far, where one looks from `at` along `way`."""
    way = Vector(way).normalized()
    side = way.orthogonal().normalized()
    up, count = way.cross(side), 5 if m.far else 8
    m.bm.normal_update()
    faces = [f for f in m.bm.faces if f.normal.dot(way) < 0]
    for i in range(count):
        a = math.tau * (i + .3) / count
        out, reach = side * math.cos(a) + up * math.sin(a), radius * (1 + .18 * math.sin(i * 2.4 + radius * 50))
        parts = dict.fromkeys(part for f in faces for part in (*f.verts, *f.edges))
        cut = bmesh.ops.bisect_plane(m.bm, geom=faces + list(parts), plane_co=Vector(at) + out * reach, plane_no=out)
        faces = [f for f in cut['geom'] if isinstance(f, bmesh.types.BMFace) and (f.calc_center_median() - Vector(at)).dot(out) < reach]
    for face in faces:
        face[m.ink] = m.inks.setdefault((color, 'patch'), len(m.inks))
        for corner in face.loops:
            corner[m.color] = (*paint(color), 1)


def statue(path, tall, scale, draw, budget=1500):
    """Writes an animal without bones, as those of the farm are: the game sways the whole."""
    import icons  # kit has a list of that name
    folder, copies, size = Path(sys.argv[1]), [], 0
    for level, far in enumerate((0, .05, .1)):
        m = Model(far * min(1, tall))
        draw(m)
        thing = finish.finish(m, Path(path).stem + (f'_LOD{level}' if level else ''))
        soften(thing)
        size = size or tall / finish.bounds([thing])[1].z
        thing.data.transform(Matrix.Scale(size, 4))
        copies.append((thing.name, thing))
    glb.write(str(folder / f'{path}.glb'), copies, scale)
    icons.companion([copies[0][1]], 'animal', str(folder / f'{path}.png'))
    costs = [finish.triangles(thing) for _, thing in copies]
    print(f'  {Path(path).stem}: {" / ".join(map(str, costs))} triangles of {budget}{" TOO MANY" if costs[0] > budget else ""}, drawn {tall / size:.2f} m high')


def hooves(color, high=.06):
    return lambda p: (color, 1) if p.z < high else None


def around(spot, color, reach):
    """A soft patch of color: a muzzle, a rump."""
    spot = Vector(spot)
    return lambda p: (color, min(1, (reach - (p - spot).length) / (reach * .4))) if (p - spot).length < reach else None


def under(color, high, soft, half=9):
    """Belly and legs lighter or darker from some height down."""
    return lambda p: (color, min(1, (high - p.z) / soft)) if p.z < high and abs(p.x) < half else None
