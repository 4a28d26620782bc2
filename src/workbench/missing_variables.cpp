#include "workbench/missing_variables.h"

#include "build/codegen/operand_use.h"
#include "components/joined_variables.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/symbol_areas.h"
#include "names/flags.h"
#include "platform/numbers.h"
#include "project/complement_rows.h"
#include "project/program_document.h"

#include <QSet>

namespace {

QSet<QString> namesUsedIn(const Programa61 &programa, const QList<int> &rows) {
    QSet<QString> names;
    for (const int row : rows)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            names += OperandPart::of(programa.Main(Programa61::OperandValue + operand, row)).name;
    return names;
}

QString textOnVariables(const Sistema61 &sistema, const QSet<QString> &used,
                        const ProgramDocument &origin) {
    const QList<Symbol> variables = symbolsOf(origin.sistema, SymbolArea::Variables);
    const QList<bool> joined = joinedVariables(origin);
    QStringList missing, together;
    bool isMissing = false;
    for (int entry = 0; entry < variables.size(); ++entry) {
        const QString name = Longvariables::presenta(variables[entry].name);
        together += variables[entry].name;
        isMissing |= used.contains(name) && !findName(sistema, name);
        if (joined[entry])
            continue;
        if (isMissing)
            missing += together;
        together.clear();
        isMissing = false;
    }
    return missing.isEmpty()
               ? QString()
               : u"Hay Dispositivos que Usan Variables que Faltan en su Programa. Declárelas con "
                 "esta Longitud, una Detrás de la Otra y en este Orden:\n"_s
                     + missing.join(u", "_s);
}

QStringList textsOnFlags(const Sistema61 &sistema, const QSet<QString> &used,
                         const Sistema61 &origin) {
    QStringList missing, fixed;
    for (const QString &byte : flagBytes(origin)) {
        const bool isFree = holdsOnlyFlags(origin, byte) && holdsOnlyFlags(sistema, byte);
        const QStringList flags = flagsOf(origin, byte);
        for (int bit = 0; bit < flagsInByte; ++bit)
            if (const QString &flag = flags[bit];
                !flag.isEmpty() && used.contains(flag) && !findName(sistema, flag))
                (isFree ? missing : fixed) +=
                    isFree ? flag : u"%1 en el Bit %2 de %3"_s.arg(flag, decimal(bit), byte);
    }
    return {listedUnder(u"Hay Dispositivos que Usan Banderas que Faltan en su Programa. "
                        "Escríbalas en Bits Libres, en la Página BOOLEANOS"_s,
                        missing),
            listedUnder(u"Hay Dispositivos que Usan Bits de Registros, y en su Programa Falta su "
                        "Nombre. Escríbalo en el Mismo Bit, en la Página BOOLEANOS"_s,
                        fixed)};
}

} // namespace

QStringList textsOnMissingVariables(const Sistema61 &sistema, const Programa61 &programa,
                                    const QList<int> &rows, const ProgramDocument &origin) {
    const QSet<QString> used = namesUsedIn(programa, rows);
    return QStringList{textOnVariables(sistema, used, origin)}
           + textsOnFlags(sistema, used, origin.sistema);
}
