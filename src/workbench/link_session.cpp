#include "workbench/link_session.h"

#include "build/resources/serial.h"
#include "model/configuration/environment_options.h"
#include "platform/deferred_event.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/firmware_type.h"
#include "target/programmer/grabacion61.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/target_supply.h"
#include "workbench/commands.h"
#include "workbench/workbench.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

bool claimPort(Workbench &workbench, PortOwner owner) {
    Servicios61 &servicios = workbench.servicios;
    if (servicios.takePort(owner))
        return true;
    servicios.Mensaje(servicios.portOwner() == PortOwner::Terminal ? burnText::terminalOpen
                                                                   : burnText::portInUse);
    return false;
}

bool withLink(Workbench &workbench, const std::function<void(Grabacion61 &)> &work) {
    Servicios61 &servicios = workbench.servicios;
    const Busy::Scope busy = workbench.busy.begin();
    if (!busy || !claimPort(workbench, PortOwner::Programmer))
        return false;
    const auto release = qScopeGuard([&, wasFound = workbench.board.found] {
        servicios.releasePort(PortOwner::Programmer);
        if (workbench.board.found != wasFound)
            emit servicios.treeChanged({}); // it offers the plotter only with a programmer
    });
    work(*workbench.programmer);
    return true;
}

void startLink(Workbench &workbench) {
    const Sistema61 &sistema = workbench.open.sistema;
    if (isNumber(sistema[cell::oscillatorTrim]))
        workbench.board.trim = wholeNumber(sistema[cell::oscillatorTrim]);
    withLink(workbench, Iniciapuerto);
    workbench.events->Lanzaeventos(std::chrono::milliseconds(200), [&] {
        if (sistema[cell::portNumber] == portChoice::none || workbench.board.found)
            return;
        // Nobody asked for it, so it does not decide which tutorial a newcomer sees first.
        const QScopedValueRollback context(workbench.servicios.tutorialContext);
        openConnectionAssistant(workbench);
    });
}

void openConnectionAssistant(Workbench &workbench) {
    emit workbench.servicios.openDialog(u"CONEXION"_s);
}

void chooseBurningMethod(Sistema61 &sistema) {
    const bool direct = wholeNumber(sistema[cell::onlineProgramming]) == serial::programsTheChip;
    sistema.set(cell::firmwareType,
                firmwareName(direct ? FirmwareType::Serial : FirmwareType::External));
    sistema.set(cell::bootloaderMode,
                direct ? u"1 BootLoader Directo"_s : u"0 Búsqueda Automática"_s);
}

void settleTarget(Workbench &workbench) {
    Validaprogramacion(workbench.open.sistema);
    Newfirmware(*workbench.programmer);
}

void choosePort(Workbench &workbench, const QString &choice) {
    Sistema61 &sistema = workbench.open.sistema;
    withLink(workbench, [&](Grabacion61 &link) {
        sistema.set(cell::portNumber, choice);
        searchProgrammer(link);
        link.Controlpuerto(false);
        if (!link.Portstate && choice != portChoice::none) {
            sistema.set(cell::portNumber, portChoice::automatic.toString());
            workbench.prompts.message({.text = u"Puerto No Disponible"_s});
        }
        Newfirmware(link);
        storeEnvironmentOptions(sistema, workbench.settings);
    });
}

void chooseFirmwareType(Workbench &workbench, FirmwareType type) {
    Sistema61 &sistema = workbench.open.sistema;
    sistema.set(cell::firmwareType, firmwareName(type));
    sistema.set(cell::programFirmwareType, firmwareName(type));
    Actualizable(workbench.open.programa.marks, u"_EC");
    if (type >= FirmwareType::Serial)
        chooseBootloaderBaud(workbench, type == FirmwareType::Serial ? u"9600"_s : u"38400"_s);
    storeEnvironmentOptions(sistema, workbench.settings);
}

void chooseBootloaderBaud(Workbench &workbench, const QString &baud) {
    Sistema61 &sistema = workbench.open.sistema;
    sistema.set(cell::bootloaderRate, baud);
    sistema.set(cell::bootloaderLinkRate, baud);
    Actualizable(workbench.open.programa.marks, u"_EC");
    storeEnvironmentOptions(sistema, workbench.settings);
}
