#pragma once

#include "dialogs/framework/dialog_page.h"
#include "model/configuration/sistema61.h"

#include <QObject>

#include <memory>

class Dialog;
class Dialogo61;
struct Workbench;

/// A row of the table of dialogs.
struct DialogEntry {
    QString code;
    std::shared_ptr<Dialog> (*make)(Dialogo61 &, const QString &code);
    QString firstTab = {}; ///< empty: the first one
    int helpContext = 0;
};

/// The open dialog as data, and what drives it. There is one at a time; the window shows its pages
/// and reports what the user does, and so do the tests.
class Dialogo61 : public QObject {
    Q_OBJECT
public:
    /// Opens and closes dialogs when the workbench asks for it.
    Dialogo61(Workbench &workbench, QList<DialogEntry> codes);

    /// Takes the place of the open dialog, which is not stored. False: the dialog refused, and the
    /// open one stays.
    bool Abredialogo(const QString &code);
    void Cambiartabulado(int page);
    /// "Aceptar": stores, marks the program changed and, unless the dialog objects, closes it.
    bool Asignarcambios();
    /// "Aplicar": stores, loads again and stays on the page.
    void Aplicar();
    /// Closes without storing.
    void Finaldialogo();
    /// The same when the user has turned to something else.
    void dismiss();

    bool coversWork() const; ///< see Dialog
    bool isOpen() const { return m_dialog != nullptr; }
    const QString &Tipodialogo() const { return m_code.code; } ///< of the open dialog, or the last
    int helpContext() const { return m_code.helpContext; }
    int Tabuladoactual() const { return m_page; } ///< from 0
    const std::deque<DialogPage> &pages() const { return m_pages; }
    /// By its name: on the page that is shown, or else on another one.
    const Control *control(const QString &name) const;
    Workbench &workbench() const { return m_workbench; }

    /// For descriptions: the next page. `caption` is the window's while it is shown.
    DialogPage &page(const QString &tab, const QString &caption);
    DialogPage &page(const QString &caption) { return page({}, caption); } ///< the only one

    // What the user does with the control of a name.
    void type(const QString &name, const QString &text);
    void finishTyping(const QString &name);
    void set(const QString &name, int number); ///< a position, a value, a cell, or 1 for a tick
    void press(const QString &name);
    void pressCell(const QString &name, int row, int column);
    void pressKey(const QString &name, const CellKey &key);
    void clear(const QString &name);

    int Primeratabla = 0; ///< first ROM table that the symbol tables show, kept between openings

signals:
    void opened();
    void described(); ///< the pages may differ, or another one is shown
    void closed(bool accepted);

private:
    template<class Handler, class... Arguments>
    void edit(const QString &name, Handler Control::*handler, const Arguments &...arguments);
    bool store();
    void run(const std::function<void()> &action);
    void describe();
    void close(bool accepted);
    void drop(bool accepted);
    void markWrites();
    /// False: the dialog had given a name a second meaning, and the configuration is as before.
    [[nodiscard]] bool keepsNames(const Sistema61 &before);

    Workbench &m_workbench;
    QList<DialogEntry> m_codes;
    DialogEntry m_code = {};
    std::shared_ptr<Dialog> m_dialog; ///< its own handler may close or replace it
    std::deque<DialogPage> m_pages;
    int m_page = 0;
    bool m_wrote = false; ///< into the configuration, and the program is not marked yet
    /// The configuration before that, with the names that the blocks know, and after each edit that
    /// changed it.
    QList<Sistema61> m_steps;
    Sistema61 m_opened; ///< the configuration as the dialog found it
};
