"""Runs one recipe inside Blender:  blender -b --python build.py -- OUT_FOLDER RECIPE.py   (content/make does it)

A recipe that marks models with the kit has them built here; one that does all by itself finds the same arguments.
"""
import json
import os
import runpy
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
import bpy

out, recipe = sys.argv[sys.argv.index('--') + 1:]
sys.argv = [recipe, out]  # as outside Blender
sys.path.insert(0, os.path.dirname(os.path.abspath(recipe)))
bpy.ops.wm.read_factory_settings(use_empty=True)
runpy.run_path(recipe, run_name='__main__')
if 'kit' in sys.modules and sys.modules['kit'].icons:
    import icons
    icons.draw_all(sys.modules['kit'].icons, out)
if 'kit' in sys.modules and sys.modules['kit'].recipes:
    import finish
    for order in sys.modules['kit'].recipes:
        finish.build(order, out)
    if finish.sockets:
        with open(os.path.join(out, 'house_door_sockets.json'), 'w') as file:
            file.write(json.dumps(finish.sockets, indent='\t') + '\n')
