#include "components/component_paste.h"

#include "components/binder.h"
#include "components/block_placement.h"
#include "model/configuration/name_marks.h"
#include "model/program/editable_devices.h"
#include "model/program/structure_check.h"
#include "platform/prompts.h"
#include "project/documentation.h"

#include <algorithm>
#include <utility>

namespace {

void Documentaobjetos(RichText &documentation, const QString &name, const QString &help) {
    const QString title = sectionTitle(section::components);
    RichText body = Extraecomentarios(documentation, title);
    body.insert(body.length(),
                lineEnd + u"<COMPONENTE:   "_s + name + u'>' + lineEnd + help + lineEnd);
    storeSection(documentation, title, body);
}

/// Behind what the user has written of a part with this name, as of the first task of every
/// program.
void addNotes(RichText &documentation, const QString &name, const QString &notes) {
    const QString title = sectionTitle(upper(Propfunciones::presfunc(name)));
    RichText body = Extraecomentarios(documentation, title);
    if (notes.isEmpty() || body.text().contains(notes))
        return;
    if (body.text().trimmed().isEmpty())
        body = {};
    else if (!body.text().endsWith(lineEnd))
        body.insert(body.length(), lineEnd);
    body.insert(body.length(), notes + lineEnd);
    storeSection(documentation, title, body);
}

/// The program keeps its own device where it has another one of the same name, and the pasted
/// blocks use that.
void addDevices(Pasting &paste) {
    const QString &brought = paste.component.Dispositivosobjeto;
    paste.leftOut += namesOfOtherDevices(paste.target.programa.Devices, brought);
    Pegaeditables(paste.target.programa, brought + lineEnd);
}

/// Tasks that need a new place get theirs in the order in which they ran. The one for the cursor
/// stays the first: the others move the rows.
QList<ComponentBlock> inPastingOrder(const Pasting &paste) {
    QList<ComponentBlock> blocks = paste.component.Objeto;
    std::ranges::stable_sort(blocks, {}, [&](const ComponentBlock &block) {
        const Registroconfiguracion *record = paste.record(block.number);
        if (!record || block.kind != ComponentBlock::task)
            return Programa61::Cantidadtareas;
        return record->segment().value_or(-1);
    });
    return blocks;
}

void tellLeftOut(Pasting &paste) {
    constexpr int mostNamed = 20;
    paste.leftOut.removeDuplicates();
    QStringList names = paste.leftOut.mid(0, mostNamed);
    if (names.size() < paste.leftOut.size())
        names += u"..."_s;
    paste.prompts.message(
        {.text = u"Estas Partes del Componente No Tienen Lugar en el Programa y No Se Pegaron:\n"_s
                 + names.join(u'\n'),
         .icon = Prompts::Icon::Exclamation});
}

} // namespace

bool Pegaobjetos(const Archivocomponente &component, const QString &Nombreobjeto,
                 ProgramDocument &target, int cursorRow, Prompts &prompts) {
    if (prompts.message({.text = component.Ayudaobjetos, .buttons = Prompts::Buttons::OkCancel})
        != Prompts::Answer::Ok)
        return false;

    Pasting paste{component, target, prompts};
    Enlazaoperandos(paste);
    if (!Nombreobjeto.isEmpty())
        Documentaobjetos(target.documentacion, Nombreobjeto, component.Ayudaobjetos);
    addDevices(paste);

    for (const ComponentBlock &block : inPastingOrder(paste)) {
        if (const QString name = placeBlock(paste, block, cursorRow); !name.isEmpty())
            addNotes(target.documentacion, name, component.Comentariosobjeto.value(block.number));
    }
    // A selector finds the sequence of its first state, which comes with blocks of its own.
    for (const int sheet : std::as_const(paste.filledSheets))
        Armacondicionales(target.programa, target.sistema, sheet);
    if (!paste.leftOut.isEmpty())
        tellLeftOut(paste);
    return true;
}
