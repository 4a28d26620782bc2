#include "dialogs/hmi/display_resource_pages.h"

#include "build/resources/bit_lists.h"
#include "build/resources/display.h"
#include "dialogs/framework/dialog_page.h"
#include "dialogs/framework/optional_choice.h"
#include "names/flags.h"
#include "names/memory.h"
#include "names/values.h"
#include "platform/character_names.h"
#include "platform/codepage.h"

namespace {

void characterRow(DialogPage &page, int index, const QString &caption, const Bound<int> &code) {
    page.value(index, caption, {0, 255}, code).note(index, Chrc(code.value));
}

void characterRow(DialogPage &page, int index, const QString &caption, QString &text) {
    characterRow(page, index, caption, asNumber(text, u" {ASCII}"_s));
}

/// The cell holds the character itself, or nothing when no cell can hold it.
Bound<int> asCharacter(QString &text) {
    return {text.isEmpty() ? 0 : quint8(byteOf(text.front())), [&text](int code) {
                const QString character = characterOf(char(code));
                text = cellText(character) == character ? character : QString();
            }};
}

/// Ticked when the digit is in the list, "0,3,7".
Bound<bool> asListedDigit(QString &list, int digit) {
    const int listed = bitMask(listedDigits(list.mid(list.startsWith(u',') ? 1 : 0)));
    const auto write = [&list, listed, digit](bool ticked) {
        QStringList digits;
        for (int each = 0; each < visualizerCount; ++each)
            if (each == digit ? ticked : listed >> each & 1)
                digits += decimal(each);
        list = digits.join(u',');
    };
    write(listed >> digit & 1);
    return {bool(listed >> digit & 1), write};
}

} // namespace

void describeDisplayResources(DialogPage &page, const Sistema61 &sistema, CellDraft &cells) {
    page.text(4, u"Contador de Visualización"_s, cells[cell::displayCounter]);
    characterRow(page, 0, u"Caracter de Espacio"_s, cells[cell::displayBlank]);
    page.text(5, u"Puntero de Formatos"_s, cells[cell::formatPointer]);
    page.text(6, u"Prefijo Visualizadores"_s, cells[cell::formatPointerPrefix]);

    page.frame();
    const QStringList flags = orNone(Listabanderas(sistema));
    page.combo(8, u"Bandera de Apagado"_s, flags, cells[cell::displayOffFlag]);
    page.combo(9, u"Bandera Inicialización"_s, flags, cells[cell::displayStartFlag]);
    page.check(10, u"Variables en Memoria Extendida"_s,
               asFlag(cells[cell::displayFarMemory], u"X"_s, {}));

    page.frame();
    for (int each = 0; each < visualizerCount; ++each) {
        Control &box = page.check(2 + each, u"Visualizador %1 Extendido"_s.arg(each),
                                  asListedDigit(cells[cell::displayVectors], each));
        if (each % 2 != 0)
            box.beside();
    }
}

void describeDisplayEffects(DialogPage &page, const Sistema61 &sistema, CellDraft &cells) {
    const QStringList flags = orNone(Listabanderas(sistema)),
                      variables = orNone(Listavariables(sistema));
    characterRow(page, 1, u"Caracter de Justificación"_s, cells[cell::displayFillCharacter]);
    page.combo(10, u"Bandera Cambio Justificación"_s, flags, cells[cell::displayChangeBit]);
    characterRow(page, 2, u"Caracter de Enmascaramiento"_s, cells[cell::displayMaskCharacter]);
    page.combo(11, u"Bandera Enmascaramiento"_s, flags, cells[cell::displayMaskBit]);

    page.frame();
    characterRow(page, 3, u"Caracter de Comodín"_s, asCharacter(cells[cell::displayWildcard]));
    characterRow(page, 4, u"Reemplazo de Comodín"_s, cells[cell::displayWildcardValue]);
    page.combo(12, u"Bandera Bloqueo Comodín"_s, flags, cells[cell::displayWildcardLock]);

    page.frame();
    page.combo(13, u"Variable para el Cursor"_s, variables, cells[cell::displayCursor]);
    page.combo(14, u"Variable Desplazamiento"_s, variables, cells[cell::displayOffset]);
    page.combo(15, u"Límite del Desplazamiento"_s,
               orNone(Listaconstantes(sistema, ConstantsListed::WithValues)),
               cells[cell::displayRotation]);
}

void describeDecimalPoints(DialogPage &page, CellDraft &cells, bool hasPoints) {
    page.combo(16, u"Número Bit del Punto"_s, u"0,1,2,3,4,5,6,7"_s.split(u','),
               cells[cell::displayPointBit]);
    page.text(7, u"Arreglo Segmentos Display"_s, cells[cell::segmentTable]);
    characterRow(page, 5, u"Primer Caracter Arreglo"_s, cells[cell::segmentBase]);

    page.frame();
    page.label(29, u"Nombre de los Puntos Decimales del Display de Siete Segmentos"_s);
    for (int point = 0; point < ChosenDisplay::mostDigits; ++point) {
        Control &name = page.text(8 + point, u"Punto %1"_s.arg(point + 1),
                                  cells[inPairs(cell::displayPoints, point)]);
        if (point % 2 != 0)
            name.beside();
    }
    for (DialogPage::Frame &frame : page.frames)
        for (Control &control : frame.controls)
            control.enabled(hasPoints);
}
