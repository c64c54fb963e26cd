"""Houses that stand on a plot: five of wood, and the tropical kit of platform, walls, roof and stairs.

Their rooms are furnished by the game, so nothing may stand in them; the bounds are centred on the footprint.
"""
from kit import *

FOLDER = 'assets/models/farm/Buildings/'
WALL = .19


def pieces(width, profile, holes, cuts=()):
    """A wall around its holes, in pieces that meet corner to corner, so that the shade runs on from each to the next: beside a
    window it would end at an edge. Column by column, upward: outlines (x, z), numbered so that neighbours differ."""
    xs = sorted({-width / 2, width / 2, *cuts, *(x for x, up in profile if up > profile[-1][1])} | {x + s * w / 2 for x, _, w, _ in holes for s in (-1, 1)})
    zs = sorted({0} | {up for _, z, _, h in holes for up in (z, z + h)})
    for i, (a, b) in enumerate(zip(xs, xs[1:])):
        column = []
        for k, low in enumerate(zs):
            left, right = (zs[k + 1],) * 2 if k + 1 < len(zs) else (level(profile, a), level(profile, b))
            if not any(abs((a + b) / 2 - x) < w / 2 and z <= low < z + h - .001 for x, z, w, h in holes):
                column.append((i + k, [(a, low), (b, low), (b, right), (a, left)]))
        yield column


def plaster(m, width, profile, y, color, holes):
    """A wall of one tone. Two inks of that tone keep its pieces apart."""
    for column in pieces(width, profile, holes):
        for n, outline in column:
            m.prism(outline, WALL, (0, y, 0), (color, color[0])[n % 2], vary=0)


def lining(m, width, profile, y, color, holes, board=.8):
    """The room's side of a wall of boards, each of one tone from its foot to its top. `y` is where the wall ends."""
    if m.far:
        return
    before, top = m.luck.getstate(), max(up for _, up in profile)
    tones = color, tuple(f'{c}/{c}' for c in color)  # alike; two inks keep the pieces apart
    free = [x for x in (width * (i / round(width / board) - .5) for i in range(1, round(width / board)))
            if all(abs(x - at - s * w / 2) > board * .4 for at, _, w, _ in holes for s in (-1, 1))]
    for column in pieces(width, profile, holes, free):
        board_tone = m.luck.getstate()
        for n, outline in column:
            m.luck.setstate(board_tone)
            m.add([(x, y + .005, z) for x, z in outline[::-1]], [range(4)], tones[n % 2], vary=.05,
                  fade=[z / top for _, z in outline[::-1]])
    m.luck.setstate(before)


def cabin(m, room, middle, floor, clear, half, wall, roof, frame, door='wood', rise=2, along=True, board=.5, porch_roof=None,
          foot=('stone', 'dark stone', 'stone'), lean_to=False):
    """One room with a door to the porch in front. `middle` is the room's centre, `half` the reach of the whole house.
    `along`: the ridge runs from side to side, else a gable looks to the front."""
    cx, cy = middle
    out, high = room / 2 + .015 + WALL, floor + clear + .15
    with m.at(cx, cy):
        m.box((2 * out - .1, 2 * out - .1, floor), (0, 0, 0), ('light wood', 'light wood'), vary=0)
        profile = [(0, high + rise), (out, high)]
        for turn in (0, 90, 180, 270):
            gable = (turn % 180 == 0) != along
            width = 2 * out if turn % 180 == 0 else 2 * out - 2 * WALL
            spots = [(-.9 if lean_to else 0, floor - .03, 1, 2.08)] if turn == 0 else []
            spots += [(x, floor + .85, .9, .95) for x in ((-room * .33, room * .33) if turn == 0 and not lean_to else
                                                          (room * .24,) if turn == 0 else (0,))]
            with m.at(turn=turn):
                if board:
                    m.wall(width, profile if gable else high, (0, -out, 0), wall, thick=WALL, holes=spots, board=board)
                    lining(m, width, profile if gable else [(0, high), (width, high)], WALL - out, wall, spots)
                else:
                    plaster(m, width, profile if gable else [(0, high), (width, high)], -out, wall, spots)
                for x, z, w, h in spots:
                    m.frame(w, h, (x, -out, z), frame, thick=.12, glass=None if z < floor else ('dark water', 'water'))
                    if z > floor:  # the pane glows by night; in the room it stays dark
                        m.add([(x + u * w / 2, .12 - out, z + v * h) for u, v in ((-1, 1), (1, 1), (1, 0), (-1, 0))], [range(4)], ('dark water', 'water'))
        for x in (-out, out):
            for y in (-out, out):
                m.box((.22, .22, high + .04), (x * .985, y * .985, 0), frame, bevel=.04)
        m.opening(-.9 if lean_to else 0, -out + WALL / 2, floor)
        reach = half[1] - cy - .1  # the eaves reach as far back as the porch does to the front
        over = (reach if along else half[0] - abs(cx)) - .06
        slope = rise / out
        with m.at(turn=90 if along else 0):
            m.roof([(0, high + rise + .05), (out, high + .08), (over, high + .08 - (over - out) * slope)],
                   2 * (half[0] + (cx if cx < 0 else -cx) - .14 if along else reach - .02), roof, row=.8, piece=1.1, trim=frame)
    front = cy - out
    deep = half[1] + front
    under = high - .5 + .3 / (deep + .05)  # of the porch roof, above its posts
    m.planks((2 * out, deep - .3, floor - .05), (cx, -half[1] + .15 + deep / 2, 0), 'light wood', board=.6)
    for x in (-out + .15, out - .15) if deep > 1.6 else ():
        m.box((.18, .18, under), (cx + x, -half[1] + .45, 0), frame, bevel=.03)
        m.box((.12, deep - .5, .1), (cx + x, (front - half[1]) / 2, floor + .85), frame)
        for i in range(0 if m.far else 4):
            m.box((.08, .08, .85), (cx + x, front - .3 - i * (deep - .7) / 4, floor - .05), frame, vary=0)
    if porch_roof:
        with m.at(cx), m.part('Fades'):  # over whoever stands before his door
            m.skin([[(x, front + .1, high + .25), (x, -half[1] + .05, high - .5), (x, -half[1] + .05, high - .36), (x, front + .1, high + .42)][::-1]
                    for x in (out + .15, -out - .15)], porch_roof, vary=0)
            m.beam((-out, -half[1] + .45, under - .1), (out, -half[1] + .45, under - .1), (.16, .18), frame)
    m.box((1.5, .32, .17), (cx - (.9 if lean_to else 0), -half[1] + .16, 0), 'stone')
    if lean_to:  # firewood under a little roof at the side
        x, wide = cx + out, half[0] - cx - out
        m.skin([[(x - .05, y, 2.35), (x + wide, y, 1.85), (x + wide, y, 1.98), (x - .05, y, 2.48)] for y in (cy + 1.9, cy - 1.9)][::-1],
               porch_roof or frame, vary=0)
        for y in (cy - 1.7, cy + 1.7):
            m.box((.16, .16, 1.95), (x + wide - .2, y, 0), frame)
        for row in range(4):
            for i in range(1 if m.far else 7 - row % 2):
                y = cy - 1.3 + (.21 * row % .42) + .42 * i
                m.box((.85, 2.8 if m.far else .38, .32), (x + .5, cy if m.far else y, .32 * row), ('wood', 'light wood'), bevel=.1, vary=.2)


LOG, WHITE = ('wood', 'wood'), ('light plaster', 'light plaster')
wooden = [
    ('House_02', 'building_house_01', 1.1, dict(room=5.7, middle=(-.78, 1.02), floor=.33, clear=2.5, half=(4.45, 4.5), wall=WHITE,
     roof=[('dark gold', 'light wood')], frame='dark wood', board=0, lean_to=True, porch_roof=('dark gold', 'light wood'), rise=2.3)),
    ('House_01', 'building_house_02', 1.1, dict(room=5, middle=(0, 1.39), floor=.33, clear=2.5, half=(3.4, 4.5), wall=LOG,
     roof=['red', 'red', 'brick'], frame='light wood', along=False, porch_roof=('red', 'red'), rise=2.4)),
    ('House_03', 'building_house_03', 1.05, dict(room=6.2, middle=(0, 1.47), floor=.32, clear=2.6, half=(3.95, 4.99), wall=('water', 'water'),
     roof=['dark stone', 'dark stone', 'stone'], frame='light plaster', porch_roof=('dark stone', 'stone'), rise=2.3)),
    ('House_04', 'building_house_04', 1.05, dict(room=6.4, middle=(0, 1.2), floor=.32, clear=2.8, half=(4.1, 4.98), wall=('light wood', 'light wood'),
     roof=['blue', 'blue', 'dark water'], frame='dark wood', along=False, porch_roof=('blue', 'blue'), rise=3)),
    ('House_05', 'building_house_05', 1.1, dict(room=5, middle=(0, 1.39), floor=.33, clear=2.5, half=(3.4, 4.5), wall=WHITE,
     roof=['brick', 'light brick', 'brick'], frame='blue', porch_roof=('brick', 'light brick'), rise=2.1)),
]
for file, building, scale, how in wooden:
    model(FOLDER + file, 3000, scale=scale, center=True, building=building)(lambda m, how=how: cabin(m, **how))


def leaf(m, color, brace, window):
    """A door's leaf, hinged at the largest x; the handle is on the other side."""
    for i in range(3):
        m.box((.317, .05, 2.05), (-.317 + .317 * i, 0, 0), color, vary=.08)
    for z in (.14, 1, 1.78):
        m.box((.95, .08, .16), (0, 0, z), brace, vary=.03)
    if window:
        with m.part('Windows', glow=True):
            for y in (-.031, .031):
                m.add([(-.22, y, 1.25), (.22, y, 1.25), (.22, y, 1.7), (-.22, y, 1.7)], [range(4)], ('dark water', 'light water'))
    m.box((.06, .08, .2), (-.4, 0, 1.2), 'gold', vary=0)


model(FOLDER + 'Door_01', 300, scale=(1.1, 1.1, 1.05), center=True)(lambda m: leaf(m, 'light wood', 'wood', False))
model(FOLDER + 'Door_02', 300, scale=(1.1, 1.1, 1.05), center=True)(lambda m: leaf(m, 'blue', 'light plaster', True))

# The tropical kit

BAMBOO, THATCH = ['light gold', 'light wood', 'dark gold'], [('dark gold', 'light wood'), ('light soil', 'light wood')]
TOP = 1.57


def platform(m, rail):
    """Stilts and boards; the walking top lies at exactly 1.57 m and is free from side to side."""
    for i in range(1 if m.far else 9):
        width = 7.4 if m.far else 7.4 / 9
        m.box((width, 7.4, .14), (-3.7 + width * (i + .5), 0, TOP - .14), 'light wood', vary=.1)
    for y in (-3.4, 0, 3.4):
        m.box((7.2, .26, .26), (0, y, TOP - .4), 'wood')
        for x in (-3.3, 0, 3.3):
            m.lathe([(.2, 0), (.15, TOP - .2)], (x, y, 0), ('dark wood', 'wood'), sides=6, caps=False)
    for x in (-3.3, 3.3):
        for a, b in ((-3.3, -.2), (3.3, .2)) if rail else ():
            m.beam((x, a, .15), (x, b, TOP - .3), .12, 'wood')


model(FOLDER + 'tropical/TropicalHouseFloor_01', 900, center=True)(lambda m: platform(m, False))
model(FOLDER + 'tropical/TropicalHouseFloor_02', 900, center=True)(lambda m: platform(m, True))


def tropical(m, high, wall, frame, side_door, windows):
    """Four walls of cane without a roof; they stand on the platform."""
    out = 5.4 / 2 + .15
    for turn in (0, 90, 180, 270):
        holes = [(0 if turn or not side_door else -1.2, 0, 1, 2.05)] if turn == 0 or (side_door and turn == 180) else []
        if not holes or side_door:
            holes += [(1.2 if holes else x, .8, 1, 1) for x in ((0,) if holes else windows)]
        with m.at(turn=turn):
            width = 2 * out if turn % 180 == 0 else 2 * out - .3
            m.wall(width, high, (0, -out, 0), wall, thick=.15, holes=holes, board=.42)
            lining(m, width, [(0, high), (width, high)], .15 - out, wall, holes)
            for x, z, w, h in holes:
                m.frame(w, h, (x, -out, z), frame, thick=.1)
                if z == 0:
                    m.opening(x, -out + .075, 0)
    for x in (-out, out):
        for y in (-out, out):
            m.lathe([(.15, 0), (.13, high - .01)], (x, y, 0), ('wood', 'light wood'), sides=6)


for file, building, how in (
        ('TropicalHouse_01', 'building_tropical_house_01', dict(high=2.4, wall=('light gold', 'light wood'), frame='wood', side_door=False, windows=(0,))),
        ('TropicalHouse_02', 'building_tropical_house_02', dict(high=2.4, wall=('light wood', 'light wood'), frame='dark wood', side_door=True, windows=(-1.2, 1.2))),
        ('TropicalHouse_03', 'building_tropical_house_03', dict(high=2.5, wall=('light water', 'light plaster'), frame='light wood', side_door=True, windows=(-1.2, 1.2)))):
    model(FOLDER + 'tropical/' + file, 2400, center=True, building=building)(lambda m, how=how: tropical(m, **how))


def thatch(m, kind):
    """Its foot lies at 0: the game lifts it onto the walls."""
    if kind == 'gable':
        m.roof([(0, 2.5), (3, .35), (3.5, 0)], 6.9, THATCH, row=.9, piece=1, thick=.18, trim='light wood')
        for y in (-2.9, 2.75):
            m.prism([(-2.85, .1), (2.85, .1), (0, 2.3)], .14, (0, y, 0), ('light gold', 'light wood'))
        return
    m.hip((6.2, 6.2), (0, 0, .12), 1.5 if kind == 'tiers' else 2.7, ('dark gold', 'light wood'), rows=3 if kind == 'tiers' else 5,
          top=(2.8, 2.8) if kind == 'tiers' else (.5, .5), thick=.2)
    if kind == 'tiers':
        for x in (-1.2, 1.2):
            for y in (-1.2, 1.2):
                m.box((.16, .16, .8), (x, y, 1.5), 'wood')
        m.hip((2.6, 2.6), (0, 0, 2.25), 1.4, ('dark gold', 'light wood'), rows=3, thick=.2)
    m.ball((.5, .5, .5), (0, 0, 3.7 if kind == 'tiers' else 2.95), ('light soil', 'light wood'))


for file, kind in (('TropicalRoof_01', 'gable'), ('TropicalRoof_01_01', 'hip'), ('TropicalRoof_02', 'tiers')):
    model(FOLDER + 'tropical/' + file, 1500, center=True)(lambda m, kind=kind: thatch(m, kind))


def stairs(m, rail):
    """Ten steps up to the platform, which lies behind them."""
    for i in range(10):
        top = TOP * (i + 1) / 10
        m.box((2.3, .52, .12 if i else top), (0, -2.25 + .5 * i, top - .12 if i else 0), 'light wood', vary=.12)
    for x in (-1.17, 1.17):
        m.beam((x, -2.4, .02), (x, 2.42, TOP - .16), (.14, .3), 'wood')
        if rail:
            for y in (-2.2, 0, 2.2):
                m.box((.1, .1, .95), (x, y, TOP * (y + 2.5) / 5), 'wood')
            m.beam((x, -2.3, .98), (x, 2.4, TOP + .88), .12, 'light wood')


model(FOLDER + 'tropical/TropicalHouseStairs_01', 600, center=True)(lambda m: stairs(m, False))
model(FOLDER + 'tropical/TropicalHouseStairs_02', 600, center=True)(lambda m: stairs(m, True))
