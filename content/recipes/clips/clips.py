"""All clips of the people, on the bare skeleton: movement in one file, work in the other."""
import sys
from pathlib import Path

import bpy
from people import FIGURES, build_body, check_feet, export, finish
from people_clips import LIBRARIES
from people_rig import FPS, build_skeleton, record

for file, clips in LIBRARIES.items():
    bpy.ops.wm.read_factory_settings(use_empty=True)
    bpy.context.scene.render.fps = FPS
    rig = build_skeleton()
    for name, clip in clips.items():
        record(rig, name, clip)
    export(Path(sys.argv[1]) / f"assets/animations/velmora/{file}.glb", [rig], clips=True)
    print(f"  {file}: {' '.join(clips)}")
    if "Walk" in clips:
        figure = FIGURES["man"]
        check_feet(rig, finish("Body", build_body(figure), figure["colours"], rig))
