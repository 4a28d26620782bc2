#include "dialogs/hmi/booleanosdialogo.h"

#include "dialogs/operands/operand_menu.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/name_uses.h"
#include "names/flags.h"
#include "names/pins.h"
#include "peripherals/keypad_settings.h"
#include "platform/prompts.h"
#include "tasks/tareabarrido.h"
#include "workbench/save_question.h"
#include "workbench/workbench.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace {

const QString flagCaptions[flagsInByte] = {
    u"Nombre del Primer Bit       ( B0 )"_s, u"Nombre del Segundo Bit   ( B1 )"_s,
    u"Nombre del Tercer Bit     ( B2 )"_s,   u"Nombre del Cuarto Bit     ( B3 )"_s,
    u"Nombre del Quinto Bit     ( B4 )"_s,   u"Nombre del Sexto Bit      ( B5 )"_s,
    u"Nombre del Séptimo Bit    ( B6 )"_s,   u"Nombre del Otavo Bit      ( B7 )"_s};

bool hasBitForEachKey(const Sistema61 &sistema, const QString &variable) {
    return std::ranges::any_of(readKeyRegisters(sistema), [&](const KeyRegisters &registers) {
        return std::ranges::count(registers, variable) > 0;
    });
}

auto marksOf(auto &pin) {
    if constexpr (requires { pin.pullUp; })
        return std::tie(pin.negated, pin.pullUp);
    else
        return std::tie(pin.negated, pin.initial);
}

template<class Pin>
Pin withMarks(Pin pin, const QMap<int, Pin> &unnamed) {
    if (const auto found = unnamed.find(pin.pin); found != unnamed.end())
        marksOf(pin) = marksOf(*found);
    return pin;
}

/// A pin that loses its last name loses its marks with it, and the user is told.
template<class Pin>
void keepMarks(QMap<int, Pin> &unnamed, const Pin &pin, const Sistema61 &sistema) {
    if (!nameOfPin(sistema, pin.pin).isEmpty())
        unnamed.remove(pin.pin);
    else
        unnamed[pin.pin] = pin;
}

} // namespace

bool Booleanosdialogo::load() {
    showFlagByte(m_byte.name);
    showInput(m_input.pin);
    showOutput(m_output.pin);
    return true;
}

bool Booleanosdialogo::store() {
    storeFlagByte();
    storeInput();
    storeOutput();
    return true;
}

bool Booleanosdialogo::mayClose() {
    QStringList lost;
    const auto find = [&](const auto &unnamed) {
        for (const auto &pin : unnamed)
            if (pin.isOnlyMarked() && nameOfPin(sistema(), pin.pin).isEmpty())
                lost += Listapines(sistema()).value(pin.pin);
    };
    find(m_unnamedInputs);
    find(m_unnamedOutputs);
    lost.removeDuplicates();
    if (!lost.isEmpty())
        tell(u"Un Pin sin Nombre No Guarda lo que se Marca en Él: %1. Márquelo de Nuevo al Darle "
             "Nombre"_s.arg(lost.join(u", ")));
    return true;
}

bool Booleanosdialogo::maySave(const QString &name) const {
    return wantsToKeepTyped(prompts(), name);
}

void Booleanosdialogo::describe(Dialogo61 &dialogo) {
    Banderasopcion(dialogo.page(u"Banderas"_s, u"Edición de Banderas de Aplicación"_s));
    Entradasopcion(dialogo.page(u"Entradas"_s, u"Edición de Entradas Digitales"_s));
    Salidasopcion(dialogo.page(u"Salidas"_s, u"Edición de Salidas Digitales"_s));
    dialogo.page(u"Resumen"_s, u"Resumen de Variables Booleanas"_s)
        .grid(0, u"Nombres de los pines"_s, summary());
}

// --- Flags

void Booleanosdialogo::Banderasopcion(DialogPage &page) {
    page.combo(2, u"Nombre de la Variable Directa"_s, flagBytes(sistema()), m_byte.name)
        .then([this] {
            const QString next = std::exchange(m_byte.name, m_shownByte.name);
            leaveFlagByte();
            showFlagByte(next);
        });
    for (int bit = 0; bit < m_byte.flags.size(); ++bit)
        page.text(4 + bit, flagCaptions[bit], m_byte.flags[bit]).enabled(!m_byte.name.isEmpty());

    page.frame();
    page.list(0, u"Agregar Variable a la Lista"_s, m_addedByte, [this] { chooseFlagByte(); });
    page.apply([this] {
        storeFlagByte();
        showFlagByte(m_byte.name);
    });
}

void Booleanosdialogo::leaveFlagByte() {
    if (m_byte != m_shownByte && maySave(m_byte.name))
        storeFlagByte();
}

void Booleanosdialogo::showFlagByte(const QString &name) {
    m_byte = {name, flagsOf(sistema(), name)};
    m_byte.flags.resize(flagsInByte);
    m_shownByte = m_byte;
}

void Booleanosdialogo::storeFlagByte() {
    QStringList names;
    std::ranges::transform(m_byte.flags, std::back_inserter(names),
                           [](const QString &flag) { return upper(trim(flag)); });
    if (!m_byte.name.isEmpty() && !storeFlags(sistema(), m_byte.name, names))
        tell(noRoomForSymbol.toString());
}

/// A value that is measured, say, changes all its bits.
bool Booleanosdialogo::mayHoldFlags(const QString &variable) const {
    const bool isUsed = isUsedInBlocks(workbench().open.programa, variable)
                        || isUsedInSettings(sistema(), variable);
    return !isUsed || flagBytes(sistema()).contains(variable)
           || hasBitForEachKey(sistema(), variable)
           || prompts().message(
                  {.text = u"El Programa ya Usa %1 como Número, y sus Bits Cambian con Él. Puede "
                           "Agregar Otra Variable en este Menú. Desea Continuar?"_s.arg(variable),
                   .buttons = Prompts::Buttons::YesNo,
                   .icon = Prompts::Icon::Question,
                   .cautious = true})
                  == Prompts::Answer::Yes;
}

void Booleanosdialogo::chooseFlagByte() {
    const std::optional<PickedName> picked = Abreasignacion(workbench(), FieldKind::Byteprt);
    if (!picked || !mayHoldFlags(picked->text))
        return;
    leaveFlagByte();
    if (!addFlagByte(sistema(), picked->text))
        return tell(noRoomForSymbol.toString());
    m_addedByte = picked->text;
    showFlagByte(picked->text);
}

// --- Pins. Their fields are grey until one is chosen: what is typed there would belong to none.

template<class Pin>
int Booleanosdialogo::leavePin(Pin &edited, const Pin &shown, void (Booleanosdialogo::*store)()) {
    const int next = std::exchange(edited.pin, shown.pin);
    if (edited != shown && maySave(Listapines(sistema()).value(edited.pin)))
        (this->*store)();
    return next;
}

void Booleanosdialogo::storeInput() {
    keepMarks(m_unnamedInputs, m_input, sistema());
    writeInput(sistema(), m_input);
}

void Booleanosdialogo::storeOutput() {
    keepMarks(m_unnamedOutputs, m_output, sistema());
    writeOutput(sistema(), m_output);
}

void Booleanosdialogo::Entradasopcion(DialogPage &page) {
    const auto named = [this] { m_input.scan.propose(); }; // or no block could read it
    const bool chosen = m_input.pin >= 0;
    page.combo(0, u"Seleccione el Puerto a Utilizar"_s, Listapines(sistema()), m_input.pin)
        .then(
            [this] { showInput(leavePin(m_input, m_shownInput, &Booleanosdialogo::storeInput)); });
    page.text(0, u"Nombre de la Entrada por Nivel"_s, m_input.level).enabled(chosen).then(named);
    page.text(1, u"Nombre del Flanco Ascendente"_s, m_input.rise).enabled(chosen).then(named);
    page.text(2, u"Nombre del Flanco Descendente"_s, m_input.fall).enabled(chosen).then(named);

    page.frame();
    page.check(3, u"Negar la Entrada Digital"_s, m_input.negated).enabled(chosen);
    page.check(4, u"Activar el Pull Up del Puerto"_s, m_input.pullUp).enabled(chosen).beside();

    describeScan(page, m_input.pin, m_input.scan, 0, 9);
    page.apply([this] {
        storeInput();
        showInput(m_input.pin);
    });
}

void Booleanosdialogo::showInput(int pin) {
    m_input = m_shownInput = withMarks(readInput(sistema(), pin), m_unnamedInputs);
}

void Booleanosdialogo::Salidasopcion(DialogPage &page) {
    const bool chosen = m_output.pin >= 0;
    const auto tellOfStart = [this] {
        if (m_output.negated && m_output.initial == 1 && !m_output.name.isEmpty())
            tell(u"Con la Salida Negada, %1 en Uno es el Pin en Cero: lo que Trabaja con 0 Voltios "
                 "se Activa al Encender. Para Empezar Apagado, Elija 0 Estado Cero"_s.arg(
                     m_output.name));
    };
    page.combo(1, u"Seleccione el Puerto a Utilizar"_s, Listapines(sistema()), m_output.pin)
        .then([this] {
            showOutput(leavePin(m_output, m_shownOutput, &Booleanosdialogo::storeOutput));
        });
    page.text(3, u"Nombre de la Salida Digital"_s, m_output.name)
        .enabled(chosen)
        .then([this, tellOfStart] {
            m_output.scan.propose();
            if (m_shownOutput.name.isEmpty())
                tellOfStart();
        });
    page.combo(3, u"Valor Inicial del Puerto de Salida"_s, {u"0 Estado Cero"_s, u"1 Estado Uno"_s},
               m_output.initial)
        .enabled(chosen)
        .then(tellOfStart);

    page.frame();
    page.check(8, u"Negar la Salida Digital al Actualizar los Puertos"_s, m_output.negated)
        .enabled(chosen)
        .then(tellOfStart);

    describeScan(page, m_output.pin, m_output.scan, 5, 10);
    page.apply([this] {
        storeOutput();
        showOutput(m_output.pin);
    });
}

void Booleanosdialogo::showOutput(int pin) {
    m_output = m_shownOutput = withMarks(readOutput(sistema(), pin), m_unnamedOutputs);
}

void Booleanosdialogo::describeScan(DialogPage &page, int pin, PortScan &scan, int firstBox,
                                    int unsharedBox) {
    static const QString speeds[] = {u"Rápida"_s, u"Normal"_s, u"Lenta"_s};
    const QString port = portLetterOf(sistema(), pin);
    page.frame();
    for (const int each : scan.byGroup.keys()) {
        const QString caption = u"Barrido del Puerto %1 en la Tarea de %2 Hertz (%3)"_s.arg(
            port, sistema().Interfaz(group::frequency, groupRow(each)), speeds[each - fastGroup]);
        page.check(firstBox + each - fastGroup, caption, scan.byGroup[each]).enabled(pin >= 0);
    }
    page.check(unsharedBox,
               u"Barrido del Puerto (No compartido) %1 en Rutina de Aplicación"_s.arg(port),
               scan.unshared)
        .enabled(pin >= 0)
        .then([&scan] {
            if (scan.unshared)
                scan.clearGroups();
        });
}

GridContent Booleanosdialogo::summary() const {
    GridContent grid{.headings = {u"Pto"_s, u"Nivel"_s, u"Ascen"_s, u"Descen"_s, u"Salida"_s},
                     .widths = {8, 23, 23, 23, 23},
                     .fixedColumns = 1};
    const QStringList pins = Listapines(sistema());
    for (int pin = 0; pin < pins.size(); ++pin) {
        QStringList &line = grid.rows.emplace_back(QStringList{right(pins[pin], 2)});
        for (const int names : {row::inputLevels, row::inputRises, row::inputFalls, row::outputs})
            line.append(sistema().Interfaz(pin, names));
    }
    return grid;
}
