#include "project/upgrade.h"

#include "build/resources/converter.h"
#include "build/resources/scan_groups.h"
#include "build/resources/state_machines.h"
#include "model/configuration/environment_options.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/sequence_links.h"
#include "model/program/editable_devices.h"
#include "model/program/rows.h"
#include "platform/numbers.h"
#include "platform/prompts.h"
#include "platform/text.h"
#include "project/documentation.h"

#include <QRegularExpression>

namespace {

/// A program on its way from an older version to this one.
struct Upgrade {
    ProgramDocument &document;
    Sistema61 &sistema;
    Prompts &prompts;
};

/// Moves a run of cells of one row by one place; the first or the last one keeps what it holds.
void moveRight(Sistema61 &sistema, int row, int first, int last) {
    for (int cell = last; cell >= first; --cell)
        sistema.Interfaz(cell + 1, row, sistema.Interfaz(cell, row));
}

void moveLeft(Sistema61 &sistema, int row, int first, int last) {
    for (int cell = first; cell <= last; ++cell)
        sistema.Interfaz(cell - 1, row, sistema.Interfaz(cell, row));
}

void askToEditAgain(Upgrade &u) {
    u.prompts.message({.text = u"Se Debe Reeditar Completamente este Programa"_s,
                       .icon = Prompts::Icon::Information});
}

void askForNewerVersion(Upgrade &u) {
    u.prompts.message(
        {.text = u"Abrir Este Programa Desde Una Versión Más Reciente que la 2.3.19"_s,
         .icon = Prompts::Icon::Information});
}

/// The second list of functional modules took the place of other settings, and the keypad got a
/// return bit of its own.
void makeRoomForModules(Upgrade &u) {
    bool used = false;
    for (int cell = 0; cell < listLength; ++cell) {
        used |= !u.sistema.Interfaz(cell, row::moreModules).isEmpty();
        u.sistema.Interfaz(cell, row::moreModules, {});
    }
    if (used)
        u.prompts.message(
            {.text = u"Debe Actualizar el Dispositivo 46=SELECTOR de Módulos Indexados"_s,
             .icon = Prompts::Icon::Information});

    if (u.sistema[cell::keySerialReturn] == u"1")
        u.sistema.set(cell::keyReturnPullUps, u"1"_s);
    moveRight(u.sistema, row::keypad, cell::keyTexts.cell, cell::keySerialSelect.cell);
    u.sistema.set(cell::keyTranslation, u.sistema[cell::keyClearCode]);
    for (const Cell freed : {cell::keyClearCode, cell::firstKeyFlag, cell::keyTexts})
        u.sistema.set(freed, {});
}

void makeRoomForOptions(Upgrade &u) {
    u.sistema.set(cell::overflowBit, u.sistema[cell::markVersions]);
    u.sistema.set(cell::markVersions, u"0"_s);
    constexpr int first = 6, last = 10;
    moveRight(u.sistema, row::environment, first, last);
}

void titleDocumentation(Upgrade &u) {
    convertDocumentation(u.document.documentacion);
}

void markLengths(Upgrade &u) {
    Longvariables::actualiza(u.sistema);
    Actualizamain(u.document.programa);
    const QString clock = u.sistema[cell::keyRoutine];
    if (clock.isEmpty())
        return;
    u.sistema.set(cell::keySerialPins, clock + u',' + u.sistema[cell::keySerialPins]);
    u.sistema.set(cell::keyRoutine, {});
}

void markLargeChips(Upgrade &u) {
    constexpr int largeChip = 324;
    const QString &chip = u.sistema[cell::chip];
    if (chip == u"68HC908GT60" || chip == u"68HC908GB60")
        u.sistema.Params(largeChip, u"1"_s);
}

void setBootloaderRate(Upgrade &u) {
    u.sistema.set(cell::bootloaderRate, u"9600"_s);
}

/// What programs saved before a version need to work with it.
constexpr struct {
    int version;
    void (*apply)(Upgrade &);
} upgrades[]{
    {2005, askToEditAgain},     {2320, askForNewerVersion}, {2322, makeRoomForModules},
    {2324, makeRoomForOptions}, {2325, titleDocumentation}, {2326, markLengths},
    {2402, markLargeChips},     {2405, setBootloaderRate},
};

void nameFastTasks(Sistema61 &sistema, const Programa61 &programa) {
    const auto name = [&](int slot, Cell place, const QString &text) {
        if (programa.Mapa(Programa61::RowCount, segment::fastTask(slot)) > 0
            && sistema[place].isEmpty())
            sistema.set(place, text);
    };
    name(0, cell::firstFastTask, u"PreTarea_Rapida 0"_s);
    name(16, cell::firstLateFastTask, u"PostTarea_Rapida 16"_s);
}

/// Names that older versions wrote by themselves, where a user's own name is now asked for.
void dropOldNames(Sistema61 &sistema) {
    constexpr struct {
        Cell place;
        QStringView name;
    } old[]{
        {cell::displayRoutineChange, u"CONT_VISUAL"},
        {cell::temporaryBitPrefix, u"BITTMPA"},
        {cell::temporaryRegisterPrefix, u"REGTMP0"},
        {cell::localCounterPrefix, u"REGTMP2"},
    };
    for (const auto &[place, name] : old)
        if (sistema[place] == name)
            sistema.set(place, {});
}

void chooseTemporaryRegisters(Sistema61 &sistema) {
    const QString two = u"0,1"_s, four = u"0,1,2,3"_s;
    const Cell place = cell::temporaryRegisterSuffixes;
    if (sistema[place] == u"REGTMP1")
        sistema.set(place, sistema[cell::flashPageLength] == u"64" ? two : four);
    QString flash;
    for (const int scanGroup : scanGroups)
        flash += sistema.Interfaz(group::flash, scanGroup);
    if (number(flash) > 0)
        sistema.set(place, four);
    if (!sistema[place].startsWith(two))
        sistema.set(place, two);
}

void setWordSizes(Sistema61 &sistema) {
    constexpr int sizeCell = 34, tablesPerGroup = 8;
    const auto set = [&](int firstRow, int unusual, const QString &usual, const QString &other) {
        for (int table = firstRow; table < firstRow + tablesPerGroup; ++table) {
            const bool isOther = number(sistema.Interfaz(sizeCell, table)) == unusual;
            sistema.Interfaz(sizeCell, table, isOther ? other : usual);
        }
    };
    const QString bytes = u"8 Bits"_s, words = u"16 Bits"_s;
    set(row::romTables, 16, bytes, words);
    set(row::romTables + tablesPerGroup, 8, words, bytes);
    set(row::moreRomTables, 16, bytes, words);
}

/// Chips whose sixth port has no pins of its own keep the pins behind it one cell earlier.
void closePinGap(Sistema61 &sistema) {
    constexpr int firstBehindGap = 27, last = 35;
    constexpr Cell sixthPort{cell::portBits.cell + 5, cell::portBits.row};
    const QString closed = u"1_G1,2_G2"_s;
    if (!sistema[cell::chipLibrary].startsWith(u"ZVT", Qt::CaseInsensitive)
        || sistema[sixthPort] == closed)
        return;
    for (int pins = row::inputLevels; pins <= row::pinNatures; ++pins)
        moveLeft(sistema, pins, firstBehindGap, last);
    sistema.set(sixthPort, closed); // or they would move again when the program is opened next
}

/// What every program needs, whichever version saved it.
void repair(ProgramDocument &document) {
    Sistema61 &sistema = document.sistema;
    Programa61 &programa = document.programa;

    nameFastTasks(sistema, programa);
    if (sistema[cell::outputDelay] == u"VERDADERO")
        sistema.set(cell::outputDelay, u"0"_s);
    sistema.set(cell::resetVector, u"__MAIN__"_s);
    if (!sistema[cell::particularOptions].contains(u"KBI"))
        sistema.set(cell::softwareInterrupt, u"__NOT_USED__"_s);
    if (sistema[cell::displaySelectBit].isEmpty() && sistema[cell::displayOffset].size() == 1) {
        sistema.set(cell::displaySelectBit, sistema[cell::displayOffset]);
        sistema.set(cell::displaySelectPort, sistema[cell::displayRotation]);
        sistema.set(cell::displayOffset, {});
        sistema.set(cell::displayRotation, {});
    }
    // Versions without a section for devices took the end of their document for routines.
    static const QRegularExpression end(u"\\r\\n\\[FIN PROGRAMA\\] *(\\t *){0,2}(\\r|$)"_s);
    if (const qsizetype surplus = programa.Rutinas.indexOf(end); surplus >= 0)
        programa.Rutinas.truncate(surplus);
    renewDeliveredDevices(programa.Devices);
    dropOldNames(sistema);
    chooseTemporaryRegisters(sistema);
    for (int cell = 1; cell < listLength; ++cell)
        for (const int row : {row::project, row::project + 1})
            sistema.Interfaz(cell, row, {});
    sistema.set(cell::fastTracing, sistema[cell::fastTraceMark].isEmpty() ? u"0"_s : u"1"_s);
    const QString first = programa.Main(Programa61::Instruction, 1);
    if (first == u"FNFMNNNN_" || first == u"MCAMNNNN_")
        programa.Main(Programa61::Instruction, 1, u"MEAXNNNN_"_s);

    completeConverterValues(sistema);
    completeStateForms(sistema);
    markMissingSequences(sistema);
    repairDocumentation(document.documentacion);
    updateSequenceLinks(sistema);
    setWordSizes(sistema);
    closePinGap(sistema);
}

} // namespace

int documentVersion(const Sistema61 &sistema) {
    const QString &text = sistema.Ambiente(0, 0);
    return wholeNumber(mid(text, 1, 1)) * 1000 + wholeNumber(mid(text, 3, 2)) * 100
           + wholeNumber(mid(text, 6, 2));
}

void Compatibilidad(ProgramDocument &document, QSettings &settings, Prompts &prompts) {
    Upgrade upgrade{document, document.sistema, prompts};
    const int version = documentVersion(document.sistema);
    for (const auto &[newer, apply] : upgrades)
        if (version < newer)
            apply(upgrade);
    // Not earlier: an upgrade must not take this computer's options for the program's.
    Opcionesentorno(document.sistema, settings, EnvironmentStep::Read);
    repair(document);
}

void Postcompatibilidad(Sistema61 &sistema) {
    constexpr int lastWithoutOptionRegister = 2314, lastMoved = 30;
    constexpr Cell oldPlace{35, row::definitions + 1};
    const QString optionRegister = u"MOR_"_s;
    if (documentVersion(sistema) > lastWithoutOptionRegister || sistema[oldPlace] != optionRegister)
        return;
    // Names and definitions fill two rows each; the first place becomes free.
    for (const int names : {row::definitions, row::definitions + 1}) {
        moveRight(sistema, names + 2, 0, lastMoved);
        sistema.Interfaz(0, names + 2, sistema.Interfaz(lastMoved + 1, names));
        moveRight(sistema, names, 0, lastMoved);
    }
    sistema.Interfaz(0, row::definitions, u"MASK_OPTION_REGISTR"_s);
    sistema.Interfaz(0, row::definitions + 1, optionRegister);
}
