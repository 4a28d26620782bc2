#pragma once

#include "input.h"

#include <QDir>
#include <QRandomGenerator>

class Hardware;
class QFileDialog;
class QMenu;
class QPrintDialog;
class QTreeWidget;
struct Workbench;

/// The gestures to make, over as many runs of the program as it takes.
struct Tour {
    QRandomGenerator random;
    int gestures;
    int done = 0;
    int findings = 0; ///< programs that did not come back the same, or that no chip can run
    int builds = 0, successes = 0, runs = 0; ///< that he asked for himself

    bool isOver() const { return done >= gestures; }
};

/// A user who clicks, drags and types at random in whatever window takes input, and tells each
/// gesture on the standard output. He names files only in the program folder. A hang aborts
/// the run.
class Monkey : public QObject {
public:
    Monkey(Workbench &workbench, QWidget &window, Hardware &hardware, Tour &tour);

private:
    static inline const QString expert = QStringLiteral("2 Experto");

    void step();
    void plan();
    bool usesPort() const;
    void finish();
    void answerFiles(QFileDialog &dialog);
    void answerPrinter(QPrintDialog &dialog);

    // shortcuts.cpp
    bool takeShortcut();
    bool editsBlocks() const;
    void leaveProgram();
    void beginWork();
    void addToComponent();
    void command(const QString &name);
    void goAnywhere();
    void goTo(const QString &key);
    void useLink();
    void tryProgram();
    void saveAndCompare();
    void report(const QString &finding);

    // gestures.cpp
    void useMenu(QMenu &menu);
    void useTree(QTreeWidget &tree);
    void useMouse(QWidget &window);
    void useKeys();
    QWidget &anyWindow();
    QWidget &anyPart(QWidget &window);
    QWidget &anyControl(QWidget &part);
    QPoint anyPlace(const QWidget &control); ///< on the screen
    QPoint anyPoint(const QWidget &control); ///< within the control

    QStringList files(const QStringList &patterns) const;
    bool chance(int percent) { return m_random.bounded(100) < percent; }
    template<class List>
    auto anyOf(const List &list) {
        return list[m_random.bounded(int(std::size(list)))];
    }
    void tell(const QString &gesture) const;

    Workbench &m_workbench;
    QWidget &m_window;
    Hardware &m_hardware;
    Tour &m_tour;
    QRandomGenerator &m_random;
    QDir m_folder;
    Input m_input;
    int m_nextReopening = 0;
    bool m_builds = true;     ///< as far as is known
    bool m_isFresh = false;   ///< a program has just been opened
    bool m_isCareful = false; ///< he changes little before he builds again
    int m_linkVisits = 0;     ///< still to be made with the chip that is connected
    int m_depth = 0;          ///< steps that have not returned: all but the last wait for an answer
    bool m_linkWaits = false; ///< and lets the user click meanwhile
    QString m_wantedFile;     ///< in the next file dialog
};
