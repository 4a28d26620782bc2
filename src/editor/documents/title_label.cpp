#include "editor/documents/title_label.h"

#include "widgets/dark_theme.h"

#include <QPainter>

TitleLabel::TitleLabel(const QString &name, const QString &title) : QLabel(title) {
    setObjectName(name);
    setTextFormat(Qt::PlainText);
    setContentsMargins(6, 2, 6, 2);
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    QFont bold;
    bold.setBold(true);
    setFont(bold);
}

void TitleLabel::paintEvent(QPaintEvent *) {
    constexpr QRgb lightCyan = 0xC0FFFF, blue = 0x0000FF, darkCyan = 0x16404A;
    const bool dark = isDark(palette());
    QPainter painter(this);
    painter.fillRect(rect(), QColor(dark ? darkCyan : lightCyan));
    painter.setPen(QColor(dark ? lightCyan : blue));
    painter.drawText(contentsRect(), Qt::AlignVCenter, text());
}
