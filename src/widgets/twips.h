#pragma once

/// Sizes of windows and controls are given in twips, 15 to a pixel of the screen's own scale.
constexpr int pixels(int twips) {
    constexpr int twipsPerPixel = 15;
    return twips / twipsPerPixel;
}
