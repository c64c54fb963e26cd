"""The game's fonts, taken from Debian's packages, with their licences.

Quicksand for windows, HUD and signs: its medium weight is the regular one, since the thin strokes of the
lighter ones vanish at 9 px. Libertine's semibold italic for the lobby's headline. What neither has (arrows,
stars, ticks, other alphabets) comes from a small part of DejaVu Sans.
"""
import shutil
import sys
from pathlib import Path

from fontTools import subset
from fontTools.ttLib import TTFont

FONTS = Path('/usr/share/fonts')
COPIED = {
    'ui_regular.ttf': FONTS / 'truetype/quicksand/Quicksand-Medium.ttf',
    'ui_bold.ttf': FONTS / 'truetype/quicksand/Quicksand-Bold.ttf',
    'headline_italic.ttf': FONTS / 'opentype/linux-libertine/LinLibertine_RZI.otf',
}
LICENCES = {'quicksand': 'fonts-quicksand', 'libertine': 'fonts-linuxlibertine', 'dejavu': 'fonts-dejavu-core'}
SIGNS = '×·•–—−…→←⟵⟶‹›★✓✗₂¡¿\u202f'  # every text may hold these
RANGES = [(0x20, 0x24f), (0x2b0, 0x2ff), (0x370, 0x3ff), (0x400, 0x4ff), (0x1e00, 0x1eff), (0x2000, 0x20bf),
          (0x2100, 0x22ff), (0x2500, 0x27bf)]


def write_fallback(path):
    font = TTFont(FONTS / 'truetype/dejavu/DejaVuSans.ttf', recalcTimestamp=False)
    options = subset.Options(layout_features=['kern', 'mark', 'mkmk', 'ccmp'], hinting=False, notdef_outline=True)
    options.drop_tables += ['FFTM']  # the editor's own notes
    cut = subset.Subsetter(options)
    cut.populate(unicodes=[c for a, b in RANGES for c in range(a, b + 1)] + [ord(c) for c in SIGNS])
    cut.subset(font)
    missing = [c for c in SIGNS if ord(c) not in font.getBestCmap()]
    if missing:
        sys.exit(f'The fallback font lacks {missing}')
    font.save(path)


out = Path(sys.argv[1]) / 'assets/fonts'
out.mkdir(parents=True)
for name, source in COPIED.items():
    shutil.copyfile(source, out / name)
write_fallback(out / 'fallback.ttf')
for name, package in LICENCES.items():
    shutil.copyfile(f'/usr/share/doc/{package}/copyright', out / f'licence_{name}.txt')
