"""Writes finished objects as one packed .glb: positions, normals and colors, a node for each object."""
import json
import os
import shutil
import struct
import subprocess

import numpy as np

MATERIALS = {
    'paint': {'pbrMetallicRoughness': {'metallicFactor': 0, 'roughnessFactor': .9}, 'extras': {'grain': True}},
    'leaves': {'pbrMetallicRoughness': {'metallicFactor': 0, 'roughnessFactor': .9}, 'extras': {'grain': True}, 'doubleSided': True},
    'glow': {'pbrMetallicRoughness': {'metallicFactor': 0, 'roughnessFactor': .9}, 'extras': {'night_glow': [1, .86, .6]},
             'doubleSided': True},
    'glass': {'pbrMetallicRoughness': {'metallicFactor': 0, 'roughnessFactor': .3, 'baseColorFactor': [1, 1, 1, .3]},
              'alphaMode': 'BLEND', 'doubleSided': True},
}
FLOAT, SHORT = 5126, 5123


def upright(rows):
    """Blender's axes to the file's: y up, front +z."""
    rows = np.asarray(rows, np.float32).reshape(-1, 3)
    return np.stack([rows[:, 0], rows[:, 2], -rows[:, 1]], axis=1)


def geometry(thing):
    """Triangles, positions, normals and colors of a Blender mesh."""
    mesh = thing.data
    mesh.calc_loop_triangles()
    corners = np.empty(len(mesh.loop_triangles) * 3, np.int32)
    mesh.loop_triangles.foreach_get('vertices', corners)
    places, colors = np.empty(len(mesh.vertices) * 3, np.float32), np.empty(len(mesh.vertices) * 4, np.float32)
    mesh.vertices.foreach_get('co', places)
    mesh.color_attributes['Color'].data.foreach_get('color', colors)
    return corners, upright(places), upright(list(thing['normals'])), colors.reshape(-1, 4)


def write(path, things, scale=1, yaw=0):
    """`things` are pairs of node name and object. Sizes are divided by `scale` and all is turned back by `yaw` degrees;
    the game's catalog puts both on again."""
    sin, cos = np.sin(np.radians(yaw)), np.cos(np.radians(yaw))
    turned = np.array([[cos, 0, sin], [0, 1, 0], [-sin, 0, cos]], np.float32)  # rows times this turn by -yaw
    scale = np.broadcast_to(np.asarray(scale, np.float32), 3)
    gltf = {'asset': {'version': '2.0'}, 'scene': 0, 'scenes': [{'nodes': list(range(len(things)))}],
            'nodes': [], 'meshes': [], 'materials': [], 'accessors': [], 'bufferViews': []}
    blob, materials = bytearray(), []

    def accessor(rows, kind, shape, target, **bounds):
        gltf['bufferViews'].append({'buffer': 0, 'byteOffset': len(blob), 'byteLength': rows.nbytes, 'target': target})
        gltf['accessors'].append({'bufferView': len(gltf['bufferViews']) - 1, 'componentType': kind, 'type': shape,
                                  'count': len(rows), **bounds})
        blob.extend(rows.tobytes() + bytes(-rows.nbytes % 4))
        return len(gltf['accessors']) - 1

    for name, thing in things:
        corners, places, normals, colors = geometry(thing)
        if yaw:
            places, normals = places @ turned, normals @ turned
        places, normals = places / scale, normals * scale / np.linalg.norm(normals * scale, axis=1, keepdims=True)
        assert len(places) < 65536, f'{name} is far too heavy'
        kind = thing.data.materials[0].name
        if kind not in materials:
            materials.append(kind)
            gltf['materials'].append({'name': kind, **MATERIALS[kind]})
        attributes = {
            'POSITION': accessor(places.astype(np.float32), FLOAT, 'VEC3', 34962,
                                 min=places.min(axis=0).tolist(), max=places.max(axis=0).tolist()),
            'NORMAL': accessor(normals.astype(np.float32), FLOAT, 'VEC3', 34962),
            'COLOR_0': accessor(colors, FLOAT, 'VEC4', 34962)}
        indices = accessor(corners.astype(np.uint16), SHORT, 'SCALAR', 34963)
        gltf['meshes'].append({'name': name, 'primitives': [
            {'attributes': attributes, 'indices': indices, 'material': materials.index(kind)}]})
        node = {'name': name, 'mesh': len(gltf['meshes']) - 1}
        if thing.location.length > 0:
            node['translation'] = (upright([thing.location])[0] @ turned / scale).tolist()
        gltf['nodes'].append(node)
    gltf['buffers'] = [{'byteLength': len(blob)}]
    text = json.dumps(gltf).encode()
    text += b' ' * (-len(text) % 4)
    os.makedirs(os.path.dirname(path), exist_ok=True)
    with open(path, 'wb') as file:
        file.write(struct.pack('<4sII', b'glTF', 2, 28 + len(text) + len(blob)))
        file.write(struct.pack('<I4s', len(text), b'JSON') + text + struct.pack('<I4s', len(blob), b'BIN\0') + blob)
    pack(path)


def pack(path, *options):
    """Packs a .glb in place. Names, materials and every attribute stay; positions stay in plain metres, so that
    no node carries a scale."""
    packer = shutil.which('gltfpack')
    assert packer, 'gltfpack is missing: run content/install'
    packed = path + '.packed.glb'
    subprocess.run([packer, '-i', path, '-o', packed, '-cc', '-vpf', '-vp', '16', '-kn', '-km', '-ke', '-kv', *options],
                   check=True)
    os.replace(packed, path)
