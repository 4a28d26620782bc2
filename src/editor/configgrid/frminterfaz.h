#pragma once

#include "grid/cell_cursor.h"
#include "widgets/child_window.h"

#include <functional>
#include <optional>
#include <utility>

class Gridifz;
class QLabel;
class QLineEdit;
class QToolButton;
struct GridPage;
struct Place;
struct Workbench;

/// "Configuración": shows the `GridPage` of the workbench, with the editor over its current cell,
/// and turns mouse and keys into the operations on it.
class frmInterfaz : public ChildWindow {
    Q_OBJECT
public:
    static constexpr int helpPage = 1510; ///< on all pages
    /// That on one page, and on those that continue its list.
    static int helpPageOf(QStringView key);

    explicit frmInterfaz(Workbench &workbench);

    void Frmopenifz(const Place &place);
    int helpContext() const override;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    /// Runs an operation of the user's, and shows what has become of the page.
    void act(const std::function<void()> &operation);
    void click(int row, int column, int lastRow, Qt::KeyboardModifiers modifiers);
    void openMenu(int row, int column);
    void accept();
    void step(Direction direction);
    bool editorKey(const QKeyEvent &key);
    bool gridKey(const QKeyEvent &key);
    bool sharedKey(const QKeyEvent &key);

    void refresh();
    void showEditor();
    void placeEditor();
    std::pair<int, int> cursorCell() const; ///< row and column

    Workbench &m_workbench;
    GridPage &m_page;
    QString m_titulo;
    QLabel *m_label;
    Gridifz *m_grid;
    QLineEdit *m_editor;
    QToolButton *m_button;
    std::pair<int, int> m_edited; ///< row and column of the cell in the editor
    /// Of the one that a command such as Guardar has closed in the middle of typing.
    std::optional<std::pair<int, int>> m_storedMidway;
    bool m_reachedByKeys = false; ///< the cell: nobody has clicked it yet
    bool m_typesName = false;     ///< of what he should pick: Enter would take another one
};
