"""The one palette of everything that is made here, as sRGB."""

PALETTE = {
    'dark grass': '3f6b34', 'grass': '5d9443', 'light grass': '93c25c',
    'dark soil': '4a3020', 'soil': '6f4a2d', 'light soil': '96693f',
    'dark wood': '5b3d26', 'wood': '8c6239', 'light wood': 'c39257',
    'dark stone': '5f6468', 'stone': '8d9296', 'light stone': 'bfc3c2',
    'dark brick': '8a4030', 'brick': 'b85c3e', 'light brick': 'dc8f63',
    'dark plaster': 'cdbf9f', 'plaster': 'e8dcc0', 'light plaster': 'f8f1de',
    'blue': '355a73', 'red': 'a33d34', 'light red': 'd4684e',
    'dark water': '1f5c6e', 'water': '3a8fa0', 'light water': '8fd0cf',
    'dark gold': 'b9822a', 'gold': 'eab045', 'light gold': 'ffdb82',
    'dark pink': 'c97a72', 'pink': 'e5a093', 'light pink': 'f5c4b6',  # snouts, ears, blossoms
    'dark plum': '3d2244', 'plum': '6f3a78', 'light plum': 'a673ab',  # fruit alone wears these three rows
    'dark orange': 'b5531c', 'orange': 'e27a28', 'light orange': 'f6a850',
    'dark ripe red': '8e1f1c', 'ripe red': 'c42a22',
}


def rgb(name):
    """Three numbers from 0 to 1 of a palette name or of six hexadecimal digits."""
    digits = PALETTE.get(name, name)
    return tuple(int(digits[i:i + 2], 16) / 255 for i in (0, 2, 4))
