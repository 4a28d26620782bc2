#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/display.h"
#include "build/resources/display_plan.h"
#include "model/program/name_uses.h"

#include <QMap>
#include <QSet>

namespace {

/// Who works with a name that nobody may have chosen.
struct Users {
    bool isRead = false, isWritten = false;
    int reader = 0, writer = 0; ///< rows of the first blocks that run; 0: there is none

    void add(const Programa61 &programa, const ProgramSurvey::Block &block, int index, bool runs) {
        const OperandUse use = OperandUse::of(programa, block.row, index);
        // A timer, an edge and a counter of events keep something there by themselves.
        const bool keeps = index == memoryOperand(programa, block.row)
                           || (block.operation == u"RT" && use.kind == u'F');
        isRead |= keeps || !use.writes;
        isWritten |= keeps || use.writes;
        if (!runs)
            return;
        if (!use.writes && reader == 0)
            reader = block.row;
        // From other outputs the next block may go on, and devices of the user's have more to do.
        const QString type = programa.Main(Programa61::OperandType + index, block.row);
        if (type.endsWith(u'Q') && block.operation != u"ME" && writer == 0)
            writer = block.row;
    }
};

} // namespace

std::optional<BuildRemark> findUnchosenOperand(const ProgramSurvey &survey) {
    const Sistema61 &sistema = survey.sistema;
    // The keypad's dialog declares these, but the keypad writes them only when they are chosen.
    QStringList names{u"CODIGO_DE_TECLA"_s, u"ESTADO_TECLADO"_s, u"PULSA_TECLADO"_s,
                      u"SUELTA_TECLADO"_s};
    for (const auto &[prefix, number] :
         {std::pair(cell::temporaryBitPrefix, u'A'), {cell::temporaryRegisterPrefix, u'0'}})
        names += u'[' + sistema[prefix] + number + u']';
    QMap<QString, Users> users;
    for (const QString &name : std::as_const(names))
        if (!isUsedInSettings(sistema, name) && !survey.isInAssembly(survey.real(name)))
            users[name] = {};
    for (const auto &sheet : survey.sheets)
        for (const auto &block : sheet.blocks)
            for (int index = 0; index < block.operands.size(); ++index)
                if (const auto found = users.find(OperandPart::of(block.operands[index]).name);
                    found != users.end())
                    found->add(survey.programa, block, index, sheet.runners != 0);
    for (const auto &[name, by] : users.asKeyValueRange()) {
        if (!by.isWritten && by.reader > 0)
            return BuildRemark{
                u"Este Dispositivo Lee %1, que Ninguno Escribe: para Él Siempre Vale "
                "0. Elija lo que Debe Leer"_s.arg(name),
                by.reader};
        if (!by.isRead && by.writer > 0 && name.startsWith(u'['))
            return BuildRemark{u"Este Dispositivo Solo Cambia %1, que Ninguno Lee: no Hace Nada. "
                               "Elija su Salida"_s.arg(name),
                               by.writer};
    }
    return {};
}

std::optional<BuildRemark> findUnchosenField(const ProgramSurvey &survey) {
    const Sistema61 &sistema = survey.sistema;
    const Programa61 &programa = survey.programa;
    const QString label = u"PVIS"_s;
    if (!someGroupServes(sistema, group::display) || hasDataSheets(sistema)
        || survey.isInAssembly(label))
        return {};

    QSet<int> formats = {0}; // the display begins with it
    QSet<QString> chosen;
    for (int row = 1; row <= programa.Cantidadmain(); ++row)
        for (int index = 0; index < Programa61::operandCount; ++index) {
            const QString operand = programa.Main(Programa61::OperandValue + index, row);
            if (callsFormat(programa.Main(Programa61::Instruction, row), operand))
                formats += formatOfOperand(operand);
            else if (operand.startsWith(u'['))
                chosen += survey.real(operand);
        }
    for (int format = 0; format < formatCount; ++format) {
        const int fields = formats.contains(format) && hasFormat(sistema, format)
                               ? layOutFormat(sistema, sistema[formatCell(format)]).fields
                               : 0;
        for (int field = 0; field < fields; ++field)
            if (!chosen.contains(label + decimal(field) + u'_'))
                return BuildRemark{
                    u"Ningún Dispositivo Dice qué Muestra el Campo %1 del Formato %2. Ponga una "
                    "PRESENTACION en [%3_%4], o Quite ese Campo. Cada Campo Tiene Hasta Cuatro "
                    "Cifras"_s.arg(decimal(field + 1), zeroPadded(format, 2),
                                   sistema[cell::formatPointerPrefix], decimal(field))};
    }
    return {};
}
