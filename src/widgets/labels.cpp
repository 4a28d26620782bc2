#include "widgets/labels.h"

#include <QGuiApplication>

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
