#pragma once

#include <QPoint>
#include <QSize>

class QWidget;

/// Gives a window this size, or what the screen has room for.
void resizeOnScreen(QWidget &window, QSize size);

/// Moves a window as near to a place as it can be while it lies whole on the screen.
void moveOnScreen(QWidget &window, QPoint topLeft);
