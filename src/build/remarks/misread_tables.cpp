#include "build/codegen/operand_use.h"
#include "build/remarks/finders.h"
#include "build/resources/tables.h"
#include "model/program/pin_options.h"
#include "platform/numbers.h"

namespace {

/// "SALUDO:HOLA" has two letters in each of its words, for whoever reads bytes.
bool isText(const Sistema61 &sistema, int row) {
    constexpr int byteValues = 256, firstLetter = 0x20;
    for (int value = 0; value < user_table::valueCount; ++value) {
        const QString &text = sistema.Interfaz(user_table::firstValue + value, row);
        if (!text.isEmpty() && wholeNumber(text) / byteValues < firstLetter)
            return false;
    }
    return true;
}

/// Nothing: it is no table of the user's, or either way of reading it may be meant.
std::optional<bool> holdsWords(const Sistema61 &sistema, const QString &name) {
    const std::optional<int> row = user_table::rowNamed(sistema, name);
    return !row || isText(sistema, *row) ? std::nullopt
                                         : std::optional(user_table::holdsWords(sistema, *row));
}

} // namespace

QList<BuildRemark> findMisreadTable(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    for (const auto &sheet : survey.sheets)
        for (const auto &[row, operation, operands] : sheet.blocks) {
            if (operation != u"MT")
                continue;
            const int table = hasEnabler(survey.programa, row) ? 2 : 1;
            const std::optional<bool> hasWords = holdsWords(survey.sistema, operands[table]);
            const bool readsWords = OperandUse::of(survey.programa, row, table + 1).kind == u'W';
            if (!hasWords || *hasWords == readsWords)
                continue;
            const QString text =
                readsWords
                    ? u"%1 Tiene Valores de 8 Bits, y Este Dispositivo Lee Enteros: Junta Dos "
                      "Valores en Uno. Déle 16 Bits, o Use la LECTURA de un Byte"_s
                    : u"%1 Tiene Valores de 16 Bits, y Este Dispositivo Lee Bytes: Encuentra "
                      "Solo Mitades. Déle 8 Bits, o Use la LECTURA de un Entero"_s;
            remarks += BuildRemark{text.arg(operands[table]), row};
        }
    return remarks;
}
