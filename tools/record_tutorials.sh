#!/usr/bin/env bash
# Records the movies in tutorials/ again, from the program as it is now: all, or those whose titles are given.
set -euo pipefail
self=$(realpath "$0")
"$(dirname "$self")/../test" -R InstalledProgram
. "$(dirname "$self")/prepare.sh"
packages+=(python3-pil gifsicle)

install_missing
PYTHONPATH=tests/desktop /usr/bin/python3 -B tools/tutorials/scripts.py build/test tutorials "$@"
