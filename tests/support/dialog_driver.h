#pragma once

#include "dialogs/codes/dialog_codes.h"
#include "support/test_workbench.h"

#include <QAnyStringView>

/// Gives a workbench the libraries that the program is delivered with, and opens one of its
/// samples.
void openSample(TestWorkbench &bench, const QString &name = u"01_Parpadeo"_s);

/// A user before the dialogs, without their window, in a sample for the MC68HC908GP32.
///
/// A control is called by its name, "Textdlg_3", or by its caption. To work on one that stands on
/// another page he goes there. What he could not do ends the test, and fails it.
class DialogDriver {
public:
    explicit DialogDriver(const QList<DialogEntry> &codes = dialogCodes());

    bool open(QAnyStringView code) { return dialogo.Abredialogo(code.toString()); }
    void goTo(QAnyStringView tab);
    bool accept() { return dialogo.Asignarcambios(); } ///< false: it stayed open
    void apply() { press("Aplicar"); }
    void cancel() { dialogo.Finaldialogo(); }

    void type(QAnyStringView control, QAnyStringView text); ///< and leaves the field
    void choose(QAnyStringView control, QAnyStringView item);
    void set(QAnyStringView control, int number); ///< a value, a position, or true for a tick
    void press(QAnyStringView control);           ///< a button, an option, a list field
    void pressCell(QAnyStringView control, int row, int column);
    void pressKey(QAnyStringView control, const CellKey &key);
    void clear(QAnyStringView control);

    bool has(QAnyStringView control) const { return pageWith(control.toString()) >= 0; }
    Control operator[](QAnyStringView control) const; ///< what it shows: text, number, items ...
    QStringList tabs() const;
    const DialogPage &page() const { return dialogo.pages().at(size_t(dialogo.Tabuladoactual())); }

    TestWorkbench bench;
    Workbench &workbench = bench.workbench;
    ScriptedPrompts &prompts = bench.prompts;
    Sistema61 &sistema = workbench.open.sistema;
    Dialogo61 dialogo;

private:
    int pageWith(const QString &control) const;
    template<class Handler>
    QString reach(QAnyStringView control, Handler Control::*handler);
};
