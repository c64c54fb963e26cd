"""The clothes that players buy, and the pictures that turn one of them into another."""
import sys
import tempfile
from pathlib import Path

import bpy
from _fabrics import save
from people import FIGURES, export, finish
from people_clothes import GARMENTS, WHITE, hair_under, on_fabric
from people_rig import build_skeleton

folder = Path(sys.argv[1]) / "assets/models/clothes"
with tempfile.TemporaryDirectory() as cloths:
    for file, (figure, build, fabric, hairy) in GARMENTS.items():
        bpy.ops.wm.read_factory_settings(use_empty=True)
        rig = build_skeleton()
        picture = Path(cloths) / f"{fabric}.jpg"
        save(fabric, picture, quality=88)
        piece = finish(file.split("/")[1], build(), WHITE, rig, cloth=bpy.data.images.load(str(picture)), spots=on_fabric)
        if hairy:  # a second surface of the same mesh
            hair = finish("Hair", hair_under(figure), FIGURES[figure]["colours"], rig, dyed=True)
            with bpy.context.temp_override(active_object=piece, selected_editable_objects=[piece, hair]):
                bpy.ops.object.join()
        export(folder / f"{file}.glb", [rig, piece])
        print(f"  {file}: {sum(len(f.vertices) - 2 for f in piece.data.polygons)} triangles")
save("coffee", folder / "shirts/franela_coffee.jpg", quality=88)
save("brown", folder / "pants/pants_brown.jpg", quality=88)
