#pragma once

class Sistema61;

/// A scan group runs three times slower than the one before it at least: one that would run faster
/// loses its frequency. True: that has happened.
bool Revisainterfaz(Sistema61 &sistema);
