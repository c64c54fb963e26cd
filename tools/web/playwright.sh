#!/usr/bin/env bash
# Installs what steers the browser, once, outside the tree, and prints the folder.
set -eu
kept="${XDG_CACHE_HOME:-$HOME/.cache}/tillbrook/playwright"
if [ ! -d "$kept/node_modules/playwright-core" ]; then
  mkdir -p "$kept"
  npm install --prefix "$kept" --no-fund --no-audit playwright-core@1.66.1 >&2
fi
echo "$kept"
