"""What was fitted by eye with build/workshop, as the game reads it: content/fitted becomes resources."""
# reads: fitted/*/*.json
import json
import shutil
import sys
from pathlib import Path

HOME = Path(__file__).resolve().parents[1] / 'fitted'
for table in sorted(HOME.glob('*/*.json')):
    if not isinstance(json.loads(table.read_text()), dict):
        sys.exit(f'{table} holds no object')
    to = Path(sys.argv[1]) / 'resources' / table.relative_to(HOME)
    to.parent.mkdir(parents=True, exist_ok=True)
    shutil.copyfile(table, to)
