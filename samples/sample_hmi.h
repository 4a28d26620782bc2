#pragma once

class QString;
class Sistema61;

// The lines below the headings "display" and "keypad": a word of the tables in sample_hmi.cpp with
// its values, "data B 4,5,6,7", or "group fast". False: it is no such line.

bool describeDisplay(Sistema61 &sistema, const QString &line);
bool describeKeypad(Sistema61 &sistema, const QString &line);
