"""Fires, hay, water and tools: what lies about on a farm that is being worked."""
from _yard import *
from kit import *
from styles import STYLES, style


def thing(name, budget=400):
    return model(PROPS + name, budget)


def log(m, a, b, thick, bark=('dark wood', 'wood')):
    """A log with light ends."""
    a, b = Vector(a), Vector(b)
    way = (b - a).normalized()
    turn = way.to_track_quat('Z', 'Y')
    ring = [turn @ Vector((thick / 2 * math.cos(t), thick / 2 * math.sin(t), 0)) for t in (math.tau * i / 7 for i in range(7))]
    m.skin([[end + p for p in ring] for end in (a, b)], bark)
    for end, out in ((a, -way), (b, way)):
        m.add([end + p * .82 + out * .006 for p in ring], [range(7) if out == way else range(7)[::-1]], ('light wood', 'light wood'), vary=.05)


@thing('Fire_01')
def campfire(m):
    """With a stick of bread that somebody has forgotten."""
    for i in range(9):
        a = math.tau * i / 9
        m.rock((.24, .2, .2), (.42 * math.cos(a), .42 * math.sin(a), 0), ('stone', 'light stone', 'dark stone')[i % 3])
    for i in range(4):
        a = math.tau * i / 4 + .4
        m.beam((.33 * math.cos(a), .33 * math.sin(a), .05), (-.05 * math.cos(a), -.05 * math.sin(a), .38), .09, ('dark soil', 'wood'))
    flames(m, (0, 0, .08), .62)
    m.beam((.75, -.3, 0), (.2, -.12, .62), .025, 'light wood', vary=0)
    m.berry((.09, .12), (.2, -.12, .64), 'light gold')


@thing('fantasy/Fire_01', 600)
def kettle_fire(m):
    s = style('fv_')
    for i in range(10):
        a = math.tau * i / 10
        m.rock((.26, .22, .24), (.52 * math.cos(a), .52 * math.sin(a), 0), ('plum/stone', 'light stone')[i % 2])
    for i in range(3):
        a = math.tau * i / 3 + .5
        m.beam((.6 * math.cos(a), .6 * math.sin(a), 0), (-.05 * math.cos(a), -.05 * math.sin(a), 1.55), .06, s.second)
        m.beam((.35 * math.cos(a + 1), .35 * math.sin(a + 1), .05), (0, 0, .25), .09, 'dark wood')
    m.beam((0, 0, 1.42), (0, 0, .98), .02, s.iron, vary=0)
    m.lathe([(.1, .6), (.2, .68), (.22, .82), (.16, .95), (.19, .98), (.15, .98), (.14, .92), (0, .92)], (0, 0, 0), 'dark stone', sides=9, caps=False)
    m.lathe([(.145, .93), (0, .94)], (0, 0, 0), 'light grass', sides=8, caps=False, vary=0)
    flames(m, (0, 0, .06), .52)


@thing('Hay_01', 200)
def bale(m):
    """Square, tied twice; they stack like bricks."""
    m.box((1, .55, .5), (0, 0, 0), STRAW, bevel=.035)
    for x in (-.25, .25):
        m.box((.03, .57, .515), (x, 0, -.002), 'light red', vary=0, bevel=0)
    for i, (x, z) in enumerate(((-.4, .12), (.05, .38), (.4, .2), (.1, .1))):
        m.leaf((x, -.27, z), .2, .03, 'light gold', heading=-90 + 60 * (-1) ** i, lift=10, droop=40)


@thing('Hay_02', 350)
def round_bale(m):
    """Rolled; on its end faces one sees how."""
    r = .55
    m.skin([[(x, r * s * math.cos(a), r + r * s * math.sin(a)) for a in (math.tau * i / 12 for i in range(12))] for x, s in ((-.5, .94), (-.44, 1), (.44, 1), (.5, .94))], STRAW, vary=0)
    for x in (-.26, 0, .26):
        m.skin([[(x + dx, (r + .008) * math.cos(a), r + (r + .008) * math.sin(a)) for a in (math.tau * i / 12 for i in range(12))] for dx in (-.015, .015)], 'light plaster', vary=0)
    for side in (-1, 1):
        for k, s in enumerate((.76, .56, .36, .16)):
            ring = [(side * (.504 + .004 * k), r * s * math.cos(a), r + r * s * math.sin(a)) for a in (math.tau * i / 10 for i in range(10))]
            m.add(ring, [range(10) if side > 0 else range(10)[::-1]], ('dark gold', 'light gold')[k % 2], vary=0)


@thing('fantasy/Hay_01', 250)
def hay_cock(m):
    """Heaped around a pole, with a fork that nobody will miss before noon."""
    m.lathe([(.62, 0), (.66, .3), (.5, .78), (.22, 1.18), (0, 1.3)], (0, 0, 0), [STRAW, ('dark gold', 'gold')], sides=10, vary=.08)
    m.beam((0, 0, 1.1), (.02, 0, 1.55), .06, 'wood')
    m.beam((.5, -.55, 0), (.25, -.3, 1.3), .045, 'light wood')
    for x in (-.07, 0, .07):
        m.beam((.25 + x, -.3, 1.28), (.23 + x * 1.2, -.27, 1.52), .022, 'stone', vary=0)


@thing('fantasy/Hay_02', 300)
def hay_rack(m):
    """Hay dries on a little roof of poles; below it the hens hold their meetings."""
    for y in (-.5, .5):
        for side in (-1, 1):
            m.beam((side * .6, y, 0), (-side * .06, y, 1.2), .06, 'wood')
    m.beam((0, -.62, 1.1), (0, .62, 1.1), .06, 'wood')
    for side in (-1, 1):
        m.skin([[(side * a, y, z) for a, z in ((-.05, 1.3), (.3, .98), (.52, .42), (.66, .46), (.45, 1.02), (-.02, 1.4))] for y in (-.58, 0, .58)], STRAW, vary=.08)
    m.ball((.2, .26, .2), (0, -.25, .12), 'light plaster')
    m.ball((.11, .12, .13), (0, -.39, .27), 'light plaster')
    m.berry((.03, .06), (0, -.46, .26), 'orange', vary=0)
    m.berry((.04, .07), (0, -.38, .35), 'ripe red', vary=0)


@thing('fantasy/Hay_03', 300)
def hay_crib(m):
    """A crib on legs, full, with sky-blue runners."""
    s = style('fv_')
    for x in (-.55, .55):
        for side in (-1, 1):
            m.beam((x, side * .34, 0), (x, -side * .34, .95), .075, s.second)
    for side in (-1, 1):
        for i in range(6):
            m.beam((-.5 + .2 * i, side * .05, .42), (-.5 + .2 * i, side * .36, .95), .035, s.wood, vary=0)
        m.beam((-.62, side * .36, .95), (.62, side * .36, .95), .07, ('water', 'light water'))
    m.skin([[(x, y, z) for y, z in ((-.06, .46), (.06, .46), (.32, .92), (.2, 1.15), (-.18, 1.18), (-.32, .92))] for x in (-.52, .52)], STRAW)
    for i in range(6):
        m.leaf((-.4 + .16 * i, -.2, 1.02), .3, .04, 'light gold', heading=-90 + 40 * (-1) ** i, lift=15, droop=80)


@thing('Logs_01', 500)
def logs(m):
    """For two winters. A hedgehog has booked the lowest floor."""
    for row, count in enumerate((4, 3, 2)):
        for i in range(count):
            x = (i - (count - 1) / 2) * .29
            log(m, (x, -.5 + .04 * ((i + row) % 3), .14 + row * .25), (x, .5 - .04 * (i % 2), .14 + row * .25), .29, (('dark wood', 'wood'), ('wood', 'light soil'))[(i + row) % 2])
    for side in (-1, 1):
        m.beam((side * .64, 0, 0), (side * .7, 0, .6), .07, 'dark wood')
    m.ball((.2, .18, .14), (.36, -.58, .06), ('dark wood', 'light wood'), rough=.12)
    m.berry((.05, .05), (.31, -.68, .05), 'dark soil', vary=0)


def scarecrow(m, coat, patch, trousers, hat, arms):
    m.beam((0, 0, 0), (0, 0, 1.75), .08, 'wood')
    m.beam((-.72, 0, 1.28 - arms), (.72, 0, 1.28 + arms), .06, 'light wood')
    m.lathe([(.26, .72), (.2, 1.0), (.24, 1.32), (.1, 1.42)], (0, 0, 0), coat, sides=7)
    for side in (-1, 1):
        m.beam((side * .12, 0, 1.28 + side * arms * .2), (side * .58, 0, 1.26 + side * arms * .8), .17, coat)
        for k in (-1, 0, 1):
            m.beam((side * .58, 0, 1.26 + side * arms * .8), (side * .76, .05 * k, 1.22 + side * arms + .05 * k), .03, STRAW, vary=0)
        m.beam((side * .1, 0, .8), (side * .17, 0, .3), .17, trousers)
        m.beam((side * .17, 0, .3), (side * .19, 0, .18), .1, STRAW)
    m.box((.14, .03, .14), (.08, -.2, .98), patch, vary=0, turn=(0, 10, 0), bevel=0)
    m.ball((.32, .3, .34), (0, 0, 1.58), ('light wood', 'dark plaster'), fine=True)
    for x in (-.06, .06):
        m.berry((.045, .05), (x, -.145, 1.61), 'dark soil', vary=0)
    m.beam((-.07, -.145, 1.51), (.07, -.145, 1.5), .02, 'red', vary=0)
    m.lathe([(.28, 1.66), (.27, 1.69), (.15, 1.71), (.12, 1.9), (0, 1.93)], (0, .01, 0), hat, sides=9, vary=0)


@thing('Scarecrow_01', 450)
def scarecrow_blue(m):
    """The crow on its arm is not impressed."""
    scarecrow(m, ('blue', 'water'), 'light gold', ('light soil', 'wood'), ('dark gold', 'gold'), .04)
    m.ball((.12, .22, .13), (-.45, 0, 1.42), 'dark soil')
    m.ball((.1, .1, .1), (-.45, -.11, 1.52), 'dark stone')
    m.berry((.03, .04), (-.45, -.18, 1.51), 'gold', vary=0)


@thing('Scarecrow_02', 450)
def scarecrow_pumpkin(m):
    """In grandmother's dress, with a pumpkin for a head. It waves."""
    m.beam((0, 0, 0), (0, 0, 1.6), .08, 'wood')
    m.lathe([(.46, .32), (.3, .7), (.15, 1.02), (.2, 1.3), (.08, 1.38)], (0, 0, 0), [('dark ripe red', 'light red'), ('red', 'pink')], sides=10)
    m.lathe([(.475, .32), (.46, .38)], (0, 0, 0), 'light plaster', sides=10, caps=False, vary=0)
    m.beam((0, 0, 1.22), (-.62, 0, 1), .13, 'light red')
    m.beam((0, 0, 1.22), (.55, 0, 1.62), .13, 'light red')
    for a, b in (((-.6, 0, 1.01), (-.78, 0, .92)), ((.54, 0, 1.61), (.66, 0, 1.8)), ((.54, .03, 1.6), (.74, .05, 1.7)), ((-.58, .02, 1.03), (-.74, .03, 1.05))):
        m.beam(a, b, .035, STRAW, vary=0)
    m.lathe([(.1, 1.36), (.25, 1.47), (.25, 1.62), (.1, 1.72), (0, 1.7)], (0, 0, 0), [('dark orange', 'orange'), ('orange', 'light orange')], sides=10, vary=0)
    m.beam((0, 0, 1.7), (.04, 0, 1.83), .05, 'dark grass')
    for x in (-.09, .09):
        m.add([(x - .05, -.258, 1.56), (x + .05, -.258, 1.56), (x, -.25, 1.65)], [range(3)], 'dark soil', leafy=True, vary=0)
    m.add([(-.12, -.262, 1.5), (0, -.268, 1.45), (.12, -.262, 1.5), (.05, -.268, 1.5), (0, -.268, 1.48), (-.05, -.268, 1.5)], [(0, 1, 4, 5), (1, 2, 3, 4)], 'dark soil', leafy=True, vary=0)


@thing('BeeHive_01')
def beehive(m):
    """Straw under a little roof. Please knock."""
    for x in (-.3, .3):
        m.beam((x, -.2, 0), (x * .9, -.18, .42), .07, 'wood')
        m.beam((x, .2, 0), (x * .9, .18, .42), .07, 'wood')
    m.planks((.85, .7, .06), (0, 0, .4), 'light wood', board=.28)
    for i, r in enumerate((.29, .31, .29, .24, .15)):
        m.lathe([(r * .88, .46 + .125 * i), (r, .52 + .125 * i), (r * .84, .59 + .125 * i)], (0, 0, 0), STRAW, sides=10, vary=.06)
    m.lathe([(.065, 0), (.065, .01)], (0, -.3, .55), 'dark soil', sides=7, vary=0, turn=(82, 0, 0))
    for side in (-1, 1):
        m.skin([[(-side * .02, y, 1.36), (side * .48, y, 1.08), (side * .48, y, 1.13), (-side * .02, y, 1.42)] for y in (-.38, .38)], ('brick', 'light brick'), vary=0)
        m.beam((side * .36, .28, .45), (side * .36, .28, 1.16), .05, 'wood')
    for x, y, z in ((.2, -.48, .72), (-.14, -.52, .86), (.06, -.42, .6)):
        m.berry((.04, .035), (x, y, z), 'gold', vary=0)


@thing('Water_01')
def wash_tub(m):
    """Saturday."""
    staves(m, (0, 0, 0), .46, 0, .42, ['wood', 'light wood'], (.08, .31), 12, open_top=True)
    m.lathe([(.395, .345), (0, .35)], (0, 0, 0), ('water', 'light water'), sides=12, caps=False, vary=0)
    for i in range(5):
        m.ball((.14, .14, .1), (.2 * math.cos(i * 1.3), .2 * math.sin(i * 1.3), .37), 'light plaster', vary=0)
    with m.at(.16, .2, .16):
        m.box((.34, .03, .62), (0, 0, 0), ('wood', 'light wood'), turn=(-18, 0, 0))
        for i in range(5):
            m.box((.25, .035, .035), (0, -.002 + .0285 * i, .22 + .07 * i), 'light stone', turn=(-18, 0, 0), vary=0, bevel=0)
    for side in (-1, 1):
        m.box((.05, .16, .12), (side * .455, 0, .34), 'dark wood')


@thing('Water_02')
def trough(m):
    """Hollowed from one trunk, under an old pump."""
    m.skin([[(x, y, z) for y, z in ((-.16, .1), (.16, .1), (.29, .28), (.27, .48), (.2, .48), (.17, .34), (-.17, .34), (-.2, .48), (-.27, .48), (-.29, .28))] for x in (-.62, .62)], ('dark wood', 'light soil'), caps=False)
    for x in (-.62, .55):
        m.prism([(-.0, 0), (.07, 0), (.07, .42), (0, .42)], .44, (x, -.22, .08), 'light wood')
    for x in (-.4, .4):
        m.box((.14, .5, .14), (x, 0, 0), 'stone')
    m.box((1.1, .38, .01), (0, 0, .4), ('light water', 'light water'), vary=0, bevel=0)
    m.lathe([(.1, 0), (.08, .1), (.075, 1.05), (.1, 1.08), (0, 1.18)], (-.3, .42, 0), ('dark grass', 'grass'), sides=7)
    m.tube([(-.3, .38, .86), (-.3, .16, .86), (-.3, .1, .74)], .07, 'dark grass', sides=5)
    m.tube([(-.3, .44, 1.08), (-.1, .46, 1.2), (.12, .46, .86)], .045, 'dark grass', sides=4)
    m.ball((.16, .13, .11), (.25, -.02, .43), 'light gold')
    m.ball((.08, .08, .09), (.19, -.02, .52), 'light gold')
    m.berry((.05, .025), (.13, -.02, .51), 'orange', vary=0)


def can(m, color, r, high, spout, dots=None):
    m.lathe([(r, 0), (r * .94, high), (r * .7, high + .02), (r * .7, high - .02), (0, high - .04)], (0, 0, 0), color, sides=9, vary=0)
    m.beam((r * .8, 0, high * .25), (r + spout, 0, high * 1.15), (.045, .045), color, vary=0)
    m.lathe([(.025, 0), (.075, .06), (0, .07)], (r + spout, 0, high * 1.13), 'dark gold', sides=7, vary=0, turn=(0, 50, 0))
    m.tube([(-r * .9, 0, high * .3), (-r - .13, 0, high * .75), (-r * .4, 0, high * 1.45), (r * .5, 0, high * 1.02)], .03, color, sides=4, vary=0)


@thing('WateringCan_01', 250)
def tin_can(m):
    can(m, ('stone', 'light stone'), .15, .3, .24)
    m.lathe([(.07, 0), (.06, .008)], (.5, .02, 0), 'light water', sides=6, vary=0)


@thing('WateringCan_02', 250)
def painted_can(m):
    """Long-necked, for the pots at the back."""
    can(m, ('light red', 'light red'), .13, .24, .38)
    for k in range(5):
        a = math.tau * k / 5
        m.berry((.055, .055), (.045 * math.cos(a), -.128, .12 + .045 * math.sin(a)), 'light plaster', vary=0)
    m.berry((.05, .05), (0, -.14, .12), 'gold', vary=0)


def well(m, s, stones, roof, round_roof):
    n = 10
    around = 2 * n if m.far else n  # the kit halves it for the coarser copies, whose rim would not reach the wall's corners
    if m.far:
        m.skin([[(.6 * math.cos(a), .6 * math.sin(a), z) for a in (math.tau * i / n for i in range(n))] for z in (0, .66)], '/'.join(stones), caps=False, vary=0)
    for row in range(0 if m.far else 3):
        for i in range(n):
            a = math.tau * (i + .5 * (row % 2)) / n
            with m.at(.5 * math.cos(a), .5 * math.sin(a), .21 * row, turn=math.degrees(a) + 90):
                m.box((.33, .2, .22), (0, 0, 0), stones[(i * 3 + row) % len(stones)], bevel=0, vary=.07)
    m.lathe([(.64, .62), (.64, .7), (.37, .7), (.37, .3)], (0, 0, 0), stones[1], sides=around, caps=False, vary=0)
    m.lathe([(.39, .33), (0, .33)], (0, 0, 0), ('blue', 'dark water'), sides=around, caps=False, vary=0)
    for x in (-.58, .58):
        m.beam((x, 0, .55), (x * .96, 0, 1.85), .1, s.second)
    m.tube([(-.62, 0, 1.3), (.62, 0, 1.3)], .1, s.wood, sides=6)
    m.tube([(.62, 0, 1.3), (.74, 0, 1.3), (.74, 0, 1.12), (.86, 0, 1.12)], .04, s.iron, sides=4, vary=0)
    m.beam((0, 0, 1.28), (0, 0, .98), .025, 'light plaster', vary=0)
    staves(m, (0, 0, .76), .12, 0, .2, [s.wood, s.second], (.13,), 7, open_top=True)
    if round_roof:
        hat = [(.9, 1.74), (.86, 1.8), (.5, 2.08), (.16, 2.55), (0, 2.75)]
        m.lathe(hat[::2] if m.far else hat, (0, 0, 0), roof, sides=16 if m.far else 8)
        m.berry((.13, .2), (0, 0, 2.8), 'gold', vary=0)
    else:
        for side in (-1, 1):
            m.skin([[(x, -side * .03, 2.2), (x, side * .62, 1.78), (x, side * .62, 1.84), (x, -side * .03, 2.27)] for x in (-.78, .78)], roof, vary=0)
        m.beam((-.8, 0, 2.22), (.8, 0, 2.22), .08, s.second, vary=0)


@thing('Well_01', 700)
def farm_well(m):
    well(m, style(''), ['stone', 'light stone', 'dark stone'], ('brick', 'light brick'), False)


@thing('fantasy/Well_01', 700)
def wishing_well(m):
    """Coins shine at its bottom. One of them was a button."""
    well(m, style('fv_'), ['plum/stone', 'light stone', 'light plum/light stone', 'stone'], [('dark plum', 'light plum'), ('plum', 'light plum')], True)
    for i in range(5):
        m.berry((.06, .02), (.2 * math.cos(i * 2.4), .2 * math.sin(i * 2.4), .34), 'gold', vary=0)
    for i in range(6):
        m.leaf((-.62, -.12 + .04 * i, .1 + .1 * i), .2, .15, ('dark grass', 'light grass'), heading=180 + 50 * (-1) ** i, lift=0, droop=50)
