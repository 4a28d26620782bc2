#include "dialogs/program/generaldialogo.h"

#include "build/resources/clocks.h"
#include "dialogs/operands/scan_group_row.h"
#include "model/configuration/adjustments.h"
#include "model/configuration/defaults.h"
#include "model/configuration/environment_options.h"
#include "names/pins.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"
#include "workbench/burn_commands.h"
#include "workbench/edited.h"
#include "workbench/workbench.h"

#include <algorithm>

namespace {

const QStringList userProfiles{u"0 Principiante"_s, u"1 Avanzado"_s, u"2 Experto"_s};
constexpr int longestStartDelay = 5000; // milliseconds

const struct {
    QString caption;
    void (*set)(Sistema61 &, bool);
    bool on;
} adjustmentActions[] = {
    {u"Ver Ajustes"_s, Controlajustes::setShown, true},
    {u"Ocultar Ajustes"_s, Controlajustes::setShown, false},
    {u"Forzar Ajustes"_s, Controlajustes::setForced, true},
    {u"Liberar Ajustes"_s, Controlajustes::setForced, false},
};

const QString irqItem = u"PINIRQ_IRQ"_s;
constexpr int pinInItem = 8; // "PORTA0_A0"

QString itemOfPin(const QString &pin) {
    if (pin.isEmpty())
        return {};
    return pin.endsWith(u"IRQ") ? irqItem : u"PORT%1_%1"_s.arg(pin);
}

} // namespace

bool Generaldialogo::load() {
    Sistema61 &cells = sistema();
    Controlajustes::setShown(cells, Controlajustes::areShown(cells));
    updateBusFrequency(cells);

    m_profile =
        std::clamp(wholeNumber(left(cells[cell::userProfile], 1)), 0, int(userProfiles.size()) - 1);
    m_adjustments = cells[cell::adjustmentsShown];
    m_unifiedMemory = cells[cell::unifiedMemory] == u"1";
    m_startDelay = std::clamp(wholeNumber(cells[cell::startDelay]), 0, longestStartDelay);
    m_startFlag = cells[cell::coldStartFlag];
    m_checks = StartChecks::parse(cells[cell::integrityBytes]);
    m_lowVoltageGroup = Tareabarrido::buscar(cells, group::inputPorts);
    m_lowVoltagePin = itemOfPin(cells[cell::lowVoltageBit]);
    m_lowVoltageFlag = cells[cell::lowVoltageFlag];
    return true;
}

void Generaldialogo::describe(Dialogo61 &dialogo) {
    describeGeneral(dialogo.page(u"General"_s, u"Configuraciones Generales del Programa"_s));
    describeHardware(dialogo.page(u"Hardware"_s, u"Configuración de Protecciones e Integridad"_s));
}

void Generaldialogo::describeGeneral(DialogPage &page) {
    QStringList actions;
    for (const auto &action : adjustmentActions)
        actions.append(action.caption);
    page.combo(0, u"Perfil de Usuario Actual"_s, userProfiles, m_profile);
    page.combo(2, u"Ajustes de Producción"_s, actions, m_adjustments);

    page.frame();
    page.check(0, u"Unificar Memoria Directa y Extendida"_s, m_unifiedMemory);
    page.apply();
}

void Generaldialogo::describeHardware(DialogPage &page) {
    page.value(0, u"Retardo de Arranque MCU"_s, {0, longestStartDelay}, m_startDelay)
        .note(0, u"mSeg."_s);
    page.text(0, u"Prefijo de la Bandera de Arranque"_s, m_startFlag);
    page.value(1, u"Cantidad de Bytes de Integridad"_s, {0, StartChecks::mostBytes},
               m_checks.integrityBytes);
    page.check(1, u"Detectar Low Power"_s, m_checks.lowPower);
    page.check(2, u"Detectar Power On Reset"_s, m_checks.powerOnReset).beside();

    page.frame();
    page.label(
        5, u"Frecuencia del Bus del MCU:          %1   Hz"_s.arg(sistema()[cell::busFrequency]));

    page.frame();
    scanGroupRow(page, workbench(), u"Tarea de Barrido Bajo Voltaje"_s, m_lowVoltageGroup);
    page.combo(1, u"Pin de Detecciòn Bajo Voltaje"_s, QStringList{irqItem} + Listapines(sistema()),
               m_lowVoltagePin)
        .then([this] { // without a group it would be dropped
            if (m_lowVoltageGroup == noGroup)
                m_lowVoltageGroup =
                    runningGroups(sistema()).contains(normalGroup) ? normalGroup : fastGroup;
        });
    page.text(1, u"Nombre Bandera Bajo Voltaje"_s, m_lowVoltageFlag);
    page.apply();
}

bool Generaldialogo::store() {
    Sistema61 &cells = sistema();
    cells.set(cell::userProfile, userProfiles.value(m_profile, userProfiles.first()));
    storeAdjustments();
    cells.set(cell::unifiedMemory, decimal(int(m_unifiedMemory)));
    cells.set(cell::integrityBytes, m_checks.text());
    cells.set(cell::coldStartFlag, upper(m_startFlag));
    const bool waitsOtherwise = m_startDelay != wholeNumber(cells[cell::startDelay]);
    cells.set(cell::startDelay, decimal(m_startDelay));
    watchLowVoltage(cells, trim(mid(m_lowVoltagePin, pinInItem)),
                    m_lowVoltageGroup == noGroup ? std::nullopt
                                                 : std::optional(groupRow(m_lowVoltageGroup)));
    cells.set(cell::lowVoltageFlag, upper(m_lowVoltageFlag));
    Pordefecto(cells, workbench().libraries);
    Opcionesentorno(cells, workbench().settings, EnvironmentStep::Store);
    // Also after "Aplicar": the windows follow the profile, and the code the unified memory.
    edited(workbench(), Edit::Configuration);
    if (waitsOtherwise && usesBootloader(cells)) // which is what waits
        Avisamonitor(workbench());
    return true;
}

void Generaldialogo::storeAdjustments() {
    for (const auto &[caption, set, on] : adjustmentActions)
        if (caption == m_adjustments)
            set(sistema(), on);
}
