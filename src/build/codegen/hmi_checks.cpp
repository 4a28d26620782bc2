#include "build/codegen/hmi_checks.h"

#include "build/codegen/clock_readers.h"
#include "build/codegen/operand_use.h"
#include "build/resources/display.h"
#include "build/resources/display_plan.h"
#include "build/resources/scan_tasks.h"
#include "model/program/structure_check.h"
#include "platform/numbers.h"

#include <QRegularExpression>

namespace {

QString notConfigured(QStringView service) {
    return u"FALTA CONFIGURAR %1"_s.arg(service);
}

QString checkDisplayBlock(const BuildContext &context, const QString &instruction, int row) {
    if (!someGroupServes(context.sistema, group::display)
        || ChosenDisplay::of(context.sistema).type == DisplayType::None)
        return notConfigured(u"EL DISPLAY");
    const auto operand = [&](int index) {
        return context.programa.Main(Programa61::OperandValue + index, row);
    };
    const auto real = [&](int index) {
        return Aliastoreal(context.prepared.aliases, operand(index)).text;
    };
    const int last = instruction[4] == u'N' ? 1 : 2; // with an enabler there are three
    if (isItemPlaceholder(operand(last)))            // it is that of the selection's first item
        return {};
    if (instruction[last + 1] == u'B' || instruction[last + 1] == u'C') {
        const int format = formatOfOperand(operand(last));
        return hasFormat(context.sistema, format) ? faultOfFormat(context.sistema, format)
                                                  : u"EL FORMATO NO EXISTE"_s;
    }
    if (real(last).startsWith(u"PVIS"))
        return {};
    const QString missing = u"FALTA ELEGIR EL VISUALIZADOR"_s;
    return operand(last) == u"[VACIO]"
               ? missing
               : missing + u". NINGUN FORMATO TIENE %1"_s.arg(operand(last));
}

/// A block may also use a format as the table that it is.
QString checkFormatTables(const BuildContext &context, int row) {
    static const QRegularExpression table(uR"(\[FORMATO_(\d+)\])"_s);
    for (int index = 0; index < Programa61::operandCount; ++index)
        if (const auto match =
                table.match(context.programa.Main(Programa61::OperandValue + index, row));
            match.hasMatch())
            return faultOfFormat(context.sistema, wholeNumber(match.captured(1)));
    return {};
}

bool showsTable(const BuildContext &context, int row) {
    static const QRegularExpression table(u"\\b(TABLA|PLANT)\\d\\d_"_s);
    for (const int index : {0, 1})
        if (Aliastoreal(context.prepared.aliases,
                        context.programa.Main(Programa61::OperandValue + index, row))
                .text.contains(table))
            return true;
    return false;
}

bool isSlowerThanKeypad(const Sistema61 &sistema, Runners runners) {
    const double calls = callsInSecond(sistema, runners);
    for (int each = 0; each < scanGroupCount; ++each)
        if (number(sistema.Interfaz(group::keypad, scanGroups[each])) > 0)
            return runners & groupsSlowerThan(each)
                   || (calls > 0 && isSlower(calls, turnsInSecond(sistema, scanGroups[each])));
    return false;
}

QString checkEntryBlock(const Sistema61 &sistema, Runners runners) {
    if (!someGroupServes(sistema, group::keypad))
        return notConfigured(u"EL TECLADO");
    return isSlowerThanKeypad(sistema, runners)
               ? u"EL DIGITADOR NO PUEDE ESTAR EN UNA TAREA MAS LENTA QUE EL TECLADO"_s
               : QString();
}

/// Most edges of keys, and their codes, are gone before a slower task looks.
QString checkKeyEdges(const BuildContext &context, int row, Runners runners) {
    if (!isSlowerThanKeypad(context.sistema, runners))
        return {};
    const auto byteNamed = [&](const QString &name) { // of a flag, the byte that it is a bit of
        return Aliastoreal(context.prepared.aliases, name).text.section(u',', -1);
    };
    QStringList edges;
    for (int place = cell::keyPresses.cell; place <= cell::keyCodeFalling.cell; ++place)
        if (const QString &name = context.sistema.Interfaz(place, row::keypad);
            !name.isEmpty() && place != cell::keyCode.cell)
            edges += byteNamed(name);
    for (int index = 0; index < Programa61::operandCount && !edges.isEmpty(); ++index) {
        const QString operand = context.programa.Main(Programa61::OperandValue + index, row);
        const QString name = OperandPart::of(operand).name;
        if (!name.isEmpty() && edges.contains(byteNamed(name))
            && !OperandUse::of(context.programa, row, index).writes)
            return u"%1 SOLO DURA UNA VUELTA DEL TECLADO, Y ESTA TAREA ES MAS LENTA"_s.arg(name);
    }
    return {};
}

QString checkEntryDestination(const BuildContext &context, const QString &instruction, int row) {
    const int last = operandAt(instruction.indexOf(u'W'));
    if (last < 1) // it is indirect: where it points is known when it runs
        return {};
    const auto part = OperandPart::of(context.programa.Main(Programa61::OperandValue + last, row));
    const NamedThing destination = thingNamed(context.prepared, part.name);
    const int bytes = bytesUsed(context.programa, context.prepared.aliases, row, last);
    if ((destination.thing != Thing::Variable && destination.thing != Thing::Vector)
        || destination.room - part.first >= bytes)
        return {};
    return u"EL DESTINO DEL DIGITADOR ES MUY CORTO. BYTES QUE NECESITA: %1"_s.arg(bytes);
}

bool loadsDataSheet(const Programa61 &programa, int row) {
    for (int index = 0; index < Programa61::operandCount; ++index)
        if (programa.Main(Programa61::OperandValue + index, row) == u"[RUTINA_LOADVIS]")
            return true;
    return false;
}

} // namespace

QString checkHmiBlock(const BuildContext &context, int row, Runners runners) {
    const QString instruction = context.programa.Main(Programa61::Instruction, row);
    if (instruction.startsWith(u"VS") && instruction.size() > 4)
        return showsTable(context, row) ? u"ESTE OPERANDO DEBE SER UNA VARIABLE O UN VECTOR"_s
                                        : checkDisplayBlock(context, instruction, row);
    if (takesKeys(context.programa, row)) {
        const QString refusal = checkEntryBlock(context.sistema, runners);
        return refusal.isEmpty() ? checkEntryDestination(context, instruction, row) : refusal;
    }
    if (loadsDataSheet(context.programa, row) && !hasDataSheets(context.sistema))
        return notConfigured(u"LAS PLANILLAS");
    const QString fault = checkFormatTables(context, row);
    return fault.isEmpty() ? checkKeyEdges(context, row, runners) : fault;
}
