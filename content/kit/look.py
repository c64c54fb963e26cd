"""Builds the models of a recipe and draws them all in one picture; content/look starts it."""
import argparse
import os
import runpy
import sys

sys.path.insert(0, os.path.dirname(os.path.abspath(__file__)))
import bpy
import finish
import kit
import studio
from mathutils import Vector


def options():
    read = argparse.ArgumentParser()
    read.add_argument('recipe')
    read.add_argument('words', nargs='*')
    read.add_argument('--far', action='store_true')
    read.add_argument('--view', default='.5,-1,.45')
    read.add_argument('--ground', default='grass')
    read.add_argument('--width', type=float, default=0)
    return read.parse_intermixed_args(sys.argv[sys.argv.index('--') + 1:])


def wanted(order, words):
    return not words or any(w in order.path.split('/')[-1] for w in words)


def main():
    o = options()
    picture = next((w for w in o.words if w.endswith('.png')), 'look.png')
    words = [w for w in o.words if not w.endswith('.png')]
    bpy.ops.wm.read_factory_settings(use_empty=True)
    sys.path.insert(0, os.path.dirname(os.path.abspath(o.recipe)))
    runpy.run_path(o.recipe, run_name='__main__')
    groups = []
    for order in kit.recipes:
        if not wanted(order, words):
            continue
        things, name = finish.assemble(order), order.path.split('/')[-1]
        measure = finish.bounds(things)
        finish.fit(order, things, measure)
        box = finish.bounds(things)
        costs = [sum(map(finish.triangles, things))]
        groups.append(things)
        for detail in (finish.FAR_MANY if order.many else finish.FAR) if o.far else ():
            copy = finish.assemble(order, max(box[1] - box[0]) * detail)
            if not copy:
                break
            finish.fit(order, copy, finish.bounds(copy) if order.tall else measure)
            costs.append(sum(map(finish.triangles, copy)))
            groups.append(copy)
        print(f'{name}: {" / ".join(map(str, costs))} of {order.budget}, '
              f'{" x ".join(f"{d:.2f}" for d in box[1] - box[0])} m' +
              (f', moved by {" ".join(f"{-d / 2:.2f}" for d in (measure[0] + measure[1])[:2])} to its middle' if order.center else ''))
    studio.picture(groups, os.path.abspath(picture), Vector(map(float, o.view.split(','))), o.ground, o.width)


main()
