"""All clips of the people, on the bare skeleton: movement in one file, work in the other."""
import sys
from pathlib import Path

import bpy
from people import check_feet, build_body, export, finish, FIGURES
from people_clips import CLIPS
from people_rig import FPS, build_skeleton, record

WORK = ("Farm_", "Mining", "TreeChopping", "Melee_Combo", "PickUp", "Drink")
folder = Path(sys.argv[1]) / "assets/animations/velmora"
for file, wanted in (("ual1/UAL1.glb", False), ("ual2/UAL2.glb", True)):
    bpy.ops.wm.read_factory_settings(use_empty=True)
    bpy.context.scene.render.fps = FPS
    rig = build_skeleton()
    names = [name for name in CLIPS if name.startswith(WORK) == wanted]
    for name in names:
        record(rig, name, CLIPS[name])
    export(folder / file, [rig], clips=True)
    print(f"  {file}: {' '.join(names)}")
    if not wanted:
        figure = FIGURES["man"]
        check_feet(rig, finish("Body", build_body(figure), figure["colours"], rig))
