"""Gradient noise over arrays of points, the same for the same seed on every machine."""
import numpy as np


def gradient_noise(x, z, seed):
    """Smooth noise of about -1 to 1 with one bump per unit."""
    dice = np.random.RandomState(seed)
    order = np.concatenate([dice.permutation(256)] * 2)
    turns = dice.uniform(0, 2 * np.pi, 256)
    cell_x, cell_z = np.floor(x).astype(int), np.floor(z).astype(int)
    u, v = x - cell_x, z - cell_z

    def corner(i, j):
        turn = turns[order[order[(cell_x + i) & 255] + ((cell_z + j) & 255)]]
        return np.cos(turn) * (u - i) + np.sin(turn) * (v - j)

    fade_u, fade_v = (t ** 3 * (t * (t * 6 - 15) + 10) for t in (u, v))
    low = corner(0, 0) + (corner(1, 0) - corner(0, 0)) * fade_u
    high = corner(0, 1) + (corner(1, 1) - corner(0, 1)) * fade_u
    return (low + (high - low) * fade_v) * 1.5


def layered(x, z, seed, frequency, octaves, gain):
    """A sum of octaves, each twice as fine and `gain` as strong, kept within about -1 to 1."""
    total = sum(gain ** i * gradient_noise(x * frequency * 2 ** i, z * frequency * 2 ** i, seed + i)
                for i in range(octaves))
    return total / sum(gain ** i for i in range(octaves))
