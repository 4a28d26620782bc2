#!/usr/bin/env bash
# Holds the code against src/rooms.txt: every file lies in a room, a room includes only itself and
# the rooms on the lines above it, and no header brings the whole Workbench to its readers. The
# assembler stands beside the house and knows none of its rooms.
cd "$(dirname "$0")/../src" || exit
find . -mindepth 2 \( -name '*.h' -o -name '*.cpp' \) -printf '%P\0' | xargs -0 awk '
    function roomOf(path,   name) {
        for (name in rank)
            if (index(path, name "/") == 1)
                return name
        return ""
    }
    function refuse(why) { print "src/" FILENAME ":" FNR ": " why; wrong = 1 }

    FILENAME == "rooms.txt" { if ($0 !~ /^#/) for (i = 2; i <= NF; ++i) rank[$i] = FNR; next }
    FNR == 1 { from = roomOf(FILENAME); if (!from) refuse("lies in no room of src/rooms.txt") }
    from && /^#include "/ && !/^#include "ahc08\// {
        split($0, quoted, "\""); to = roomOf(quoted[2])
        if (!to || (to != from && rank[to] >= rank[from]))
            refuse("may not include \"" quoted[2] "\" (see src/rooms.txt)")
        else if (FILENAME ~ /\.h$/ && quoted[2] == "workbench/workbench.h")
            refuse("a header only declares Workbench")
    }
    END { exit wrong }' rooms.txt
