#!/usr/bin/python3
"""Makes words.ogg, ten seconds of speech for scripts that talk: needs espeak-ng and oggenc."""
import subprocess
from pathlib import Path

WORDS = ('Buenos días, vecino. Hoy sembré trigo junto al molino, y mañana llevo los tomates al mercado. '
         '¿Me prestas tu tractor un rato? Te lo devuelvo con el tanque lleno.')
HERE = Path(__file__).parent
speech = subprocess.run(['espeak-ng', '-v', 'es', '-s', '150', '--stdout', WORDS], check=True, capture_output=True).stdout
subprocess.run(['oggenc', '-Q', '-q', '5', '-s', '1', '-o', HERE / 'words.ogg', '-'], input=speech, check=True)
