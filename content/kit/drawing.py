"""Drawings in one hand: rounded shapes, lit from above, with a dark rim that holds them together at 16 px.

    d = Drawing(128)                       # square, 100 units wide, y down
    d.add(disc(50, 50, 30), 'gold')
    d.add(box(44, 20, 12, 30, round=4), 'wood')
    d.save(path)

A shape is a function that traces itself on a cairo context; what is added later lies on top.
"""
import math
from contextlib import contextmanager

import cairo
from palette import rgb

RIM = '15241b'


def disc(x, y, r):
    return lambda c: c.arc(x, y, r, 0, math.tau)


def oval(x, y, rx, ry, turn=0):
    def trace(c):
        c.save()
        c.translate(x, y)
        c.rotate(math.radians(turn))
        c.scale(rx, ry)
        c.new_sub_path()
        c.arc(0, 0, 1, 0, math.tau)
        c.close_path()
        c.restore()
    return trace


def poly(points, round=0):
    """A closed outline whose corners are cut by a curve that begins `round` before them."""
    def trace(c):
        for i, (x, y) in enumerate(points):
            ends = []
            for nx, ny in (points[i - 1], points[(i + 1) % len(points)]):
                far = math.hypot(nx - x, ny - y) or 1
                cut = min(round, far / 2) / far
                ends.append((x + (nx - x) * cut, y + (ny - y) * cut))
            (ax, ay), (bx, by) = ends
            (c.line_to if i else c.move_to)(ax, ay)
            c.curve_to((ax + 2 * x) / 3, (ay + 2 * y) / 3, (bx + 2 * x) / 3, (by + 2 * y) / 3, bx, by)
        c.close_path()
    return trace


def box(x, y, width, height, round=3, turn=0):
    """From its upper left corner; turned about its middle."""
    mx, my, a = x + width / 2, y + height / 2, math.radians(turn)
    corners = [(-width / 2, -height / 2), (width / 2, -height / 2), (width / 2, height / 2), (-width / 2, height / 2)]
    return poly([(mx + u * math.cos(a) - v * math.sin(a), my + u * math.sin(a) + v * math.cos(a)) for u,
                 v in corners], round)


def curve(points, closed=True):
    """A smooth line through the points."""
    def trace(c):
        n = len(points)
        at = (lambda i: points[i % n]) if closed else (lambda i: points[min(max(i, 0), n - 1)])
        c.move_to(*points[0])
        for i in range(n if closed else n - 1):
            p0, p1, p2, p3 = at(i - 1), at(i), at(i + 1), at(i + 2)
            c.curve_to(p1[0] + (p2[0] - p0[0]) / 6, p1[1] + (p2[1] - p0[1]) / 6,
                       p2[0] - (p3[0] - p1[0]) / 6, p2[1] - (p3[1] - p1[1]) / 6, *p2)
        if closed:
            c.close_path()
    return trace


def star(x, y, outer, inner, points=5, turn=0):
    return [(x + r * math.sin(a), y - r * math.cos(a)) for i in range(points * 2)
            for r, a in [((outer, inner)[i % 2], math.pi * i / points + math.radians(turn))]]


def shade(colour, by):
    """Lighter above 0, darker below."""
    return tuple(c + (1 - c) * by if by > 0 else c * (1 + by) for c in colour)


class Drawing:
    def __init__(self, width, height=None, rim=3.2, units=100, flat=False):
        self.picture = cairo.ImageSurface(cairo.FORMAT_ARGB32, width, height or width)
        self.c = cairo.Context(self.picture)
        self.c.scale(width / units, width / units)
        self.c.set_line_join(cairo.LINE_JOIN_ROUND)
        self.c.set_line_cap(cairo.LINE_CAP_ROUND)
        self.rim, self.flat, self.parts, self.here = rim, flat, [], cairo.Matrix()

    @contextmanager
    def at(self, x=0, y=0, turn=0, size=1):
        """What is added inside the `with` is drawn about this place."""
        before = self.here
        moved = cairo.Matrix()
        moved.translate(x, y)
        moved.rotate(math.radians(turn))
        moved.scale(size, size)
        self.here = moved * before
        yield
        self.here = before

    def add(self, shape, colour, line=0, rim=True, light=.16, alpha=1):
        """A filled shape, or with `line` a stroke of that width along it. Details do without a rim."""
        self.parts.append((shape, rgb(colour) if isinstance(colour, str) else colour, line, rim, light, alpha,
                           self.here))

    def _trace(self, shape, here):
        self.c.new_path()
        self.c.save()
        self.c.transform(here)
        shape(self.c)
        self.c.restore()

    def _paint(self):
        c = self.c
        for shape, _, line, rim, _, _, here in self.parts:  # one dark silhouette under everything
            if rim and self.rim:
                self._trace(shape, here)
                c.set_source_rgb(*rgb(RIM))
                c.set_line_width(line * here.xx + 2 * self.rim if line else 2 * self.rim)
                c.stroke_preserve()
                c.new_path() if line else c.fill()
        for shape, colour, line, rim, light, alpha, here in self.parts:
            self._trace(shape, here)
            _, top, _, bottom = c.stroke_extents() if line else c.path_extents()
            fill = cairo.LinearGradient(0, top, 0, max(bottom, top + .1))
            light = 0 if self.flat else light
            fill.add_color_stop_rgba(0, *shade(colour, light), alpha)
            fill.add_color_stop_rgba(1, *shade(colour, -light), alpha)
            if rim and self.rim:  # a thin dark line parts it from what lies below
                c.set_source_rgba(*shade(colour, -.62), .9)
                c.set_line_width(line * here.xx + self.rim * .9 if line else self.rim * .9)
                c.stroke_preserve()
            c.set_source(fill)
            if line:
                c.set_line_width(line * math.hypot(here.xx, here.yx))
                c.stroke()
            else:
                c.fill()
        self.parts = []

    def save(self, path):
        self._paint()
        path.parent.mkdir(parents=True, exist_ok=True)
        self.picture.write_to_png(str(path))
