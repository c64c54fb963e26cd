"""What houses are made of: the part of a Model that knows walls, windows and roofs. Recipes import kit alone."""
import math

from mathutils import Vector
from shapes import level, section


class BuildingParts:
    def wall(self, width, height, at, color, turn=0, thick=.2, holes=(), board=0, relief=.035):
        """Its outer face stands on `at` and looks to the front. The height is a number, or a roof's profile: a gable.
        Holes are (x, z, width, height). `board` is the width of upright planks, every other one of which stands out by
        `relief`; without it the wall is plaster."""
        profile = height if isinstance(height, list) else [(0, height), (width, height)]
        board = 0 if self.far else board
        cuts = {-width / 2, width / 2} | {s * x for x, _ in profile for s in (-1, 1) if 0 < x < width / 2}
        cuts |= {0} if isinstance(height, list) else set()
        cuts |= {x + s * w / 2 for x, _, w, _ in holes for s in (-1, 1)}
        for i in range(1, round(width / board) if board else 0):
            x = -width / 2 + i * width / round(width / board) + self.luck.uniform(-.04, .04)
            cuts |= {x} if all(abs(x - c) > board * .45 for c in cuts) else set()
        cuts = sorted(cuts)
        with self.at(*at, turn=turn):
            for n, (a, b) in enumerate(zip(cuts, cuts[1:])):
                out = relief * (n % 2) if board else 0
                inside = [(z, z + h) for x, z, w, h in holes if abs((a + b) / 2 - x) < w / 2]
                lows = [0] + [top for _, top in sorted(inside)]
                tops = [(z, z) for z, _ in sorted(inside)] + [(level(profile, a), level(profile, b))]
                for low, (left, right) in zip(lows, tops):
                    if max(left, right) > low:
                        self.prism([(a, low), (b, low), (b, right), (a, left)], thick + out, (0, -out, 0), color,
                                   vary=.12 if board else 0)

    def frame(self, width, height, at, color, thick=.16, glass=None):
        """Posts and lintel around an opening in a front wall; with glass, a window with a sill and a cross."""
        x, y, z = at
        for side in (-1, 1):
            self.box((thick, thick + .1, height), (x + side * ((width + thick) / 2 - .02), y, z), color)
        self.box((width + thick * 3, thick + .14, thick), (x, y, z + height - .02), color, bevel=.03)
        if glass:
            self.box((width + thick * 3, thick + .2, thick * .8), (x, y, z - thick * .8 + .02), color, bevel=.03)
            with self.part('Windows', glow=True):
                self.add([(x + u * width / 2, y + .1, z + v * height) for u, v in ((-1, 0), (1, 0), (1, 1), (-1, 1))], [range(4)],
                         glass, leafy=True)
            self.box((.06, .08, height), (x, y + .1, z), color)
            self.box((width, .07, .06), (x, y + .1, z + height * .5), color)

    def window(self, width, height, at, color, glass=('dark water', 'water'), shutters=None, flowers=False, bars=True):
        """A closed window on the outside of a front wall, nothing cut; its pane is lit at night."""
        x, y, z = at
        with self.part('Windows', glow=True):
            corners = [(x + u * width / 2, y - .03, z + v * height) for u, v in ((-1, 0), (1, 0), (1, 1), (-1, 1))]
            self.add(corners, [range(4)], glass, vary=.05)
        if self.far:  # the frame is a card behind the pane
            w, low, high = width / 2 + .13, z - .1, z + height + .12
            return self.add([(x - w, y - .01, low), (x + w, y - .01, low), (x + w, y - .01, high), (x - w, y - .01, high)], [range(4)], color, vary=0)
        for side in (-1, 1):
            self.box((.13, .2, height), (x + side * (width / 2 + .05), y, z), color, vary=0)
            if shutters:
                self.box((width * .42, .12, height + .06), (x + side * (width * .72 + .12), y, z - .03), shutters)
        self.box((width + .34, .26, .14), (x, y, z + height - .02), color, vary=0)
        self.box((width + .34, .34, .12), (x, y, z - .1), color, vary=0)
        for w, h, low in ((.07, height, 0), (width, .07, height * .55)) if bars else ():
            self.add([(x + u * w / 2, y - .04, z + low + v * h) for u, v in ((-1, 0), (1, 0), (1, 1), (-1, 1))], [range(4)],
                     color, vary=0)
        if flowers:
            self.box((width + .2, .3, .22), (x, y - .16, z - .3), 'light wood')
            for i in range(4):
                self.ball((.3, .26, .28), (x + width * (i - 1.5) * .27, y - .18, z - .04),
                          ('grass', 'light red', 'grass', 'gold')[i], rough=.1)

    def hip(self, size, at, rise, color, rows=5, top=(0, 0), over=.45, thick=.14):
        """A roof that slopes to all four sides, in overlapping rows; `size` is the walls' width and depth, `top` what
        is left flat. For towers as for halls."""
        rows = 1 if self.far else rows
        wide, deep = (s / 2 + over for s in size)

        def ring(t, out, z):
            x, y = (a + (b / 2 - a) * t + out for a, b in zip((wide, deep), top))
            return [(x, -y, z), (x, y, z), (-x, y, z), (-x, -y, z)]
        with self.at(*at):
            for i in range(rows):
                a, b = i / rows, (i + 1) / rows
                rings = [ring(a, .06, rise * a - thick * .5), ring(a, .06, rise * a + thick * .5),
                         ring(b, 0, rise * b + thick * .5)]
                self.skin(rings, color, vary=.07, caps=i in (0, rows - 1), fade=[.3] * 8 + [.9] * 4)

    def house(self, width, depth, height, rise, color, at=(0, 0, 0), turn=0):
        """A closed body with two gables; the ridge runs front to back."""
        w = width / 2
        with self.at(*at, turn=turn):
            self.prism([(-w, 0), (w, 0), (w, height), (0, height + rise), (-w, height)], depth, (0, -depth / 2, 0), color,
                       vary=.02)

    def roof(self, profile, depth, colors, at=(0, 0, 0), sides=(0, 180), row=.65, piece=.7, thick=.1, trim=None):
        """Covers `profile`, points (x, z) from the ridge out to the eave, on both sides; the ridge runs front to back.
        Shingles by default; high rows of thick wide pieces make straw. `trim` paints the ridge and the gable edges."""
        half = depth / 2
        for turn in sides:
            with self.at(*at, turn=turn):
                for a, b in zip(profile, profile[1:]):
                    self.slope(Vector((a[0], 0, a[1])), Vector((b[0], 0, b[1])), depth, colors, row, piece, thick)
        if trim:
            edge = profile if len(sides) == 1 else [(-x, z) for x, z in profile[:0:-1]] + profile
            with self.at(*at, turn=sides[0]):
                for y in (-half, half):
                    self.verge(edge, y, .24 + thick, trim)
                z = profile[0][1] + .1 + thick
                self.beam((0, -half - .12, z), (0, half + .12, z), (.36, .26), trim, bevel=.07)

    def verge(self, profile, y, height, color):
        """The board along a gable's edge, mitred where the roof bends."""
        points, rings = [Vector((x, 0, z)) for x, z in profile], []
        for end, near in ((0, 1), (-1, -2)):
            points[end] += (points[end] - points[near]).normalized() * .04
        for i, p in enumerate(points):
            ways = [(b - a).normalized() for a, b in zip(points, points[1:])][max(i - 1, 0):i + 1]
            up = sum((Vector((-w.z, 0, w.x)) for w in ways), Vector()) / len(ways)
            up /= up.length_squared
            outline = section(.14, height, 0 if self.far else .03)
            rings.append([p + up * (v + .06) + Vector((0, y + u, 0)) for u, v in outline])
        self.skin(rings, color)

    def slope(self, top, low, depth, colors, row, piece, thick):
        """One plane of a roof: boards below, rows of overlapping pieces above."""
        down, deck = (low - top).normalized(), .06
        up, length = Vector((-down.z, 0, down.x)), (low - top).length
        rows, count = max(1, round(length / row)), round(depth / piece)

        def spot(s, y, n):
            return top + down * s + up * n + Vector((0, y, 0))
        self.skin([[spot(s, y, n) for s, n in ((0, 0), (length, 0), (length, deck), (0, deck))]
                   for y in (depth / 2, -depth / 2)], colors[0], vary=0)
        for r in range(0 if self.far else rows):
            for i in range(count + r % 2):
                y = [depth * (min(max(k - r % 2 / 2, 0), count) / count - .5) for k in (i + 1, i)]
                start, end = r * length / rows, (r + 1) * length / rows
                end += self.luck.choice((0, .1 * row)) if r < rows - 1 else 0
                self.skin([[spot(start, b, deck), spot(end, b, deck), spot(end, b, deck + thick)] for b in y],
                          self.luck.choice(colors))

    def foot(self, width, depth, height=.35, gap=None, colors=('stone', 'dark stone', 'stone')):
        """A row of stones along the outside of the walls, left open in the front at gap=(x, width)."""
        for turn, long, off in ((0, width, depth), (90, depth, width), (180, width, depth), (270, depth, width)):
            long += .24 if turn % 180 == 0 else -.2
            runs = [(-long / 2, long / 2)]
            if gap and not turn:
                runs = [(-long / 2, gap[0] - gap[1] / 2), (gap[0] + gap[1] / 2, long / 2)]
            with self.at(turn=turn):
                for a, b in runs:
                    count = 1 if self.far else round((b - a) / .9)
                    for i in range(count):
                        ends = [a + (b - a) * k / count for k in (i, i + 1)]
                        high = height * self.luck.choice((.9, 1.1))
                        outline = ((.1, 0), (.1, high), (-.05, high), (-.12, high - .08), (-.12, 0))
                        self.skin([[(x, y - off / 2, z) for y, z in outline] for x in ends], self.luck.choice(colors))
