#pragma once

#include <QIcon>

/// An icon drawn from an SVG file at whatever size and scale it is shown. What the drawing has in
/// black takes the color of the desktop's texts, so that it can be read in a dark theme too; its
/// other colors stay.
QIcon themeIcon(const QString &file);
