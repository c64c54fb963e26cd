"""The people as their written files have them, dressed and posed, for pictures that Blender draws: portraits and the
welcome pictures. How the game itself shows them draws build/figures.
"""
import json
import math
import subprocess
import tempfile
from pathlib import Path

import bpy
import numpy as np
from mathutils import Matrix

np.bool = bool  # Blender 3.4's glTF importer still asks for it, newer numpy has dropped it

DATA = Path(__file__).resolve().parents[2] / "data/assets"
PLAYER, CLOTHES = DATA / "models/player", DATA / "models/clothes"
BODIES = {"man": PLAYER / "human_male_1.glb", "woman": PLAYER / "velmora_base/bodies/Superhero_Female_FullBody_3.glb"}
HAIR = {"man": {s: PLAYER / f"hair/hair_{s}.glb" for s in ("simple", "long", "buzzed", "brown")},
        "woman": {s: PLAYER / f"velmora_base/hairstyles/Hair_{s}.glb" for s in ("SimpleParted", "Long", "Buzzed")}}
CLIPS = [DATA / f"animations/velmora/{lib.lower()}/{lib}.glb" for lib in ("UAL1", "UAL2")]


def bring(path):
    """What a file adds to the scene: its skeleton, if any, and its meshes."""
    before = set(bpy.data.objects)
    with tempfile.NamedTemporaryFile(suffix=".glb") as plain:  # Blender cannot read packed files
        subprocess.run(["gltfpack", "-i", path, "-o", plain.name, "-noq", "-kn", "-km", "-kv", "-ac", "-af", "60"],
                       check=True,
                       stderr=subprocess.DEVNULL)
        bpy.ops.import_scene.gltf(filepath=plain.name)
    new = set(bpy.data.objects) - before
    for thing in [o for o in new if o.name.startswith("Icosphere") or "LOD" in o.name]:  # the importer's bone shape
        new.remove(thing)
        bpy.data.objects.remove(thing)
    rig = next((o for o in new if o.type == "ARMATURE"), None)
    return rig, sorted((o for o in new if o.type == "MESH"), key=lambda o: o.name)


def dress(body, hair=None, wear=(), tint=(.12, .06, .03), skin=None):
    """A figure with hair and clothes on one skeleton. Returns the skeleton and all its meshes."""
    rig, parts = bring(BODIES[body])
    hidden = {w.split("/")[0].replace("shirts", "shirt") for w in wear}
    for part in [p for p in parts if p.name.startswith("hide_when_") and any(f"_{kind}" in p.name for kind in hidden)]:
        parts.remove(part)
        bpy.data.objects.remove(part)
    if hair:
        file = HAIR[body][hair]
        for part in bring(file.with_stem(file.stem + "_hat") if any("hats" in str(w) for w in wear) else file)[1]:
            part.vertex_groups.new(name="Head").add(range(len(part.data.vertices)), 1, "REPLACE")
            part.modifiers.new("Skin", "ARMATURE").object = rig
            if body == "woman" and hair != "Long":
                part.data.transform(Matrix.Translation((0, .02, -.025)))
            parts.append(part)
    for file in wear:
        other, pieces = bring(CLOTHES / file)
        for piece in pieces:
            piece.parent = rig
            piece.modifiers[0].object = rig
            parts.append(piece)
        bpy.data.objects.remove(other)
    for part in parts:
        for material in part.data.materials:
            if "Hair" in material.name:
                dye(material, tint)
    return rig, parts


def give(figure, grip):
    """Puts a tool into the right hand as its record says."""
    rig, parts = figure
    record = json.loads((DATA / f"tools/{grip}.json").read_text())
    tool = bring(DATA.parent / record["model_path"])[1]
    size = max(max(t.dimensions) for t in tool)
    x, y, z = (math.radians(a) for a in record["rotation_deg"].values())
    turn = Matrix.Rotation(y, 4, "Y") @ Matrix.Rotation(x, 4, "X") @ Matrix.Rotation(z, 4, "Z")
    upright = Matrix.Rotation(-math.pi / 2, 4, "X")  # the file's axes, which Blender's importer has turned
    place = (rig.data.bones["RightHand"].matrix_local @ Matrix.Translation([*record["offset"].values()]) @ turn
             @ Matrix.Scale(record["target_cm"] / 100 / size, 4) @ upright)
    for part in tool:
        part.data.transform(place @ part.matrix_world)
        part.parent, part.matrix_world = None, Matrix()
        part.vertex_groups.new(name="RightHand").add(range(len(part.data.vertices)), 1, "REPLACE")
        part.modifiers.new("Skin", "ARMATURE").object = rig
    parts += tool
    return figure


def dye(material, colour):
    mix = next(n for n in material.node_tree.nodes if n.bl_idname in ("ShaderNodeMix", "ShaderNodeMixRGB"))
    spot = next(i for i in reversed(mix.inputs) if i.type == "RGBA" and not i.is_linked)
    spot.default_value = (*colour, 1)


def clips():
    found = {}
    for path in CLIPS:
        before = set(bpy.data.actions)
        rig, parts = bring(path)
        for action in set(bpy.data.actions) - before:
            action.use_fake_user = True
            found[action.name.split("_Rig")[0].split(".")[0]] = action
        for thing in [rig, *parts]:
            bpy.data.objects.remove(thing)
    return found


def freeze(rig, parts, action, percent, place, turn, scale):
    """A still copy of the figure at a moment of a clip."""
    rig.animation_data_create()
    rig.animation_data.action = action
    start, end = action.frame_range
    frame = start + (end - start) * percent / 100
    bpy.context.scene.frame_set(int(frame), subframe=frame % 1)
    scene_now = bpy.context.evaluated_depsgraph_get()
    for part in parts:
        mesh = bpy.data.meshes.new_from_object(part.evaluated_get(scene_now))
        still = bpy.data.objects.new("still", mesh)
        still.matrix_world = part.matrix_world
        bpy.context.collection.objects.link(still)
        still.location, still.scale, still.rotation_mode = place, (scale,) * 3, "XYZ"
        still.rotation_euler = (0, 0, math.radians(turn))


def plain(name, colour):
    material = bpy.data.materials.new(name)
    material.use_nodes = True
    material.node_tree.nodes["Principled BSDF"].inputs["Base Color"].default_value = (*colour, 1)
    material.node_tree.nodes["Principled BSDF"].inputs["Roughness"].default_value = 1
    return material


def light(high=1.05):
    """A warm sun and a blue sky; the sun stands lower the larger `high` is."""
    scene = bpy.context.scene
    bpy.ops.object.light_add(type="SUN", rotation=(high, .1, .45))
    sun = bpy.context.object.data
    sun.energy, sun.color, sun.angle = 4, (1, .9, .76), .03
    scene.world = bpy.data.worlds.new("sky")
    scene.world.use_nodes = True
    scene.world.node_tree.nodes["Background"].inputs[0].default_value = (.55, .72, .92, 1)
    scene.world.node_tree.nodes["Background"].inputs[1].default_value = .8
