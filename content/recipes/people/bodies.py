"""The two figures that players wear, and the same files again under the names of the fallbacks."""
import shutil
import sys
from pathlib import Path

from people import FIGURES, build_figure, export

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
