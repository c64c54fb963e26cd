"""Reads the finished .glb files back for pictures: what is drawn is what the game gets."""
import json
import os
import shutil
import struct
import subprocess
import tempfile

import bpy
import numpy as np
from finish import material

KINDS = {5120: np.int8, 5121: np.uint8, 5122: np.int16, 5123: np.uint16, 5125: np.uint32, 5126: np.float32}
WIDTHS = {'SCALAR': 1, 'VEC2': 2, 'VEC3': 3, 'VEC4': 4}


def unpacked(path):
    with tempfile.NamedTemporaryFile(suffix='.glb') as plain:
        subprocess.run([shutil.which('gltfpack'), '-i', path, '-o', plain.name, '-noq', '-kn', '-km', '-kv'], check=True,
                       stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)
        data = open(plain.name, 'rb').read()
    size = struct.unpack_from('<I', data, 12)[0]
    return json.loads(data[20:20 + size]), data[28 + size:]


def rows(gltf, blob, index):
    accessor = gltf['accessors'][index]
    view = gltf['bufferViews'][accessor['bufferView']]
    kind, width = np.dtype(KINDS[accessor['componentType']]), WIDTHS[accessor['type']]
    stride = view.get('byteStride', kind.itemsize * width)
    start = view.get('byteOffset', 0) + accessor.get('byteOffset', 0)
    raw = np.lib.stride_tricks.as_strided(np.frombuffer(blob, np.uint8, offset=start), (accessor['count'], kind.itemsize * width),
                                          (stride, 1))
    values = np.ascontiguousarray(raw).view(kind).astype(np.float64)
    if accessor.get('normalized'):
        values /= np.iinfo(kind).max
    return values


def read(path):
    """One Blender mesh in the kit's axes, with all parts of the model at their finest."""
    gltf, blob = unpacked(path)
    places, colors, normals, faces, glowing = [], [], [], [], []
    for node in gltf['nodes']:
        if 'mesh' not in node or '_LOD' in node.get('name', ''):
            continue
        for part in gltf['meshes'][node['mesh']]['primitives']:
            first = sum(map(len, places))
            spots = rows(gltf, blob, part['attributes']['POSITION']) + node.get('translation', (0, 0, 0))
            places.append(spots[:, (0, 2, 1)] * (1, -1, 1))
            colors.append(rows(gltf, blob, part['attributes']['COLOR_0']))
            normals.append(rows(gltf, blob, part['attributes']['NORMAL'])[:, (0, 2, 1)] * (1, -1, 1))
            corners = rows(gltf, blob, part['indices']).astype(int).reshape(-1, 3) + first
            faces.append(corners)
            glowing += [gltf['materials'][part['material']]['name'] == 'glow'] * len(corners)
    mesh = bpy.data.meshes.new(os.path.basename(path))
    mesh.from_pydata(np.concatenate(places).tolist(), [], np.concatenate(faces).tolist())
    layer = mesh.color_attributes.new('Color', 'FLOAT_COLOR', 'POINT')
    layer.data.foreach_set('color', np.concatenate(colors).ravel())
    mesh.color_attributes.render_color_index = 0
    mesh.polygons.foreach_set('use_smooth', [True] * len(mesh.polygons))
    mesh.use_auto_smooth = True
    mesh.normals_split_custom_set_from_vertices(np.concatenate(normals).tolist())
    mesh.materials.append(material('leaves'))
    mesh.materials.append(material('glow'))
    mesh.polygons.foreach_set('material_index', glowing)
    return mesh
