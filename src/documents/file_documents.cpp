#include "documents/file_documents.h"

#include "build/resources/chip_defaults.h"
#include "files/text_file.h"
#include "model/program/editable_devices.h"
#include "platform/paths.h"
#include "workbench/commands.h"
#include "workbench/edited.h"
#include "workbench/save_program.h"
#include "workbench/workbench.h"

#include <QFileInfo>

namespace {

class BuiltFile : public Document {
public:
    BuiltFile(Workbench &workbench, const QString &path, QDateTime BuiltTexts::*built,
              const QString &complaint)
        : m_workbench(workbench), m_path(path), m_built(built), m_complaint(complaint) {
        look.whenEmpty = u"Aún no se ha generado: use Herramientas, Generar HEX (F8)."_s;
    }

    RichText Cargatexto() override {
        m_written = lastWritten();
        if (!m_written.isValid())
            return {};
        std::optional<QString> text = Recuperacadena(findPath(m_path), m_workbench.prompts);
        if (!text)
            m_workbench.servicios.Mensaje(m_complaint);
        return RichText(shown(text.value_or(QString())));
    }
    bool isOutdated() const override { return lastWritten() != m_written; }
    bool Descargatexto(const RichText &) override {
        edited(m_workbench, Edit::Blocks); // so that the next build writes it anew
        return true;
    }

protected:
    virtual QString shown(const QString &text) const { return text; }

    Workbench &m_workbench;

private:
    /// None when the open program has not been built: the file is another one's, which may have the
    /// same name in another folder.
    QDateTime lastWritten() const {
        const bool isBuilt = canExportAssembly(m_workbench)
                             && m_workbench.texts.program == m_workbench.servicios.path;
        const QDateTime written = QFileInfo(findPath(m_path)).lastModified();
        return isBuilt && written == m_workbench.texts.*m_built ? written : QDateTime();
    }

    const QString m_path;
    QDateTime BuiltTexts::*const m_built;
    const QString m_complaint;
    QDateTime m_written;
};

class ListingFile : public BuiltFile {
public:
    explicit ListingFile(Workbench &workbench)
        : BuiltFile(workbench, workbench.folders.path(u"X.Lst"_s), &BuiltTexts::listing,
                    u"ERROR AL ABRIR EL ARCHIVO DE LISTADO"_s) {}

private:
    QString shown(const QString &listing) const override {
        if (!listing.contains(u"**** FATAL ERROR ***** ASSEMBLY ABORTED ****"))
            return listing;
        return Recuperacadena(m_workbench.folders.path(u"X.Err"_s)).value_or(listing);
    }
};

class LibrarySource : public Document {
public:
    explicit LibrarySource(Workbench &workbench) : m_workbench(workbench) {
        look.whenEmpty = u"Pulse Archivos_LIB en el explorador para abrir una librería."_s;
    }

    RichText Cargatexto() override {
        constexpr int shownCharacters = 72;
        const QString path =
            m_workbench.prompts.openFile({.filter = u"Librerías de Zelvatronic (*.Zvq)|*.Zvq"_s,
                                          .folder = m_workbench.folders.path(u"Zvs"_s)});
        const KnownFile file = presentFile(path);
        const std::optional<QString> text =
            path.isEmpty() ? std::nullopt : Recuperacadena(path, m_workbench.prompts);
        if (!text)
            return {};
        Libreria = file;
        m_workbench.servicios.Mensaje(right(path, shownCharacters));
        return RichText(*text);
    }
    bool isOutdated() const override { return false; }
    bool asksToStore() const override { return true; }

    bool Descargatexto(const RichText &typed) override {
        Prompts &prompts = m_workbench.prompts;
        if (!Libreria.path.isEmpty()
            && prompts.message({.text = u"Desea Guardar la librería ?"_s,
                                .buttons = Prompts::Buttons::YesNo,
                                .icon = Prompts::Icon::Question})
                   == Prompts::Answer::Yes) {
            if (!mayWriteOver(m_workbench, Libreria)
                || !saveTypedText(Libreria.path, typed.text(), prompts))
                return false;
            Libreria = presentFile(Libreria.path);
            reload();
        }
        edited(m_workbench, Edit::Configuration);
        return true;
    }

private:
    void reload() {
        Sistema61 &sistema = m_workbench.open.sistema;
        const QString kind = upper(right(Libreria.path, 3));
        if (kind == u"ZVS") {
            m_workbench.libraries.loadChip(sistema[cell::chipLibrary]);
            Leepordefecto(m_workbench.build);
        } else if (kind == u"ZVM") {
            m_workbench.libraries.loadRoutines();
            Cargarreglo(m_workbench.componentes, m_workbench.libraries, sistema);
        } else if (kind == u"ZVQ") {
            Dispositivosvariables(m_workbench.open.programa, sistema, m_workbench.folders,
                                  m_workbench.prompts);
        }
    }

    Workbench &m_workbench;
    KnownFile Libreria; ///< without a path: none could be read, so none may be replaced
};

} // namespace

std::unique_ptr<Document> generatedAssemblyFile(Workbench &workbench) {
    return std::make_unique<BuiltFile>(workbench, generatedAssembly(workbench),
                                       &BuiltTexts::assembly, u"ERROR AL ABRIR EL ARCHIVO"_s);
}

std::unique_ptr<Document> listingFile(Workbench &workbench) {
    return std::make_unique<ListingFile>(workbench);
}

std::unique_ptr<Document> libraryFile(Workbench &workbench) {
    return std::make_unique<LibrarySource>(workbench);
}
