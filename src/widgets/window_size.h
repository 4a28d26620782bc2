#pragma once

#include <QSize>

class QWidget;

/// Gives a window this size, or what the screen has room for.
void resizeOnScreen(QWidget &window, QSize size);
