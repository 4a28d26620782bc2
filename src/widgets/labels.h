#pragma once

#include <QIcon>
#include <QLabel>

/// A plain text, so many times as large as others.
QLabel *textLabel(const QString &name, const QString &text, qreal size = 1, bool bold = false);

QLabel *iconLabel(const QIcon &icon, int size);

/// One line that takes the room which is left, and ends in "…" where that is too little.
class ShortenedLabel : public QLabel {
public:
    ShortenedLabel();

protected:
    void paintEvent(QPaintEvent *event) override;
};
