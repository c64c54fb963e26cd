"""Hair, white, in the body's space around the resting head; and what each style leaves to be seen under a hat."""
import sys
from pathlib import Path

import bpy
import icons
import people
from glb import pack
from people import FIGURES, export, finish
from people_hair import STYLES, build_hair, strand_spot
from people_rig import build_skeleton

people.pack = lambda path, *options: pack(path, "-vtf", *options)  # the game lays a picture on it: places stay as they are
FILES = {"man": "hair/hair_{}.glb", "woman": "velmora_base/hairstyles/Hair_{}.glb"}
WAVY = "brown", "Long"  # worn with the picture that waves.py makes
folder = Path(sys.argv[1]) / "assets/models/player"
for figure, styles in STYLES.items():
    for style, hat in ((style, hat) for style in styles for hat in (False, True)):
        bpy.ops.wm.read_factory_settings(use_empty=True)
        rig = build_skeleton()
        hair = finish("Hair", build_hair(figure, style, hat), FIGURES[figure]["colours"], rig, dyed=True,
                      spots=strand_spot if style in WAVY else None)
        for corner in hair.data.color_attributes["Color"].data:
            corner.color = (*corner.color[:3], 1)  # all of it takes the wearer's colour, as skin does
        hair.modifiers.clear()
        hair.parent = None
        hair.vertex_groups.clear()
        file = folder / FILES[figure].format(style)
        if hat:
            file = file.with_stem(file.stem + "_hat")
        else:
            icons.companion([hair], "clothing", str(file.with_suffix(".png")))
        export(file, [hair])
        print(f"  {figure} {file.stem}: {sum(len(f.vertices) - 2 for f in hair.data.polygons)} triangles")
