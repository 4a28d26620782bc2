#pragma once

#include "build/resources/service_plan.h"

/// Checks the display and works out what display.txt places. Figures:
///
///     displayGroup              row of the scan group that has the service; 0: none, and no others
///                               but displayOnSci and displayHasSheets
///     displayKind               as DisplayType, with 1 for all LCDs
///     displayLength             characters; displayPlaces: with the end of a frame, if it has one
///     format00 to format63      their bytes; empty: not placed. formatsEnd: the blanks behind them
///     displayDigits, displayJustifies, displayTexts      whether any format has "0#", "#&", "@&"
///     visualizer0 to 7          bytes of each, visualizerBytes of all; visualizerPlaces: for each,
///                               twice its offset, and 1 more when it is extended
///     displayExtended           some are; displayArrayBytes: of the vectors in flash
///     displayLimit              of the scrolling
///     displayBlink              frames of each half of the cursor's period
///
/// Those of the drivers are in display_drivers.h.
void planDisplay(ServicePlan &plan);

inline constexpr QStringView panelsNotServed =
    u"LOS PANELES ESK NO ESTAN DISPONIBLES PARA ESTE MICROCONTROLADOR. ELIJA OTRO TIPO DE DISPLAY";
bool hasPanel(const Sistema61 &sistema);
/// The display's mark asks for the data sheets, and there are some.
bool hasDataSheets(const Sistema61 &sistema);

/// Among the routines that the program uses: a block works on all decimal points at once.
inline constexpr int usesDecimalPoints = 131072;
