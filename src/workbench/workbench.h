#pragma once

#include "build/codegen/compila61.h"
#include "build/resources/converter_channel.h"
#include "files/libraries.h"
#include "model/program/componentes62.h"
#include "model/program/ubicacion61.h"
#include "model/program/undo_ring.h"
#include "peripherals/timer_settings.h"
#include "platform/busy.h"
#include "platform/dates.h"
#include "platform/folders.h"
#include "platform/prompts.h"
#include "platform/serial_port.h"
#include "project/program_document.h"
#include "project/servicios61.h"

#include <QMap>
#include <QSettings>

#include <memory>

class Alambrado61;
class Clipboard;
struct ComponentWork;
class DeferredEvent;
class Grabacion61;
class RowSelector;
struct ExplorerState;
class SheetTrace;
class SheetTracer;
struct GridPage;

/// The last image that this run built.
struct BuiltImage {
    QDateTime written; ///< a later date: another program works in the same folder
    QString memory;    ///< what it takes of the chip's
};

/// What the last build of this run has written for the user to read.
struct BuiltTexts {
    QString program = {}; ///< path of the program that they are made of
    // When they were written. Another date: another run builds in the same folder.
    QDateTime assembly = {}, listing = {};
};

/// The file of the open document, as this run read or wrote it last.
struct KnownFile {
    QString path;
    QDateTime written;
};

/// Every object of one run, each made from those above it. main() makes one, and so does each test.
struct Workbench {
    Workbench(const QString &programFolder, QSettings &userSettings, Prompts &userPrompts);
    ~Workbench();

    Folders folders;
    QSettings &settings;
    Prompts &prompts;
    Clock clock = &QDateTime::currentDateTime;
    SerialPorts ports;
    SerialPort port{ports};
    Busy busy;
    Libraries libraries; ///< chip library and routine library, by section

    ProgramDocument open; ///< the open program
    Componentes62 componentes;
    Ubicacion61 cursor;
    UndoRing undo;

    Board board;
    Prepared prepared;
    BuildContext build{open.sistema, open.programa, prepared, libraries,
                       board,        folders,       settings, prompts};
    Compila61 compila{build, busy};
    BuiltImage image;
    BuiltTexts texts;
    QStringList toldRemarks; ///< on the open program, by its last build; the next one counts them
    TimerCounts toldCounts;  ///< as the user last knew them
    /// The settings that variables had on the channels which the user has taken them off.
    QMap<QString, ConverterChannel> releasedMeasures;
    KnownFile file;
    QString assembler; ///< path of the assembler, a program of its own
    Servicios61 servicios;

    // Only declared here, so that a change to one of them does not reach all who use the others.
    const std::unique_ptr<ComponentWork> component;
    const std::unique_ptr<DeferredEvent> events;
    const std::unique_ptr<ExplorerState> explorer;
    const std::unique_ptr<Grabacion61> programmer; ///< the link to the board or to the chip
    const std::unique_ptr<GridPage> page;          ///< of the configuration grid
    const std::unique_ptr<Clipboard> clipboard;
    const std::unique_ptr<RowSelector> selector;
    const std::unique_ptr<Alambrado61> alambrado; ///< what the active task window shows
    const std::unique_ptr<SheetTrace> sheetTrace;
    const std::unique_ptr<SheetTracer> tracer;
};
