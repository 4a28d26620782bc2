#pragma once

#include "build/resources/board.h"
#include "build/resources/prepared.h"
#include "files/libraries.h"
#include "model/configuration/sistema61.h"
#include "platform/folders.h"
#include "platform/prompts.h"

#include <QSettings>

/// What the user marks in the menus for the next builds.
struct BuildOptions {
    bool bootloader = false; ///< "Pegar Bootloader": the boot loader goes into the image
};

/// What a compile works on, handed from one step to the next.
struct BuildContext {
    Sistema61 &sistema;
    Programa61 &programa;
    Prepared &prepared;
    Libraries &libraries;
    Board &board;
    const Folders &folders;
    QSettings &settings;
    Prompts &prompts;
    BuildOptions options = {};
};
