"""Where the countryside's trees, bushes and tufts stand: groves with open meadows between, nothing in the way."""
import numpy as np
from _noise import layered
from _water import surface
from scipy.spatial import cKDTree

NATURE, STONES = 'assets/models/nature/', 'assets/On_build/decoration/vegetation/'
# Where each sort is gone and over how many metres it fades before that; then the same on weak machines.
RANGES = {'tree': (150, 18, 120, 12), 'plant': (64, 20, 52, 14), 'grass': (70, 25, 52, 14), 'palm': (150, 18, 120, 12),
          'cactus': (120, 18, 90, 12), 'beach_detail': (40, 20, 28, 14), 'rock': (150, 18, 120, 12)}


def sort(kind, *names, folder=NATURE):
    """Rows of the table of plants. One bumps into trunks and rocks."""
    far, fade, weak_far, weak_fade = RANGES[kind]
    return [{'model': f'{folder}{name}.glb', 'kind': kind, 'solid': kind in ('tree', 'palm', 'cactus', 'rock'), 'near_m': far - fade, 'far_m': far,
             'weak_near_m': weak_far - weak_fade, 'weak_far_m': weak_far} for name in names]


KINDS = [*sort('tree', 'Tree_02', 'Tree_03', 'Tree_04', 'Tree_05'), *sort('plant', 'Plant_01', 'Plant_02'), *sort('grass', 'Grass_03', 'Grass_04'),
         *sort('rock', 'Rock_02', 'Rock_03', 'Rock_04', 'Stump_01'), *sort('rock', *(f'BigRock_0{i}' for i in range(1, 6)), folder=STONES),
         *sort('palm', 'Palm_01', 'Palm_02'), *sort('cactus', 'Cactus_01', 'Cactus_02', 'Cactus_03'), *sort('plant', 'DryBush_01', 'Reed_01'),
         *sort('beach_detail', 'Shells_01')]
ROW = np.dtype([('kind', '<u2'), ('none', '<u2'), ('x', '<f4'), ('y', '<f4'), ('z', '<f4'), ('yaw', '<f4'),
                ('scale', '<f4')])
GRASS, SAND, CLIFF, ROCK, CANYON = 0, 3, 4, 5, 8


def numbers(*names):
    """The rows of KINDS whose models begin so."""
    return [i for i, kind in enumerate(KINDS) if kind['model'].split('/')[-1].startswith(names)]


def spread(dice, pitch):
    """One place in each square of the pitch, anywhere within its middle three quarters."""
    line = np.arange(-2040, 2036, pitch)
    x, z = (side.ravel() for side in np.meshgrid(line, line))
    return x + dice.uniform(.12, .88, x.size) * pitch, z + dice.uniform(.12, .88, x.size) * pitch


def apart(made, rows, room):
    """Those that keep so many metres from all solid ones before them."""
    others = np.concatenate(rows)
    others = others[np.isin(others['kind'], [i for i, kind in enumerate(KINDS) if kind['solid']])]
    away = cKDTree(np.stack((others['x'], others['z']), 1)).query(np.stack((made['x'], made['z']), 1))[0]
    return made[away > room]


def stand(plants, heights):
    """Puts them on the ground: bilinear, as it is drawn. Stones on a slope lie in it, or their lower edge would hang."""
    u, v = (plants['x'] + 2048) / 4, (plants['z'] + 2048) / 4
    i, j = u.astype(int).clip(0, 1022), v.astype(int).clip(0, 1022)
    u, v = u - i, v - j
    plants['y'] = ((heights[j, i] * (1 - u) + heights[j, i + 1] * u) * (1 - v)
                   + (heights[j + 1, i] * (1 - u) + heights[j + 1, i + 1] * u) * v)
    slope = np.hypot(heights[j, i + 1] - heights[j, i], heights[j + 1, i] - heights[j, i]) / 4
    wide = np.select([np.isin(plants['kind'], numbers('BigRock')), np.isin(plants['kind'], numbers('Rock'))], [3.4, .6], 0)
    plants['y'] -= slope * wide * plants['scale']
    return plants


def plant(heights, slots, ways, water, from_town):
    dice, rows = np.random.RandomState(7), []
    steep = np.hypot(*np.gradient(heights, 4.0)) > .55
    dry_land = ~water & ~steep & (from_town > 186)
    grown = (slots == GRASS) & dry_land & (heights < 60)
    near_way = sum(np.roll(ways, shift, axis) for axis in (0, 1) for shift in (-2, -1, 0, 1, 2)) > 0

    def place(pitch, chance, kinds, sizes, ground, group=1, reach=0, room=0):
        """`room` keeps metres free around what has been placed before."""
        x, z = spread(dice, pitch)
        column, row = (np.rint((c + 2048) / 4).astype(int).clip(0, 1023) for c in (x, z))
        farms = (np.abs(np.abs(x) - 490) < 216) & (np.abs(np.abs(z) - 490) < 216)
        here = ground[row, column] & ~farms & (dice.uniform(size=x.size) < chance(x, z))
        # Drawn for every square, used or not: what is dug in one place moves no tree in another.
        drawn = {'kind': dice.choice(kinds, (x.size, group)), 'yaw': dice.uniform(0, 2 * np.pi, (x.size, group)),
                 'scale': dice.uniform(*sizes, (x.size, group)), 'x': dice.uniform(-reach, reach, (x.size, group)) + x[:, None],
                 'z': dice.uniform(-reach, reach, (x.size, group)) + z[:, None]}
        made = np.zeros(here.sum() * group, ROW)
        for name, values in drawn.items():
            made[name] = values[here].ravel()
        rows.append(apart(made, rows, room) if room else made)

    def grove(x, z):
        return np.clip(layered(x, z, 21, .0065, 3, .5) * 3.2 - .35, 0, 1)

    def far_thinned(x, z):  # few ever walk beyond the farms
        return np.clip(1.6 - np.hypot(x, z) / 1500, .3, 1)

    open_ground = grown & ~near_way
    place(10, lambda x, z: .035 + .62 * grove(x, z) * far_thinned(x, z), [0, 0, 1, 2, 3], (.8, 1.2), open_ground)
    place(11, lambda x, z: (.10 + .40 * grove(x, z)) * far_thinned(x, z), [4, 5, 5], (.7, 1.15), open_ground)
    # Low tufts stand in close patches, with open grass between.
    place(7, lambda x, z: np.clip(layered(x, z, 33, .045, 2, .5) * 2.4 + .45, .1,
                                  .9) * np.clip(1.9 - np.hypot(x, z) / 480, .012, 1),
          [6, 6, 7], (.45, .85), grown & ~near_way, group=6, reach=1.3)

    # Stones lie where the woods thin out; the big ones mostly toward the mountains.
    place(46, lambda x, z: .16 * far_thinned(x, z), numbers('Rock', 'Stump'), (.75, 1.7), open_ground, room=2.5)
    place(90, lambda x, z: .05 + .16 * (np.hypot(x, z) > 1000), numbers('BigRock'), (.45, .95), open_ground, room=5)

    # The desert: cacti by themselves, palms in close company with sand all around.
    line = np.arange(1024) * 4.0 - 2048
    desert = dry_land & np.isin(slots, (SAND, CANYON)) & (np.hypot(line + 1500, line[:, None] - 1300) < 860)

    def oasis(x, z):
        return np.clip(layered(x, z, 77, .009, 2, .5) * 8 - 2.6, 0, .55)

    place(9, oasis, numbers('Palm'), (.8, 1.25), desert)
    place(17, lambda x, z: .4 + 0 * x, numbers('Cactus'), (.7, 1.4), desert, room=3)
    place(12, lambda x, z: .22 + .6 * oasis(x, z), numbers('DryBush'), (.7, 1.3), desert)
    place(60, lambda x, z: .25 + 0 * x, numbers('BigRock', 'Rock'), (.5, 1.1), desert & (slots == CANYON), room=5)

    # The lake's beach, and its edge.
    beach = (slots == SAND) & ~steep & (np.hypot(line - 1200, line[:, None] + 1000) < 520)
    place(26, lambda x, z: .35 + 0 * x, numbers('Palm'), (.75, 1.1), beach & (heights > 4) & (heights < 5.2))
    place(13, lambda x, z: .3 + 0 * x, numbers('Shells'), (.8, 1.5), beach & (heights > 3.5) & (heights < 4.6))
    place(5, lambda x, z: np.clip(layered(x, z, 91, .03, 2, .5) * 5, 0, .9), numbers('Reed'), (.7, 1.15), beach & (heights > 2.8) & (heights < 3.5))

    # Reeds in the shallows of river and pond, in clumps with open water between.
    depth = surface(*np.meshgrid(line, line)) - heights
    shallows = (depth > -.04) & (depth < .4) & (np.hypot(line - 1200, line[:, None] + 1000) > 520)
    place(4, lambda x, z: np.clip(layered(x, z, 92, .045, 2, .5) * 5 - .3, 0, .8), numbers('Reed'), (.65, 1.1), shallows)

    # Pines climb the mountains, ever thinner, among fallen stones and tufts.
    slopes = np.isin(slots, (CLIFF, ROCK)) & ~steep & (from_town > 700)
    place(15, lambda x, z: .08 + .55 * grove(x, z), numbers('Tree_04'), (.55, .95), slopes & (heights < 58))
    place(24, lambda x, z: .3 + 0 * x, numbers('Rock', 'BigRock'), (.5, 1.2), slopes, room=4)
    place(11, lambda x, z: .22 + 0 * x, numbers('Plant_02', 'Grass_03'), (.6, 1), slopes & (heights < 70))
    return stand(np.concatenate(rows), heights)
