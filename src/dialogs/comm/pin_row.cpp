#include "dialogs/comm/pin_row.h"

#include "dialogs/framework/dialog_page.h"
#include "dialogs/framework/optional_choice.h"
#include "names/pins.h"
#include "peripherals/wiring.h"

Control &portPinRow(DialogPage &page, int index, const QString &label, const Sistema61 &sistema,
                    QString &pin, PinChoice choice) {
    const QStringList pins = Listapines(sistema);
    const Bound<QString> item(pinText(pin),
                              [&pin](const QString &chosen) { pin = right(chosen, 2); });
    return page.combo(index, label, choice == PinChoice::Optional ? orNone(pins) : pins, item);
}
