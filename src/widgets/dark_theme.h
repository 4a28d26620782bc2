#pragma once

#include <QPalette>

/// Whether a colour that means something has to give way to its twin.
inline bool isDark(const QPalette &theme) {
    return theme.color(QPalette::Base).lightness() < theme.color(QPalette::Text).lightness();
}
