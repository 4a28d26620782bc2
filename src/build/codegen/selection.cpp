#include "build/codegen/selection.h"

#include "build/codegen/constant_range.h"
#include "build/codegen/instructions.h"
#include "build/codegen/local_labels.h"
#include "build/codegen/operand_code.h"
#include "build/resources/display.h"
#include "model/program/structure_check.h"
#include "platform/numbers.h"

#include <algorithm>

namespace {

/// What the selector's entry in the table becomes.
enum class Entry {
    Byte,       ///< in A
    Word,       ///< the high byte in A, and X leads to the low one
    Address,    ///< of a byte, in H:X
    LongAddress ///< of two bytes, in H:X; costs A
};

/// How a structure does what its items do. The items agree in the shared operand; the table holds
/// what they have in the other one. In the entries %1 is that other operand, in the code %1 is the
/// shared one, %2 the byte behind it, %3 the low byte of the entry and %4 the state machine.
const struct SelectionForm {
    const char *device; ///< the first letters of the items' instruction code
    int varying;        ///< the operand that the table holds
    char width;         ///< "w" for displays and state machines of two bytes, "b" for one
    char16_t shared;    ///< the register that the shared operand is in, "m" for memory
    Entry entry;
    const char *value;
    const char *code;
} selectionForms[] = {
    {"LLBM", 2, ' ', u'm', Entry::LongAddress, "%1", "JSR ,X"},
    {"CEMM", 2, 'b', u'm', Entry::Byte, "%1", "STA ESTD%4_"},
    {"CEMM", 2, 'w', u'm', Entry::Word, "%1", "STA ESTD%4_; LDA %3; STA {ESTD%4_ + 1}"},
    {"CCMM", 2, 'b', u'm', Entry::Byte, "%1", "STA ESTD%4_"},
    {"CCMM", 2, 'w', u'm', Entry::Word, "%1", "STA ESTD%4_; LDA %3; STA {ESTD%4_ + 1}"},

    {"VSBO", 2, ' ', u'm', Entry::Word, "PLANT%2_", "STA IVS0H_; LDA %3; STA {IVS0H_ + 1}"},
    {"VSFO", 1, 'w', u'm', Entry::Word, "{(%1 - DATOS_) & $3FFF}", "STA %1; LDA %3; STA %2"},
    {"VSFO", 1, 'b', u'm', Entry::Byte, "{(%1 - DATOS_) & $3F}", "STA %1"},
    {"VSFO", 2, 'w', u'm', Entry::Address, "%1",
     "LDA #{((%1 - DATOS_) & $3FFF) / $100}; STA ,X; "
     "LDA #{((%1 - DATOS_) & $3FFF) & $FF}; STA 1,X"},
    {"VSFO", 2, 'b', u'm', Entry::Address, "%1", "LDA #{(%1 - DATOS_) & $3F}; STA ,X"},
    {"VSWO", 1, 'w', u'm', Entry::Word, "{(%1 - DATOS_) & $3FFF | $8000}",
     "STA %1; LDA %3; STA %2"},
    {"VSWO", 1, 'b', u'm', Entry::Byte, "{(%1 - DATOS_) & $3F | $80}", "STA %1"},
    {"VSWO", 2, 'w', u'm', Entry::Address, "%1",
     "LDA #{((%1 - DATOS_) & $3FFF | $8000) / $100}; STA ,X; "
     "LDA #{((%1 - DATOS_) & $3FFF | $8000) & $FF}; STA 1,X"},
    {"VSWO", 2, 'b', u'm', Entry::Address, "%1", "LDA #{(%1 - DATOS_) & $3F | $80}; STA ,X"},

    // Moves; F is a byte and W a word in the direct page, M either of them anywhere.
    {"MVFM", 1, ' ', u'm', Entry::Address, "%1", "LDA ,X; STA %1"},
    {"MVFM", 2, ' ', u'A', Entry::LongAddress, "%1", "STA ,X"},
    {"MVFM", 2, ' ', u'm', Entry::LongAddress, "%1", "LDA %1; STA ,X"},
    {"MVWM", 1, ' ', u'm', Entry::Address, "%1", "LDA ,X; STA %1; LDA 1,X; STA %2"},
    {"MVWM", 2, ' ', u'D', Entry::LongAddress, "%1", "PULA; STA 1,X; PULA; STA ,X"},
    {"MVWM", 2, ' ', u'm', Entry::LongAddress, "%1", "LDA %1; STA ,X; LDA %2; STA 1,X"},
    {"MVMF", 1, ' ', u'A', Entry::LongAddress, "%1", "LDA ,X"},
    {"MVMF", 1, ' ', u'm', Entry::LongAddress, "%1", "LDA ,X; STA %1"},
    {"MVMF", 2, ' ', u'm', Entry::Address, "%1", "LDA %1; STA ,X"},
    {"MVMW", 1, ' ', u'D', Entry::LongAddress, "%1", "LDA ,X; LDX 1,X; PSHA; PULH"},
    {"MVMW", 1, ' ', u'm', Entry::LongAddress, "%1", "LDA ,X; STA %1; LDA 1,X; STA %2"},
    {"MVMW", 2, ' ', u'm', Entry::Address, "%1", "LDA %1; STA ,X; LDA %2; STA 1,X"},
    {"MVFF", 1, ' ', u'A', Entry::Address, "%1", "LDA ,X"},
    {"MVFF", 1, ' ', u'm', Entry::Address, "%1", "MOV X+,%1"},
    {"MVFF", 2, ' ', u'A', Entry::Address, "%1", "STA ,X"},
    {"MVFF", 2, ' ', u'm', Entry::Address, "%1", "MOV %1,X+"},
    {"MVWW", 1, ' ', u'D', Entry::Address, "%1", "LDA ,X; LDX 1,X; PSHA; PULH"},
    {"MVWW", 1, ' ', u'm', Entry::Address, "%1", "MOV X+,%1; MOV X+,%2"},
    {"MVWW", 2, ' ', u'D', Entry::Address, "%1", "PULA; STA 1,X; PULA; STA ,X"},
    {"MVWW", 2, ' ', u'm', Entry::Address, "%1", "MOV %1,X+; MOV %2,X+"},
    {"MVFW", 1, ' ', u'D', Entry::Address, "%1", "LDX ,X; CLRH"},
    {"MVFW", 1, ' ', u'm', Entry::Address, "%1", "CLR %1; MOV X+,%2"},
    {"MVFW", 2, ' ', u'A', Entry::Address, "%1", "CLR ,X; STA 1,X"},
    {"MVFW", 2, ' ', u'm', Entry::Address, "%1", "CLR ,X; LDA %1; STA 1,X"},

    {"MKKF", 1, ' ', u'A', Entry::Byte, "%3", ""},
    {"MKKF", 1, ' ', u'm', Entry::Byte, "%3", "STA %1"},
    {"MKDW", 1, ' ', u'D', Entry::Word, "%3", "LDX %3; PSHA; PULH"},
    {"MKDW", 1, ' ', u'm', Entry::Word, "%3", "STA %1; LDA %3; STA %2"},
};

constexpr int mostItems = 63;

QString message(const QString &text) {
    return u"MESSAGE: "_s + text + u' ';
}

/// The rows behind a selection's own.
class Items {
public:
    explicit Items(const BuildContext &context) : m_context(context) {}

    QString code(int row) const { return m_context.programa.Main(Programa61::Instruction, row); }
    QString written(int operand, int row) const {
        return m_context.programa.Main(Programa61::OperandValue + operand - 1, row);
    }
    QChar kind(int operand, int row) const { return code(row)[operand + 1]; }
    QString real(int operand, int row) const {
        return Aliastoreal(m_context.prepared.aliases, written(operand, row)).text;
    }
    /// As in the forms.
    char width(int row) const {
        const QString device = left(code(row), 4);
        bool wide = false;
        if (device == u"CEMM" || device == u"CCMM") {
            const QString machine = real(1, row);
            wide = !machine.endsWith(u'I') && !machine.endsWith(u'C');
        } else if (device == u"VSFO" || device == u"VSWO") {
            constexpr int digit = 5; // "PVIS3_"
            wide =
                isExtendedVisualizer(m_context.sistema, wholeNumber(mid(real(2, row), digit, 1)));
        } else {
            return ' ';
        }
        return wide ? 'w' : 'b';
    }

private:
    const BuildContext &m_context;
};

/// nullptr: the device cannot be an item. A form for the other operand only shows that the items
/// have theirs in the wrong place.
const SelectionForm *findForm(const QString &device, int varying, char width,
                              const QString &shared) {
    const SelectionForm *misplaced = nullptr;
    for (const SelectionForm &form : selectionForms) {
        if (device != QLatin1StringView(form.device) || form.width != width
            || (form.shared != u'm' && form.shared != placeOf(shared)))
            continue;
        if (form.varying == varying)
            return &form;
        misplaced = &form;
    }
    return misplaced;
}

QString tableValue(const SelectionForm &form, const QString &operand) {
    return withOperands(QString::fromLatin1(form.value),
                        {operand, mid(operand, 2, 2), asDecimal(operand)});
}

struct Selection {
    int row = 0;
    QString selector;
    bool clamps = false; ///< a selector out of range stands for the first item
    QStringList values = {};
    Entry entry = Entry::Byte;

    QString table() const { return u"TSL"_s + zeroPadded(row, 4) + u'_'; }
};

QString tableText(const Selection &selection) {
    const bool words = selection.entry == Entry::Word || selection.entry == Entry::LongAddress;
    QString start = selection.table() + u":\t"_s, text;
    for (const QString &value : selection.values) {
        text += start + (words ? u"DC.W\t"_s : u"DC.B\t"_s) + value + u"\r\n"_s;
        start = u"\t\t"_s;
    }
    return text;
}

/// Leaves the selector's entry where `entry` says. `pushed` bytes on the stack have to go when no
/// item is chosen.
QString entryCode(const Selection &selection, int pushed) {
    const QString inRange = localLabel(selection.row, u'1'),
                  outOfRange = localLabel(selection.row, u'9');
    const char *range = selection.clamps ? "BLO %1; CLRX"
                        : pushed > 0     ? "BLO %1; AIS #%3; BRA %2"
                                         : "BHS %2";
    const char *load = nullptr;
    switch (selection.entry) {
    case Entry::Byte:
        load = "CLRH; LDA %1,X";
        break;
    case Entry::Address:
        load = "CLRH; LDX %1,X";
        break;
    case Entry::Word:
        load = "LSLX; CLRH; LDA %1,X";
        break;
    case Entry::LongAddress:
        load = "LSLX; CLRH; LDA %1,X; LDX {%1 + 1},X; PSHA; PULH";
        break;
    }
    return joinLines(
        {Codigooperandos(Transfer::LoadX, selection.selector, {}).code,
         instructions(u"CPX #!%1"_s, {decimal(int(selection.values.size()))}),
         instructions(QString::fromLatin1(range), {inRange, outOfRange, decimal(pushed)}),
         inRange + u':' + instructions(QString::fromLatin1(load), {selection.table()}).sliced(1)});
}

/// A state that is called has to know the one to return to. A holds the entry meanwhile.
QString keepPresentState(const QString &machine) {
    const bool hasFlags = machine.endsWith(u'I') || machine.endsWith(u'R');
    const bool isWord = machine.endsWith(u'R') || machine.endsWith(u'S');
    return instructions(
        u"PSHA; LDA ESTD%1_; "_s + (hasFlags ? u"AND #$3F; ORA #$40; "_s : QString())
            + u"STA BCKP%1_; "_s
            + (isWord ? u"LDA {ESTD%1_ + 1}; STA {BCKP%1_ + 1}; "_s : QString()) + u"PULA"_s,
        {left(machine, 1)});
}

/// The whole structure: the entry, and what the items do with it.
QString selectionCode(const Selection &selection, const SelectionForm &form, const QString &shared,
                      const QString &machine) {
    // A register that the items store has to outlive the search in the table.
    const bool stores = form.varying == 2;
    const bool byte = stores && form.shared == u'A' && selection.entry == Entry::LongAddress;
    const bool word = stores && form.shared == u'D';
    const QString save = word ? u"PSHH; PSHX"_s : byte ? u"PSHA"_s : QString();

    return joinLines(
        {instructions(save), entryCode(selection, byte + 2 * word),
         instructions(byte ? u"PULA"_s : QString()),
         QLatin1StringView(form.device) == u"CCMM" ? keepPresentState(machine) : QString(),
         instructions(QString::fromLatin1(form.code),
                      {shared, byteBehind(shared), byteBehind(selection.table() + u",X"_s),
                       left(machine, 1)})});
}

/// Fills in what the table says for each item; answers what is wrong with the items.
QString readItems(const Items &items, int first, int last, const SelectionForm *form,
                  QStringList &values) {
    const bool ofOneWidth = items.code(first).startsWith(u"VS") && form && form->varying == 2;
    int end = first;
    for (; end <= last && !items.written(2, end).startsWith(u"EC"); ++end) {
        if (items.code(end) != items.code(first))
            return message(u"LA ESTRUCTURA DE SELECCION TIENE DISPOSITIVOS DIFERENTES"_s);
        if (ofOneWidth && items.width(end) != items.width(first))
            return message(u"LOS VISUALIZADORES DEBEN SER DEL MISMO TIPO. CORREGIR EN DISPLAY"_s);
        QString value;
        if (form) {
            const QString varying = items.real(form->varying, end);
            const QString problem = checkRange(varying, items.kind(form->varying, end));
            if (!problem.isEmpty())
                return message(problem);
            if (isPlaceholder(varying) || varying.contains(u",X")) // they have no address
                return message(u"LA ESTRUCTURA DE SELECCION TIENE VARIABLES NO PERMITIDAS"_s);
            value = tableValue(*form, varying);
        }
        values += value;
        if (values.last().contains(itemVariable))
            return message(u"INDICES DEL DISPOSITIVO MAL UBICADOS"_s);
    }
    if (end > last)
        return message(u"LA ESTRUCTURA DE SELECCION ESTA INCOMPLETA"_s);
    if (values.size() < 2 || values.size() > mostItems)
        return message(u"LA CANTIDAD DE ITEMS EN LA ESTRUCTURA ES INCORRECTA"_s);
    return {};
}

} // namespace

QString Armaseleccion(BuildContext &context, GeneratorState &state, int row, int segment) {
    const Items items(context);
    const int first = row + 1, last = context.programa.Mapa(Programa61::LastRow, segment);

    int shared = 1;
    while (shared <= 2 && !isItemPlaceholder(items.written(shared, first + 1)))
        ++shared;
    if (shared > 2)
        return message(u"LA ESTRUCTURA DE SELECCION NO TIENE INDICES"_s);
    const QString sharedOperand = items.real(shared, first);
    const SelectionForm *form =
        findForm(left(items.code(first), 4), 3 - shared, items.width(first), sharedOperand);

    Selection selection{
        .row = row, .selector = state.Argumento[2], .clamps = items.code(row).contains(u"JNN")};
    if (const QString problem = readItems(items, first, last, form, selection.values);
        !problem.isEmpty())
        return problem;
    if (!form)
        return message(u"LA ESTRUCTURA DE SELECCION TIENE DISPOSITIVOS NO PERMITIDOS"_s);
    // The index register leads to the item, so it cannot lead to what the items share.
    if ((isPlaceholder(sharedOperand) && form->shared == u'm') || sharedOperand.contains(u",X"))
        return message(u"LA ESTRUCTURA DE SELECCION TIENE VARIABLES NO PERMITIDAS"_s);

    // One variable beyond the direct page, and the addresses no longer fit a byte.
    const bool anyExtended =
        std::any_of(selection.values.cbegin(), selection.values.cend(),
                    [](const QString &value) { return value.contains(extendedMark); });
    selection.entry =
        form->entry == Entry::Address && anyExtended ? Entry::LongAddress : form->entry;

    state.Filasomitir += int(selection.values.size());
    state.Tablasseleccion += tableText(selection);
    if (items.code(first).startsWith(u"VS") && form->width == 'b')
        for (int item = 0; item < (shared == 1 ? 1 : selection.values.size()); ++item)
            state.Tablasseleccion += reachCheck(items.real(1, first + item));
    context.sistema.set(cell::selectionsUsed, u"1"_s);
    return selectionCode(selection, *form, sharedOperand, items.real(1, first));
}
