#pragma once

#include "shell/desk.h"

struct Place;

/// Opens the configuration window, or turns the open one to the page of this place.
void showGridPage(Desk &desk, const Place &place);
