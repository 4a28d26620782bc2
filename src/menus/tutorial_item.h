#pragma once

#include "platform/prompts.h"

class Servicios61;

/// The item that opens the tutorial of a context; without one, of what the user did last.
Prompts::Item tutorialItem(Servicios61 &servicios, const QString &context = {});
