#include "grid/cell_rules.h"

#include "build/resources/clocks.h"
#include "build/resources/converter.h"
#include "build/resources/display.h"
#include "build/resources/serial.h"
#include "build/resources/state_machines.h"
#include "build/resources/vectors.h"
#include "build/resources/whole_figures.h"
#include "components/task_places.h"
#include "grid/cell_cursor.h"
#include "grid/environment_rules.h"
#include "grid/list_entries.h"
#include "grid/page_keys.h"
#include "grid/page_layout.h"
#include "model/configuration/chip_timers.h"
#include "model/configuration/name_marks.h"
#include "model/configuration/pin_nature.h"
#include "model/configuration/scan_frequencies.h"
#include "model/program/pin_options.h"
#include "names/memory.h"
#include "platform/numbers.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

// --- Names that code depends on

std::optional<int> routineIn(Cell place) {
    for (int routine = 0; routine < segment::routineCount; ++routine)
        if (routineName(routine) == place)
            return routine;
    return {};
}

std::optional<int> sequenceIn(Cell place) {
    const int sequence = place.cell - group::sequences;
    if (place.row != row::fastGroup || sequence < 0 || sequence >= segment::sequenceCount)
        return {};
    return sequence;
}

/// Whether this sequence has states, or one behind it: the list ends at the first empty name.
bool statesFrom(const Sistema61 &sistema, int first) {
    for (int sequence = first; sequence < segment::sequenceCount; ++sequence)
        for (int state = 0; state < segment::statesPerSequence; ++state)
            if (!sistema.Interface(state, sequence).isEmpty())
                return true;
    return false;
}

// --- Rules of single pages

/// For the checks that correct what is being typed.
QString corrected(void (*check)(Sistema61 &, GridPage &), Sistema61 &sistema, GridPage &page,
                  const QString &text) {
    page.typed = text;
    check(sistema, page);
    return *std::exchange(page.typed, {});
}

/// The user is told, and may correct it where it stands. Answers what the cell has.
QString refuse(BuildContext &build, GridPage &page, const QString &why) {
    build.prompts.message({.text = why});
    page.isRefused = true;
    return page.current();
}

QString converterText(BuildContext &build, GridPage &page, const QString &typed) {
    const QString text = corrected(limitTypedConverterValue, build.sistema, page, typed);
    if (isNumber(trim(typed)) && number(text) != number(typed))
        refuse(build, page,
               u"Queda en %1: %2 no Cabe en el Formato, o no Está entre los Otros Puntos. Para "
               "Mover los Dos Puntos, Empiece por el Otro"_s.arg(text, trim(typed)));
    return text;
}

/// The rate that comes of counting a whole number of ticks; nothing when there are too few.
std::optional<int> dividedRate(double ticks, double wanted) {
    const int count = wholePart(ticks / wanted);
    return count > 0 ? std::optional(wholePart(ticks / count)) : std::nullopt;
}

QString fastFrequency(const Sistema61 &sistema, const QString &text) {
    const double divider = number(sistema[cell::busDivider]);
    for (const int timer : {1, 2}) {
        const double prescaler = number(sistema[timerCell(timer::prescaler, timer)]);
        if (prescaler <= 0 || divider <= 0 || timerOfSampler(sistema) != timer)
            continue;
        const int ticks = rounded(number(sistema[cell::oscillator]) / divider / prescaler);
        const std::optional<int> rate = dividedRate(ticks, number(text));
        return rate ? decimal(*rate) : text;
    }
    return text;
}

QString groupFrequency(const Sistema61 &sistema, int groupRow, const QString &text) {
    const double wanted = number(text);
    if (wanted <= 0)
        return text;
    if (groupRow == row::fastGroup)
        return fastFrequency(sistema, text);
    const double faster = number(sistema.Interfaz(group::frequency, groupRow - 1));
    return leastScanRatio * wanted <= faster ? decimal(dividedRate(faster, wanted).value_or(0))
                                             : QString();
}

/// Only some chips can tie the lock to the pin IRQ.
QString flashLockText(const Sistema61 &sistema, const QString &text) {
    constexpr QStringView byPin = u"_IRQ";
    if (!sistema[cell::chipOptions].isEmpty() || !text.contains(byPin))
        return text;
    return text.endsWith(byPin) ? text.chopped(byPin.size()) : QString();
}

/// The character that leaves a digit dark goes with the display that the program has then.
void proposeBlank(Sistema61 sistema, GridPage &page, const QString &length) {
    constexpr int lastOfCharacters = 2, firstOfSegments = 4, lastOfSegments = 5;
    const Cell place = currentTableCell(page);
    sistema.set(place, length);
    const DisplayType chosen = ChosenDisplay::of(sistema).type;
    if (place.cell > lastOfSegments || chosen == DisplayType::None)
        return;
    const int kind = ChosenDisplay::lengthCell(chosen).cell;
    if (kind <= lastOfCharacters)
        setShownCell(page, cell::displayBlank, u"32 {ASCII}"_s);
    else if (kind >= firstOfSegments && kind <= lastOfSegments)
        setShownCell(page, cell::displayBlank, u"75 {ASCII}"_s);
}

/// A new field of RAM or flash gets a length, and an erased one of RAM takes its length along.
void proposeLength(GridPage &page, const QString &name) {
    const bool inRam = page.key == pageKey::ramFields;
    if (inRam && name.isEmpty() && !page.current().isEmpty())
        return page.set(page.Fila, page.Columna + 1, {});
    const bool isNew = !trim(name).isEmpty() && page.text(page.Fila, page.Columna + 1).isEmpty();
    if (isNew || (inRam && page.current() == u"__BUFFER_FLASH__"))
        page.set(page.Fila, page.Columna + 1, inRam ? u"4"_s : u"16:"_s);
}

QString ramLength(BuildContext &build, GridPage &page, const QString &typed) {
    if (trim(typed).isEmpty())
        return {};
    const std::optional<int> length = bytesOfLength(typed);
    if (!length)
        return refuse(build, page, u"%1 No Es un Número Entero"_s.arg(trim(typed)));
    return *length > 0 ? decimal(*length) : page.current();
}

void followPinName(GridPage &page, const QString &name) {
    const int natures = layoutOf(page.key).Ultimacolumna();
    page.set(page.Fila, natures,
             Ajustanatura(page.Columna, name, page.text(page.Fila, natures), &page, page.Fila));
}

QString stateName(const GridPage &page, const QString &text) {
    const bool orphan = page.Fila != gridRow::stateCalls
                        && page.text(gridRow::sequenceName, page.Columna).isEmpty();
    return orphan ? QString() : trim(text);
}

/// What stays of a format that is taken out. The list would end at an empty place.
QString remainderOfFormat(const Sistema61 &sistema, Cell place) {
    if (sistema[place].isEmpty())
        return {};
    for (int format = formatCount - 1; formatCell(format) != place; --format)
        if (!sistema[formatCell(format)].isEmpty())
            return freedFormat;
    return {};
}

/// The divider follows from the frequency, whichever of the two is typed.
QString timeBaseText(Sistema61 &sistema, GridPage &page, Cell place, const QString &text) {
    constexpr Cell frequency = timerCell(timer::timeBase, 1);
    setShownCell(page, frequency,
                 Calculatbm(sistema, place == frequency ? text : sistema[frequency]));
    setShownCell(page, cell::timeBaseDivider, sistema[cell::timeBaseDivider]);
    return page.current();
}

/// A time goes on counting by its clock when it gets another number: "8....[1 SEG.] / 3".
qsizetype clockMarkIn(const QString &constant) {
    const qsizetype mark = constant.indexOf(u"....");
    return mark < 0 ? constant.size() : mark;
}

/// By its name, "[1 SEG.]". 0: there is none.
int clockNamed(const Sistema61 &sistema, const QString &name) {
    for (int clock = 1; clock <= clockCount; ++clock)
        if (upper(Nombrereloj(sistema, clock)) == name)
            return clock;
    return 0;
}

/// The firmware goes by the number of a time's clock, "8....[1 SEG.] / 3", and who types another
/// one by its name. Empty: there is no such clock.
QString timeText(const Sistema61 &sistema, const QString &present, const QString &typed) {
    static const QRegularExpression form(uR"(^([^ .].*?)[ .]*(\[.*\]) *(?:/ *(\d))?$)"_s);
    const auto parts = form.match(upper(typed));
    const QString name = parts.captured(2), number = parts.captured(3);
    const bool keepsName = present.contains(name + u" / "_s);
    const int clock = !keepsName ? clockNamed(sistema, name)
                                 : wholeNumber(number.isEmpty() ? present.last(1) : number);
    const QString found = Nombrereloj(sistema, clock);
    return name.isEmpty() || found.isEmpty()
               ? QString()
               : u"%1....%2 / %3"_s.arg(parts.captured(1), found, decimal(clock));
}

QString constantText(BuildContext &build, GridPage &page, const QString &typed) {
    static const QRegularExpression time(uR"(\.{4}|^\d+[ .]*\[)"_s);
    const QString present = page.current();
    const QString text = trim(typed);
    if (text.isEmpty())
        return text;
    if (!text.contains(time))
        return text + present.sliced(clockMarkIn(present));
    const QString accepted = timeText(build.sistema, present, text);
    if (accepted.isEmpty())
        return refuse(build, page,
                      u"Ningún Reloj Tiene ese Nombre. Un Tiempo se Escribe Así: 8....[1 SEG.]"_s);
    return accepted;
}

/// "0,5" would be 0 there, and "1 kHz" would be 1.
bool isBadFrequency(const GridPage &page, Cell place, const QString &text) {
    if (text.isEmpty() || isWholeFigure(text))
        return false;
    if (place == cell::crystal || place == cell::oscillator)
        return true;
    if (page.key == pageKey::groups && place.cell == group::frequency)
        return !isFrequency(text) || number(text) < 1;
    return page.key == pageKey::timers && place.cell == timer::frequency
           && upper(text) != pacingTimer && !isFrequency(text);
}

/// Nothing: the cell has no rule of its own.
std::optional<QString> textOfSetting(BuildContext &build, GridPage &page, const QString &text) {
    Sistema61 &sistema = build.sistema;
    const Cell place = currentTableCell(page);
    if (place == cell::chipLibrary)
        return sistema[cell::chipLibrary]; // it changes with the chip only
    if (place == cell::flashLock)
        return flashLockText(sistema, text);
    if (place == cell::serialRate)
        return Calculabaudios(sistema, text, cell::serialDivider, build.prompts);
    if (place == cell::serial2Rate)
        return Calculabaudios(sistema, text, cell::serial2Divider, build.prompts);
    if (place == cell::i2cFrequency)
        return Calculai2c(sistema, text);
    if (place == adjustmentsForced)
        return text; // the list is put in order, and words it
    if (place == cell::integrityBytes && number(text) != wholeNumber(text))
        return page.current();
    if (sequenceIn(place))
        return corrected(checkSequenceName, sistema, page, trim(text));
    if (isBadFrequency(page, place, trim(text)))
        return refuse(build, page, badFrequency);
    if (place == cell::oscillator && !trim(text).isEmpty() && number(text) < lowestOscillator)
        return refuse(build, page, u"La Frecuencia del Oscilador "_s + oscillatorRule);
    if (page.key == pageKey::groups && place.cell == group::frequency) {
        const QString frequency = groupFrequency(sistema, place.row, text);
        if (!frequency.isEmpty() || text.isEmpty())
            return frequency;
        return refuse(build, page, scanRatioRule);
    }
    if (page.key == pageKey::timers && place.cell == timer::timeBase)
        return timeBaseText(sistema, page, place, text);
    return {};
}

/// A number in the place of a variable: the assembler would take it for one.
bool isAddress(const QString &text) {
    const QString typed = trim(text);
    return !typed.isEmpty() && (typed.front() == u'$' || typed.front().isDigit());
}

/// What names of the system begin with. An empty one would get its first value again in the next
/// build, and the blocks not.
constexpr Cell prefixes[] = {cell::stateRegisterPrefix,
                             cell::stateStartPrefix,
                             cell::stateEndPrefix,
                             cell::temporaryBitPrefix,
                             cell::temporaryRegisterPrefix,
                             cell::localCounterPrefix,
                             cell::inputPrefix,
                             cell::outputPrefix,
                             cell::risingPrefix,
                             cell::fallingPrefix,
                             cell::clockPrefix,
                             cell::formatPointerPrefix};

} // namespace

QString acceptedText(BuildContext &build, GridPage &page, const QString &typed) {
    if (trim(typed).isEmpty() && mustKeepText(build, page))
        return page.current();
    if (const std::optional<QString> text = textOfSetting(build, page, typed))
        return *text;

    const QString &key = page.key;
    if (key == pageKey::states)
        return stateName(page, typed);
    if (key == pageKey::formats && typed.isEmpty())
        return remainderOfFormat(build.sistema, currentTableCell(page));
    if (key == pageKey::modules)
        return Propfunciones::modifica(page.current(), typed);
    if (key == pageKey::variables)
        return Longvariables::modifica(page.current(), typed);
    if (key == pageKey::adjustments)
        return page.current().left(adjustmentMarkLength) + typed;
    if (key == pageKey::converter)
        return converterText(build, page, typed);
    if (pageKey::hasConstants(key))
        return constantText(build, page, typed);
    if (key == pageKey::flags && gridRow::isFlagByte(page.Fila) && isAddress(typed))
        return refuse(build, page, u"Aquí Va el Nombre de una Variable, no un Número"_s);
    if (key == pageKey::environment)
        return acceptedOption(currentTableCell(page), upper(typed), build.board);

    if (key == pageKey::display)
        proposeBlank(build.sistema, page, typed);
    else if ((key == pageKey::ramFields || pageKey::hasFlashFields(key)) && page.Columna % 2 == 0)
        proposeLength(page, typed);
    else if (pageKey::hasFlashFields(key))
        return flashDataText(typed);
    else if (key == pageKey::ramFields)
        return ramLength(build, page, typed);
    else if (key == pageKey::pins)
        followPinName(page, typed);
    return typed;
}

bool mustKeepText(const BuildContext &build, const GridPage &page) {
    const Sistema61 &sistema = build.sistema;
    const auto hasRows = [&](int segment) {
        return build.programa.Mapa(Programa61::RowCount, segment) > 0;
    };
    const Cell place = currentTableCell(page);
    if (place == cell::scanFrequency) // no page or sheet opens in a program without it
        return true;
    if (std::ranges::find(prefixes, place) != std::end(prefixes))
        return true;
    if (const auto sequence = sequenceIn(place))
        return statesFrom(sistema, *sequence);
    if (const auto routine = routineIn(place))
        return hasRows(segment::routines + *routine)
               || (*routine + 1 < segment::routineCount
                   && !sistema[routineName(*routine + 1)].isEmpty());

    const std::optional<int> owned =
        page.key == pageKey::tasks ? segmentNamedIn(place) : segmentOfName(page);
    if (!owned)
        return false;
    const bool endsList =
        page.Fila == listLength || Cell{place.cell + 1, place.row} == cell::firstLateFastTask;
    return hasRows(*owned) || (!endsList && !page.text(page.Fila + 1, page.Columna).isEmpty())
           || (place.row == row::modules && !sistema[moduleName(listLength)].isEmpty());
}

bool belongsToBootloader(Cell place) {
    constexpr Cell cells[] = {cell::flashLock,       cell::oscillator,      cell::crystal,
                              cell::configRegister1, cell::configRegister2, cell::onlineProgramming,
                              cell::programmingPin,  cell::securityCode,    cell::startDelay};
    return std::ranges::count(cells, place) > 0;
}
