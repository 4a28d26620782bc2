#pragma once

#include "model/configuration/sistema61.h"
#include "support/printers.h"

#include <gtest/gtest.h>

using Settings = QList<std::pair<Cell, QString>>;

/// A configuration that holds these settings and nothing else.
inline Sistema61 configured(const Settings &settings) {
    Sistema61 sistema;
    for (const auto &[place, text] : settings)
        sistema.set(place, text);
    return sistema;
}

inline void expectSettings(const Sistema61 &sistema, const Settings &settings) {
    for (const auto &[place, text] : settings)
        EXPECT_EQ(sistema[place], text) << "cell " << place.cell << ", row " << place.row;
}
