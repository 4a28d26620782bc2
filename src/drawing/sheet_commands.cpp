#include "drawing/sheet_commands.h"

#include "build/resources/display.h"
#include "build/resources/own_clock.h"
#include "build/resources/scan_tasks.h"
#include "build/resources/whole_ports.h"
#include "drawing/looks.h"
#include "model/configuration/repeated_names.h"
#include "model/program/alambrado61.h"
#include "model/program/clipboard.h"
#include "model/program/comments.h"
#include "model/program/editable_devices.h"
#include "model/program/placement.h"
#include "model/program/rows.h"
#include "model/program/scrolling.h"
#include "model/program/structure_check.h"
#include "project/added_routines.h"
#include "project/block_meaning.h"
#include "project/kept_variables.h"
#include "project/relied_services.h"
#include "project/served_names.h"
#include "workbench/missing_variables.h"
#include "workbench/namesakes.h"
#include "workbench/navigation.h"
#include "workbench/repeated_lines.h"
#include "workbench/shared_names.h"
#include "workbench/watch_commands.h"
#include "workbench/workbench.h"

#include <algorithm>
#include <utility>

namespace {

bool isOnSheet(const Workbench &workbench, int row) {
    return isInSegment(workbench.open.programa, row, workbench.open.programa.Tarea);
}

/// Labels the structures, by which a build pairs them. An error takes the cursor only when it is
/// new: while a structure is half built, the user has to be able to point at other blocks.
void checkStructure(Workbench &workbench) {
    Programa61 &programa = workbench.open.programa;
    const auto error = Armacondicionales(programa, workbench.open.sistema, programa.Tarea);
    const QString known =
        std::exchange(workbench.cursor.structureError, error ? error->message : QString());
    if (error && error->message != known && workbench.cursor.Indicador == CursorMark::Normal) {
        workbench.cursor.Puntero = error->row;
        emit workbench.servicios.beep(1);
    }
}

QString cursorMessage(const Workbench &workbench) {
    const Ubicacion61 &cursor = workbench.cursor;
    if (!cursor.structureError.isEmpty() || !isOnSheet(workbench, cursor.Puntero))
        return cursor.structureError;
    return deviceName(workbench.componentes, deviceOf(workbench.open.programa, cursor.Puntero));
}

void sheetEdited(Workbench &workbench, Edit what) {
    workbench.cursor.Indicador = CursorMark::Normal;
    checkStructure(workbench);
    // A build has taken its name while it was empty, and its sheet was still there.
    nameFirstFastTask(workbench.open.sistema, workbench.open.programa);
    edited(workbench, what);
    announceCursor(workbench);
}

/// First and last row of the lines that a command means: those selected, or that of the cursor.
std::pair<int, int> linesMeant(const Workbench &workbench) {
    const Ubicacion61 &cursor = workbench.cursor;
    const Programa61 &programa = workbench.open.programa;
    if (hasSelectedRows(workbench))
        return {cursor.Inisel, cursor.Finsel};
    return {lineStart(programa, cursor.Puntero),
            lastOfLine(programa, cursor.Puntero, programa.Tarea)};
}

void cutRows(Workbench &workbench) {
    Programa61 &programa = workbench.open.programa;
    const int first = workbench.cursor.Inisel;
    workbench.clipboard->cut(programa, workbench.cursor, workbench.undo,
                             workbench.servicios.Menuactual);
    workbench.cursor.Puntero = rowLinesAway(programa, programa.Tarea, first, 0);
    sheetEdited(workbench, Edit::Blocks);
}

/// The copied blocks by themselves, in the segment where they are to be pasted.
Programa61 copiedBlocks(Clipboard &clipboard, int segment) {
    Programa61 copied;
    copied.Tarea = segment;
    Ubicacion61 cursor;
    UndoRing undo;
    clipboard.paste(copied, cursor, undo, {});
    return copied;
}

bool mayPasteCopied(Workbench &workbench, const Programa61 &copied) {
    const Clipboard &clipboard = *workbench.clipboard;
    return !clipboard.origin
           || mayUseNamesakes(workbench, copied, allRowsOf(copied), *clipboard.origin,
                              clipboard.isOfOpenProgram ? Renames::Possible : Renames::None);
}

QStringList textsOnRestart(const ProgramDocument &open, const Programa61 &copied,
                           const ProgramDocument &origin) {
    const bool kept = keepsVariables(open),
               keeps = kept || keepsVariables({open.sistema, copied, {}});
    QStringList texts;
    if (keeps != keepsVariables(origin))
        texts += textOnRestart(keeps, u"en el de los Bloques Copiados"_s, u"Pegados"_s);
    if (keeps != kept && open.programa.Cantidadmain() > 0)
        texts += textOnRestart(keeps, u"Antes"_s, u"que ya Tenía"_s);
    return texts;
}

/// What the copied blocks name, and this program has otherwise than theirs, or uses, too.
void tellOtherThings(Workbench &workbench, const Programa61 &copied,
                     const ProgramDocument &program) {
    const Sistema61 &origin = program.sistema;
    QStringList texts;
    const auto add = [&texts](const QString &text, const QStringList &names,
                              const QString &between) {
        texts += listedUnder(text, names, between);
    };
    const Sistema61 &sistema = workbench.open.sistema;
    const QStringList operands = workbench.clipboard->operands();
    QStringList portBytes;
    for (const QString &operand : operands)
        portBytes += changeOfPortByte(sistema, origin, operand);
    const QList<BlockAt> blocks = blocksAtWork(workbench.open, copied, allRowsOf(copied));
    const QStringList atWork = operandsOf(blocks);
    add(u"Estos Nombres Tienen en Este Programa Otro Valor, Inicio, Tiempo, Grupo, Filtro, "
        "Escala o Teclas que en el de los Bloques Copiados. Revise los que los Usan"_s,
        namesOfOtherMeaning(atWork, sistema, origin), u", "_s);
    add(changedServicesTitle.toString(), changedServices(blocks, sistema, origin), u"\n"_s);
    add(heldInputsTitle.toString(), heldInputs(atWork, sistema, origin), u", "_s);
    add(changedPortBytesTitle.toString(), portBytes, u"\n"_s);
    const Programa61 &programa = workbench.open.programa;
    add(u"Estos Dispositivos Tienen en Este Programa Otro Texto que en el de los Bloques Copiados. "
        "Revise los Bloques Pegados que los Usan"_s,
        namesOfOtherDevices(programa.Devices, program.programa.Devices, atWork.join(lineEnd)),
        u", "_s);
    add(u"Estas Rutinas en Assembler Tienen en Este Programa Otro Texto que en el de los Bloques "
        "Copiados. Revise los Bloques Pegados que las Llaman"_s,
        namesOfOtherRoutines(workbench.open, program, atWork), u", "_s);
    texts += textsOnMissingVariables(sistema, copied, allRowsOf(copied), program);
    texts += textsOnRestart(workbench.open, copied, program);
    const BlocksOfProgram own{sistema, programa, allRowsOf(programa),
                              linesAsTexts(sistema, programa)},
        brought{origin, copied, allRowsOf(copied), linesAsTexts(origin, program.programa)};
    workbench.prompts.notice(texts
                             + QStringList{textOnSharedNames(workbench, own, brought),
                                           textOnRepeatedLines(workbench, own, brought)});
}

void pasteRows(Workbench &workbench, bool imports) {
    if (workbench.cursor.Inisel > 0) // so it ends up on the first block that is pasted
        workbench.cursor.Puntero = workbench.cursor.Inisel;
    Clipboard &clipboard = *workbench.clipboard;
    if (imports)
        clipboard.load();
    clipboard.followNewNames(workbench.undo);
    const Programa61 copied = copiedBlocks(clipboard, workbench.open.programa.Tarea);
    if (!mayPasteCopied(workbench, copied))
        return;
    Sistema61 &sistema = workbench.open.sistema;
    const bool isForeign = !clipboard.isOfOpenProgram;
    if (isForeign && clipboard.origin)
        tellOtherThings(workbench, copied, {*clipboard.origin, clipboard.originProgram, {}});
    const Sistema61 theirs =
        clipboard.origin ? withLinesOfHere(sistema, *clipboard.origin) : Sistema61();
    Clipboard pasted = clipboard; // the next paste may be into another program
    pasted.changeOperands([&](const QString &instruction, const QString &operand) {
        CountedClock clock =
            clipboard.origin ? CountedClock::in(operand, *clipboard.origin) : CountedClock();
        if (!isForeign && findName(sistema, clock.name))
            clock.seconds = 0; // the user may have given it another time since
        const QString own = withOwnClock(sistema, operand, clock);
        return isForeign ? withOwnFormat(sistema, theirs, instruction, own)
                         : withFormatText(sistema, instruction, own);
    });
    if (pasted.paste(workbench.open.programa, workbench.cursor, workbench.undo,
                     workbench.servicios.Menuactual))
        sheetEdited(workbench, Edit::Blocks);
    else
        refuse(workbench, pasted.Longclip() == 0
                              ? u"NO HAY BLOQUES COPIADOS PARA PEGAR"_s
                              : u"LOS BLOQUES COPIADOS NO CABEN EN EL PROGRAMA"_s);
}

/// The cursor is on none of its blocks, as after a click below the last line.
CursorStep stepOntoSheet(CursorStep step) {
    return step == CursorStep::Up || step == CursorStep::Last ? CursorStep::Last
                                                              : CursorStep::First;
}

} // namespace

// --- The sheet that the user works on

bool hasActiveSheet(const Workbench &workbench) {
    return !workbench.servicios.assemblyMode && currentNode(workbench).isSheet();
}

void enterSheet(Workbench &workbench, int segment) {
    Ubicacion61 &cursor = workbench.cursor;
    if (std::exchange(workbench.open.programa.Tarea, segment) == segment)
        return;
    cursor.Inisel = cursor.Finsel = 0;
    cursor.structureError.clear();
}

bool openSheet(Workbench &workbench, int segment) {
    enterSheet(workbench, segment);
    refreshSlots(workbench.open.sistema);
    Ubicacion61 &cursor = workbench.cursor;
    cursor.Inisel = cursor.Finsel = 0;
    const bool wasHere = isOnSheet(workbench, cursor.Puntero);
    if (!wasHere) {
        const int first = workbench.open.programa.Mapa(Programa61::FirstRow, segment);
        cursor.Puntero = isOnSheet(workbench, first) ? first : 0;
        cursor.Indicador = CursorMark::Normal;
    }
    checkStructure(workbench);
    if (cursor.Indicador == CursorMark::Normal)
        workbench.servicios.Mensaje(cursorMessage(workbench));
    return wasHere || !cursor.structureError.isEmpty();
}

bool changeSheet(Workbench &workbench, Edit what, const std::function<void()> &step) {
    const ProgramSnapshot before(workbench.open.programa, workbench.servicios.Menuactual);
    workbench.undo.stage(before);
    step();
    workbench.undo.commitIfLeft(workbench.open.programa);
    if (before.rows == workbench.open.programa.Arrmain())
        return false;
    sheetEdited(workbench, what);
    return true;
}

void refuse(Workbench &workbench, const QString &why) {
    workbench.servicios.Mensaje(why);
    emit workbench.servicios.beep(2);
}

void announceCursor(Workbench &workbench) {
    emit workbench.servicios.showCursor();
    workbench.servicios.Mensaje(cursorMessage(workbench));
}

// --- Commands

void Inserta(Workbench &workbench, InsertMode mode) {
    bool &inserts = workbench.servicios.Inserta;
    if (mode != InsertMode::Keep)
        inserts = mode == InsertMode::Toggle ? !inserts : mode == InsertMode::On;
    inserts &= !isUndrawn(workbench.open.programa);
    workbench.servicios.Mensaje(inserts ? u"INSERCION DE DISPOSITIVOS"_s
                                        : u"SOBREESCRITURA DE DISPOSITIVOS"_s);
}

void deleteBlock(Workbench &workbench, AfterDeleting then) {
    Programa61 &programa = workbench.open.programa;
    Ubicacion61 &cursor = workbench.cursor;
    stopTrace(workbench);
    workbench.componentes.Dispositivo = Componentes62::Nothing;
    Inserta(workbench, InsertMode::Off);
    const Alambrado61::Block *block = workbench.alambrado->blockOf(cursor.Puntero);
    if (!hasActiveSheet(workbench) || !block
        || sheet::rowAt(block->y) >= workbench.alambrado->Maxpant())
        return;
    Placement erased;
    const bool deleted = changeSheet(workbench, Edit::Blocks, [&] {
        erased = Pega(programa, workbench.open.sistema, workbench.componentes,
                      Componentes62::Eraser, cursor.Puntero, levelOf(programa, cursor.Puntero));
        const bool stepsBack = erased.changed && then == AfterDeleting::StepBack;
        cursor.Puntero =
            stepsBack && isOnSheet(workbench, cursor.Puntero - 1) ? cursor.Puntero - 1 : erased.row;
        cursor.Inisel = cursor.Finsel = 0;
    });
    if (!deleted)
        refuse(workbench, u"BORRE PRIMERO EL DISPOSITIVO QUE SIGUE: DEPENDE DE ESTE"_s);
    else if (erased.unlinked)
        refuse(workbench, u"EL DISPOSITIVO QUE SIGUE PERDIO SU ENTRADA: ELIJALA DE NUEVO"_s);
}

bool hasSelectedRows(const Workbench &workbench) {
    return hasActiveSheet(workbench) && isOnSheet(workbench, workbench.cursor.Inisel)
           && isOnSheet(workbench, workbench.cursor.Finsel);
}

bool canPaste(const Workbench &workbench) {
    return hasActiveSheet(workbench) && workbench.clipboard->Longclip() > 0;
}

void Formedicion(Workbench &workbench, ClipboardCommand command) {
    if (!hasActiveSheet(workbench))
        return;
    const bool cuts = command == ClipboardCommand::Cortar;
    if (!cuts && command != ClipboardCommand::Copiar)
        return pasteRows(workbench, command == ClipboardCommand::Importar);
    if (!hasSelectedRows(workbench)) {
        workbench.prompts.message(
            {.text = cuts ? u"No Hay Selección para Cortar"_s : u"No Hay Selección para Copiar"_s});
        return;
    }
    workbench.clipboard->followNewNames(workbench.undo); // the new blocks know them
    workbench.clipboard->origin = workbench.open.sistema;
    workbench.clipboard->originProgram = workbench.open.programa;
    workbench.clipboard->isOfOpenProgram = true;
    if (cuts)
        cutRows(workbench);
    else
        workbench.clipboard->copy(workbench.open.programa, workbench.cursor);
}

bool areLinesSwitchedOff(const Workbench &workbench) {
    const auto [first, last] = linesMeant(workbench);
    return areSwitchedOff(workbench.open.programa, first, last);
}

void Bloqueagrupos(Workbench &workbench) {
    const std::pair<int, int> rows = linesMeant(workbench);
    if (!isOnSheet(workbench, rows.first))
        return;
    changeSheet(workbench, Edit::Blocks, [&] {
        switchOff(workbench.open.programa, rows.first, rows.second,
                  !areLinesSwitchedOff(workbench));
        workbench.cursor.Inisel = workbench.cursor.Finsel = 0;
    });
}

QString commentOf(const Workbench &workbench, CommentKind kind, int row) {
    const Programa61 &programa = workbench.open.programa;
    return kind == CommentKind::Block ? programa.Main(Programa61::BlockComment, row)
                                      : RowComment::of(programa, lineStart(programa, row)).typed();
}

void setComment(Workbench &workbench, CommentKind kind, int row, const QString &typed) {
    Programa61 &programa = workbench.open.programa;
    if (!isOnSheet(workbench, row))
        return;
    if (kind == CommentKind::Block) {
        changeSheet(workbench, Edit::Notes,
                    [&] { programa.Main(Programa61::BlockComment, row, trim(typed)); });
        return;
    }
    const RowComment line = RowComment::of(programa, lineStart(programa, row));
    const bool switches = line.retyped(typed).off != line.off;
    changeSheet(workbench, switches ? Edit::Blocks : Edit::Notes,
                [&] { setLineComment(programa, row, typed); });
}

void moveCursor(Workbench &workbench, CursorStep step) {
    const Programa61 &programa = workbench.open.programa;
    const int segment = programa.Tarea;
    int &row = workbench.cursor.Puntero;
    const auto next = [&] {
        switch (isOnSheet(workbench, row) ? step : stepOntoSheet(step)) {
        case CursorStep::Up:
            return rowLinesAway(programa, segment, row, -1);
        case CursorStep::Down:
            return rowLinesAway(programa, segment, row, 1);
        case CursorStep::Left:
            return std::max(row - 1, lineStart(programa, row));
        case CursorStep::Right:
            return std::min(row + 1, lastOfLine(programa, row, segment));
        case CursorStep::Last:
            return rowLinesAway(programa, segment, Programa61::Entradas, 0);
        case CursorStep::First:
            break;
        }
        return programa.Mapa(Programa61::FirstRow, segment);
    };
    row = next();
    workbench.cursor.Inisel = workbench.cursor.Finsel = 0;
    workbench.cursor.Indicador = CursorMark::Normal;
    announceCursor(workbench);
}
