"""Where the countryside's trees, bushes and tufts stand: groves with open meadows between, nothing in the way."""
import numpy as np
from _noise import layered

NATURE = 'assets/models/nature/'
# near_m is where a plant begins to fade, far_m where it is gone.
KINDS = [
    {'model': NATURE + 'Tree_02.glb', 'kind': 'tree', 'solid': True, 'near_m': 132, 'far_m': 150},
    {'model': NATURE + 'Tree_03.glb', 'kind': 'tree', 'solid': True, 'near_m': 132, 'far_m': 150},
    {'model': NATURE + 'Tree_04.glb', 'kind': 'tree', 'solid': True, 'near_m': 132, 'far_m': 150},
    {'model': NATURE + 'Tree_05.glb', 'kind': 'tree', 'solid': True, 'near_m': 132, 'far_m': 150},
    {'model': NATURE + 'Plant_01.glb', 'kind': 'plant', 'solid': False, 'near_m': 44, 'far_m': 64},
    {'model': NATURE + 'Plant_02.glb', 'kind': 'plant', 'solid': False, 'near_m': 44, 'far_m': 64},
    {'model': NATURE + 'Grass_03.glb', 'kind': 'grass', 'solid': False, 'near_m': 45, 'far_m': 70},
    {'model': NATURE + 'Grass_04.glb', 'kind': 'grass', 'solid': False, 'near_m': 45, 'far_m': 70},
]
ROW = np.dtype([('kind', '<u2'), ('none', '<u2'), ('x', '<f4'), ('y', '<f4'), ('z', '<f4'), ('yaw', '<f4'),
                ('scale', '<f4')])
GRASS = 0


def spread(dice, pitch):
    """One place in each square of the pitch, anywhere within its middle three quarters."""
    line = np.arange(-2040, 2036, pitch)
    x, z = (side.ravel() for side in np.meshgrid(line, line))
    return x + dice.uniform(.12, .88, x.size) * pitch, z + dice.uniform(.12, .88, x.size) * pitch


def plant(heights, slots, ways, water, from_town):
    dice, rows = np.random.RandomState(7), []
    steep = np.hypot(*np.gradient(heights, 4.0)) > .55
    grown = (slots == GRASS) & ~water & ~steep & (heights < 60) & (from_town > 186)
    near_way = sum(np.roll(ways, shift, axis) for axis in (0, 1) for shift in (-2, -1, 0, 1, 2)) > 0

    def place(pitch, chance, kinds, sizes, ground, group=1, reach=0):
        x, z = spread(dice, pitch)
        column, row = (np.rint((c + 2048) / 4).astype(int).clip(0, 1023) for c in (x, z))
        farms = (np.abs(np.abs(x) - 490) < 216) & (np.abs(np.abs(z) - 490) < 216)
        here = ground[row, column] & ~farms & (dice.uniform(size=x.size) < chance(x, z))
        made = np.zeros(here.sum() * group, ROW)
        made['x'], made['z'] = (np.repeat(c[here], group) + (dice.uniform(-reach, reach, made.size) if reach else 0) for c in (x, z))
        # bilinear, as the ground is drawn; a little sunk on slopes
        u, v = (made['x'] + 2048) / 4, (made['z'] + 2048) / 4
        i, j = u.astype(int).clip(0, 1022), v.astype(int).clip(0, 1022)
        u, v = u - i, v - j
        made['y'] = ((heights[j, i] * (1 - u) + heights[j, i + 1] * u) * (1 - v)
                     + (heights[j + 1, i] * (1 - u) + heights[j + 1, i + 1] * u) * v)
        made['kind'] = dice.choice(kinds, made.size)
        made['yaw'] = dice.uniform(0, 2 * np.pi, made.size)
        made['scale'] = dice.uniform(*sizes, made.size)
        rows.append(made)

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
    return np.concatenate(rows)
