#pragma once

#include <QTableWidget>

class QLabel;
class QLineEdit;
struct RecordStep;
struct Workbench;

/// One step of the development record. A cell is typed in a box that lies over it, and written
/// when the box leaves it, except by Esc.
class RecordGrid : public QTableWidget {
    Q_OBJECT
public:
    explicit RecordGrid(Workbench &workbench);

    void showStep(const RecordStep &step);
    void storeTyped();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;
    void updateGeometries() override;

private:
    void Cargapaso();
    void openBox();
    void placeBox();
    void closeBox();
    bool takeKey(QKeyCombination key); ///< false: it is the box's own
    void moveBox(int down, int right);
    void insertLine();
    void deleteLine();
    int currentLine() const { return currentRow() + 1; }

    Workbench &m_workbench;
    const RecordStep *m_step = nullptr;
    QLabel *m_corner; ///< the caption of the line numbers
    QLineEdit *m_box;
    int m_boxRow = 0, m_boxColumn = 0; ///< the current cell has moved on when the box closes
};
