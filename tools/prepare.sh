# Shared by ./run and ./test: installs what is missing, then builds. Sourced, not started.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

packages=(g++ cmake ninja-build ccache mold qt6-base-dev qt6-serialport-dev qt6-svg-dev
          qt6-wayland qt6-translations-l10n qt6-gtk-platformtheme)

say() { printf '%s\n' "$*" >&2; }
fail() { say "$*"; exit 1; }

as_root() {
    if [ "$(id -u)" = 0 ]; then
        "$@"
    elif command -v sudo >/dev/null; then
        sudo "$@"
    else
        fail "These packages are missing, and only root can install them: $missing"
    fi
}

install_missing() {
    command -v dpkg-query >/dev/null || return 0
    missing=
    local package
    for package in "${packages[@]}"; do
        [ "$(dpkg-query -W -f '${db:Status-Status}' "$package" 2>/dev/null)" = installed ] \
            || missing+=" $package"
    done
    [ -n "$missing" ] || return 0
    say "Installing$missing; this can take a few minutes ..."
    as_root env DEBIAN_FRONTEND=noninteractive sh -c \
        "apt-get -qq update && apt-get -qq -y install --no-install-recommends $missing >/dev/null" \
        || fail "The packages could not be installed:$missing"
}

# Started through sudo: root installs, but what is built and run belongs to the user who asked.
back_to_user() {
    if [ "$(id -u)" = 0 ] && [ "${SUDO_USER:-root}" != root ] \
        && sudo -u "$SUDO_USER" test -w . -a '(' ! -e build -o -w build ')'; then
        exec sudo -E -H -u "$SUDO_USER" -- "$@"
    fi
}

build() { # preset
    [ ! -e build ] || [ -w build ] || fail "The folder build/ belongs to another user; remove it first."
    [ -e "build/$1" ] && say "Building ..." || say "Building; the first time takes a few minutes ..."
    # A folder keeps the settings that it was made with, so it is set up again when they change.
    if [ ! -e "build/$1/build.ninja" ] || ! cmp -s CMakePresets.json "build/$1/presets.used"; then
        cmake --preset "$1" >/dev/null || fail "The build could not be set up."
        cp CMakePresets.json "build/$1/presets.used"
    fi
    if [ -t 1 ]; then # a terminal shows how far it is, on one line
        cmake --build --preset "$1"
    else
        cmake --build --preset "$1" -- --quiet 2>&1 | { grep -vE '^(-- |ninja: no work)' || true; }
    fi || fail "The program could not be built."
}
