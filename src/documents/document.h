#pragma once

#include "platform/rich_text.h"

#include <memory>

struct Workbench;

/// The words by which places name their documents. Those of the project tree are its captions.
namespace documentType {

using namespace Qt::StringLiterals;

inline const QString whole = u"Documentación"_s;
inline const QString comments = u"Comentarios"_s; ///< of the active sheet
inline const QString components = u"Componentes"_s;
inline const QString routines = u"Rutinas_ASM"_s;
inline const QString devices = u"Dispositivos"_s;
inline const QString assembly = u"Archivo_ASM"_s;
inline const QString listing = u"Archivo_LST"_s;
inline const QString library = u"Archivos_LIB"_s;
inline const QString assemblyMode = u"Assembler"_s;

} // namespace documentType

/// A text that the editor shows: where it comes from, and where it goes when the user has typed in
/// it.
class Document {
public:
    enum class Kind {
        Formatted,
        Prose, ///< plain, and its lines wrap
        Code   ///< plain, in columns
    };
    struct Look {
        Kind kind = Kind::Code;
        int points = 10;
        QString whenEmpty = {}; ///< tells why
    };

    virtual ~Document() = default;

    virtual RichText Cargatexto() = 0;
    /// Somebody else has changed it since it was loaded or stored.
    virtual bool isOutdated() const = 0;
    /// Stores what the user has typed, and tells the change. False: it could not be stored, he has
    /// been told, and the editor must keep it.
    virtual bool Descargatexto(const RichText &typed) = 0;
    /// After what he has typed is stored, and also when he has typed nothing.
    virtual void userLeaves() {}
    /// The program holds it, and may have taken another text than the one that was typed.
    virtual bool isHeld() const { return false; }
    /// Storing asks the user, so it waits until he leaves.
    virtual bool asksToStore() const { return false; }

    QString Titulo;
    Look look;
};

/// A type that is not known gives an empty text that goes nowhere.
std::unique_ptr<Document> documentOfType(Workbench &workbench, const QString &type);

// The two sections that the development record shows.
std::unique_ptr<Document> developersText(Workbench &workbench);
std::unique_ptr<Document> requirementText(Workbench &workbench);

/// Shows a document that has no node in the project tree.
void showDocument(Workbench &workbench, const QString &type);
/// Leads from a comment on the sheet to the sheet's section, when that speaks of what the comment
/// has before its first colon.
void showCommentsOn(Workbench &workbench, const QString &comment);

/// Exchanges devices between the text in the editor and a library that the user chooses. True: the
/// editor has to load the program's devices anew.
bool exchangeDevices(Workbench &workbench, const QString &typed);
