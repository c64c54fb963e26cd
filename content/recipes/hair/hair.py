"""Hair, white, in the body's space around the resting head."""
import sys
from pathlib import Path

import bpy
from people import FIGURES, build_hair, export, finish
from people_rig import build_skeleton

FILES = {
    "man": ["hair/hair_simple.glb", "hair/hair_long.glb", "hair/hair_buzzed.glb", "hair/hair_brown.glb"],
    "woman": [f"velmora_base/hairstyles/Hair_{style}.glb" for style in ("SimpleParted", "Long", "Buzzed")],
}
folder = Path(sys.argv[1]) / "assets/models/player"
for name, files in FILES.items():
    for file in files:
        bpy.ops.wm.read_factory_settings(use_empty=True)
        rig = build_skeleton()
        hair = finish("Hair", build_hair(FIGURES[name]["hair"]), FIGURES[name]["colours"], rig, dyed=True)
        hair.modifiers.clear()
        hair.parent = None
        hair.vertex_groups.clear()
        export(folder / file, [hair])
