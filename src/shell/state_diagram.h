#pragma once

#include "shell/desk.h"

struct Place;

/// Opens the state diagram, or turns the open one to the sequence of this place.
void showStateDiagram(Desk &desk, const Place &place);
bool showsStateDiagram(const Desk &desk);
