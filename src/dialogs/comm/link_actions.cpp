#include "dialogs/comm/link_actions.h"

#include "model/configuration/environment_options.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/firmware_type.h"
#include "target/programmer/grabacion61.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/target_supply.h"
#include "workbench/burn_commands.h"
#include "workbench/link_session.h"
#include "workbench/workbench.h"

namespace {

bool isConnected(Workbench &workbench) {
    if (!workbench.board.found)
        workbench.prompts.message({.text = u"Debe Establecer la Conexión Primero"_s});
    return workbench.board.found;
}

void tellAnswer(Grabacion61 &link, bool answered, const QString &success) {
    link.context.servicios.Mensaje(answered ? success + linkDescription(link)
                                            : burnText::noProgrammer);
}

} // namespace

QStringList searchKinds() {
    return {u"0 Búsqueda Automática"_s, u"1 BootLoader Directo"_s};
}

void chooseSearchKind(Workbench &workbench, int kind) {
    Sistema61 &sistema = workbench.open.sistema;
    withLink(workbench, [&](Grabacion61 &link) {
        sistema.set(cell::bootloaderMode, searchKinds().value(kind));
        forgetPort(link);
        const FirmwareType type = firmwareTypeOf(sistema[cell::firmwareType]);
        sistema.set(cell::firmwareType,
                    firmwareName(searchesChipItself(sistema) ? std::max(type, FirmwareType::Serial)
                                                             : FirmwareType::External));
        storeEnvironmentOptions(sistema, workbench.settings);
    });
}

void checkConnection(Workbench &workbench) {
    withLink(workbench, [](Grabacion61 &link) {
        // One that was known and is silent now is forgotten, so the second call searches anew.
        const bool wasKnown = link.Programador();
        const bool answered =
            Cardstate(link, CardState::Run) || (wasKnown && Cardstate(link, CardState::Run));
        tellAnswer(link, answered, u"SE HA DETECTADO PROGRAMADOR VALIDO EN  COM"_s);
    });
}

void switchTarget(Workbench &workbench) {
    if (!isConnected(workbench))
        return;
    withLink(workbench, [](Grabacion61 &link) {
        const bool answered = Cardstate(link, link.Tarjetaapagada ? CardState::On : CardState::Off);
        link.Tarjetaapagada ^= answered;
        tellAnswer(link, answered, u"SE HA ACTIVADO LA ALIMENTACION DE LA TARJETA EN  COM"_s);
    });
}

void resetTarget(Workbench &workbench) {
    if (isConnected(workbench))
        restartChip(workbench);
}

void reconnectPort(Workbench &workbench) {
    bool opened = false;
    withLink(workbench, [&](Grabacion61 &link) {
        link.Controlpuerto(false);
        workbench.servicios.Mensaje(u"SE HA DESCONECTADO EL PUERTO DE CONEXION CON EL HARDWARE"_s);
        link.Retardo(std::chrono::seconds(1));
        opened = link.Controlpuerto(true);
        if (opened)
            tellAnswer(link, true, u"SE HA RECONECTADO EL PUERTO COM"_s);
    });
    if (opened)
        choosePort(workbench, workbench.open.sistema[cell::portNumber]);
}
