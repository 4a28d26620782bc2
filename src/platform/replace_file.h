#pragma once

#include "platform/prompts.h"

/// Asks before a file that exists is written over. True: it may be, or there is none.
bool mayReplaceFile(Prompts &prompts, const QString &path,
                    const QString &caption = Aplicacion::programName);
