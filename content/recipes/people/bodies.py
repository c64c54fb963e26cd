"""The two figures that players wear, and the same files again under the names of the fallbacks."""
import shutil
import sys
from pathlib import Path

import people
from people import FIGURES, build_figure, export

# The game puts the picture of a face on the body. Without one of its own the packer would squeeze the places on it
# and forget by how much, so they stay as they are.
pack = people.pack
people.pack = lambda path, *options: pack(path, "-vtf", *options)

FILES = {
    "man": ("human_male_1.glb", "men_farm.glb"),
    "woman": ("velmora_base/bodies/Superhero_Female_FullBody_3.glb", "woman_farm.glb"),
}
folder = Path(sys.argv[1]) / "assets/models/player"
for name in FIGURES:
    file, fallback = FILES[name]
    parts = build_figure(name)
    print(f"  {name}:", ", ".join(f"{part.name} {sum(len(f.vertices) - 2 for f in part.data.polygons)}"
                                  for part in parts[1:]))
    export(folder / file, parts)
    shutil.copyfile(folder / file, folder / fallback)
