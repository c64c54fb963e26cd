"""A square of plain boxes, with an office for land: what stands when the town's own file is missing or damaged."""
import json
import sys
from pathlib import Path

GROUND, PLAZA = 6, 50
BUILDINGS = {  # place: boxes of name, size, middle, colour
    ('Plaza', 0, 0): [('Plaza', (PLAZA, .2, PLAZA), (0, .1, 0), (.85, .78, .65))],
    ('Ayuntamiento', 0, -28): [
        ('', (16, 8, 16), (0, 4, 0), (.78, .78, .82)), ('Torre', (8, 12, 8), (0, 10, 0), (.85, .85, .88)),
        ('Techo', (10, 1, 10), (0, 8.5, 0), (.2, .35, .65)), ('Puerta', (3, 4, 1), (0, 2, 8.1), (.4, .25, .15))],
    ('Mercado', 28, 0): [('', (20, 6, 12), (0, 3, 0), (.65, .45, .3)), ('Toldo', (22, 1, 14), (0, 6.5, 0), (.7, .2, .2))],
    ('Banco', -28, 0): [('', (12, 8, 12), (0, 4, 0), (.88, .82, .65)), ('Techo', (13, 1, 13), (0, 8.5, 0), (.5, .4, .2))],
    ('Posada', 0, 28): [('', (16, 7, 14), (0, 3.5, 0), (.7, .5, .35)), ('Techo', (17, 1, 15), (0, 7.5, 0), (.45, .25, .15)),
                        ('Chimenea', (1.5, 4, 1.5), (6, 3, 0), (.3, .2, .15))],
    ('Herreria', 0, -56): [('', (12, 6, 14), (0, 3, 0), (.45, .42, .4)), ('Techo', (13, 1, 15), (0, 6.5, 0), (.3, .2, .15)),
                           ('Chimenea', (1.2, 4, 1.2), (4, 4, 0), (.55, .3, .2))],
    ('Realtor', 22, -16): [('Office', (10, 7, 8), (0, 3.5, 0), (.35, .55, .42)), ('Sign', (6, 1.2, .2), (0, 6.2, 4.1), (.85, .72, .25))],
    **{('Fountain', x, z): [('', (3, .8, 3), (0, .4, 0), (.65, .65, .7)), ('Pilar', (.4, 1.6, .4), (0, 1.6, 0), (.5, .5, .55))]
       for x, z in ((15, 15), (-15, 15), (15, -15), (-15, -15))},
    **{('Lamp', x, z): [('Poste', (.3, 3.5, .3), (0, 1.75, 0), (.3, .2, .15)), ('Bulb', .35, (0, 3.6, 0), (1, .92, .55))]
       for x, z in ((20, 0), (-20, 0), (0, 20), (0, -20), (15, 15), (-15, 15), (15, -15), (-15, -15))},
    ('Monument', 0, -8): [('Pedestal', (2, 1, 2), (0, .5, 0), (.6, .55, .5)), ('Estatua', (.6, 4, .6), (0, 3, 0), (.75, .7, .6))],
}


def places():
    yield {'name': 'NewcomerPlace', 'kind': 'point', 'at': [0, GROUND, 17], 'yaw_deg': 180}
    for (name, x, z), boxes in BUILDINGS.items():
        children = [{'name': box, 'kind': 'plain', 'size': size, 'at': at, 'color': color} for box, size, at, color in boxes]
        place = {'name': name, 'kind': 'point', 'at': [x, GROUND, z], 'children': children}
        if name == 'Realtor':
            place['settings'] = {'service': 'city_hall'}
            children.append({'name': 'CityHall_CheckPoint', 'kind': 'point', 'at': [0, 0, 5]})
        yield place


target = Path(sys.argv[1]) / 'world/plain_square.json'
target.parent.mkdir(parents=True)
target.write_text(json.dumps({'places': list(places())}, separators=(',', ':')).replace('{"name"', '\n{"name"') + '\n')
