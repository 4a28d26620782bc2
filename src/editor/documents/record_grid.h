#pragma once

#include <QTableWidget>

class QLabel;
class QLineEdit;
struct RecordStep;
struct Workbench;

/// One step of the development record. A cell is typed in a box that lies over it; only Enter
/// writes it.
class RecordGrid : public QTableWidget {
    Q_OBJECT
public:
    explicit RecordGrid(Workbench &workbench);

    void showStep(const RecordStep &step);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;
    void updateGeometries() override;

private:
    void Cargapaso();
    void openBox();
    void closeBox();
    bool takeKey(QKeyCombination key); ///< false: it is the box's own
    void moveBox(int down, int right);
    void writeCell();
    void insertLine();
    void deleteLine();
    int currentLine() const { return currentRow() + 1; }

    Workbench &m_workbench;
    const RecordStep *m_step = nullptr;
    QLabel *m_corner; ///< the caption of the line numbers
    QLineEdit *m_box;
};
