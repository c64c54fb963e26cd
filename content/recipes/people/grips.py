"""How each tool lies in the fist: records that the game reads beside its tables.

A hand's bone points along the fingers (y); the hole of the closed fist runs along its z, forward when the arm hangs.
"""
import json
import math
import sys
from pathlib import Path

import numpy as np

FIST = np.array([-.026, .133, 0])  # the middle of that hole, for the right hand
ACROSS, FINGERS, FORWARD = np.eye(3)


def angles(axes):
    """Degrees about x, y and z (the game turns about z first, then x, then y) that bring the tool's axes to these."""
    m = np.array(axes).T
    assert abs(np.linalg.det(m) - 1) < 1e-6
    x = math.asin(max(-1, min(1, -m[1, 2])))
    if abs(m[1, 2]) < .9999:
        y, z = math.atan2(m[0, 2], m[2, 2]), math.atan2(m[1, 0], m[1, 1])
    else:
        y, z = math.atan2(-m[2, 0], m[0, 0]), 0
    return [round(math.degrees(a), 2) + 0. for a in (x, y, z)]


def held(lean):
    """Head forward and striking where the knuckles point; leaning so that the other hand finds the handle's end."""
    a = math.radians(lean)
    up, strike = FINGERS * math.sin(a) + FORWARD * math.cos(a), FINGERS * math.cos(a) - FORWARD * math.sin(a)
    return np.cross(up, strike), up, strike


CAN = -FORWARD, -FINGERS, -ACROSS  # hangs from its handle, the spout behind: a raised arm tips it forward
CAN_HANDLE = np.array([-.032, .300, 0])  # from the can's foot, in metres at its size in the hand
GRIPS = {
    'axe_grip_velmora': ('tool_axe', 'assets/models/tools/axe_1.glb', held(14), 0, 55),
    'hammer_grip': ('tool_hammer', 'assets/models/tools/hammer.glb', held(14), 0, 45),
    'pickaxe_grip': ('tool_pickaxe', 'assets/models/tools/pickaxe.glb', held(14), 0, 55),
    'fuel_can_grip': ('tool_fuel_can', 'assets/models/farm/Props/Gas_01.glb', CAN, CAN_HANDLE, 32),
}
folder = Path(sys.argv[1]) / 'assets/tools'
folder.mkdir(parents=True)
for name, (tool, model, axes, grip, length) in GRIPS.items():
    offset = FIST - np.array(axes).T @ (np.zeros(3) + grip)
    (folder / f'{name}.json').write_text(json.dumps({
        'tool_id': tool, 'model_path': model, 'bone': 'RightHand',
        'offset': dict(zip('xyz', (round(c, 4) + 0. for c in offset))),
        'rotation_deg': dict(zip('xyz', angles(axes))), 'target_cm': length}, indent=1) + '\n')
