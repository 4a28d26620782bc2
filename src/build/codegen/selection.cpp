#include "build/codegen/selection.h"

#include "build/codegen/block_level.h"
#include "build/codegen/constant_range.h"
#include "build/codegen/instructions.h"
#include "build/codegen/local_labels.h"
#include "build/codegen/operand_code.h"
#include "build/resources/display.h"
#include "model/program/structure_check.h"
#include "platform/numbers.h"

#include <algorithm>
#include <optional>

namespace {

/// What the table holds for each item, and where the block of the items gets it.
enum class Entry {
    Byte,   ///< in A
    Word,   ///< in H:X
    Address ///< in H:X; one byte in the table as long as no item needs two
};

/// The block that stands for the items. They agree in the shared operand; the table holds what they
/// have in the other one. An indirect operand, with a small letter, is the address of an item.
const struct SelectionForm {
    const char *device; ///< the first letters of the items' instruction code
    int varying;        ///< the operand that the table holds
    char width;         ///< "w" for displays and sequences of two bytes, "b" for one
    Entry entry;
    const char *code;          ///< of the block
    const char *value = "%1";  ///< in the table
    const char *shared = "%1"; ///< what the block has in place of the shared operand
} selectionForms[] = {
    {"LLBM", 2, ' ', Entry::Word, "LLBM"},
    {"CEMM", 2, 'b', Entry::Byte, "CEMM"},
    {"CEMM", 2, 'w', Entry::Word, "CEMM"},
    {"CCMM", 2, 'b', Entry::Byte, "CCMM"},
    {"CCMM", 2, 'w', Entry::Word, "CCMM"},

    // A visualizer holds where its value stands.
    {"VSBO", 2, ' ', Entry::Word, "VSBO", "PLANT%2_"},
    {"VSFO", 1, 'w', Entry::Word, "MVWW", "{(%1 - DATOS_) & $3FFF}"},
    {"VSFO", 1, 'b', Entry::Byte, "MVFF", "{(%1 - DATOS_) & $3F}"},
    {"VSFO", 2, 'w', Entry::Address, "MKDw", "%1", "{(%1 - DATOS_) & $3FFF}"},
    {"VSFO", 2, 'b', Entry::Address, "MKKf", "%1", "{(%1 - DATOS_) & $3F}"},
    {"VSWO", 1, 'w', Entry::Word, "MVWW", "{(%1 - DATOS_) & $3FFF | $8000}"},
    {"VSWO", 1, 'b', Entry::Byte, "MVFF", "{(%1 - DATOS_) & $3F | $80}"},
    {"VSWO", 2, 'w', Entry::Address, "MKDw", "%1", "{(%1 - DATOS_) & $3FFF | $8000}"},
    {"VSWO", 2, 'b', Entry::Address, "MKKf", "%1", "{(%1 - DATOS_) & $3F | $80}"},

    {"MVFF", 1, ' ', Entry::Address, "MVfF"},
    {"MVFF", 2, ' ', Entry::Address, "MVFf"},
    {"MVWW", 1, ' ', Entry::Address, "MVwW"},
    {"MVWW", 2, ' ', Entry::Address, "MVWw"},
    {"MVFW", 1, ' ', Entry::Address, "IVfW"},
    {"MVFW", 2, ' ', Entry::Address, "IVFw"},
    // These hold "anywhere" in place of one of the kinds; older programs have them.
    {"MVFM", 1, ' ', Entry::Address, "MVfF"},
    {"MVFM", 2, ' ', Entry::Address, "MVFf"},
    {"MVMF", 1, ' ', Entry::Address, "MVfF"},
    {"MVMF", 2, ' ', Entry::Address, "MVFf"},
    {"MVWM", 1, ' ', Entry::Address, "MVwW"},
    {"MVWM", 2, ' ', Entry::Address, "MVWw"},
    {"MVMW", 1, ' ', Entry::Address, "MVwW"},
    {"MVMW", 2, ' ', Entry::Address, "MVWw"},
    {"MKKF", 1, ' ', Entry::Byte, "MVFF", "%3"},
    {"MKDW", 1, ' ', Entry::Word, "MVWW", "%3"},
};

constexpr int mostItems = 63;

/// The rows behind a selection's own.
class Items {
public:
    explicit Items(BuildContext &context) : m_context(context) {}

    QString code(int row) const { return m_context.programa.Main(Programa61::Instruction, row); }
    QString written(int operand, int row) const {
        return m_context.programa.Main(columnOf(operand), row);
    }
    QChar kind(int operand, int row) const { return code(row)[operand + 1]; }
    bool isSwitchedOff(int row) const { return isCommentedOut(m_context.programa, row); }
    RealOperand real(int operand, int row) const {
        return Aliastoreal(m_context.prepared.aliases, written(operand, row), m_context.programa,
                           columnOf(operand), row);
    }
    /// As in the forms.
    char width(int row) const {
        const QString device = left(code(row), 4);
        bool wide = false;
        if (device == u"CEMM" || device == u"CCMM") {
            const QString sequence = real(1, row).text;
            wide = !sequence.endsWith(u'I') && !sequence.endsWith(u'C');
        } else if (device == u"VSFO" || device == u"VSWO") {
            constexpr int digit = 5; // "PVIS3_"
            wide = isExtendedVisualizer(m_context.sistema,
                                        wholeNumber(mid(real(2, row).text, digit, 1)));
        } else {
            return ' ';
        }
        return wide ? 'w' : 'b';
    }

private:
    static int columnOf(int operand) { return Programa61::OperandValue + operand - 1; }

    BuildContext &m_context;
};

/// nullptr: the device cannot be an item. A form for the other operand only shows that the items
/// have theirs in the wrong place.
const SelectionForm *findForm(const QString &device, int varying, char width) {
    const SelectionForm *misplaced = nullptr;
    for (const SelectionForm &form : selectionForms) {
        if (device != QLatin1StringView(form.device) || form.width != width)
            continue;
        if (form.varying == varying)
            return &form;
        misplaced = &form;
    }
    return misplaced;
}

struct Selection {
    int row = 0;
    QString selector;
    bool clamps = false; ///< a selector out of range stands for the first item
    Entry entry = Entry::Byte;
    QStringList values = {};
    QList<int> returns = {};  ///< items that stand for the state to return to
    QString returnState = {}; ///< the variable that holds it
    QList<int> idle = {};     ///< items that are switched off: they keep their numbers

    QString table() const { return u"TSL"_s + zeroPadded(row, 4) + u'_'; }

    /// Addresses beyond the direct page do not fit a byte.
    bool hasWords() const {
        constexpr QStringView beyond[] = {extendedMark, u"BUF",   u"TABLA",
                                          u"DATME",     u"MASME", u"PLANT"};
        return entry == Entry::Word
               || (entry == Entry::Address
                   && std::ranges::any_of(values, [&](const QString &value) {
                          return std::ranges::any_of(beyond, [&value](QStringView place) {
                              return value.contains(place);
                          });
                      }));
    }
};

QString tableText(const Selection &selection) {
    QString start = selection.table() + u":\t"_s, text;
    for (const QString &value : selection.values) {
        text += start + (selection.hasWords() ? u"DC.W\t"_s : u"DC.B\t"_s) + value + u"\r\n"_s;
        start = u"\t\t"_s;
    }
    return text;
}

/// Leaves the chosen entry where its kind says. `kept` is the register that the block stores, as
/// its placeholder names it; it outlives the search.
QString entryCode(const Selection &selection, QChar kept, bool pointerInMemory) {
    const auto label = [&selection](QChar suffix) { return localLabel(selection.row, suffix); };
    const QString inRange = label(u'1'), returns = label(u'2'), found = label(u'3'),
                  behindItems = label(u'E');
    const bool isByte = selection.entry == Entry::Byte, hasWords = selection.hasWords();
    const bool keepsByte = kept == u'A' && hasWords, keepsWord = kept == u'D';
    const int pushed = keepsWord ? 2 : keepsByte ? 1 : 0;
    const bool hasIdle = !selection.idle.isEmpty();
    const QString leaves = pushed > 0 ? label(u'4') : behindItems;

    QStringList pieces{instructions(keepsWord   ? u"PSHX; PSHH"_s
                                    : keepsByte ? u"PSHA"_s
                                                : QString()),
                       Codigooperandos(Transfer::LoadX, selection.selector, {}).code,
                       instructions(u"CPX #!%1"_s, {decimal(int(selection.values.size()))}),
                       instructions(selection.clamps ? u"BLO %1; CLRX"_s
                                    : pushed > 0     ? u"BLO %1"_s
                                                     : u"BHS %2"_s,
                                    {inRange, behindItems})};
    if (selection.clamps && pushed > 0 && hasIdle)
        pieces += instructions(u"BRA %1"_s, {inRange});
    if (pushed > 0 && (hasIdle || !selection.clamps)) {
        const QString exit = instructions(u"AIS #%1; BRA %2"_s, {decimal(pushed), behindItems});
        pieces += hasIdle ? leaves + u':' + exit.sliced(1) : exit;
    }
    QString search;
    for (const int item : selection.idle)
        search += u"CPX #!%1; BEQ %2; "_s.arg(item).arg(leaves);
    for (const int item : selection.returns)
        search += u"CPX #!%1; BEQ %2; "_s.arg(item).arg(returns);
    search += isByte     ? u"CLRH; LDA %1,X"_s
              : hasWords ? u"LSLX; CLRH; LDA %1,X; LDX {%1 + 1},X; PSHA; PULH"_s
                         : u"CLRH; LDX %1,X"_s;
    pieces += inRange + u':' + instructions(search, {selection.table()}).sliced(1);
    if (!selection.returns.isEmpty()) {
        pieces += instructions(u"BRA %1"_s, {found});
        pieces +=
            returns + u':'
            + instructions(isByte ? u"LDA %1"_s : u"LDHX %1"_s, {selection.returnState}).sliced(1);
        pieces += found + u':';
    }
    pieces += instructions((pointerInMemory ? u"STHX AUXC_; "_s : QString())
                           + (keepsWord   ? u"PULH; PULX"_s
                              : keepsByte ? u"PULA"_s
                                          : QString()));
    return joinLines(pieces);
}

constexpr QStringView incomplete = u"LA ESTRUCTURA DE SELECCION ESTA INCOMPLETA",
                      forbidden = u"LA ESTRUCTURA DE SELECCION TIENE DISPOSITIVOS NO PERMITIDOS";

/// What is wrong with the items, and the row of the one to show.
struct Refusal {
    QString text;
    int row;
};

/// The row behind the items; behind `last`: the selection has no end.
int endOfItems(const Items &items, int first, int last) {
    int end = first;
    while (end <= last && !items.written(2, end).startsWith(u"EC"))
        ++end;
    return end;
}

constexpr int neitherOperand = 3;

/// The operand that all items share: it has a number in each but the first, or the same name in
/// all of them while the other one differs.
int sharedOperand(const Items &items, int first, int last) {
    for (const int operand : {1, 2})
        if (isItemPlaceholder(items.written(operand, first + 1)))
            return operand;
    const auto isCommon = [&, end = endOfItems(items, first, last)](int operand) {
        for (int row = first + 1; row < end; ++row)
            if (items.written(operand, row) != items.written(operand, first))
                return false;
        return true;
    };
    return isCommon(1) == isCommon(2) ? neitherOperand : isCommon(1) ? 1 : 2;
}

/// Fills in what the table says for each item.
std::optional<Refusal> readItems(const Items &items, int first, int last, const SelectionForm *form,
                                 Selection &selection) {
    const bool ofOneWidth = items.code(first).startsWith(u"VS") && form && form->varying == 2;
    int end = first;
    for (; end <= last && !items.written(2, end).startsWith(u"EC"); ++end) {
        if (items.code(end) != items.code(first))
            return Refusal{u"LA ESTRUCTURA DE SELECCION TIENE DISPOSITIVOS DIFERENTES"_s, end};
        if (ofOneWidth && items.width(end) != items.width(first))
            return Refusal{u"LOS VISUALIZADORES DEBEN SER DEL MISMO TIPO. CORREGIR EN DISPLAY"_s,
                           end};
        if (items.isSwitchedOff(end)) {
            selection.idle += end - first;
            selection.values += u"0"_s;
            continue;
        }
        if (!form) {
            selection.values += QString();
            continue;
        }
        const RealOperand varying = items.real(form->varying, end);
        const QChar kind = items.kind(form->varying, end);
        for (const QString &problem : {checkConstant(varying, items.written(form->varying, end)),
                                       checkRange(varying.text, kind)})
            if (!problem.isEmpty())
                return Refusal{problem, end};
        if (varying.text.contains(itemVariable))
            return Refusal{u"INDICES DEL DISPOSITIVO MAL UBICADOS"_s, end};
        if (isPlaceholder(varying.text) || varying.text.contains(u",X")) // they have no address
            return Refusal{u"LA ESTRUCTURA DE SELECCION TIENE VARIABLES NO PERMITIDAS"_s, end};
        if (varying.text.startsWith(u"BCKP")) {
            selection.returns += end - first;
            selection.returnState = varying.text;
            selection.values += u"0"_s;
            continue;
        }
        const QString value = withoutSign(varying.text, kind);
        selection.values += withOperands(QString::fromLatin1(form->value),
                                         {value, mid(value, 2, 2), asDecimal(value)});
    }
    if (end > last)
        return Refusal{incomplete.toString(), selection.row};
    if (selection.values.size() < 2 || selection.values.size() > mostItems)
        return Refusal{u"LA CANTIDAD DE ITEMS EN LA ESTRUCTURA ES INCORRECTA"_s, selection.row};
    return {};
}

/// Where the block finds the chosen entry.
QString entryPlace(const SelectionForm &form) {
    const bool isWordsAddress = form.code[2 + form.varying - 1] == 'w' && form.varying == 2;
    return isWordsAddress ? u"AUXC_"_s : placeholder(form.entry == Entry::Byte ? u'A' : u'D');
}

/// Makes one block of the items, as the user could have drawn it.
void gather(Programa61 &programa, int first, const SelectionForm &form, const QString &shared) {
    constexpr int operands = 2;
    const QString code = QString::fromLatin1(form.code);
    programa.Main(Programa61::PropertyClass, gatheredRow,
                  programa.Main(Programa61::PropertyClass, first));
    programa.Main(Programa61::Instruction, gatheredRow, code.leftJustified(8, u'N') + u'_');
    for (int operand = 0; operand < Programa61::operandCount; ++operand) {
        const int type = Programa61::OperandType + operand,
                  value = Programa61::OperandValue + operand;
        if (operand >= operands) {
            programa.Main(type, gatheredRow, QString());
            programa.Main(value, gatheredRow, QString());
            continue;
        }
        const bool varies = operand + 1 == form.varying;
        // What the block reads has no name that a constant would need.
        QChar kind = code[2 + operand];
        kind = kind == u'K' ? u'F' : kind == u'D' ? u'W' : kind;
        programa.Main(type, gatheredRow,
                      decimal(operand) + kind
                          + (varies ? u"E"_s : right(programa.Main(type, first), 1)));
        programa.Main(value, gatheredRow, varies ? entryPlace(form) : shared);
    }
}

} // namespace

QString Armaseleccion(BuildContext &context, GeneratorState &state, Block &block) {
    const Items items(context);
    const auto refuse = [&block](const Refusal &refusal) {
        block.message = u' ' + refusal.text + u' ';
        block.faultyRow = refusal.row;
        return QString();
    };
    const int first = block.row + 1;
    const int last = context.programa.Mapa(Programa61::LastRow, block.segment);

    const int shared = sharedOperand(items, first, last);
    // The sheet numbers the items when they can be some, and when it has the end.
    const QString device = left(items.code(first), 4);
    if (shared == neitherOperand && first <= last && device != u"LPAA"
        && std::ranges::none_of(selectionForms, [&device](const SelectionForm &form) {
               return device == QLatin1StringView(form.device);
           }))
        return refuse({forbidden.toString(), first});
    if (shared == neitherOperand)
        return refuse({endOfItems(items, first, last) > last
                           ? incomplete.toString()
                           : u"LA ESTRUCTURA DE SELECCION NO TIENE INDICES"_s,
                       block.row});
    const SelectionForm *form = findForm(device, 3 - shared, items.width(first));

    Selection selection{.row = block.row,
                        .selector = state.Argumento[2],
                        .clamps = items.code(block.row).contains(u"JNN")};
    if (form)
        selection.entry = form->entry;
    if (const auto refusal = readItems(items, first, last, form, selection))
        return refuse(*refusal);
    if (!form)
        return refuse({forbidden.toString(), first});

    // The search needs the registers. It saves the one that the items store, and only their result
    // may go to one.
    const QString sharedReal = items.real(shared, first).text;
    const QChar place = placeOf(sharedReal);
    const QChar usable = items.kind(shared, first) == u'F'   ? u'A'
                         : items.kind(shared, first) == u'W' ? u'D'
                                                             : QChar();
    if ((isPlaceholder(sharedReal) && (usable.isNull() || place != usable))
        || sharedReal.contains(u",X"))
        return refuse({u"LA ESTRUCTURA DE SELECCION TIENE VARIABLES NO PERMITIDAS"_s, first});
    const bool stores = shared == 1;
    (stores ? block.readsRegisters : block.writesRegisters) |= registersOfData(place);

    const bool isPlain = qstrcmp(form->shared, "%1") == 0;
    gather(context.programa, first, *form,
           isPlain ? items.written(shared, first)
                   : withOperands(QString::fromLatin1(form->shared), {sharedReal}));
    if (OpenStructure *structure = structureOpenedBy(block, state);
        structure && structure->condition == OpenStructure::Condition::AlwaysTrue)
        structure->condition = OpenStructure::Condition::Tested; // its end needs the label
    state.itemsGathered = true;
    state.Filasomitir += int(selection.values.size()) - 1;
    state.Tablasseleccion += tableText(selection);
    if (items.code(first).startsWith(u"VS") && form->width == 'b')
        for (int item = 0; item < (shared == 1 ? 1 : selection.values.size()); ++item)
            state.Tablasseleccion += reachCheck(items.real(1, first + item).text);
    context.sistema.set(cell::selectionsUsed, u"1"_s);
    return entryCode(selection, stores ? place : QChar(), entryPlace(*form) == u"AUXC_");
}
