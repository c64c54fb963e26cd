"""How each tool lies in the right hand: the grip records that the game reads.

The bone's y runs along the fingers and its z to the thumb's side. A tool stands up along the thumb and strikes along
the fingers; the can hangs from its handle. Offsets are metres from the wrist.
"""
import json
import sys
from pathlib import Path

GRIPS = {
    'axe_grip_velmora': ('tool_axe', 'tools/axe_1', (0, .08, .02), (-90, 180, 0), 55),
    'hammer_grip': ('tool_hammer', 'tools/hammer', (0, .08, .02), (-90, 180, 0), 45),
    'pickaxe_grip': ('tool_pickaxe', 'tools/pickaxe', (0, .08, .02), (-90, 180, 0), 55),
    'fuel_can_grip': ('tool_fuel_can', 'farm/Props/Gas_01', (-.03, .37, 0), (0, 0, 180), 32),
}
folder = Path(sys.argv[1]) / 'assets/tools'
folder.mkdir(parents=True)
for name, (tool, model, offset, turn, length) in GRIPS.items():
    record = {'tool_id': tool, 'model_path': f'assets/models/{model}.glb', 'bone': 'RightHand', 'offset': offset,
              'rotation_deg': turn, 'target_cm': length}
    (folder / name).write_text(json.dumps(record, indent=1) + '\n')
