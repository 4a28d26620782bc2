#pragma once

#include <QAbstractButton>

struct Workbench;

/// A place of the palette's open group, which shows its device as the sheet will draw it.
class DeviceIcon : public QAbstractButton {
    Q_OBJECT
public:
    DeviceIcon(Workbench &workbench, int icon);

    void refresh(); ///< from the catalogue
    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    bool event(QEvent *event) override;
    void nextCheckState() override {} ///< the catalogue says what is selected

private:
    Workbench &m_workbench;
    const int m_icon;
    QString m_glyphs;
    int m_height = 0; ///< of the block, in its units
    bool m_hasForms = false;
};
