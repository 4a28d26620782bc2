#include "build/remarks/finders.h"
#include "names/pins.h"
#include "peripherals/digital_pins.h"
#include "platform/text.h"

QList<BuildRemark> findButtonOnOutput(const ProgramSurvey &survey) {
    QList<BuildRemark> remarks;
    const QStringList pins = Listapines(survey.sistema);
    for (int pin = 0; pin < pins.size(); ++pin) {
        const InputPin input = readInput(survey.sistema, pin);
        const QString output = readOutput(survey.sistema, pin).name;
        for (const QString &name : {input.level, input.rise, input.fall})
            if (input.pullUp && !name.isEmpty() && !output.isEmpty()) {
                remarks += BuildRemark{
                    u"El Pin %1 es la Salida %2, y También la Entrada %3 con Pull Up: un Pulsador "
                    "Conectado Allí lo Pone en Corto. Páselas a Pines Distintos, o Quite el Pull "
                    "Up si Solo Lee la Salida"_s.arg(right(pins[pin], 2), output, name)};
                break;
            }
    }
    return remarks;
}
