#pragma once

#include "input.h"

#include <QDir>
#include <QRandomGenerator>

class QFileDialog;
class QMenu;
class QPrintDialog;
class QTreeWidget;
struct Workbench;

/// A user who clicks, drags and types at random in whatever window takes input, and tells each
/// gesture on the standard output. He names files only in `folder`. A program that does not open
/// again aborts the run, and so does a hang; else it ends with the last gesture.
class Monkey : public QObject {
public:
    Monkey(Workbench &workbench, QWidget &window, const QString &folder, quint32 seed,
           int gestures);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void step();
    void plan();
    bool mayOpenDialog() const;
    void finish();

    void saveAndReopen();
    void answerFiles(QFileDialog &dialog);
    void answerPrinter(QPrintDialog &dialog);
    void useMenu(QMenu &menu);
    void useTree(QTreeWidget &tree);
    void useMouse(QWidget &window);
    void useKeys();

    QWidget &anyWindow();
    QWidget &anyPart(QWidget &window);
    QWidget &anyControl(QWidget &part);
    QPoint anyPlace(const QWidget &control);
    QStringList files(const QStringList &patterns) const;
    bool chance(int percent) { return m_random.bounded(100) < percent; }
    template<class List>
    auto anyOf(const List &list) {
        return list[m_random.bounded(int(std::size(list)))];
    }
    void tell(const QString &gesture) const;

    Workbench &m_workbench;
    QWidget &m_window;
    QDir m_folder;
    QRandomGenerator m_random;
    Input m_input;
    const int m_gestures;
    int m_done = 0;
    int m_nextReopening = 0;
    int m_depth = 0;      ///< steps that have not returned: all but the last wait for an answer
    QString m_wantedFile; ///< in the next file dialog
};
