#pragma once

#include "dialogs/framework/dialogo61.h"

class Prompts;
class Sistema61;

/// One dialog, made anew for each opening. It loads what it edits into members, describes controls
/// that are bound to them, and stores them. After each edit it is described again.
class Dialog {
public:
    Dialog(Dialogo61 &dialogo, QString code) : m_dialogo(dialogo), m_code(std::move(code)) {}
    virtual ~Dialog() = default;
    Q_DISABLE_COPY_MOVE(Dialog)

    /// At the opening and after "Aplicar". False: it refuses to open, and may have told why.
    virtual bool load() { return true; }
    /// Lists pages and controls. It asks nothing and writes nothing into the program.
    virtual void describe(Dialogo61 &dialogo) = 0;
    /// "Aceptar" and "Aplicar". False: the dialog stays open.
    virtual bool store() { return true; }
    /// False: it stays open, and has told why.
    virtual bool mayClose() { return true; }
    /// What follows "Aceptar" when the window is gone.
    virtual void afterAccepting() {}
    /// False: "Aceptar" leaves the program unmarked.
    virtual bool editsProgram() const { return true; }
    /// It lies over all the work, and stays when the user turns to something else.
    virtual bool coversWork() const { return false; }

protected:
    const QString &code() const { return m_code; } ///< by which it was opened
    Dialogo61 &driver() const { return m_dialogo; }
    Workbench &workbench() const { return m_dialogo.workbench(); }
    Sistema61 &sistema() const;
    Prompts &prompts() const;
    void tell(const QString &message) const;

private:
    Dialogo61 &m_dialogo;
    QString m_code;
};

/// For the table of the codes.
template<class Kind>
std::shared_ptr<Dialog> makeDialog(Dialogo61 &dialogo, const QString &code) {
    return std::make_shared<Kind>(dialogo, code);
}
