#include "widgets/window_size.h"

#include <QScreen>
#include <QWidget>

void resizeOnScreen(QWidget &window, QSize size) {
    constexpr qreal share = 0.9; // the frame needs some room too
    window.resize(size.boundedTo((QSizeF(window.screen()->availableSize()) * share).toSize()));
}
