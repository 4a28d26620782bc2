#include "widgets/labels.h"

#include <QGuiApplication>
#include <QStylePainter>

QLabel *textLabel(const QString &name, const QString &text, qreal size, bool bold) {
    auto *label = new QLabel(text);
    label->setObjectName(name);
    label->setTextFormat(Qt::PlainText);
    QFont font = label->font();
    font.setPointSizeF(font.pointSizeF() * size);
    font.setBold(bold);
    label->setFont(font);
    return label;
}

QLabel *iconLabel(const QIcon &icon, int size) {
    auto *label = new QLabel;
    label->setPixmap(icon.pixmap(QSize(size, size), qGuiApp->devicePixelRatio()));
    return label;
}

ShortenedLabel::ShortenedLabel() {
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
}

void ShortenedLabel::paintEvent(QPaintEvent *) {
    const QRect room = contentsRect();
    QStylePainter(this).drawItemText(
        room, int(alignment()) | Qt::TextSingleLine, palette(), isEnabled(),
        fontMetrics().elidedText(text(), Qt::ElideRight, room.width()), foregroundRole());
}
