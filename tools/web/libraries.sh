#!/usr/bin/env bash
# Builds the libraries of the browser's build from Debian's source packages, once, and keeps them outside the tree.
# Prints the folder where they lie.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
kept="${XDG_CACHE_HOME:-$HOME/.cache}/tillbrook/web-libraries"
recipe=$(cat "$here/libraries.sh" "$here/libraries/CMakeLists.txt" | sha256sum)
if [ "$(cat "$kept/done" 2>/dev/null)" = "$recipe" ]; then
  echo "$kept"
  exit 0
fi

as_root=""
[ "$(id -u)" = 0 ] || as_root="sudo"
if ! apt-get source --print-uris simdjson >/dev/null 2>&1; then
  # The machine's own list once more, for sources.
  for list in /etc/apt/sources.list.d/debian.sources /etc/apt/sources.list; do
    [ -s "$list" ] || continue
    case "$list" in
      *.sources) sed 's/^Types: deb$/Types: deb-src/' "$list" | $as_root tee /etc/apt/sources.list.d/tillbrook-sources.sources >/dev/null ;;
      *) sed -n 's/^deb /deb-src /p' "$list" | $as_root tee /etc/apt/sources.list.d/tillbrook-sources.list >/dev/null ;;
    esac
    break
  done
  $as_root apt-get update -q >/dev/null
fi

work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
cd "$work"
echo "Building the browser's libraries (once)" >&2
for package in simdjson bullet freetype meshoptimizer sqlite3 libsodium mpg123 libogg libvorbis; do
  mkdir "$package"
  (cd "$package" && apt-get source --download-only --tar-only "$package" >/dev/null 2>&1 && tar xf ./*.orig.tar.* --strip-components=1)
done
(cd sqlite3 && ./configure --disable-tcl --disable-readline && make sqlite3.c) >sqlite.log 2>&1 || { tail sqlite.log >&2; exit 1; }
rm -rf "$kept"
mkdir -p "$kept/include"
emcmake cmake -S "$here/libraries" -B build -G Ninja -DCMAKE_BUILD_TYPE=Release -DSOURCES="$work" -DCMAKE_INSTALL_PREFIX="$kept" >build.log 2>&1 &&
  cmake --build build --target install >>build.log 2>&1 || { tail -n 40 build.log >&2; exit 1; }
# Headers alone, the same as the desktop's.
ln -s /usr/include/glm /usr/include/stb "$kept/include/"
echo "$recipe" >"$kept/done"
echo "$kept"
