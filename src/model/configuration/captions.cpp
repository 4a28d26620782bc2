#include "model/configuration/captions.h"

#include "model/configuration/caption_texts.h"
#include "platform/numbers.h"

namespace {

/// Captions that differ in their number alone.
struct NumberedCaptions {
    int category, firstCell, count;
    int digits;          ///< 0: as many as the number has
    QStringView pattern; ///< %1: the number, %2: that of the entry in the second row
};

constexpr int entriesPerRow = 32;
constexpr int flagsCategory = 12, tablesCategory = 26;

constexpr NumberedCaptions numberedCaptions[] = {
    {11, 2, entriesPerRow, 2, u"%1"}, // variables and other plain lists
    {15, 2, entriesPerRow, 2, u"%1"}, // states
    {16, 2, entriesPerRow, 2, u"PLANT_%1 / %2"},
    {17, 2, 16, 0, u"ENTRA [ %1 ]"},
    {17, 18, 16, 0, u"SALIDA [ %1 ]"},
    {24, 2, entriesPerRow, 0, u"MODULO FUNCIONAL NUMERO [  %1  ]   /  [  %2  ]"},
    {tablesCategory, 3, entriesPerRow, 2, u"%1"},
    {27, 2, entriesPerRow, 0, u"TAREA [ %1 ]"},
};

void fillNumbered(Sistema61 &sistema, const NumberedCaptions &captions) {
    const auto text = [&captions](int number) {
        return captions.digits ? zeroPadded(number, captions.digits) : decimal(number);
    };
    for (int i = 0; i < captions.count; ++i)
        sistema.Variables(captions.firstCell + i, captions.category,
                          captions.pattern.toString()
                              .replace(u"%1"_s, text(i))
                              .replace(u"%2"_s, text(i + entriesPerRow)));
}

/// Four flag bytes in each row, with their eight bits below them.
void fillFlags(Sistema61 &sistema) {
    constexpr int bytes = 4, bits = 8;
    int cell = 1;
    for (int byte = 0; byte < bytes; ++byte) {
        sistema.Variables(cell++, flagsCategory, u" !$$$$$$$$"_s);
        for (int bit = 0; bit < bits; ++bit)
            sistema.Variables(cell++, flagsCategory, decimal(bit));
    }
}

} // namespace

void fillFixedCaptions(Sistema61 &sistema) {
    sistema.clearCaptions();
    for (const Caption &caption : fixedCaptions)
        sistema.Variables(caption.cell, caption.category, caption.text.toString());
    for (const NumberedCaptions &captions : numberedCaptions)
        fillNumbered(sistema, captions);
    fillFlags(sistema);
    sistema.Variables(2, tablesCategory, u"Long"_s);
}
