#pragma once

#include <QDialog>

/// Shows for two seconds, or until a click or a key, what program starts and for whom.
class frmSplash61 : public QDialog {
    Q_OBJECT
public:
    explicit frmSplash61(const QString &company);

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
};
