#include "documents/document.h"

#include "build/resources/routine_titles.h"
#include "components/component_work.h"
#include "documents/file_documents.h"
#include "model/program/editable_devices.h"
#include "project/documentation.h"
#include "workbench/edited.h"
#include "workbench/navigation.h"
#include "workbench/workbench.h"

#include <functional>

namespace {

using Kind = Document::Kind;

/// A text that the open program holds.
class HeldText : public Document {
public:
    using Read = std::function<RichText()>;
    using Write = std::function<void(const RichText &)>;

    /// `edit`: what a stored text changes; nothing: not the program.
    HeldText(Workbench &workbench, Look shown, Read read, Write write, std::optional<Edit> edit)
        : m_workbench(workbench), m_read(std::move(read)), m_write(std::move(write)), m_edit(edit) {
        look = std::move(shown);
    }

    RichText Cargatexto() override { return m_known = m_read(); }
    bool isOutdated() const override { return m_read() != m_known; }
    bool Descargatexto(const RichText &typed) override {
        store(typed, m_edit);
        return true;
    }
    bool isHeld() const override { return true; }

protected:
    void store(const RichText &text, std::optional<Edit> edit) {
        m_write(text);
        m_known = m_read();
        if (edit)
            edited(m_workbench, *edit);
    }

    Workbench &m_workbench;
    const Read m_read;

private:
    const Write m_write;
    const std::optional<Edit> m_edit;
    RichText m_known;
};

/// A section of the documentation. It is there from the first time that the user opens it.
class SectionText : public HeldText {
public:
    using Title = std::function<QString()>;

    SectionText(Workbench &workbench, const Title &title,
                RichText (*read)(const RichText &, const QString &) = Extraecomentarios)
        : HeldText(
            workbench, {Kind::Formatted, 12},
            [&workbench, title, read] { return read(workbench.open.documentacion, title()); },
            [&workbench, title](const RichText &body) {
                storeSection(workbench.open.documentacion, title(), body);
            },
            Edit::Blocks) {
        Titulo = title();
    }
    SectionText(Workbench &workbench, const QString &name,
                RichText (*read)(const RichText &, const QString &) = Extraecomentarios)
        : SectionText(
            workbench, [title = sectionTitle(name)] { return title; }, read) {}

    void userLeaves() override { store(m_read(), Edit::Notes); }
};

/// The text of assembly mode. Only the editor writes it, and tells each key as a change.
class OwnAssembly : public Document {
public:
    explicit OwnAssembly(QString &text) : m_text(text) {}

    RichText Cargatexto() override { return RichText(m_text); }
    bool isOutdated() const override { return false; }
    bool Descargatexto(const RichText &typed) override {
        m_text = typed.text();
        return true;
    }

private:
    QString &m_text;
};

void readDevices(Workbench &workbench) {
    Dispositivosvariables(workbench.open.programa, workbench.open.sistema, workbench.folders,
                          workbench.prompts);
}

/// The notes on the place where the user is. Its sheet may be renamed while they are open.
std::unique_ptr<Document> commentsOnPlace(Workbench &workbench) {
    const Nodoarbol place = currentNode(workbench);
    return std::make_unique<SectionText>(workbench, [&workbench, place] {
        const Nodosarbol &tree = projectTree(workbench);
        const QString key = place.isSheet() ? tree.keyOfSegment(place.segment) : QString();
        return Obtienetitulo(key.isEmpty() ? place.caption : tree.Consultanodo(key).caption);
    });
}

std::unique_ptr<Document> wholeDocumentation(Workbench &workbench) {
    RichText &documentation = workbench.open.documentacion;
    const auto write = [&documentation](RichText typed) {
        typed.info = documentation.info;
        documentation = typed;
    };
    return std::make_unique<HeldText>(
        workbench, Document::Look{Kind::Formatted}, [&documentation] { return documentation; },
        write, Edit::Blocks);
}

std::unique_ptr<Document> routinesText(Workbench &workbench) {
    ProgramDocument &program = workbench.open;
    const auto write = [&program](const RichText &typed) {
        if (!typed.isEmpty())
            program.programa.Rutinas = typed.text();
        Armarutinas(program.sistema, program.programa);
    };
    return std::make_unique<HeldText>(
        workbench, Document::Look{}, [&program] { return RichText(program.programa.Rutinas); },
        write, Edit::Configuration);
}

std::unique_ptr<Document> devicesText(Workbench &workbench) {
    const auto write = [&workbench](const RichText &typed) {
        workbench.open.programa.Devices = typed.text();
        readDevices(workbench);
    };
    return std::make_unique<HeldText>(
        workbench, Document::Look{},
        [&workbench] { return RichText(workbench.open.programa.Devices); }, write,
        Edit::Configuration);
}

std::unique_ptr<Document> componentHelp(Workbench &workbench) {
    QString &help = workbench.component->file.Ayudaobjetos;
    const auto write = [&help](const RichText &typed) { help = typed.text(); };
    return std::make_unique<HeldText>(
        workbench, Document::Look{Kind::Prose}, [&help] { return RichText(help); }, write,
        std::nullopt);
}

/// What the operating system does in a task of its own.
QString Describetarea(const Sistema61 &sistema, const QString &type) {
    static const QMap<QString, int> groups{{u"RTOS_E/S Rápidos"_s, row::fastGroup},
                                           {u"RTOS_E/S_Normales"_s, row::normalGroup},
                                           {u"RTOS_E/S_Lentos"_s, row::slowGroup}};
    if (type == u"RTOS_Configura")
        return u"En esta tarea se configura el hardware del microcontrolador, de acuerdo a las\r\n"
               u"configuraciones realizadas en los asistentes."_s;
    if (!groups.contains(type))
        return {};
    return u"En esta tarea se realizan las funciones de entrada y de salida con una velocidad\r\n"
           u"de %1 Hertz."_s.arg(sistema[Cell{group::frequency, groups[type]}]);
}

std::unique_ptr<Document> explanation(Workbench &workbench, const QString &type) {
    return std::make_unique<HeldText>(
        workbench, Document::Look{Kind::Prose, 14},
        [&workbench, type] { return RichText(Describetarea(workbench.open.sistema, type)); },
        [](const RichText &) {}, Edit::Blocks);
}

} // namespace

std::unique_ptr<Document> documentOfType(Workbench &workbench, const QString &type) {
    if (type == documentType::comments)
        return commentsOnPlace(workbench);
    if (type == documentType::components)
        return std::make_unique<SectionText>(workbench, section::components);

    using Maker = std::unique_ptr<Document> (*)(Workbench &);
    static const QMap<QString, Maker> makers{
        {documentType::whole, wholeDocumentation},
        {documentType::routines, routinesText},
        {documentType::devices, devicesText},
        {documentType::assembly, generatedAssemblyFile},
        {documentType::listing, listingFile},
        {documentType::library, libraryFile},
        {ComponentWork::helpDocument, componentHelp},
        {documentType::assemblyMode, [](Workbench &bench) -> std::unique_ptr<Document> {
             return std::make_unique<OwnAssembly>(bench.servicios.assemblyText);
         }}};
    const Maker make = makers.value(type);
    std::unique_ptr<Document> document = make ? make(workbench) : explanation(workbench, type);
    document->Titulo = type;
    return document;
}

std::unique_ptr<Document> developersText(Workbench &workbench) {
    return std::make_unique<SectionText>(workbench, section::developers);
}

std::unique_ptr<Document> requirementText(Workbench &workbench) {
    return std::make_unique<SectionText>(workbench, section::requirement,
                                         [](const RichText &documentation, const QString &) {
                                             return headedRequirement(documentation);
                                         });
}

void showDocument(Workbench &workbench, const QString &type) {
    emit workbench.servicios.aboutToRead();
    emit workbench.servicios.placeChosen({Place::Kind::Document, {}, type});
}

void showCommentsOn(Workbench &workbench, const QString &comment) {
    const QString subject = trim(comment.section(u':', 0, 0));
    if (subject.isEmpty()
        || documentOfType(workbench, documentType::comments)->Cargatexto().find(subject) < 0)
        return;
    showDocument(workbench, documentType::comments);
    emit workbench.servicios.showText(subject);
}

bool exchangeDevices(Workbench &workbench, const QString &typed) {
    if (!Asignaeditables(workbench.open.programa, typed, workbench.folders, workbench.settings,
                         workbench.prompts))
        return false;
    readDevices(workbench);
    edited(workbench, Edit::Configuration);
    return true;
}
