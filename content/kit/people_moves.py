"""Clips of moving about: the library UAL1."""
import math

from people_poses import SPRINT_SPEED, WALK_SPEED, alternate, ankle, between, stride

SEAT = .48  # metres from the ground to a seat
MOVES = {
    "Idle": dict(seconds=4, loop=True, rows={
        "Move": [(0, .018, -.006, 0), (25, .022, -.012, 0), (50, -.018, -.006, 0), (75, -.022, -.012, 0)],
        "Hips": [(0, 0, 2, 1), (50, 0, -2, -1)],
        "Spine": [(0, 1, -2, 0), (50, 1, 2, 0)],
        "Spine02": [(0, 0, 0, 0), (25, -3, 0, 0), (50, 0, 0, 0), (75, -3, 0, 0)],
        "Shoulder": [(3, 0, 0, 0), (28, 0, 4, 0), (53, 0, 0, 0), (78, 0, 4, 0)],
        "UpperArm": [(5, -2, 12, 0), (30, 2, 15, 0), (55, -2, 12, 0), (80, 2, 15, 0)],
        "LowerArm": [(8, 14, 0, 0), (33, 18, 0, 0), (58, 14, 0, 0), (83, 18, 0, 0)],
        "Head": [(0, 0, 1, 5), (30, 2, 0, 5), (55, 0, -1, -4), (85, 2, 0, -4)],
        "Foot": [(0, .02, 0, 0, 0)],
    }),
    "Walk": dict(seconds=34 / 60, loop=True, speed=WALK_SPEED, stand=.5, rows=alternate({
        "LeftFoot": stride(WALK_SPEED, 34 / 60, .5, .33, .12, (-18, 0, 42, 50)),
        "Move": [(0, 0, -.060, 0), (10, .014, -.075, 0), (32, .020, -.030, 0),
                 (50, 0, -.060, 0), (60, -.014, -.075, 0), (82, -.020, -.030, 0)],
        "Hips": [(0, 5, 0, -9), (18, 5, -3, 0), (50, 5, 0, 9), (68, 5, 3, 0)],
        "Spine": [(0, 3, 0, 6), (50, 3, 0, -6)],
        "Spine02": [(4, 1, 0, 10), (54, 1, 0, -10)],
        "LeftUpperArm": [(2, -34, 10, 0), (52, 30, 8, 0)],
        "LeftLowerArm": [(8, 20, 0, 0), (58, 52, 0, 0)],
        "Head": [(0, 2, 0, 0)],
    })),
    "Sprint": dict(seconds=28 / 60, loop=True, speed=SPRINT_SPEED, stand=.2, rows=alternate({
        "LeftFoot": stride(SPRINT_SPEED, 28 / 60, .2, .25, .42, (4, 0, 48, 75)),
        "Move": [(0, 0, -.06, 0), (10, .01, -.10, 0), (36, 0, -.01, 0),
                 (50, 0, -.06, 0), (60, -.01, -.10, 0), (86, 0, -.01, 0)],
        "Hips": [(0, 12, 0, -12), (50, 12, 0, 12)],
        "Spine": [(0, 6, 0, 9), (50, 6, 0, -9)],
        "Spine02": [(3, 4, 0, 14), (53, 4, 0, -14)],
        "LeftUpperArm": [(2, -58, 14, 0), (52, 48, 6, 0)],
        "LeftLowerArm": [(6, 78, 0, 0), (56, 105, 0, 0)],
        "Head": [(0, 6, 0, 0)],
    })),
}
IDLE, SPRINT = MOVES["Idle"], MOVES["Sprint"]


def seated(rows, seconds, **feet):
    """Sitting with the origin on the seat; `feet` says how far ahead they stand."""
    front, out = feet.get("front", .36), feet.get("out", .03)
    return dict(seconds=seconds, loop=True, rows={
        "Move": [(0, 0, -.752, -.03), (50, 0, -.756, -.03)], "Hips": [(0, -6, 0, 0)],
        "Foot": [(0, out, -SEAT, front, 0)], **rows})


def crawl():
    """Arms that go round, legs that flutter, a body that rolls from side to side."""
    rows = {"LeftUpperArm": [], "RightUpperArm": [], "LeftLowerArm": [], "RightLowerArm": [], "LeftFoot": [],
            "RightFoot": []}
    for i in range(20):
        for side, late in (("Left", 0), ("Right", 10)):
            t = (i + late) % 20 / 20  # 0: the hand enters the water ahead; until .6 it pulls back below the body
            turn = 175 - 185 * t / .6 if t < .6 else -10 - 175 * (t - .6) / .4
            rows[side + "UpperArm"].append((i * 5, turn,
                                            14 + 16
                                            * math.sin(math.pi * t) + (24 * math.sin(math.pi * (t - .6) / .4)
                                                                       if t > .6 else 0), 0))
            rows[side + "LowerArm"].append((i * 5,
                                            8 + 62 * math.sin(math.pi * t / .6) if t < .6
                                            else 8 + 70 * math.sin(math.pi * (t - .6) / .4), 0, 0))
            beat = math.sin(math.tau * (3 * i / 20 + (side == "Left") / 2))
            rows[side + "Foot"].append(ankle(i * 5, 0, -.13 + .085 * beat, -.78, 82 + 10 * beat))
    return rows


def dance():
    """Eight seconds of sixteen beats: swaying, waving, pointing, kicking."""
    def beats(*keys):
        return [(100 * beat / 16, *values) for beat, *values in keys]

    bounce, sway, twist, left, right = [], [], [], [], []
    for b in range(16):
        side = 1 if b % 2 else -1
        wide = (.055, .07, .05, .02)[b // 4]
        bounce += [(b, side * wide, -.085, 0), (b + .5, side * wide * .3, -.020, 0)]
        sway += [(b, 4, -side * (5, 9, 6, 2)[b // 4], side * (8, 5, 14, 6)[b // 4])]
        twist += [(b, -2, side * (4, 7, 5, 3)[b // 4], -side * (12, 6, 16, 10)[b // 4])]
    for b in range(4):  # swaying: fists swing at the hips, a clap on every second beat
        if b % 2:
            left.append((b, .015, 1.18, .34))
            right.append((b, .015, 1.18, .34))
        else:
            left.append((b, .36, .95, .10))
            right.append((b, .36, .95, .10))
    for b in range(4, 8):  # waving high above the head
        lean = .13 if b % 2 else -.13
        left.append((b, .20 + lean, 1.66 - .04 * (b % 2), .06))
        right.append((b, .20 - lean, 1.66 - .04 * (1 - b % 2), .06))
    for b in range(8, 12):  # one points up and out, then down across; the other rests on the hip
        left.append((b, .22, 1.02, -.01))
        right.append((b, *((.42, 1.60, .12) if b % 2 else (-.10, .92, .24))))
    for b in range(12, 16):  # kicks, the arms pumping
        left.append((b, .22, *((1.28, .26) if b % 2 else (1.02, .10))))
        right.append((b, .22, *((1.02, .10) if b % 2 else (1.28, .26))))
    feet = {}
    for side, odd in (("Left", 1), ("Right", 0)):
        keys = []
        for b in range(12):
            light = b % 2 == odd  # the other foot carries the weight
            keys += [(b, .07, 0, .02, 30 if light else 0),
                     (b + .5, .07, .03 if light else 0, .02, 20 if light else 0)]
        for b in range(12, 16):
            keys += [(b, .05, .20, .36, 12) if b % 2 == odd else (b, .05, 0, 0, 0), (b + .5, .05, .02, .06, 10)]
        feet[side + "Foot"] = beats(*keys)
    return dict(seconds=8, loop=True, rows={
        "Move": beats(*bounce), "Hips": beats(*sway), "Spine": beats(*twist), "LeftReach": beats(*left),
        "RightReach": beats(*right),
        "Head": beats(*((b, 4 if b % 2 else -3, 5 if b % 2 else -5, (10 if b % 4 < 2 else -10)) for b in range(16))),
        **feet})


MOVES |= {
    "Sprint_Enter": between(.8, (IDLE, 0), {
        "Move": [(38, 0, -.11, .03)], "Hips": [(38, 20, 0, -6)], "Spine": [(38, 12, 0, 4)], "Head": [(38, 6, 0, 0)],
        "LeftUpperArm": [(38, 34, 12, 0)], "RightUpperArm": [(38, -40, 14, 0)], "LowerArm": [(38, 70, 0, 0)],
        "LeftFoot": [(45, .02, .06, .10, 6)], "RightFoot": [(40, .02, 0, -.14, 26), (75, .02, .10, -.34, 62)]},
        (SPRINT, 0)),
    "Sprint_Exit": between(.9, (SPRINT, 0), {
        "Move": [(30, 0, -.13, -.07), (62, 0, -.06, -.02)], "Hips": [(30, -12, 0, 4), (62, 3, 0, 0)],
        "Spine": [(30, -4, 0, 0), (62, 8, 0, 0)],
        "Head": [(30, 4, 0, 0)], "UpperArm": [(32, 26, 30, 0), (65, -6, 18, 0)],
        "LowerArm": [(32, 62, 0, 0), (65, 26, 0, 0)],
        "LeftFoot": [(18, .03, 0, .30, -14), (48, .03, 0, .24, 0), (72, .02, .05, .10, 8)],
        "RightFoot": [(25, .03, .10, -.12, 30), (50, .03, 0, .04, 0)]}, (IDLE, 0)),
    "Jump_Start": dict(seconds=1.04, rows={
        "Move": [(0, 0, -.10, 0), (16, 0, .02, 0), (50, 0, 0, 0), (100, 0, -.02, 0)],
        "Hips": [(0, 14, 0, 0), (16, -4, 0, 0), (50, 10, 0, 0), (100, 3, 0, 0)],
        "Spine": [(0, 12, 0, 0), (18, -6, 0, 0), (52, 10, 0, 0), (100, 4, 0, 0)],
        "UpperArm": [(0, -34, 14, 0), (20, 122, 24, 0), (55, 84, 46, 0), (100, 34, 58, 0)],
        "LowerArm": [(0, 24, 0, 0), (20, 28, 0, 0), (100, 34, 0, 0)],
        "Head": [(0, 2, 0, 0), (20, -12, 0, 0), (60, 6, 0, 0), (100, 16, 0, 0)],
        "LeftFoot": [(0, .02, 0, 0, 0), (14, .02, .02, -.02, 52), (50, .03, .32, .14, 14), (100, .03, .07, .08, 8)],
        "RightFoot": [(0, .02, 0, 0, 0), (14, .02, .02, -.04, 56), (50, .03, .20, -.20, 62),
                      (100, .03, .10, -.10, 30)]}),
    "Jump_Loop": dict(seconds=1, loop=True, rows={
        "Move": [(0, 0, -.02, 0), (50, 0, -.01, 0)], "Hips": [(0, 4, 3, 0), (50, 4, -3, 0)],
        "Spine": [(0, 6, -3, 0), (50, 6, 3, 0)],
        "LeftUpperArm": [(0, 20, 84, 0), (50, 34, 66, 0)], "RightUpperArm": [(0, 34, 66, 0), (50, 20, 84, 0)],
        "LowerArm": [(0, 36, 0, 0), (50, 28, 0, 0)],
        "Head": [(0, 20, 0, 0)],
        "LeftFoot": [(0, .05, .10, .12, 6), (50, .05, .15, .06, 12)],
        "RightFoot": [(0, .05, .16, -.16, 36), (50, .05, .11, -.10, 28)]}),
    "Jump_Land": between(.5, (dict(rows={
        "Move": [(0, 0, -.05, 0)], "Hips": [(0, 4, 0, 0)], "Spine": [(0, 4, 0, 0)], "Head": [(0, 16, 0, 0)],
        "UpperArm": [(0, 34, 58, 0)],
        "LowerArm": [(0, 34, 0, 0)], "LeftFoot": [(0, .04, 0, .08, 8)], "RightFoot": [(0, .04, 0, -.08, 16)]}), 0), {
        "Move": [(32, 0, -.31, -.04), (60, 0, -.15, -.02)], "Hips": [(32, 28, 0, 0)], "Spine": [(34, 22, 0, 0)],
        "Head": [(34, 20, 0, 0)],
        "UpperArm": [(32, -18, 44, 0), (62, 16, 24, 0)], "LowerArm": [(32, 40, 0, 0)],
        "LeftFoot": [(12, .04, 0, .08, 0), (70, .03, 0, .04, 0)],
        "RightFoot": [(14, .04, 0, -.08, 4), (70, .03, 0, -.04, 0)]}, (IDLE, 0)),
    "Swim_Idle": dict(seconds=2, loop=True, rows={
        "Move": [(0, 0, -1.315, 0), (25, 0, -1.295, 0), (50, 0, -1.315, 0), (75, 0, -1.295, 0)],
        "Hips": [(0, 10, 0, 5), (50, 10, 0, -5)],
        "Spine": [(0, 4, 0, -3), (50, 4, 0, 3)], "Head": [(0, -6, 2, 6), (50, -6, -2, -6)],
        "Reach": [(0, .52, -.10, .16), (25, .42, -.17, .30), (50, .24, -.10, .36), (75, .38, -.05, .28)],
        "LeftFoot": [ankle(0, .10, -1.08, .16, 20), ankle(25, .16, -1.00, .02, 34), ankle(50, .10, -1.05, -.20, 55),
                     ankle(75, .04, -1.14, .02, 40)],
        "RightFoot": [ankle(0, .10, -1.05, -.20, 55), ankle(25, .04, -1.14, .02, 40), ankle(50, .10, -1.08, .16, 20),
                      ankle(75, .16, -1.00, .02, 34)]}),
    "Swim_Fwd": dict(seconds=1.2, loop=True, rows={
        "Move": [(0, 0, -.945, -.12)], "Hips": [(0, 80, 0, 16), (50, 80, 0, -16)],
        "Spine": [(0, -3, 0, 8), (50, -3, 0, -8)],
        "Head": [(0, 34, 0, 0), (25, 28, 0, 34), (50, 34, 0, 0)], **crawl()}),
    "Climb": dict(seconds=.7, loop=True, rows=alternate({
        "Move": [(0, .02, -.02, -.02), (25, 0, .01, -.02), (50, -.02, -.02, -.02), (75, 0, .01, -.02)],
        "Hips": [(0, 8, 3, 6), (50, 8, -3, -6)], "Spine": [(0, 2, 0, -4), (50, 2, 0, 4)], "Head": [(0, -16, 0, 0)],
        "LeftReach": [(0, .20, 1.86, .34), (50, .20, 1.30, .34), (62, .24, 1.42, .24), (86, .22, 1.80, .28)],
        "LeftFoot": [(0, .02, .08, .20, 14), (14, .03, .22, .08, 34), (36, .03, .56, .14, 20), (50, .02, .60, .22, 8)]})),
    "Sitting_Idle": seated({
        "Spine": [(0, 4, 0, 0), (50, 7, 0, 0)],
        "Spine02": [(0, 2, 0, 0), (25, -1, 0, 0), (50, 2, 0, 0), (75, -1, 0, 0)],
        "Reach": [(0, .14, .165, .28), (50, .14, .170, .275)],
        "Head": [(0, 0, 0, 8), (22, 3, 2, 10), (45, 0, 0, -6), (70, 2, -2, -12), (88, 0, 0, 2)]}, 4),
    "Driving": seated({
        "Hips": [(0, -12, 0, 0)], "Spine": [(0, 4, 1, 0), (50, 4, -1, 0)], "Head": [(0, 2, 0, 3), (50, 2, 0, -3)],
        "LeftReach": [(0, .18, .44, .37), (30, .18, .46, .37), (65, .18, .42, .37)],
        "RightReach": [(0, .18, .44, .37), (30, .18, .42, .37), (65, .18, .46, .37)]},
        3, front=.44, out=.05),
    "Dance": dance(),
}
SITTING = MOVES["Sitting_Idle"]
WRIST = (.265, .829, .043)  # where it hangs in Idle


def standing(up, front):
    """Idle's first pose, moved."""
    rows = dict(IDLE["rows"])
    x, y, z = rows["Move"][0][1:]
    return dict(rows={**rows, "Move": [(0, x, y + up, z + front)], "Foot": [(0, .02, up, front, 0)],
                      "Reach": [(0, WRIST[0], WRIST[1] + up, WRIST[2] + front)]})


def sitting(up, front):
    rows = dict(SITTING["rows"])
    return dict(rows={**rows, "Move": [(0, 0, -.752 + up, -.03 + front)],
                      "Foot": [(0, .03, -SEAT + up, .36 + front, 0)],
                      "Reach": [(0, .14, .165 + up, .28 + front)]})


MOVES |= {
    "Sitting_Enter": between(.95, (standing(-SEAT, .30), 0), {
        "Move": [(45, 0, -.68, .17), (80, 0, -.765, -.01)], "Hips": [(45, 30, 0, 0), (85, 2, 0, 0)],
        "Spine": [(45, 18, 0, 0)], "Head": [(45, 16, 0, 0)],
        "Reach": [(45, .20, .26, .50), (80, .15, .18, .32)]}, (sitting(0, 0), 0)),
    "Sitting_Exit": between(1, (sitting(SEAT, -.34), 0), {
        "Move": [(30, 0, -.25, -.18), (62, 0, -.12, -.03)], "Hips": [(32, 34, 0, 0), (64, 16, 0, 0)],
        "Spine": [(32, 20, 0, 0)], "Head": [(32, 14, 0, 0)],
        "Reach": [(32, .17, .74, .16), (64, .22, .78, .12)]}, (standing(0, 0), 0)),
}
