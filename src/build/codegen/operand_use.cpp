#include "build/codegen/operand_use.h"

#include "build/resources/alias_table.h"
#include "build/resources/assembled_number.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

constexpr int lettersOfOperation = 2;

/// Blocks with arrays among their operands, by the beginning of their codes without an enabler.
/// Operands count from 0.
constexpr struct ArrayBlock {
    QStringView code;
    int array, length;
    int more = 0;        ///< a queue counts its bytes in one more
    int itemsInByte = 1; ///< hexadecimal digits come two by two
} arrayBlocks[] = {{u"MQKK", 2, 1},    {u"MQWK", 0, 1}, {u"MQWK", 2, 1},     {u"DSFK", 2, 1, 1},
                   {u"DCFK", 2, 1, 1}, {u"RDMK", 3, 1}, {u"WRWK", 0, 1},     {u"WRFK", 0, 1},
                   {u"WRFK", 2, 1},    {u"DAK", 1, 0},  {u"DHK", 1, 0, 0, 2}};

/// The numbers that a keypad enters have a length of their own.
constexpr struct {
    QStringView operation;
    int bytes;
} enteredNumbers[] = {{u"DG", 1}, {u"DD", 2}, {u"DT", 3}};

/// The words of these blocks stand for arrays, whose length only the running program knows.
constexpr QStringView unmeasured[] = {u"ESW", u"ECW", u"MQWF", u"RDMF", u"WRWF"};
/// So does the first byte of this one.
constexpr QStringView unmeasuredStore = u"WRFF";

/// The code of a block as it is without an enabler, which would be its first operand, and when all
/// operands are what they name, and not its address.
struct PlainCode {
    QString code;
    int enabler = 0;

    static PlainCode of(const Programa61 &programa, int row) {
        QString code = programa.Main(Programa61::Instruction, row);
        const int enabler = QStringView(u"BC").contains(mid(code, lettersOfOperation + 1, 1));
        code.remove(lettersOfOperation, enabler);
        return {code.toUpper(), enabler};
    }
};

/// Nothing, if the operand is none of these arrays.
const ArrayBlock *findArray(const PlainCode &plain, int index) {
    const auto *found = std::ranges::find_if(arrayBlocks, [&](const ArrayBlock &block) {
        return index == plain.enabler + block.array && plain.code.startsWith(block.code);
    });
    return found == std::end(arrayBlocks) ? nullptr : found;
}

/// The block has a byte for it, so -1 is 255.
int lengthIn(const QString &operand, const AliasTable &aliases) {
    constexpr double most = 0xFFFF; // there are no more addresses
    const std::optional<double> result = assembledNumber(Aliastoreal(aliases, operand).text);
    const int length = rounded(std::min(result.value_or(0), most));
    return length < 0 ? length & 0xFF : length;
}

/// A functional module only reads what stands in front of its name, whatever the types say. A
/// device of the user's own may change it.
bool isForModule(const Programa61 &programa, int row, int index) {
    const QString &code = programa.Main(Programa61::Instruction, row);
    const int called = code.startsWith(u"ME") ? operandAt(code.indexOf(u'X')) : -1;
    return index <= called
           && !programa.Main(Programa61::OperandValue + called, row).startsWith(u"[[");
}

} // namespace

OperandUse OperandUse::of(const Programa61 &programa, int row, int index) {
    const QString type = programa.Main(Programa61::OperandType + index, row);
    const QString inCode = kindInCode(programa, row, index);
    const bool isIndirect = !inCode.isEmpty() && QStringView(u"fgwvm").contains(inCode);
    const bool writes = type.endsWith(u'Q') || type.endsWith(u'S');
    return {.kind = type.size() > 1 ? type[1] : QChar(),
            .writes = writes && !isIndirect && !isForModule(programa, row, index),
            .isClock = type.endsWith(u'T'),
            .isIndirect = isIndirect};
}

QString kindInCode(const Programa61 &programa, int row, int index) {
    return mid(programa.Main(Programa61::Instruction, row), lettersOfOperation + 1 + index, 1);
}

QString operationOf(const Programa61 &programa, int row) {
    const QString &code = programa.Main(Programa61::Instruction, row);
    const QString operation = left(code, lettersOfOperation);
    if (operation == u"CC" && !code.contains(u"MM"))
        return u"CF"_s;
    if (operation == u"DC" && code.contains(u'K'))
        return u"DS"_s;
    return operation == u"SZ" ? u"SB"_s : operation == u"JZ" ? u"JP"_s : operation;
}

bool takesKeys(const Programa61 &programa, int row) {
    static const QStringList entries = u"DH DA DD DG DT"_s.split(u' ');
    return entries.contains(operationOf(programa, row)); // a row may have none
}

bool showsOnDisplay(const Programa61 &programa, int row) {
    return operationOf(programa, row) == u"VS";
}

bool usesI2cBus(const Programa61 &programa, int row) {
    static const QRegularExpression transfer(u"^(RD|WR[BC]?[Ww])"_s);
    return programa.Main(Programa61::Instruction, row).contains(transfer);
}

int operandAt(qsizetype placeInCode) {
    return int(placeInCode) - lettersOfOperation;
}

OperandPart OperandPart::of(const QString &operand) {
    static const QRegularExpression form(uR"(^\{\{:(.+):\}(?: *\+ *!(\d+))?(,X)?\}$)"_s);
    if (const QString lowByte = u"LB["_s; operand.startsWith(lowByte))
        return {operand.sliced(lowByte.size()).chopped(1), 1};
    if (!operand.startsWith(u"{{:"))
        return {operand};
    const auto match = form.match(operand);
    if (!match.hasMatch())
        return {operand};
    return {match.captured(1), wholeNumber(match.captured(2)), match.hasCaptured(3)};
}

bool isUnmeasured(const Programa61 &programa, int row, int index) {
    const OperandUse use = OperandUse::of(programa, row, index);
    const auto [code, enabler] = PlainCode::of(programa, row);
    const auto begins = [&code](QStringView start) { return code.startsWith(start); };
    const bool isArray = use.kind == u'W' && std::ranges::any_of(unmeasured, begins);
    return !use.isIndirect && (isArray || (index == enabler && begins(unmeasuredStore)));
}

bool hasLength(const Programa61 &programa, int row, int index) {
    return findArray(PlainCode::of(programa, row), index) != nullptr;
}

int bytesUsed(const Programa61 &programa, const AliasTable &aliases, int row, int index) {
    constexpr int byte = 1, word = 2;
    const OperandUse use = OperandUse::of(programa, row, index);
    if (use.isIndirect)
        return word;
    const PlainCode plain = PlainCode::of(programa, row);
    if (const ArrayBlock *block = findArray(plain, index)) {
        const int length = plain.enabler + block->length + Programa61::OperandValue;
        const int items = lengthIn(programa.Main(length, row), aliases);
        return (items + block->itemsInByte - 1) / block->itemsInByte + block->more;
    }
    for (const auto &[operation, bytes] : enteredNumbers)
        if (plain.code.startsWith(operation))
            return bytes;
    return use.kind == u'W' && !isUnmeasured(programa, row, index) ? word : byte;
}

int memoryOperand(const Programa61 &programa, int row) {
    constexpr int clockOfTimer = 2, memoryOfEdge = 1;
    if (OperandUse::of(programa, row, clockOfTimer).isClock)
        return clockOfTimer + 1;
    const QString &code = programa.Main(Programa61::Instruction, row);
    return code.startsWith(u"FL") || code.startsWith(u"FC") ? memoryOfEdge : -1;
}

bool changesInput(const Programa61 &programa, int row, int index) {
    const auto isVariable = [&](int operand) {
        return QStringView(u"FW").contains(OperandUse::of(programa, row, operand).kind);
    };
    const QString operation = operationOf(programa, row);
    const bool isFirst = index == 0 || !isVariable(index - 1); // a limit stands behind the count
    const bool counts = (operation == u"RT" || operation == u"JP") && isFirst;
    return isVariable(index) && (counts || operation == u"CH");
}

bool changesOperand(const Programa61 &programa, int row, int index) {
    return OperandUse::of(programa, row, index).writes || changesInput(programa, row, index);
}

bool goesOnFrom(const Programa61 &programa, int row, int index) {
    const QString operation = operationOf(programa, row);
    const OperandUse use = OperandUse::of(programa, row, index);
    const bool shifts = QStringView(u"TG SR SL MR ML VR VL DH DD DG DT").contains(operation),
               queues = operation == u"DS", runsSequence = operation == u"SE" && index == 0;
    return memoryOperand(programa, row) == index || changesInput(programa, row, index)
           || (shifts && use.writes) || (queues && use.kind == u'W') || runsSequence;
}

bool clearsEnabler(const Programa61 &programa, int row) {
    static const QRegularExpression endsOrder(u"^(JP[BC]J|QT)"_s);
    return programa.Main(Programa61::Instruction, row).contains(endsOrder)
           && programa.Main(Programa61::OperandValue, row) != u"[VERDADERO]";
}

bool mayBeDisabled(const Programa61 &programa, int row) {
    return programa.Main(Programa61::OperandType, row) == u"0BH"
           && programa.Main(Programa61::OperandValue, row) != u"[VERDADERO]";
}

bool beginsLoop(const Programa61 &programa, int row) {
    const QString operation = left(programa.Main(Programa61::Instruction, row), 4);
    return operation == u"WHKF" || operation == u"WHFF";
}

bool endsLoop(const Programa61 &programa, int row) {
    return programa.Main(Programa61::Instruction, row).startsWith(u"WHAA");
}

bool hasUsersCode(const Programa61 &programa, int row) {
    if (programa.Main(Programa61::Instruction, row).startsWith(u"ME"))
        return true;
    for (int operand = 0; operand < Programa61::operandCount; ++operand) {
        const QString &text = programa.Main(Programa61::OperandValue + operand, row);
        if (text.startsWith(u'<') || (text.startsWith(u'{') && OperandPart::of(text).name == text))
            return true;
    }
    return false;
}
