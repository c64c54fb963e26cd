"""The clothes that players buy, and the pictures that turn one of them into another."""
import sys
import tempfile
from pathlib import Path

import bpy
import icons
import numpy as np
from _fabrics import save
from people import FIGURES, LEVELS, export, finish
from people_clothes import GARMENTS, WHITE, hair_under, on_fabric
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
    for file, (figure, build, fabric, hairy) in GARMENTS.items():
        bpy.ops.wm.read_factory_settings(use_empty=True)
        rig = build_skeleton()
        picture = Path(cloths) / f"{fabric}.jpg"
        save(fabric, picture, quality=88)
        cloth = bpy.data.images.load(str(picture))
        pieces = [finish(file.split("/")[1] + LEVELS[far], build(far), WHITE, rig, cloth=cloth, spots=on_fabric)
                  for far in range(1 if hairy else 3)]
        for piece in pieces:
            dyeable(piece)
        icons.companion(pieces[:1], "clothing", str(folder / f"{file}.png"))
        if hairy:  # a second surface of the same mesh
            hair = finish("Hair", hair_under(figure), FIGURES[figure]["colours"], rig, dyed=True)
            with bpy.context.temp_override(active_object=pieces[0], selected_editable_objects=[pieces[0], hair]):
                bpy.ops.object.join()
        export(folder / f"{file}.glb", [rig, *pieces])
        print(f"  {file}:", ", ".join(str(sum(len(f.vertices) - 2 for f in piece.data.polygons)) for piece in pieces),
              "triangles")
save("coffee", folder / "shirts/franela_coffee.jpg", quality=88)
save("brown", folder / "pants/pants_brown.jpg", quality=88)
