"""The prize machine in small: three reels under a red roof, and a lever."""
from drawing import box, curve, disc, poly


def reels(d):
    d.add(curve([(78, 66), (88, 62), (89, 34)], closed=False), 'stone', line=6)
    d.add(disc(89, 30, 8), 'light red')
    d.add(box(5, 22, 76, 70, 8), 'wood')
    for x, colour in ((10, 'light red'), (33, 'gold'), (56, '7fd8b0')):
        d.add(box(x, 34, 20, 50, 4), 'f6efda')
        d.add(disc(x + 10, 59, 9), colour, rim=False)
    d.add(poly([(2, 28), (12, 10), (74, 10), (84, 28)], 5), 'light red')
    for x in (23, 43, 63):
        d.add(disc(x, 19.5, 3.6), 'light gold', rim=False)
