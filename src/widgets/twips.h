#pragma once

/// Sizes of windows and controls are given in twips, 15 to a pixel of the screen's own scale.
inline constexpr int twipsPerPixel = 15;

constexpr int pixels(int twips) {
    return twips / twipsPerPixel;
}
constexpr int twipsOf(int pixels) {
    return pixels * twipsPerPixel;
}
