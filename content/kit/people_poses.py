"""How the people's clips are written down: as tables of poses over time.

A row is a bone and its keys: (percent of the clip, forward, outward, twist), in degrees from
standing at ease with hanging arms. Positive moves the bone's far end forward, away from the body
(spine and head: to the left), and turns it outward. A row without a side serves both sides.
  Move       (percent, left, up, front): the hips' way from their standing place, in metres
  LeftFoot   (percent, outward, up, front, tip): the same for a sole; tip > 0 lifts the heel,
             tip < 0 the toes. Legs bend by themselves.
  Head       looks where its row says, whatever the body does.
  Reach      (percent, outward, up, front): where a wrist goes, in metres; the arm bends to it
Hands have no rows: the game keeps them at rest. In a `two_handed` clip the left arm follows the
tool in the right hand. `speed` and `stand` (share of the cycle on the ground) serve the foot check.
"""
import math

import numpy as np
from people_rig import sample

WALK_SPEED, SPRINT_SPEED = 2.8, 7.3


def alternate(rows):
    """The right side does what the left does, half a cycle later."""
    for name in [n for n in rows if n.startswith("Left")]:
        rows["Right" + name[4:]] = sorted(((k[0] + 50) % 100, *k[1:]) for k in rows[name])
    return rows


def stride(speed, seconds, stand, land, lift, tips):
    """A foot that lands `land` ahead, stands for `stand` of the cycle and swings forward again.

    tips: heel lift at landing, while flat, when leaving, at the height of the swing."""
    way = speed * seconds
    back = land - way * stand
    swing = way * (1 - stand)
    keys = []
    for p in np.linspace(0, 1, 11):
        tip = np.interp(p, (0, .2, .5, 1), (tips[0], tips[1], tips[1], tips[2]))
        keys.append((100 * stand * p, 0, 0, land - way * stand * p, tip))
    for s in np.linspace(0, 1, 13)[1:-1]:
        front = (back * (1 + 2 * s) * (1 - s) ** 2 + land * s * s * (3 - 2 * s)
                 - swing * s * (1 - s) ** 2 + swing * s * s * (1 - s))
        tip = np.interp(s, (0, .35, .85, 1), (tips[2], tips[3], tips[0], tips[0]))
        keys.append((100 * (stand + (1 - stand) * s), 0, lift * math.sin(math.pi * s ** .8) ** 1.5, front, tip))
    return keys


def ankle(percent, out, up, front, tip):
    """A foot's row for legs in the air or water: the ankle's place beside the body's middle, whatever the tip."""
    a = math.radians(tip)
    pivot, arm = ((.035, .085), (.085, -.115)) if tip > 0 else ((0, -.125), (.12, .095))
    return (percent, out, up - pivot[0] - arm[0] * math.cos(a) + arm[1] * math.sin(a),
            front - pivot[1] - arm[1] * math.cos(a) - arm[0] * math.sin(a), tip)


def both_sides(rows):
    """The rows with every limb named by its side."""
    sided = {}
    for name, keys in rows.items():
        limb = name in ("Shoulder", "UpperArm", "LowerArm", "Foot", "Reach")
        sided.update({side + name: keys for side in ("Left", "Right")} if limb else {name: keys})
    return sided


def between(seconds, start, middle, end):
    """A clip that leads from a moment of one clip through `middle` to a moment of another: (clip, percent) each."""
    ends = [(both_sides(clip["rows"]), percent, clip.get("loop", False)) for clip, percent in (start, end)]
    middle, rows = both_sides(middle), {}
    for name in {**ends[0][0], **ends[1][0], **middle}:
        size = 4 if name.endswith("Foot") else 3
        first, last = ((0,) * size if name not in r else tuple(sample(r[name], p, loop)) for r, p, loop in ends)
        rows[name] = [(0, *first), *middle.get(name, []), (100, *last)]
    return dict(seconds=seconds, rows=rows)
