#include "build/codegen/access_lines.h"

#include "build/codegen/instructions.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

/// What an access comes to: its name and the places of its operands, as placeholders name them. "m"
/// is an operand in memory, "i" one behind an index, "K" a constant and "d" the low byte of H:X.
const struct {
    const char *access;
    const char *code;
    const char *result = nullptr; ///< where the next block finds the result
} accesses[] = {
    {"ACL A", "CLRA", "MAM"},
    {"ACL X", "CLRX", "MXX"},
    {"ACL H", "CLRH", "MXX"},
    {"ACL D", "CLRX; CLRH", "MXX"},
    {"ACL I", "CLR ,X", "MIX"},
    {"ACL R", "CLR ACUM0_", "MRM"},

    {"ASA A", "", "MAM"},
    {"ASA X", "TAX", "MXX"},
    {"ASA H", "PSHA; PULH", "MDM"},
    {"ASA D", "TAX; CLRH", "MDX"},
    {"ASA I", "STA ,X", "MIX"},
    {"ASA R", "STA ACUM0_", "MRM"},

    {"ALA A", ""},
    {"ALA X", "TXA"},
    {"ALA H", "PSHH; PULA"},
    {"ALA D", "TXA"},
    {"ALA I", "LDA ,X"},
    {"ALA R", "LDA ACUM0_"},

    {"ASX A", "TXA", "MAM"},
    {"ASX X", "", "MXX"},
    {"ASX H", "PSHX; PULH", "MDM"},
    {"ASX D", "CLRH", "MXM"},
    {"ASX R", "STX ACUM0_", "MRM"},

    {"ALX A", "TAX"},
    {"ALX X", ""},
    {"ALX H", "PSHH; PULX"},
    {"ALX D", ""},
    {"ALX I", "LDX ,X"},
    {"ALX R", "LDX ACUM0_"},

    {"ASD A", "TXA", "MAM"},
    {"ASD X", "", "MXX"},
    {"ASD H", "PSHX; PULH", "MDM"},
    {"ASD D", "", "MXX"},
    {"ASD R", "STHX ACUM0_", "MRM"},

    {"ALD A", "TAX; CLRH"},
    {"ALD X", ""},
    {"ALD D", ""},
    {"ALD R", "LDHX ACUM0_"},

    {"AMV AA", ""},
    {"AMV XX", ""},
    {"AMV RR", ""},
    {"AMV XA", "TXA", "MAM"},
    {"AMV IA", "LDA ,X", "MAM"},
    {"AMV RA", "LDA ACUM0_", "MRM"},
    {"AMV KA", "LDA %1", "MAM"},
    {"AMV mA", "LDA %1", "MAM"},
    {"AMV iA", "LDA %1", "MAM"},
    {"AMV AX", "TAX", "MAM"},
    {"AMV IX", "LDX ,X", "MXX"},
    {"AMV RX", "LDX ACUM0_", "MXX"},
    {"AMV DX", "PSHH; PULX", "MXX"},
    {"AMV dX", "", "MXX"},
    {"AMV KX", "LDX %1", "MXM"},
    {"AMV mX", "LDX %1", "MXX"},
    {"AMV iX", "LDX %1", "MXX"},
    {"AMV AI", "STA ,X", "MAM"},
    {"AMV XI", "STX ,X", "MXX"},
    {"AMV RI", "MOV ACUM0_,X+", "MRM"},
    {"AMV AR", "STA ACUM0_", "MRM"},
    {"AMV XR", "STX ACUM0_", "MXX"},
    {"AMV IR", "MOV X+,ACUM0_", "MRM"},
    {"AMV KR", "MOV %1,ACUM0_", "MRM"},
    {"AMV Am", "STA %2", "MAM"},
    {"AMV Ai", "STA %2", "MAM"},
    {"AMV Xm", "STX %2", "MXX"},
    {"AMV Xi", "STX %2", "MXX"},
    {"AMV Dm", "STX %2", "MXX"},
    {"AMV dm", "STX %2", "MXX"},
    {"AMV Ki", "LDA %1; STA %2"},
    {"AMV im", "LDA %1; STA %2"},
    {"AMV mi", "LDA %1; STA %2"},
    {"AMV ii", "LDA %1; STA %2"},
};

/// An operand of an access line: a slot, and the place where the line wants it.
struct Operand {
    QString slot;        ///< one hexadecimal digit; from 8 on it means the byte behind the operand
    QString place;       ///< "M": where it is
    QChar letter = u'm'; ///< of its place in the table
    QString text;        ///< as an instruction takes it
};

QString constant(const QString &value, bool mask) {
    if (mask)
        return isNumeric(value) ? u"#!"_s + decimal(1 << (wholeNumber(value) & 7))
                                : u"#{1 << ("_s + value + u" & 7)}"_s;
    return isNumeric(value) ? u"#!"_s + value : u"#{"_s + value + u" & !255}"_s;
}

/// Finds the operand. One that is in no variable moves to the place that the line names: whoever
/// refers to it later finds it there.
void locate(Operand &operand, Argumentos &arguments) {
    const int digit = hexadecimalNumber(operand.slot);
    QString &argument = arguments[digit & 7];
    const bool second = digit > 7;

    if (operand.place != u"M" && isPlaceholder(argument))
        argument = u"[["_s + operand.place + u"]]"_s;
    operand.text = argument;

    if (operand.place == u"K" || operand.place == u"k") {
        operand.letter = u'K';
        operand.text = constant(argument, operand.place == u"k");
    } else if (isPlaceholder(argument)) {
        operand.letter = placeOf(argument);
        if (operand.letter == u'E')
            operand.letter = u'R';
        if (operand.letter == u'D' && second)
            operand.letter = u'd';
    } else {
        operand.letter = argument.contains(u",X") ? u'i' : u'm';
        if (second)
            operand.text = byteBehind(argument);
    }
}

} // namespace

QString Expandeacceso(const QString &line, GeneratorState &state, QString &continuation) {
    // "ALA(2,M)" has one operand; "AMV(1,2,M,A)" names two slots, then their places.
    const qsizetype end = find(line, u")");
    const QStringList parts = mid(line, 5, std::max<qsizetype>(end - 5, 0)).split(u',');
    const qsizetype count = std::clamp<qsizetype>(parts.size() / 2, 1, 2);

    QString access = left(line, 3) + u' ';
    QStringList texts;
    for (qsizetype i = 0; i < count; ++i) {
        Operand operand;
        operand.slot = parts.value(i);
        operand.place = parts.value(i + count);
        locate(operand, state.Argumento);
        access += operand.letter;
        texts += operand.text;
    }

    QString code = end == 0 ? QString() : mid(line, end + 1);
    for (const auto &candidate : accesses) {
        if (access != QLatin1StringView(candidate.access))
            continue;
        code = instructions(QString::fromLatin1(candidate.code), texts);
        if (candidate.result)
            continuation += u"\t;CRLF__;DEVICE_OUT="_s + QLatin1StringView(candidate.result);
        break;
    }
    nestBraces(code);
    return code;
}
