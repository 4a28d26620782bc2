#pragma once

class Sistema61;

/// Every project has a code of its own, by which its chips are known, and two shorter ones made of
/// it. True when digits had to be drawn: they last only if the program is saved.
bool completeSecurityCode(Sistema61 &sistema);
