"""Where the valley's water lies: lake, pond, and the river that falls evenly from one to the other."""
import numpy as np

LAKE, LAKE_LEVEL = (1200, -1000, 450), 3.4  # x, z, radius; levels as the game fits them to this ground
POND, POND_LEVEL = (60, -220, 58), 5.93
SHORES = 58, 1356  # metres of the river's line at which it leaves the pond and reaches the lake
RIVER, RIVER_WIDTH, RIVER_BANK = [(60, -220), (140, -340), (180, -520), (220, -700), (480, -820), (820, -920), (1200, -1000)], 24, 7


def along_river(x, z):
    """For every point: how far the river's middle is, and how high its water stands there."""
    lengths = [np.hypot(bx - ax, bz - az) for (ax, az), (bx, bz) in zip(RIVER, RIVER[1:])]
    away, gone, before = np.full(x.shape, np.inf), np.zeros(x.shape), 0
    for (ax, az), (bx, bz), length in zip(RIVER, RIVER[1:], lengths):
        along = np.clip(((x - ax) * (bx - ax) + (z - az) * (bz - az)) / length ** 2, 0, 1)
        here = np.hypot(x - ax - along * (bx - ax), z - az - along * (bz - az))
        gone, away = np.where(here < away, before + along * length, gone), np.minimum(here, away)
        before += length
    return away, np.interp(gone, SHORES, (POND_LEVEL, LAKE_LEVEL))


def surface(x, z):
    """How high the water stands; not a number where there is none. It is hidden wherever the ground lies higher."""
    away, level = along_river(x, z)
    level = np.where(away < RIVER_WIDTH * .58, level, np.nan)
    for (px, pz, radius), own in ((LAKE, LAKE_LEVEL), (POND, POND_LEVEL)):
        level = np.where(np.hypot(x - px, z - pz) < radius, np.fmax(level, own), level)
    return level
