#include "workbench/build_failure.h"

#include "build/assembler/assembler_run.h"
#include "build/codegen/operand_use.h"
#include "build/resources/alias_table.h"
#include "build/resources/ports.h"
#include "components/pin_scan.h"
#include "model/program/programa61.h"
#include "platform/codepage.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

/// Every block ends with a label of its own, "LI00129_:" for row 12. Lines before it are the
/// block's unless they belong to a label of the runtime. 0: the line is no block's.
int blockAt(const QString &code, int line) {
    constexpr QStringView blockLabel = u"LI", endOfBlock = u"9_:";
    constexpr int rowDigits = 4;
    const QList<QStringView> lines = QStringView(code).split(u"\r\n");
    for (qsizetype i = line - 1; i >= 0 && i < lines.size(); ++i) {
        const QStringView text = lines[i];
        const bool hasLabel = !text.isEmpty() && text[0].isLetter() && text.contains(u':');
        if (!hasLabel)
            continue;
        if (!text.startsWith(blockLabel))
            return 0;
        if (text.mid(blockLabel.size() + rowDigits).startsWith(endOfBlock))
            return wholeNumber(text.sliced(blockLabel.size(), rowDigits));
    }
    return 0;
}

const QString undefinedName = u"Nombre sin definir: "_s; ///< the assembler's complaint

/// The items of the selector in row 12 stand behind the label "TSL0012_:", each in a line. 0: the
/// line is in no such table.
int itemAt(const QString &code, int line) {
    constexpr QStringView tableLabel = u"TSL";
    constexpr int rowDigits = 4;
    const QList<QStringView> lines = QStringView(code).split(lineEnd);
    int item = 1;
    for (qsizetype i = std::min(qsizetype(line), lines.size()) - 1; i >= 0; --i, ++item) {
        const QStringView text = lines[i];
        if (text.startsWith(tableLabel))
            return wholeNumber(text.sliced(tableLabel.size(), rowDigits)) + item;
        if (!text.startsWith(u"\t\tDC."))
            return 0;
    }
    return 0;
}

/// An operand that the assembler was given as it stands in the block: nothing has that name. Empty:
/// there is none.
QString unknownName(const AssemblyError &error, const QString &code, const Programa61 &programa,
                    const AliasTable &aliases, int row) {
    const QString instruction = error.source.section(u';', 0, 0);
    for (int operand = 0; operand < Programa61::operandCount; ++operand) {
        const QString name =
            OperandPart::of(programa.Main(Programa61::OperandValue + operand, row)).name;
        const bool isName =
            !name.isEmpty() && (name[0].isLetter() || name[0] == u'[') && !aliases.find(name);
        const bool isLabel = code.contains(u"\r\n"_s + name + u':'); // of an assembler routine
        if (isName && !isLabel && instruction.contains(name))
            return name;
    }
    return {};
}

/// The code of a condition begins the count of a timer behind it, and so needs its variable.
/// Answers the block that has the missing name, or else the one that the code is of.
int blockMissingName(const AssemblyError &error, const Programa61 &programa, int codeOf) {
    for (int row = codeOf; row <= programa.Cantidadmain(); ++row)
        for (int operand = 0; operand < Programa61::operandCount; ++operand)
            if (const QString &name = programa.Main(Programa61::OperandValue + operand, row);
                !name.isEmpty() && error.text == undefinedName + name)
                return row;
    return codeOf;
}

/// An input goes by the group that reads its port, "BOTON_N". When another one reads it now, or
/// none, the user only sees that the name is gone.
QString refusalOfUnknown(const QString &name, const AliasTable &aliases) {
    const QString refusal = u"NO EXISTE EL NOMBRE "_s + name;
    constexpr int groups[] = {row::fastGroup, row::normalGroup, row::slowGroup};
    for (const int old : groups) {
        if (!name.endsWith(groupSuffix(old)))
            continue;
        const QString input = name.chopped(groupSuffix(old).size());
        for (const int present : groups)
            if (aliases.find(input + groupSuffix(present)))
                return refusal + u". OTRO GRUPO BARRE SU PUERTO: AHORA ES "_s + input
                       + groupSuffix(present);
        const QString *unread = aliases.find(input);
        if (unread && unread->section(u',', 1).startsWith(pinKinds[0].label)) // no variable
            return refusal + u". NINGUN GRUPO BARRE EL PUERTO DE "_s + input;
    }
    return refusal;
}

/// The assembler speaks of a line that a routine of the library wrote. Its operands do not suit it.
QString unsuitableOperand(const AssemblyError &error, const Programa61 &programa,
                          const AliasTable &aliases, int row) {
    for (int operand = 0; operand < Programa61::operandCount; ++operand) {
        const QString &text = programa.Main(Programa61::OperandValue + operand, row);
        // A clock stands in the block as the assembler knows it.
        if (text.endsWith(u",CLOCK_") && error.text == undefinedName + u"CLOCK_"_s)
            return u"LA BASE DE TIEMPO ESTA DESACTIVADA"_s;
        const auto part = OperandPart::of(text);
        const QString *real = aliases.find(part.name);
        const QString label =
            real ? QString(*real).remove(extendedMark.toString()).section(u',', -1) : QString();
        if (label.size() < 2 || !error.source.contains(label))
            continue;
        const bool isMissing = error.text == undefinedName + label;
        if (isMissing && !label.endsWith(u'_')) // what the user has given a constant for its value
            return u"NO EXISTE EL NOMBRE "_s + label;
        return (isMissing ? u"EL RECURSO DE %1 ESTA DESACTIVADO"_s
                          : u"ESTE DISPOSITIVO NO PUEDE USAR %1 DE ESTA FORMA"_s)
            .arg(part.name);
    }
    return u"ESTE DISPOSITIVO NO ADMITE JUNTOS LOS OPERANDOS QUE TIENE"_s;
}

/// The assembler objects to where a label of ours lies; the user knows it by another name. Empty:
/// that is not the matter.
QString misplacedName(const AssemblyError &error, const AliasTable &aliases) {
    static const struct {
        QRegularExpression complaint; ///< in the error's text and source; it captures the label
        QString refusal;
    } reasons[] = {
        {QRegularExpression(uR"(^Solo alcanza direcciones .*?\b([A-Z]\w*_)\b)"_s),
         u"%1 QUEDA FUERA DE LA RAM DIRECTA. ACTIVE UNIFICAR MEMORIA"_s},
        {QRegularExpression(uR"(^No cabe en un byte.*#\{?([A-Z]\w*_)\b)"_s),
         u"LA DIRECCION DE %1 NO CABE EN UN BYTE"_s},
        {QRegularExpression(uR"(^No cabe en un byte.*(\{EST\d+_ - ROMES\d_\}))"_s),
         u"EL ESTADO %1 QUEDA LEJOS DEL PRIMERO. ELIJA EL FORMATO I, R O S PARA SU PROCESO"_s},
    };
    for (const auto &[complaint, refusal] : reasons)
        if (const auto match = complaint.match(error.text + u' ' + error.source); match.hasMatch())
            if (const QString name = aliases.nameOf(match.captured(1)); !name.isEmpty())
                return refusal.arg(name);
    return {};
}

QString assemblersWords(const AssemblyError &error) {
    return error.text + u"   "_s + error.source;
}

/// The libraries check an address by reserving less than nothing, and their comment says why.
bool isLibraryCheck(const AssemblyError &error) {
    return error.source.contains(u"DS.B") && error.source.contains(u';');
}

/// What is wrong with a line that the user did not write, in his words when they are known.
QString explained(const AssemblyError &error, const AliasTable &aliases) {
    if (isLibraryCheck(error))
        return trim(error.source.section(u';', 1));
    if (error.text.startsWith(u"La memoria termina"))
        return u"EL PROGRAMA NO CABE EN LA MEMORIA"_s;
    const QString misplaced = misplacedName(error, aliases);
    return misplaced.isEmpty() ? assemblersWords(error) : misplaced;
}

/// As the assembler reads it, and as long.
QString inFile(const QString &text) {
    return fromCodePage(toCodePage(text));
}

/// The line as it is built: "LSL [<:VAN>]" has the label of that variable.
QString withLabels(QStringView line, const AliasTable &aliases) {
    static const QRegularExpression named(uR"(\[<:([^\[\]]*)>\])"_s);
    QString built = line.toString();
    for (auto name = named.match(built); name.hasMatch(); name = named.match(built))
        built.replace(name.capturedStart(), name.capturedLength(),
                      Aliastoreal(aliases, name.captured(1)).text);
    return built;
}

/// Where the wrong line of the code stands in the user's routines; -1: nowhere. Of several places
/// that say the same it is the one that has most of the lines before it in common with the code.
qsizetype placeInRoutines(const AssemblyError &error, const QString &code, const QString &routines,
                          const AliasTable &aliases) {
    const QStringList built = inFile(code).split(lineEnd);
    const QString text = inFile(routines);
    const QList<QStringView> lines = QStringView(text).split(lineEnd);
    QStringList written;
    for (const QStringView line : lines)
        written += withLabels(line, aliases);
    qsizetype place = -1, mostAlike = -1;
    for (qsizetype line = 0; line < written.size() && !error.source.isEmpty(); ++line) {
        if (!written[line].contains(error.source))
            continue;
        qsizetype alike = 0;
        while (alike <= line && alike < error.line
               && written[line - alike].trimmed() == built.value(error.line - 1 - alike).trimmed())
            ++alike;
        if (alike > mostAlike) {
            mostAlike = alike;
            place = lines[line].begin() - text.cbegin() + written[line].indexOf(error.source);
        }
    }
    return place;
}

} // namespace

const AssemblyError &causeOf(const QList<AssemblyError> &errors) {
    const auto check = std::ranges::find_if(errors, isLibraryCheck);
    return check == errors.end() ? errors.first() : *check;
}

BuildFailure failureInText(const AssemblyError &error, const QString &text) {
    qsizetype start = 0;
    for (int line = 1; line < error.line; ++line)
        start = text.indexOf(u'\n', start) + 1;
    return {BuildFailure::Place::Routine, int(start) + 1, assemblersWords(error)};
}

BuildFailure failureAt(const AssemblyError &error, const QString &code, const Programa61 &programa,
                       const AliasTable &aliases) {
    using Place = BuildFailure::Place;
    const int item = itemAt(code, error.line);
    if (const int row = item > 0 ? item : blockAt(code, error.line);
        row > 0 && row <= programa.Cantidadmain()) {
        for (const int user : {row, blockMissingName(error, programa, row)})
            if (const QString name = unknownName(error, code, programa, aliases, user);
                !name.isEmpty())
                return {Place::Block, user, refusalOfUnknown(name, aliases)};
        const QString message = explained(error, aliases);
        const bool isRaw = message == assemblersWords(error) && !hasUsersCode(programa, row);
        return {Place::Block, row,
                isRaw ? unsuitableOperand(error, programa, aliases, row) : message};
    }
    const qsizetype position = placeInRoutines(error, code, programa.Rutinas, aliases);
    if (position >= 0)
        return {Place::Routine, int(position) + 1, assemblersWords(error)};
    if (error.text.startsWith(undefinedName) && !error.text.endsWith(u'_')) // no label of ours
        return {Place::Setting, 0,
                u"NO EXISTE EL NOMBRE "_s + error.text.sliced(undefinedName.size())};
    return {Place::Setting, 0, explained(error, aliases)};
}
