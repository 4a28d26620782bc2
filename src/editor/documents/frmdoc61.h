#pragma once

#include "documents/editor_keys.h"
#include "project/place.h"
#include "widgets/child_window.h"

#include <memory>

class Document;
class QLabel;
class TextBox;

/// The document editor: one text of the project at a time, or the text of assembly mode.
///
/// What is typed is stored whenever somebody is about to read the program, and when the user
/// leaves. A text that somebody else changes is shown anew.
class frmDoc61 : public ChildWindow {
    Q_OBJECT
public:
    static constexpr int helpPage = 1045, assemblyHelpPage = 1060;

    explicit frmDoc61(Workbench &workbench);
    ~frmDoc61() override;

    /// The caption of the place is the type of its document. The one before stays when it cannot be
    /// stored.
    void Frmopendoc(const Place &place);
    void Editaassembler();
    /// Stores what was typed, as when the user goes elsewhere. False: it could not be stored, and
    /// is still in the box.
    bool leave();

    bool shows(const QString &type) const { return m_place.caption == type; }
    bool GetGuardar() const { return Guardar; } ///< it holds something that is not stored yet
    QString text() const;
    EditorKeys &keys() { return m_keys; }
    void selectFirst(const QString &text); ///< with the same capitals, if there is one
    void selectLine(int line);             ///< counted from 0

    QString placeName() const override;
    int helpContext() const override;
    void deactivate() override;

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    void noteChange();
    void Guardapendientes();
    bool store();
    void followSource();
    void reload();
    void exchangeWithLibrary();

    Workbench &m_workbench;
    QLabel *m_title;
    TextBox *m_box;
    EditorKeys m_keys;
    Place m_place;
    std::unique_ptr<Document> m_document;
    bool Guardar = false;
    bool m_entered = false; ///< opened or typed in since the user last left
};
