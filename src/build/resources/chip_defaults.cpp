#include "build/resources/chip_defaults.h"

#include "build/resources/pins.h"
#include "build/resources/routine_titles.h"
#include "build/resources/scan_tasks.h"
#include "model/configuration/captions.h"
#include "model/configuration/defaults.h"
#include "model/configuration/environment_options.h"
#include "platform/numbers.h"

#include <QRegularExpression>

namespace {

/// "<00>=TA1:", "<01>=:" ...: numbered without a gap, the first number that is missing ends them.
void readParameters(Sistema61 &sistema, QStringView section) {
    constexpr int count = 100;
    constexpr qsizetype keyLength = 5;
    for (int item = 0; item < count; ++item)
        sistema.Parametros(item, {});
    for (int item = 0; item < count; ++item) {
        const qsizetype entry = section.indexOf(u'<' + zeroPadded(item, 2));
        if (entry < 0)
            return;
        section = section.mid(entry + keyLength);
        sistema.Parametros(item, left(section, section.indexOf(u':')));
    }
}

/// "<TECLADO>=1", one a line.
QSet<QString> readDevices(const QString &section) {
    static const QRegularExpression present(u"<([^<>]+)>=1"_s);
    QSet<QString> devices;
    for (auto entries = present.globalMatch(section); entries.hasNext();)
        devices += entries.next().captured(1);
    return devices;
}

} // namespace

void Leepordefecto(BuildContext &context) {
    Sistema61 &sistema = context.sistema;
    Libraries &libraries = context.libraries;
    Pordefecto(sistema, libraries);
    readParameters(sistema,
                   libraries.Recuperalibreria(Library::Chip, u"[PARAMETROS OPERATIVOS]"_s));
    context.prepared.presentDevices =
        readDevices(libraries.Recuperalibreria(Library::Chip, u"[DISPOSITIVOS PRESENTES]"_s));
    Cargavariables(sistema, libraries);
    countTasks(sistema);
    // The user's settings decide the options of this computer, not the chip library.
    Opcionesentorno(sistema, context.settings, EnvironmentStep::Read);
}

void Cargavariables(Sistema61 &sistema, Libraries &libraries) {
    fillFixedCaptions(sistema);
    readRoutineTitles(sistema, libraries.Variablesap());
    if (sistema[cell::routineTitles].isEmpty())
        sistema.set(cell::routineTitles, packedRoutineTitles(sistema));
    else
        unpackRoutineTitles(sistema, sistema[cell::routineTitles]);
    Conformapuertos(sistema);
    Conformaanalogos(sistema);
}
