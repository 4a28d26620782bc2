#include "dialogs/hmi/keypad_assistants.h"

#include "build/resources/keypad.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/repeated_names.h"
#include "model/configuration/symbol_areas.h"
#include "platform/numbers.h"

namespace {

bool declareKeyBytes(Sistema61 &sistema, Prompts &prompts, const QString &stem, int count) {
    for (int each = 1; each <= count; ++each) {
        const QString name = each == 1 ? stem : stem + u'_' + decimal(each);
        if (Repetidos(sistema, name, prompts))
            return false;
        if (!Buscareemplazo(sistema, SymbolArea::Variables,
                            {Longvariables::asigna(name, u"1"_s)})) {
            prompts.message({.text = noRoomForSymbol.toString()});
            return false;
        }
    }
    return true;
}

} // namespace

QString calibratedKeyCodes(Prompts &prompts, const QString &codes, int keys) {
    constexpr int digits = 2, step = digits + 1;
    if (!codes.startsWith(plainKeyCodes)) {
        prompts.message({.text = u"Debe Reponer el Arreglo y Quemar el Chip"_s});
        return codes;
    }
    QString array = codes.leftJustified(step * keys);
    for (int key = 0; key < keys; ++key) {
        const QString shown = spacedDecimal(key);
        const QString answer = trim(
            prompts
                .input({u"Pulse la Tecla <%1> y Digite el Valor Presentado en el LCD"_s.arg(shown),
                        shown})
                .value_or(QString()));
        if (answer.isEmpty())
            break;
        array.replace(step * key, step, right(u"00"_s + answer, digits) + u',');
        if (key > 0)
            array[step * key - 1] = u',';
    }
    return array.first(step * keys - 1);
}

void declareKeyRegisters(Sistema61 &sistema, Prompts &prompts, int count) {
    const auto edges = [&](const QString &verb, const QString &stem) {
        const Prompts::Answer wanted =
            prompts.message({.text = u"Desea Detectar los Flancos al %1 Teclas?"_s.arg(verb),
                             .buttons = Prompts::Buttons::YesNo});
        return wanted != Prompts::Answer::Yes || declareKeyBytes(sistema, prompts, stem, count);
    };
    if (declareKeyBytes(sistema, prompts, u"CODIGO_DE_TECLA"_s, 1)
        && declareKeyBytes(sistema, prompts, u"ESTADO_TECLADO"_s, count)
        && edges(u"Pulsar"_s, u"PULSA_TECLADO"_s))
        edges(u"Soltar"_s, u"SUELTA_TECLADO"_s);
}
