#pragma once

#include <QLabel>

/// The band above a text that tells which one it is.
class TitleLabel : public QLabel {
public:
    explicit TitleLabel(const QString &name, const QString &title = {});

protected:
    void paintEvent(QPaintEvent *event) override;
};
