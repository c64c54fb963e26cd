"""The fifteen rooms of the house kit: wall, floor and ceiling of one number belong together.

    from rooms import ROOMS
    room = ROOMS[5]   # the blue cottage

Who furnishes a room finds its woods and its one strong colour here.
"""
from dataclasses import dataclass


@dataclass
class Room:
    name: str
    outside: tuple   # how the street's side is built, and its colours: ('boards', colours)
    inside: tuple    # the same for the room's side: above, and the panel below: ('panel', above, below)
    trim: object     # corner posts, sills, door cases
    floor: tuple     # ('planks' | 'broad' | 'narrow' | 'deck' | 'ship' | 'tiles' | 'chequer' | 'flags' | 'parquet' | 'mat', colours)
    roof: tuple      # the ceiling from above: ('shingles' | 'straw' | 'slate' | 'tiles' | 'palm', colours)
    beams: object    # the ceiling from below
    accent: str      # one strong colour for doors, cloth and flowers
    motif: str = ''  # what its outside has beside colour: 'patch', 'garland', 'scallops', 'azulejos', 'dentils', 'zigzag', 'battens'


WHITE, CREAM = ('plaster', 'light plaster'), ('dark plaster', 'plaster')
PINE, OAK, DARK = ('wood', 'light wood'), ('dark wood', 'wood'), ('dark soil', 'dark wood')

ROOMS = {
    1: Room('cottage', ('plaster', [('plaster', 'light plaster')]), ('panel', CREAM, PINE), OAK,
            ('planks', ['light wood', 'wood', 'light wood']), ('shingles', ['brick', 'light brick', 'brick']), OAK, 'light red', 'patch'),
    2: Room('log cabin', ('logs', ['light wood/wood', 'wood/light wood/wood', 'wood/light soil']), ('boards', ['light wood/wood', 'light wood/wood/wood', 'light wood/light soil'], None), OAK,
            ('broad', ['wood', 'light soil', 'wood']), ('shingles', ['dark wood', 'wood', 'soil']), PINE, 'dark grass'),
    3: Room('brick house', ('bricks', ['brick', 'brick/light brick', 'brick/dark brick']), ('panel', WHITE, WHITE), WHITE,
            ('chequer', ['light plaster', 'dark brick']), ('slate', ['dark stone', 'blue/dark stone', 'stone']), WHITE, 'blue'),
    4: Room('half-timbered inn', ('timber', [CREAM]), ('panel', ('dark plaster', 'dark plaster'), OAK), DARK,
            ('narrow', ['dark wood', 'soil', 'dark wood']), ('straw', ['dark gold', 'gold', 'dark gold']), DARK, 'gold'),
    5: Room('blue cottage', ('clapboards', ['blue/light water', 'water/light water', 'blue/light water']), ('panel', ('light water/light plaster', 'light plaster'), WHITE),
            WHITE, ('ship', ['light wood', 'light wood/light wood/plaster']), ('shingles', ['stone', 'light stone', 'stone']), WHITE, 'light gold'),
    6: Room('fieldstone house', ('stones', ['stone', 'light stone', 'dark stone', 'light soil/light stone']), ('plaster', WHITE, None), PINE,
            ('flags', ['light stone', 'stone', 'light stone']), ('slate', ['dark stone', 'stone', 'dark stone']), OAK, 'light grass'),
    7: Room('red farmhouse', ('boards', ['red', 'dark brick', 'red']), ('boards', ['light wood', 'light wood/light wood/plaster', 'light wood'], None), WHITE,
            ('deck', ['light soil', 'light wood', 'light soil']), ('shingles', ['dark stone', 'dark wood/dark stone']), PINE, 'light plaster'),
    8: Room('garden house', ('plaster', [('light grass/plaster', 'light grass/light plaster')]), ('panel', ('light plaster', 'light grass/light plaster'), ('grass', 'light grass')),
            WHITE, ('tiles', ['light brick', 'brick', 'light brick']), ('tiles', ['light brick', 'brick', 'light orange/light brick']), PINE, 'pink', 'garland'),
    9: Room('tiled house', ('tiles', ['light plaster', 'light plaster', 'plaster', 'light water/light plaster', 'light water']), ('tiles', ['light plaster', 'light water/light plaster', 'light plaster'], None), ('dark water', 'water'),
            ('tiles', ['light water', 'light plaster', 'water']), ('tiles', ['dark water', 'water', 'dark water']), WHITE, 'water'),
    10: Room('rose house', ('plaster', [('pink', 'light pink')]), ('panel', ('light pink', 'light plaster'), WHITE), WHITE,
             ('parquet', ['light wood', 'light soil']), ('shingles', ['light red', 'red', 'light red']), WHITE, 'dark pink', 'scallops'),
    11: Room('town office', ('clapboards', ['light stone', 'stone/light stone', 'light stone']), ('panel', ('dark grass/dark water', 'grass/water'), ('soil', 'light soil')),
             ('dark stone', 'dark stone'), ('parquet', ['soil', 'light soil']), ('slate', ['blue', 'dark water', 'blue']), ('soil', 'light soil'), 'gold', 'dentils'),
    12: Room('sunny house', ('plaster', [('gold/light plaster', 'light gold/light plaster')]), ('panel', ('light gold/light plaster', 'light plaster'), ('blue', 'water')),
             ('blue', 'water'), ('tiles', ['light orange/light brick', 'light brick', 'orange/light brick']), ('tiles', ['orange/brick', 'light brick', 'brick']), PINE, 'water', 'azulejos'),
    13: Room('bamboo hut', ('bamboo', ['light gold/light wood', 'light wood', 'light gold/light grass']), ('weave', ['light wood', 'light gold/light wood'], None),
             ('wood', 'light wood'), ('mat', ['light gold/light wood', 'dark gold/light wood']), ('palm', ['light soil', 'dark gold', 'light wood']), PINE, 'light grass'),
    14: Room('plum villa', ('clapboards', ['plum/stone', 'plum/light stone/stone', 'plum/stone']), ('panel', ('light plum/light plaster', 'light plum/light plaster'), ('dark plum/dark stone', 'plum/stone')),
             ('light gold/light plaster', 'light plaster'), ('parquet', ['dark wood', 'wood']), ('scales', ['dark plum', 'dark plum/dark stone', 'blue']), DARK, 'light gold', 'zigzag'),
    15: Room('castle', ('blocks', ['light stone', 'stone', 'light stone/dark plaster']), ('blocks', ['light stone', 'light stone/dark plaster'], None),
             ('dark stone', 'stone'), ('flags', ['stone', 'dark stone', 'stone']), ('slate', ['dark stone', 'dark ripe red/dark stone', 'dark stone']), DARK, 'ripe red'),
}
