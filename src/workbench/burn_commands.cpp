#include "workbench/burn_commands.h"

#include "build/assembler/assembler_run.h"
#include "build/resources/security_code.h"
#include "files/text_file.h"
#include "model/program/rows.h"
#include "target/programmer/bootloader_burner.h"
#include "target/programmer/burn_script.h"
#include "target/programmer/burn_texts.h"
#include "target/programmer/grabacion61.h"
#include "target/programmer/monitor_burner.h"
#include "target/programmer/programmer_search.h"
#include "target/programmer/target_supply.h"
#include "workbench/commands.h"
#include "workbench/edited.h"
#include "workbench/link_session.h"
#include "workbench/workbench.h"

#include <QTemporaryDir>

namespace {

void tellOutcome(Workbench &workbench, const QString &text) {
    workbench.programmer->log(text);
    workbench.servicios.Mensaje(text);
}

/// False: there is no image, and the user has been told why.
bool saveAndBuild(Workbench &workbench) {
    emit workbench.servicios.aboutToRead();
    if (!nameForBuild(workbench))
        return false;
    // A code that the file lacks would be another in the next run, and the chip a stranger's.
    if (!workbench.servicios.assemblyMode
        && (completeSecurityCode(workbench.open.sistema)
            || workbench.open.programa.marks.codeIsNew))
        edited(workbench, Edit::Notes);
    if (workbench.open.sistema[cell::saveBeforeBurning] == u"1" && hasChanges(workbench)
        && !Guardarprograma(workbench, Save::Here)) {
        workbench.servicios.Mensaje(u"NO SE GRABO EL MCU: EL PROGRAMA NO SE SALVO"_s);
        return false;
    }
    return !Generarcodhex(workbench);
}

/// The image of the program as it is now: the console may have been open for a while.
std::optional<Image> currentImage(Workbench &workbench) {
    if (!saveAndBuild(workbench)) {
        workbench.programmer->log(workbench.servicios.Mensaje());
        return {};
    }
    const std::optional<QByteArray> built = builtImage(workbench);
    if (!built) {
        tellOutcome(workbench, u"La imagen ya no está: use Generar HEX de nuevo"_s);
        return {};
    }
    const ReadRecords records = readRecords(QString::fromLatin1(*built));
    if (records.damagedLine == 0)
        return records.image;
    tellOutcome(workbench, burnText::damagedRecords(records.damagedLine));
    return {};
}

/// The image with the bootloader that belongs to it, also when "Pegar Bootloader" is off: only so
/// can the burner tell that the chip has another one, and so another watchdog, supply or clock.
Image withBootloader(Workbench &workbench, Image image) {
    if (workbench.servicios.assemblyMode || workbench.build.options.bootloader)
        return image;
    ProgramDocument open = workbench.open;
    open.programa.marks.Compilable = true;
    Prepared prepared = workbench.prepared;
    BuildContext context{open.sistema,        open.programa,     prepared,
                         workbench.libraries, workbench.board,   workbench.folders,
                         workbench.settings,  workbench.prompts, {.bootloader = true}};
    Compila61 compila(context, workbench.busy);
    const QTemporaryDir folder;
    const Folders files(folder.path());
    if (compila.compile().succeeded
        && runAssembler(workbench.assembler, compila.code(), files, workbench.busy).succeeded())
        image.add(readRecords(Recuperacadena(imageFile(files)).value_or(QString())).image, 0,
                  Image::lastAddress);
    return image;
}

QString scriptSection(Workbench &workbench) {
    return workbench.libraries.Recuperalibreria(Library::Chip, BurnScript::title.toString());
}

using Burner = std::function<BurnResult(Grabacion61 &)>;

BurnResult runBurner(Workbench &workbench, const Burner &burner) {
    BurnResult result;
    if (withLink(workbench, [&](Grabacion61 &link) { result = burner(link); }))
        tellOutcome(workbench, result.text);
    return result;
}

BurnResult burnBuilt(Workbench &workbench, const Burner &burner, const Image &built) {
    const BurnResult result = runBurner(workbench, burner);
    if (result.succeeded || result.erased)
        workbench.programmer->running = result.succeeded ? built : Image();
    return result;
}

/// Yes: through monitor mode.
Prompts::Answer askForMonitorMode(Workbench &workbench) {
    if (!usesBootloader(workbench.open.sistema))
        return Prompts::Answer::Yes;
    if (!workbench.compila.Monitor)
        return Prompts::Answer::No;
    return workbench.prompts.message(
        {.text = u"HA REALIZADO CAMBIOS AL BOOTLOADER ...\r\n¿Desea Grabar en Modo Monitor?"_s,
         .buttons = Prompts::Buttons::YesNoCancel,
         .icon = Prompts::Icon::Exclamation,
         .caption = Aplicacion::Aplicacion,
         .cautious = true});
}

bool reachesTarget(Workbench &workbench) {
    bool reaches = false;
    const bool asked = withLink(workbench, [&](Grabacion61 &link) {
        reaches = link.Programador() || Cardstate(link, CardState::Run)
                  || (link.Portstate && isDirect(link));
    });
    if (asked && !reaches)
        workbench.servicios.Mensaje(
            burnText::followedBy(burnText::noProgrammer,
                                 workbench.programmer->Portstate ? QString() : burnText::noPort));
    return reaches;
}

void burnCommand(Workbench &workbench, BurnPages pages) {
    if (!saveAndBuild(workbench))
        return;
    const Prompts::Answer monitor = askForMonitorMode(workbench);
    if (monitor == Prompts::Answer::Yes)
        return Dialogomcu(workbench);
    if (monitor != Prompts::Answer::No)
        return;
    workbench.compila.Monitor = false;
    if (!reachesTarget(workbench))
        return;
    emit workbench.programmer->openConsole(ConsoleMode::User);
    if (workbench.open.sistema[cell::askBeforeBurning] != u"1" && burnProgram(workbench, pages))
        emit workbench.programmer->closeConsole();
}

} // namespace

bool usesBootloader(const Sistema61 &sistema) {
    return number(sistema[cell::onlineProgramming]) != 0;
}

void Avisamonitor(Workbench &workbench) {
    workbench.prompts.message({.text = u"HA REALIZADO CAMBIOS AL BOOTLOADER ..."_s + lineEnd
                                       + u"RECARGUE EL BOOTLOADER EN MODO MONITOR"_s,
                               .icon = Prompts::Icon::Exclamation,
                               .caption = Aplicacion::Aplicacion});
    workbench.compila.Monitor = true;
}

void Quemar(Workbench &workbench) {
    burnCommand(workbench, BurnPages::All);
}

void Quemadatos(Workbench &workbench) {
    burnCommand(workbench, BurnPages::Changed);
}

void Dialogomcu(Workbench &workbench) {
    const bool assembly = workbench.servicios.assemblyMode;
    const bool hasProgram = assembly || !isUndrawn(workbench.open.programa);
    // Monitor mode erases everything, the bootloader too.
    if (!assembly && usesBootloader(workbench.open.sistema) && !workbench.build.options.bootloader)
        Bootloader(workbench);
    if (hasProgram && !saveAndBuild(workbench))
        return;
    if (scriptSection(workbench).isEmpty())
        return workbench.servicios.Mensaje(burnText::noScript);
    emit workbench.programmer->openConsole(hasProgram ? ConsoleMode::Monitor
                                                      : ConsoleMode::MonitorTest);
}

void Bootloader(Workbench &workbench) {
    workbench.build.options.bootloader = !workbench.build.options.bootloader;
    Actualizable(workbench.open.programa.marks, u"_EC");
    emit workbench.servicios.changed();
}

bool burnProgram(Workbench &workbench, BurnPages pages) {
    const std::optional<Image> built = currentImage(workbench);
    if (!built)
        return false;
    const Image image = withBootloader(workbench, *built);
    const auto burner = [&](Grabacion61 &link) { return Quemarflash(link, image, pages); };
    return burnBuilt(workbench, burner, *built).succeeded;
}

void burnThroughMonitor(Workbench &workbench) {
    const std::optional<Image> image = currentImage(workbench);
    const QString question =
        u"Se Borrará Todo el %1, También los Datos Guardados. ¿Desea Continuar?"_s;
    if (!image
        || !confirmBurning(*workbench.programmer, question.arg(workbench.open.sistema[cell::chip])))
        return;
    const auto burner = [&](Grabacion61 &link) {
        return burnInMonitorMode(link, parseBurnScript(scriptSection(workbench)), *image);
    };
    const BurnResult result = burnBuilt(workbench, burner, *image);
    if (result.erased)
        workbench.compila.Monitor = !result.succeeded;
}

void testMonitor(Workbench &workbench) {
    runBurner(workbench, [&](Grabacion61 &link) {
        return testMonitorMode(link, parseBurnScript(scriptSection(workbench)));
    });
}

void restartChip(Workbench &workbench) {
    withLink(workbench, [&](Grabacion61 &link) {
        const bool restarted = Cardstate(link, CardState::Reset);
        tellOutcome(workbench, restarted ? u"SE HA REINICIADO EL MICROCONTROLADOR DESDE COM"_s
                                               + linkDescription(link)
                                         : burnText::noProgrammer);
    });
}
