#include "dialogs/comm/pin_row.h"

#include "dialogs/framework/dialog_page.h"
#include "names/pins.h"
#include "peripherals/wiring.h"

Control &portPinRow(DialogPage &page, int index, const QString &label, const Sistema61 &sistema,
                    QString &pin, PinChoice choice) {
    QStringList pins = Listapines(sistema);
    if (choice == PinChoice::Optional)
        pins.prepend({});
    const Bound<QString> item(pinText(pin),
                              [&pin](const QString &chosen) { pin = right(chosen, 2); });
    return page.combo(index, label, pins, item);
}
