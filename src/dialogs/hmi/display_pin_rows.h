#pragma once

#include "peripherals/display_settings.h"

class DialogPage;

/// The rows that say where a display of this kind is connected, in a frame of their own.
void Interfazdisplay(DialogPage &page, const Sistema61 &sistema, Tipodisplay kind,
                     DisplayWiring &wiring);
