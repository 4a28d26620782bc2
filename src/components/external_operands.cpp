#include "components/external_operands.h"

#include "build/resources/caption_places.h"
#include "build/templates/service_plans.h"
#include "components/fixed_cells.h"
#include "components/name_check.h"
#include "components/new_operands.h"
#include "components/pasted_scans.h"
#include "components/pin_scan.h"
#include "model/configuration/name_marks.h"
#include "names/flags.h"
#include "names/memory.h"
#include "names/pins.h"
#include "names/routines.h"
#include "names/scan_groups.h"
#include "names/sequences.h"
#include "names/values.h"
#include "peripherals/wiring.h"
#include "platform/item_lists.h"
#include "platform/numbers.h"

namespace {

using OpenRecord = Registroconfiguracion;

/// The names that an open record can stand for.
struct Candidates {
    QString subject; ///< of the question
    QString another; ///< the item for a new one
    QStringList names;
};

Candidates pinCandidates(const Sistema61 &sistema, const OpenRecord &record) {
    const QString own = u" Correspondiente a >> "_s + record.value;
    switch (record.cell().row) {
    case row::outputs:
        return {u"la Salida"_s + own, u"<<Nueva salida>>"_s, Listasalidas(sistema)};
    case row::inputRises:
        return {u"el Flanco"_s + own, u"<<Nuevo Flanco Ascendente>>"_s,
                Listaascendentes(sistema, InputsListed::Bare)};
    case row::inputFalls:
        return {u"el Flanco"_s + own, u"<<Nuevo Flanco Descendente>>"_s,
                Listadescendentes(sistema, InputsListed::Bare)};
    default:
        return {u"la Entrada"_s + own, u"<<Nueva Entrada>>"_s,
                Listaentradas(sistema, InputsListed::Bare)};
    }
}

std::optional<Candidates> candidatesFor(const Pasting &paste, const OpenRecord &record) {
    const Sistema61 &sistema = paste.target.sistema;
    const auto feminine = [&](const QString &noun, const QStringList &names) {
        return Candidates{u"la %1 para >> %2"_s.arg(noun, descriptionOf(record)),
                          u"<<Nueva %1>>"_s.arg(noun), names};
    };
    const auto masculine = [&](const QString &noun, const QStringList &names) {
        return Candidates{u"el %1 para >> %2"_s.arg(noun, descriptionOf(record)),
                          u"<<Nuevo %1>>"_s.arg(noun), names};
    };
    const QString &kind = record.kind;
    if (kind == recordKind::variable)
        return feminine(u"Variable"_s, Listavariables(sistema));
    if (kind == recordKind::constant)
        return feminine(paste.isTime(record) ? u"Constante de Tiempo"_s : u"Constante"_s,
                        Listaconstantes(sistema));
    if (kind == recordKind::flag || kind == recordKind::systemFlag)
        return feminine(u"Bandera"_s, Listabanderas(sistema));
    if (kind == recordKind::vector)
        return masculine(u"Vector"_s, Listavectores(sistema));
    if (kind == recordKind::flash)
        return feminine(u"Memoria"_s, Listamemoria(sistema));
    if (kind == recordKind::table)
        return feminine(u"Tabla"_s, Listatablas(sistema));
    if (kind == recordKind::routine)
        return feminine(u"Rutina"_s, Listarutinas(sistema));
    if (kind == recordKind::sequence)
        return feminine(u"Secuencia"_s, Listamaquinas(sistema));
    if (kind == recordKind::state)
        return masculine(u"Estado"_s,
                         Listaestados(sistema, sequenceOfRecord(paste, record).value_or(0)));
    if (kind == recordKind::digital)
        return pinCandidates(sistema, record);
    return {};
}

BoundRecord chooseName(Pasting &paste, const OpenRecord &record, const Candidates &candidates) {
    const QString own = Propfunciones::presenta(record.value);
    const bool isSetting = record.mode == OpenRecord::Mode::Fixed;
    if (!isSetting && isNamedByDevice(paste, record, own))
        return Registraoperando(paste, record, Verificaoperando(paste, record, own));
    QStringList names = candidates.names;
    names.removeIf([&](const QString &name) { return !canStandFor(paste, record, name); });
    QString choice = Getitemobj(paste.prompts, QStringList{own, candidates.another} + names,
                                u"Seleccione "_s + candidates.subject, own);
    if (isSetting && choice == own && hasOfKind(paste, record, own)) // as the component has it
        return Registraoperando(paste, record, own);
    if (choice == candidates.another) {
        choice = paste.ask(u"Digite "_s + candidates.subject, own);
    } else if (choice.startsWith(u'[')) { // of the system
        return {choice};
    } else if (choice != own) {
        const bool isModule = record.kind == recordKind::routine;
        return Registraoperando(paste, record, isModule ? Propfunciones::presasig(choice) : choice);
    }
    return Registraoperando(paste, record, Verificaoperando(paste, record, choice));
}

/// What an open setting stands for: a constant as it is declared, or a text.
void takeFromSource(const Pasting &paste, OpenRecord &setting) {
    const OpenRecord *source = paste.record(setting.source());
    if (!source)
        return;
    setting.value = paste.valueOf(source->number);
    if (setting.kind != recordKind::constant)
        return;
    setting.value = Quitamarca(setting.value, u'(');
    setting.field = source->field;
    setting.reference = source->reference;
}

/// "DISPLAY PARA VISUALIZACION ( 0, 1, 2 )!~~~": behind the words a caption has what goes into its
/// cells.
QString wordsOf(const QString &caption) {
    return caption.section(u'!', 0, 0).section(u" ("_s, 0, 0).simplified();
}

int chooseGroup(const Pasting &paste, const QStringList &groups, const QString &caption) {
    return row::fastGroup + wholeNumber(Getitemobj(paste.prompts, groups, caption, groups.first()));
}

/// The group that is to serve a peripheral. The one that did in its own program comes first.
void chooseServingGroup(const Pasting &paste, Cell &mark) {
    const Sistema61 &sistema = paste.target.sistema;
    QStringList groups = Listagrupos(sistema);
    groups.move(runningGroupFor(sistema, mark.row) - row::fastGroup, 0);
    mark.row =
        chooseGroup(paste, groups,
                    u"Seleccione la Tarea para "_s
                        + wordsOf(sistema.Variables(caption::placeOf(mark.cell), caption::groups)));
}

QString chooseScannedPin(Pasting &paste, const OpenRecord &record) {
    Sistema61 &sistema = paste.target.sistema;
    const int group = chooseGroup(paste, Listagrupos(sistema),
                                  u"Seleccione la Tarea de Barrido para >> "_s + record.value);
    const QString pin =
        Getitemobj(paste.prompts, Listapines(sistema),
                   u"Seleccione el Puerto Correspondiente a >> "_s + record.value, record.value);
    const bool isOutput = record.cell().cell == group::outputPorts;
    scanPortOf(sistema, pin, {isOutput ? group::outputPorts : group::inputPorts, group});
    return pin;
}

/// For a setting the one that the program has there, or the component's, if nobody else uses it.
QString proposedPin(const Sistema61 &sistema, const OpenRecord &record) {
    const QString present =
        record.mode == OpenRecord::Mode::Fixed ? pinOfText(sistema[record.cell()]) : QString();
    const QString own = pinOfText(record.value);
    const QStringList free = unusedPins(sistema);
    return pinText(!present.isEmpty() ? present : free.contains(own) ? own : free.value(0));
}

} // namespace

BoundRecord bindExternal(Pasting &paste, Registroconfiguracion record) {
    const bool isFixed = record.mode == OpenRecord::Mode::Fixed;
    Cell place = record.cell();
    if (isFixed)
        takeFromSource(paste, record);
    if (record.kind == recordKind::digital && record.mode != OpenRecord::Mode::Pin)
        return {chooseScannedPin(paste, record)};
    if (record.kind == recordKind::systemFlag && !record.bit())
        record.field = OpenRecord::fieldOf(wholeNumber(Getitemobj(
            paste.prompts, u"0,1,2,3,4,5,6,7"_s.split(u','), u"Seleccione el Bit para el Pin"_s)));

    BoundRecord bound{record.value};
    if (record.kind == recordKind::pin) {
        const QString pin = Getitemobj(paste.prompts, Listapines(paste.target.sistema),
                                       u"Seleccione el Puerto para >> "_s + descriptionOf(record),
                                       proposedPin(paste.target.sistema, record));
        bound.text = pin.isEmpty() ? record.value : right(pin, 2);
    } else if (const std::optional<Candidates> candidates = candidatesFor(paste, record)) {
        bound = chooseName(paste, record, *candidates);
    } else if (isFixed && isGroupRow(place.row)) {
        chooseServingGroup(paste, place);
    } else if (record.kind == recordKind::definition) {
        bound = Registraoperando(paste, record, Verificaoperando(paste, record, record.value));
    } else if (!isFixed) {
        bound = Registraoperando(paste, record, record.value);
    }
    if (isFixed)
        writeFixedCell(paste, place, bound.text);
    return bound;
}
