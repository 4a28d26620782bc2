#include "build/resources/table_bytes.h"

#include "build/resources/byte_text.h"
#include "build/resources/tables.h"
#include "build/resources/whole_figures.h"
#include "model/configuration/name_marks.h"
#include "platform/text.h"

#include <QRegularExpression>

namespace {

bool beginsAsNumber(const QString &value) {
    return !value.isEmpty() && (value.front().isDigit() || u",&"_s.contains(value.front()));
}

/// "\\TOPE\\" for a name that only the assembler knows.
QString valueBytes(const QString &real, bool words) {
    if (!beginsAsNumber(real))
        return escapedName(real);
    return words ? escapedWord(wholeNumber(real)) : escapedByte(wholeNumber(real));
}

/// It is no number, and to the assembler a text that does not end, or a comment: the values behind
/// it are lost.
bool endsLine(const QString &figure) {
    static const QRegularExpression whole(u"^(['\"]).\\1$"_s);
    static const QRegularExpression mark(u"['\";]"_s);
    return !beginsAsNumber(figure) && figure.contains(mark) && !figure.contains(whole);
}

/// What is wrong with a value. Nothing: a number may have its unit behind it, as the converter
/// writes it, "65 {ASCII}" or "5....[1 SEG.] / 3", and the assembler knows other names than those
/// of states.
QString problemOf(const AliasTable &aliases, const QString &value, bool words) {
    const RealOperand real = Aliastoreal(aliases, value);
    if (real.constantMissing || real.text.startsWith(u'('))
        return u"USA UNA CONSTANTE QUE NO EXISTE: "_s
               + (real.culprit.isEmpty() ? value : real.culprit);
    if (real.text == value && Quitasecuencia(value) != value)
        return u"USA UN ESTADO QUE NO EXISTE: "_s + value;
    if (real.text == value && value.startsWith(u'['))
        return u"USA UN NOMBRE QUE NO EXISTE: "_s + value;
    const QString figure = real.text.section(u"...."_s, 0, 0).section(u" {"_s, 0, 0);
    if (endsLine(figure))
        return u"TIENE UN VALOR QUE NO ES UN NUMERO ENTERO: "_s + value;
    const QString first = mid(figure, figure.startsWith(u'-') ? 2 : 1, 1);
    if ((first < u"0" || first > u"9") && !isMiswrittenNumber(figure))
        return {};
    const int bits = words ? 16 : 8;
    if (!isWholeFigure(figure))
        return u"TIENE UN VALOR QUE NO ES UN NUMERO ENTERO: "_s + value;
    if (real.isCut || number(figure) >= 1 << bits || number(figure) < -(1 << (bits - 1)))
        return u"TIENE UN VALOR QUE NO CABE EN %1 BITS: %2"_s.arg(decimal(bits), value)
               + (words ? QString() : u". CON 16 BITS SE LEE CON LA LECTURA DE UN ENTERO"_s);
    return {};
}

const QString serialEnd = u"\\FF"_s;

/// A byte of a frame: a number, "FF", or a variable, whose own number counts from 128 on.
QString frameByte(const AliasTable &aliases, const QString &entry) {
    constexpr int firstVariable = 128;
    const QString start = left(entry, 2);
    if (isNumber(start))
        return escapedByte(wholeNumber(entry));
    if (start == u"FF")
        return serialEnd;
    const QString label = Aliastoreal(aliases, entry).text; // "DAT1F_"
    return escapedByte(firstVariable + hexadecimalNumber(mid(label, 4, 2)));
}

QString frameBytes(const Sistema61 &sistema, const AliasTable &aliases, int row) {
    QString bytes;
    for (int item = 0; item < listLength && !sistema.Interfaz(item, row).isEmpty(); ++item)
        bytes += frameByte(aliases, sistema.Interfaz(item, row));
    return bytes.contains(serialEnd) ? bytes : bytes + serialEnd;
}

} // namespace

TableBytes tableBytes(const Sistema61 &sistema, const AliasTable &aliases, int tableRow,
                      bool words) {
    TableBytes bytes;
    for (; bytes.count < user_table::valueCount; ++bytes.count) {
        const QString &value = sistema.Interfaz(user_table::firstValue + bytes.count, tableRow);
        if (trim(value).isEmpty())
            break;
        const QString real = beginsAsNumber(value) ? value : Aliastoreal(aliases, value).text;
        bytes.text += valueBytes(real, words);
        if (bytes.problem.isEmpty())
            bytes.problem = problemOf(aliases, value, words);
    }
    for (int behind = bytes.count; behind < user_table::valueCount; ++behind)
        if (bytes.problem.isEmpty()
            && !trim(sistema.Interfaz(user_table::firstValue + behind, tableRow)).isEmpty())
            bytes.problem = u"TIENE UN HUECO, Y LO QUE LE SIGUE NO SE USARIA. LLENELO"_s;
    return bytes;
}

QString writeTableBytes(Sistema61 &sistema, const AliasTable &aliases) {
    QString complaint;
    for (int table = 0; table < user_table::count; ++table) {
        const int row = user_table::rowOf(table);
        const QString name = sistema.Interfaz(user_table::name, row);
        const bool words = user_table::holdsWords(sistema, row);
        const TableBytes bytes =
            name.isEmpty() ? TableBytes() : tableBytes(sistema, aliases, row, words);
        sistema.Interfaz(user_table::bytes, row, bytes.text);
        if (complaint.isEmpty() && !bytes.problem.isEmpty())
            complaint = u"LA TABLA %1 %2"_s.arg(name, bytes.problem);
    }
    constexpr int frame = 32;
    for (const int row : {row::serialReceive, row::serialTransmit})
        sistema.Interfaz(frame, row, frameBytes(sistema, aliases, row));
    return complaint;
}

void completeFlashBuffers(Sistema61 &sistema) {
    for (const int names : {row::flashVectors, row::flashVectors + 2, row::moreFlashVectors,
                            row::moreFlashVectors + 2}) {
        const int buffers = names + 1;
        for (int item = 0; item < listLength; ++item)
            if (!sistema.Interfaz(item, names).isEmpty()
                && sistema.Interfaz(item, buffers).isEmpty())
                sistema.Interfaz(item, buffers, u"16:"_s);
        for (int item = 0; item < listLength; ++item) {
            const QString buffer = sistema.Interfaz(item, buffers);
            if (buffer.isEmpty())
                break;
            if (!buffer.contains(u':'))
                sistema.Interfaz(item, buffers, u':' + buffer);
        }
    }
}
