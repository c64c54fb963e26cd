"""The clothes that players buy, and the pictures that turn one of them into another."""
import sys
import tempfile
from pathlib import Path

import bpy
import icons
import numpy as np
from _fabrics import save
from people import FIGURES, LEVELS, export, finish
from people_clothes import GARMENTS, ONE_SHAPE, WHITE, on_fabric
from people_rig import build_skeleton



def dyeable(piece):
    """Alpha 1 lets the game dye all of it in the colour that its wearer has chosen."""
    paint = piece.data.color_attributes["Color"].data
    tones = np.empty(len(paint) * 4, np.float32)
    paint.foreach_get("color", tones)
    tones[3::4] = 1
    paint.foreach_set("color", tones)


folder = Path(sys.argv[1]) / "assets/models/clothes"
with tempfile.TemporaryDirectory() as cloths:
    for file, (figure, build, fabric) in GARMENTS.items():
        bpy.ops.wm.read_factory_settings(use_empty=True)
        rig = build_skeleton()
        how = {}
        if isinstance(fabric, str):
            picture = Path(cloths) / f"{fabric}.jpg"
            save(fabric, picture, quality=88)
            how = {"cloth": bpy.data.images.load(str(picture)), "spots": on_fabric}
        colours = WHITE if how else FIGURES[figure]["colours"] | fabric
        levels = LEVELS[:1] if file in ONE_SHAPE else LEVELS
        pieces = [finish(file.split("/")[1] + level, build(far), colours, rig, **how) for far, level in enumerate(levels)]
        for piece in pieces:
            dyeable(piece)
        icons.companion(pieces[:1], "clothing", str(folder / f"{file}.png"))
        export(folder / f"{file}.glb", [rig, *pieces])
        print(f"  {file}:", ", ".join(str(sum(len(f.vertices) - 2 for f in piece.data.polygons)) for piece in pieces),
              "triangles")
save("coffee", folder / "shirts/franela_coffee.jpg", quality=88)
save("brown", folder / "pants/pants_brown.jpg", quality=88)
