#!/usr/bin/env python3
"""Each source includes only what its folder's CMakeLists.txt links, directly or through others, and no link leads back.

The linker alone would not notice: one program has it all.
"""
import re
import subprocess
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
GIVEN = re.compile(r'tillbrook_(?:library|program)\((\w+)([^)]*)\)')


def declared():
    """{folder: (its library's name, the names it links)}"""
    folders = {}
    for file in ROOT.glob('[!b]*/**/CMakeLists.txt'):
        folder = file.parent.relative_to(ROOT).as_posix()
        for name, rest in GIVEN.findall(file.read_text()):
            links = re.search(r'LINKS([^)]*?)(?:USES|$)', rest, re.S)
            known = folders.setdefault(folder, (name, set()))[1]
            known.update(links[1].split() if links else [], [name])
    return folders


def main():
    folders = {'base': ('base', {'base'}), **declared()}
    links = {name: known for name, known in folders.values()}

    def reachable(names):
        found, open_ends = set(), list(names)
        while open_ends:
            name = open_ends.pop()
            if name.startswith('$'):
                return set(links)  # the client puts all together
            if name not in found:
                found.add(name)
                open_ends += links.get(name, [])
        return found

    def home(path):
        return next((str(p) for p in Path(path).parents if str(p) in folders), None)

    wrong, seen = [], 0
    client = {name for name, known in links.items() if any(k.startswith('$') for k in known)}
    for name in set(links) - client:
        wrong += [f'{name} links {other}, which needs {name}' for other in links[name] - client - {name} if name in reachable([other])]
    for folder, (name, known) in folders.items():
        allowed = reachable(known)
        for file in [*(ROOT / folder).glob('**/*.cpp'), *(ROOT / folder).glob('**/*.h')]:
            path = file.relative_to(ROOT).as_posix()
            if home(path) != folder:
                continue
            for include in re.findall(r'^#include "([^"]+)"', file.read_text(), re.M):
                there = home(include)
                seen += there is not None
                if there and folders[there][0] not in allowed:
                    wrong.append(f'{path} includes {include}, but {folder}/CMakeLists.txt does not link {folders[there][0]}')
    if wrong or seen < 1000:
        sys.exit('\n'.join(wrong) or f'only {seen} includes found')


main()
