#include "workbench/watch_commands.h"

#include "files/table_text.h"
#include "platform/paths.h"
#include "platform/settings.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/grabacion61.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/target_supply.h"
#include "target/trace/serial_grapher.h"
#include "target/trace/sheet_tracer.h"
#include "target/trace/traced_range.h"
#include "tree/keys.h"
#include "workbench/commands.h"
#include "workbench/edited.h"
#include "workbench/link_session.h"
#include "workbench/workbench.h"

#include <QDir>

namespace {

bool refuseWith(Workbench &workbench, const QString &message) {
    workbench.prompts.message({.text = message});
    return false;
}

/// Only a build knows where the variables lie in a frame. False: there are none.
bool buildTraceMap(Workbench &workbench) {
    const Marks &marks = workbench.open.programa.marks;
    const TraceMap &map = workbench.prepared.trace;
    const bool isStale = marks.Ensamblable || marks.Compilable || map.text.isEmpty();
    if (isStale && Generarcodhex(workbench)
        && TracedRange(workbench.open.sistema, map).names().isEmpty())
        return false; // it has failed before it came to them, and said why
    return !tracedVariables(map).isEmpty()
           || refuseWith(workbench, u"No hay Variables Trazables en esta Aplicación"_s);
}

/// It may have been plugged in since the last search.
bool findsProgrammer(Workbench &workbench) {
    const auto search = [](Grabacion61 &link) { Cardstate(link, CardState::Run); };
    if (!workbench.board.found && withLink(workbench, search) && !workbench.board.found)
        workbench.servicios.Mensaje(burnText::noProgrammer);
    return workbench.board.found;
}

/// An adapter that is plugged in again may have another name, so a port that has gone is forgotten:
/// the next command searches.
bool opensClaimedPort(Workbench &workbench, PortOwner watcher) {
    if (workbench.programmer->Controlpuerto(true))
        return true;
    workbench.servicios.releasePort(watcher);
    withLink(workbench, forgetPort);
    return false;
}

/// The program has been changed since it was burned, or another one is open by now.
bool runsAnotherProgram(const Workbench &workbench) {
    constexpr int vectors = 0xFF80; // which the bootloader changes
    const Image &running = workbench.programmer->running;
    const std::optional<QByteArray> image = builtImage(workbench);
    const Image built = readRecords(QString::fromLatin1(image.value_or(QByteArray()))).image;
    const auto differs = [&](int page) {
        return running.fillsPage(page) && running.page(page) != built.page(page);
    };
    return !running.isEmpty()
           && (!image || std::ranges::any_of(built.pages(0, vectors - 1), differs));
}

void warnOfAnotherProgram(Workbench &workbench) {
    if (runsAnotherProgram(workbench))
        workbench.prompts.message({.text = u"El Microcontrolador Tiene Otro Programa: Grabe Este "
                                           "para Ver sus Valores"_s,
                                   .icon = Prompts::Icon::Exclamation});
}

void Iniciatrazado(Workbench &workbench) {
    constexpr int longestFrame = 32;
    Servicios61 &servicios = workbench.servicios;
    const Sistema61 &sistema = workbench.open.sistema;
    if (!isTraceConfigured(sistema))
        return servicios.Mensaje(
            u"ES NECESARIO CONFIGURAR EL TRAZADO PARA ACCEDER A ESTA FUNCION"_s);
    if (!findsProgrammer(workbench) || !buildTraceMap(workbench))
        return;
    if (wholeNumber(sistema[cell::tracedBytes]) > longestFrame)
        return servicios.Mensaje(u"DISMINUYA LA CANTIDAD DE VARIABLES A TRAZAR ( MAXIMO 32)"_s);
    if (claimPort(workbench, PortOwner::Trace) && opensClaimedPort(workbench, PortOwner::Trace))
        workbench.tracer->Trazado(workbench.prepared);
    if (isTracing(workbench))
        warnOfAnotherProgram(workbench);
}

bool canPlotTrace(Workbench &workbench) {
    const Sistema61 &sistema = workbench.open.sistema;
    if (!isTraceConfigured(sistema))
        return refuseWith(workbench, u"Debe Activar el Trazado y Asignar Variables a Trazar"_s);
    if (!buildTraceMap(workbench))
        return false;
    if (sistema[cell::firstTraced].isEmpty())
        return refuseWith(workbench, u"Debe Asignar Variables a Trazar en CONFIGURA>>RECURSOS"_s);
    warnOfAnotherProgram(workbench);
    return true;
}

/// Where no programmer has answered, only the user knows the port.
bool askPortNumber(Workbench &workbench) {
    constexpr int numberBits = 0x0F;
    SerialPort &port = workbench.port;
    port.close();
    const std::optional<QString> answer =
        workbench.prompts.input({u"Digite el Número del Puerto Serial a Utilizar"_s,
                                 workbench.programmer->typedPort, Aplicacion::Aplicacion});
    if (answer.value_or(QString()).isEmpty())
        return false;
    std::ignore = port.setNumber(wholeNumber(*answer) & numberBits); // refused, the old one stays
    workbench.programmer->typedPort = decimal(port.number());
    storeSetting(workbench.settings, u"Zelvatronic Tipo_Trazado"_s, u"1"_s);
    return true;
}

bool opensPortFor(Workbench &workbench, PortOwner watcher) {
    const bool ready = workbench.board.found
                           ? watcher != PortOwner::Plotter || canPlotTrace(workbench)
                           : askPortNumber(workbench);
    return ready
           && (opensClaimedPort(workbench, watcher)
               || refuseWith(workbench, u"No Hay Comunicación con el Módulo de HardWare"_s));
}

void changeVariable(Workbench &workbench, SerialGrapher &grapher, int row,
                    const GrapherVariable &variable) {
    grapher.setVariable(row, variable);
    edited(workbench, Edit::Notes);
}

} // namespace

bool isTracing(const Workbench &workbench) {
    return workbench.servicios.portOwner() == PortOwner::Trace;
}

void Emular(Workbench &workbench) {
    isTracing(workbench) ? stopTrace(workbench) : Iniciatrazado(workbench);
}

void stopTrace(Workbench &workbench) {
    workbench.tracer->stop();
}

PortOwner watcherAt(const QString &key) {
    return key == treeKey::terminal  ? PortOwner::Terminal
           : key == treeKey::plotter ? PortOwner::Plotter
           : key == treeKey::grapher ? PortOwner::Grapher
                                     : PortOwner::Nobody;
}

bool Activatrazadores(Workbench &workbench, PortOwner watcher) {
    stopTrace(workbench);
    if (workbench.busy.held() || !claimPort(workbench, watcher))
        return false;
    const bool opened = opensPortFor(workbench, watcher);
    if (!opened)
        workbench.servicios.releasePort(watcher);
    return opened;
}

void Salvatrazado(Workbench &workbench, Plot &plot) {
    plot.stop();
    const TextTable samples = plot.recording().table();
    if (samples.rows() < 2)
        return void(refuseWith(workbench, u"No Hay Datos Para Guardar"_s));
    const Servicios61 &servicios = workbench.servicios;
    const QString folder = joined(servicios.Dirzvd, u"Trz"_s);
    QDir().mkpath(folder);
    const QString path = workbench.prompts.saveFile(
        {u"Trazados (*.Trz)|*.Trz"_s, folder, baseNameOf(servicios.path) + u".Trz"_s});
    if (!path.isEmpty())
        Guardaarreglo(path, samples, {0, samples.columns() - 1, 0, samples.rows() - 1},
                      workbench.prompts);
}

void retitleVariable(Workbench &workbench, SerialGrapher &grapher, int row) {
    GrapherVariable variable = grapher.variables()[row];
    const std::optional<QString> answer =
        workbench.prompts.input({u"Digite el Título de la Variable"_s, variable.title});
    if (answer.value_or(QString()).isEmpty())
        return;
    variable.retitle(*answer);
    changeVariable(workbench, grapher, row, variable);
}

void stepVariableType(Workbench &workbench, SerialGrapher &grapher, int row) {
    GrapherVariable variable = grapher.variables()[row];
    variable.stepType();
    changeVariable(workbench, grapher, row, variable);
}
