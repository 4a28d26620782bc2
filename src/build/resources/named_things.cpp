#include "build/resources/named_things.h"

#include "build/resources/display.h"
#include "build/resources/prepared.h"
#include "build/resources/service_plan.h"
#include "build/resources/tables.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/segments.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

/// Names of the system whose label does not tell what they are.
constexpr struct {
    QStringView name;
    Thing thing;
} systemThings[] = {
    {u"[RUTINA_BACKUP]", Thing::Routine}, {u"[RUTINA_XON]", Thing::Routine},
    {u"[RUTINA_LOADVIS]", Thing::Module}, {u"NRZDEVICE", Thing::Routine},
    {u"I2CDEVICE", Thing::Routine},       {u"__NO_SERVICE__", Thing::Routine},
    {u"[CONTROL_ADC]", Thing::Table},     {u"[PARAMS_ADC]", Thing::Table},
};

/// The buffers of the ports, and the figures of the plans that tell their lengths.
constexpr struct {
    QStringView label, figure;
} buffers[] = {{u"RXBUF_", u"receivedLength"},
               {u"TXBUF_", u"sentLength"},
               {u"SPRXF_", u"spiReceived"},
               {u"SPTXF_", u"spiSent"}};

/// Bytes of the system that are alone: behind them stands what the firmware needs itself, so no
/// word can be kept there. The others have a neighbour that may take its lower half.
constexpr QStringView singleBytes[] = {u"REGD_",   u"CNTTM1_", u"SRSR_",   u"CNFLS_",
                                       u"PUNTOS_", u"PORTE_",  u"T1MODL_", u"T1CH0L_",
                                       u"T1CH1L_", u"T2MODL_", u"T2CH0L_", u"T2CH1L_"};

class ThingList {
public:
    void add(const QString &name, Thing thing, int bytes = 0) { add(name, thing, bytes, bytes); }
    void add(const QString &name, Thing thing, int bytes, int room) {
        if (!name.isEmpty() && !things.contains(name))
            things.insert(name, {thing, bytes, room});
    }

    void addVariables(const Sistema61 &sistema) {
        for (int entry = 0; entry < Capacidadsimbolos(SymbolArea::Variables); ++entry) {
            const QString stored = symbolAt(sistema, SymbolArea::Variables, entry).name;
            const int bytes = std::max(1, wholeNumber(stored));
            add(Longvariables::presenta(stored), Thing::Variable, bytes,
                bytes == 1 ? separateBytes(sistema, entry) : bytes);
        }
    }

    void addTables(const Sistema61 &sistema) {
        for (int table = 0; table < user_table::count; ++table) {
            const int row = user_table::rowOf(table);
            int values = 0;
            while (values < user_table::valueCount
                   && !sistema.Interfaz(user_table::firstValue + values, row).isEmpty())
                ++values;
            const QString &entry = sistema.Interfaz(user_table::name, row);
            add(entry.left(entry.indexOf(u':')), Thing::Table,
                values * (user_table::holdsWords(sistema, row) ? 2 : 1));
        }
        for (int format = 0; format < formatCount; ++format)
            add(u"[FORMATO_%1]"_s.arg(format), Thing::Table);
    }

    void addProgram(const Sistema61 &sistema) {
        for (int routine = 0; routine < segment::routineCount; ++routine)
            add(sistema[routineName(routine)], Thing::Routine);
        for (int module = 0; module < segment::moduleCount; ++module)
            add(Propfunciones::presenta(sistema[moduleName(module)]), Thing::Module);
        for (int sequence = 0; sequence < segment::sequenceCount; ++sequence) {
            add(u'[' + sistema[sequenceNameCell(sequence)] + u']', Thing::Sequence);
            for (int state = 0; state < segment::statesPerSequence; ++state)
                add(sistema.Interface(state, sequence), Thing::State);
        }
    }

    QHash<QString, NamedThing> things;
};

/// What the assembler is given tells the rest.
NamedThing thingBehind(const QString &real, const Prepared &prepared) {
    if (real.isEmpty() || u"{[<"_s.contains(real.front()))
        return {};
    if (real.front().isDigit() || real.front() == u'$')
        return {real.contains(u',') ? Thing::Bit : Thing::Number};
    for (const auto &[label, figure] : buffers)
        if (real == label) {
            const int length = wholeNumber(prepared.figures.value(figure.toString()));
            return {Thing::Vector, length, length};
        }
    const bool isSingle = std::ranges::find(singleBytes, real) != std::end(singleBytes);
    return {Thing::Byte, isSingle ? 1 : 0, 1};
}

} // namespace

QHash<QString, NamedThing> thingsOf(const Sistema61 &sistema, const QList<FlashArray> &arrays) {
    ThingList list;
    list.addVariables(sistema);
    for (const auto &[name, length] : symbolsOf(sistema, SymbolArea::Vectors))
        list.add(name, Thing::Vector, wholeNumber(length));
    for (const FlashArray &array : arrays)
        list.add(array.name, Thing::Array, array.length);
    list.addTables(sistema);
    list.addProgram(sistema);
    for (const auto &[name, thing] : systemThings)
        list.add(name.toString(), thing);
    return list.things;
}

NamedThing thingNamed(const Prepared &prepared, const QString &name) {
    if (const auto found = prepared.things.constFind(name); found != prepared.things.cend())
        return *found;
    const QString *real = prepared.aliases.find(name);
    return real ? thingBehind(*real, prepared) : NamedThing();
}
