"""Joins the districts of content/world into the one file that the game reads, and checks what it promises.

The districts are written for people; the game gets plain lists. Short forms that are worked out here:
    "model": "town/bench"                      assets/models/town/bench.glb
    "rows": [[x, z, x, z, step, yaw], ...]     places_list, one place every step
    "belt": {count, from, to, seed, scale, room}     places_list, spread around the town off streets and houses
    "repeat": [[x, z, yaw], ...]               one place each, NAME_1, NAME_2 ...
"""
# reads: world/town.json world/town/*.json world/streets.json made/recipes/town/*.txt made/recipes/nature/*.txt
import json
import math
import random
import sys
from pathlib import Path

WORLD = Path(__file__).resolve().parents[2] / 'world'
DATA = WORLD.parents[1] / 'data'
PROMISED = """
Center/NPC_Point  Buildings/CityHall_032/CityHall_CheckPoint  Buildings/SuperMarket/Shop_checkpoint
Buildings/DealerShip/Spawns/1  Buildings/DealerShip/Spawns/15  Buildings/DealerShip/Dealer_CheckPoint/hablar
Buildings/DealerShip/Entrance/Parking_03_2  Buildings/DealerShip/Exit/Parking_03_2
Buildings/Gas_Station/Check_points/1  Buildings/GrainsFactory/Barn_022/Unloading_checkpoint
Buildings/SawMill/LoadingDock_checkpoint  Buildings/Workshop/Check_Point/1""".split()
KNOWN = {'name', 'kind', 'model', 'at', 'yaw_deg', 'scale', 'surface', 'collider', 'groups', 'settings', 'children', 'places_list'}


def rows(lines):
    """Places along lines, evenly spread so that the first and the last stand at their ends."""
    for x, z, to_x, to_z, step, yaw in lines:
        count = max(1, round(math.hypot(to_x - x, to_z - z) / step))
        for i in range(count + 1):
            yield [round(x + (to_x - x) * i / count, 2), round(z + (to_z - z) * i / count, 2), yaw, 1]


def distance(x, z, a, b):
    """From a point to the line from a to b."""
    dx, dz = b[0] - a[0], b[1] - a[1]
    t = max(0, min(1, ((x - a[0]) * dx + (z - a[1]) * dz) / (dx * dx + dz * dz or 1)))
    return math.hypot(x - a[0] - t * dx, z - a[1] - t * dz)


class Town:
    def __init__(self):
        self.roads = json.loads((WORLD / 'streets.json').read_text())
        self.ways = [w for kind in ('stone', 'dirt') for w in self.roads[kind]]
        self.taken = []  # x, z, radius of all buildings and of the trees planted so far
        self.faults = []

    def free(self, x, z, room):
        for way in self.ways:
            if 'rect' in way:
                x0, z0, x1, z1 = way['rect']
                if x0 - 3 < x < x1 + 3 and z0 - 3 < z < z1 + 3:
                    return False
            elif any(distance(x, z, a, b) < way['width'] / 2 + 4 for a, b in zip(way['points'], way['points'][1:])):
                return False
        return all(math.hypot(x - a, z - b) > r + room for a, b, r in self.taken)

    def belt(self, count, seed, scale, room=2.5, **band):
        dice, places = random.Random(seed), []
        for _ in range(count * 60):
            turn, out = dice.uniform(0, math.tau), math.sqrt(dice.uniform(band['from'] ** 2, band['to'] ** 2))
            x, z = out * math.cos(turn), out * math.sin(turn)
            if len(places) < count and self.free(x, z, room):
                self.taken.append((x, z, room * .8))
                places.append([round(x, 1), round(z, 1), round(dice.uniform(0, 360)), round(dice.uniform(*scale), 2)])
        return places

    def plain(self, place, where):
        """The place as the game reads it, without short forms; several if it repeats."""
        place = dict(place)
        if 'model' in place:
            place['model'] = f'assets/models/{place["model"]}.glb'
            if not (DATA / place['model']).exists():
                self.faults.append(f'{where}/{place["name"]}: {place["model"]} is missing')
        if 'rows' in place:
            place['places_list'] = list(rows(place.pop('rows')))
        if 'belt' in place:
            place['places_list'] = self.belt(**place.pop('belt'))
        repeat = place.pop('repeat', None)
        if strange := set(place) - KNOWN:
            self.faults.append(f'{where}/{place["name"]}: what is {", ".join(sorted(strange))}?')
        if 'children' in place:
            place['children'] = [c for child in place['children'] for c in self.plain(child, f'{where}/{place["name"]}')]
        if not repeat:
            return [place]
        return [{**place, 'name': f'{place["name"]}_{i}', 'at': [x, 0, z], 'yaw_deg': yaw} for i, (x, z, yaw) in enumerate(repeat, 1)]


def node(places, path):
    """The list of children at the end of a path of names; points are made where nothing stands yet."""
    for name in path.split('/'):
        found = next((p for p in places if p['name'] == name), None)
        if not found:
            found = {'name': name, 'kind': 'point'}
            places.append(found)
        places = found.setdefault('children', [])
    return places


def main(out):
    root, town = json.loads((WORLD / 'town.json').read_text()), Town()
    districts = [json.loads((WORLD / name).read_text()) for name in root['districts']]
    for district in districts:
        if district['under'].endswith('Buildings'):
            town.taken += [(p['at'][0], p['at'][2], 22 if p['name'] == 'DealerShip' else 11) for p in district['places']]
    places = root['places']
    for district in districts:
        for place in district['places']:
            node(places, district['under']).extend(town.plain(place, district['under']))
    lines = [way['points'] for kind in ('stone', 'dirt') for way in town.roads[kind] if 'points' in way]
    places.append({'name': 'Roads', 'kind': 'point', 'settings': {'service': 'roads', 'lines': lines}})
    layout = next(p for p in places if p['name'] == 'ManualLayout')
    layout['at'] = [0, root['ground'], 0]
    for path in PROMISED:
        here = layout['children'][0]['children']
        for name in path.split('/'):
            found = next((p for p in here if p['name'] == name), None)
            if not found:
                town.faults.append(f'Town/{path} is missing')
                break
            here = found.get('children', [])
    if town.faults:
        sys.exit('\n'.join(town.faults))
    target = Path(out) / 'world/town.json'
    target.parent.mkdir(parents=True)
    target.write_text(json.dumps({'places': places}, separators=(',', ':')).replace('{"name"', '\n{"name"') + '\n')


if __name__ == '__main__':
    main(sys.argv[1])
