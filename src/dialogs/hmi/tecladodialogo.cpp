#include "dialogs/hmi/tecladodialogo.h"

#include "build/resources/keypad.h"
#include "dialogs/framework/optional_choice.h"
#include "dialogs/hmi/keypad_assistants.h"
#include "dialogs/operands/byte_field.h"
#include "dialogs/operands/scan_group_row.h"
#include "model/configuration/defaults.h"
#include "model/program/name_uses.h"
#include "names/flags.h"
#include "names/pins.h"
#include "names/routines.h"
#include "names/values.h"
#include "platform/numbers.h"
#include "tasks/tareabarrido.h"
#include "workbench/edited.h"
#include "workbench/workbench.h"

#include <algorithm>

namespace {

const QStringList keypadTypes = u"Ninguno,Matricial,Serial Shift,Esk_Ult,Rutina Decodificado,"
                                "Rutina Codificado,Esk_Spi,Esk_Onewire"_s.split(u',');
const QStringList keypadSizes = u"1 x 4,2 x 4,3 x 4,4 x 4,5 x 4,6 x 4,7 x 4,8 x 4"_s.split(u',');
const QString plainKeyTexts = u"0 ###1####2ABC#3DEF#4GHI#5JKL#6MNO#7PQRS8TUV#9WXYZ ####"_s;

} // namespace

bool Tecladodialogo::load() {
    m_keypad = readKeypad(sistema());
    m_shownRegisters = {};
    return true;
}

bool Tecladodialogo::store() {
    if (m_keypad.type != Tipoteclado::None)
        tellIfStaysOff(workbench(), group::keypad, m_keypad.group);
    followPanel();
    writeKeypad(sistema(), m_keypad);
    Pordefecto(sistema(), workbench().libraries);
    return true;
}

/// The keys of a panel have the logic of its display.
void Tecladodialogo::followPanel() {
    const Tipodisplay panel = panelOf(m_keypad.type);
    if (panel == Tipodisplay::None)
        return;
    if (panel != displayPanel(sistema())) {
        tell(u"Seleccione el Tipo de Display %1 en el Diálogo de Visualización"_s.arg(
            keypadTypes[int(m_keypad.type)]));
        return;
    }
    const DisplayWiring display = readDisplayWiring(sistema());
    m_keypad.negatesScan = display.negatesData;
    m_keypad.negatesReturn = display.negatesScan;
}

void Tecladodialogo::apply() {
    using enum Tipoteclado;
    if ((m_keypad.type == DecodedRoutine || m_keypad.type == CodedRoutine)
        && m_keypad.routine.isEmpty()) {
        tell(u"Seleccione la Rutina en Reursos"_s);
        m_keypad.type = DecodedRoutine; // which leaves no mark of a type
    }
    const KeypadSettings typed = m_keypad;
    driver().Aplicar();
    recallPins(m_keypad, typed);
}

void Tecladodialogo::describe(Dialogo61 &dialogo) {
    const auto page = [&](const QString &tab) -> DialogPage & {
        DialogPage &added = dialogo.page(tab, u"Configuración del Teclado"_s);
        added.apply([this] { apply(); });
        return added;
    };
    describeGeneral(page(u"General"_s));
    describeResources(page(u"Recursos"_s));
    describeAdvanced(page(u"Avanzado"_s));
}

// --- General

void Tecladodialogo::describeGeneral(DialogPage &page) {
    scanGroupRow(page, workbench(), u"Velocidad de Barrido"_s, m_keypad.group);
    page.combo(0, u"Tipo de Teclado"_s, keypadTypes,
               Bound<int>(int(m_keypad.type),
                          [this](int type) { m_keypad.type = Tipoteclado(std::max(0, type)); }));
    page.combo(1, u"Filas x Columnas"_s, keypadSizes,
               Bound<int>(m_keypad.rows - 1,
                          [this](int size) { resizeKeypad(m_keypad, std::max(0, size) + 1); }));

    page.frame();
    page.button(4, u"Agregar Variables para Nivel es y Flancos del Teclado"_s,
                [this] { addRegisters(); });
    describeRegisters(page, 0, u"Registro Estado del Teclado"_s);
    describeRegisters(page, 1, u"Registro Teclado al Pulsar"_s);
    describeRegisters(page, 2, u"Registro Teclado al Soltar"_s);

    page.frame();
    byteField(page, workbench(), 4, u"Registro Código de Teclado"_s, m_keypad.codeRegister());
    const Bound<int> code(m_keypad.code, [this](int chosen) {
        chooseKeyCode(m_keypad, KeypadSettings::Code(chosen));
    });
    page.option(0, u"Del Estado"_s, code, KeypadSettings::OfState);
    page.option(1, u"Al Pulsar"_s, code, KeypadSettings::OnPress).beside();
    page.option(2, u"Al Soltar"_s, code, KeypadSettings::OnRelease).beside();
}

void Tecladodialogo::describeRegisters(DialogPage &page, int kind, const QString &caption) {
    KeyRegisters &registers = m_keypad.registers[std::size_t(kind)];
    int &shown = m_shownRegisters[std::size_t(kind)];
    page.value(1 + kind, caption, {0, int(registers.size()) - 1}, shown).decimalOnly();
    const Bound<QString> name(registers[std::size_t(shown)], [&, this](const QString &chosen) {
        const KeyRegisters before = registers;
        chooseKeyRegister(sistema(), registers, m_keypad.registersInUse(), shown, chosen);
        for (const QString &taken : registers)
            if (taken != chosen && std::ranges::count(before, taken) == 0
                && isUsedInBlocks(workbench().open.programa, taken))
                return tell(u"El Teclado Escribirá También en %1, que el Programa ya Usa. Elija "
                            "Variables Propias para Él: Puede Agregarlas Aquí"_s.arg(taken));
    });
    byteField(page, workbench(), 1 + kind, u"Variable del "_s + caption, name)
        .unlabelled()
        .beside();
}

void Tecladodialogo::addRegisters() {
    if (m_keypad.group == noGroup || m_keypad.type == Tipoteclado::None)
        return tell(u"Debe Configurar el Teclado, primero"_s);
    declareKeyRegisters(sistema(), prompts(), m_keypad.registersInUse());
    m_keypad.registers = readKeyRegisters(sistema());
    apply();
}

// --- Resources

void Tecladodialogo::describePins(DialogPage &page) {
    if (m_keypad.type == Tipoteclado::Matrix) {
        const QStringList ports = Listapuertosbus(sistema());
        page.combo(6, u"Puerto y Pines de Barrido"_s, ports, m_keypad.scanPort);
        page.text(0, u"Pines de Barrido"_s,
                  Bound<QString>(m_keypad.scanBits,
                                 [this](const QString &bits) { scanKeypadBy(m_keypad, bits); }))
            .unlabelled()
            .beside();
        page.combo(7, u"Puerto y Pines de Retorno"_s, ports, m_keypad.returnPort);
        page.text(1, u"Pines de Retorno"_s, m_keypad.returnBits).unlabelled().beside();
    } else if (m_keypad.type == Tipoteclado::SerialShift) {
        const QStringList pins = Listapines(sistema());
        page.combo(6, u"Puerto ENA Teclado Shift"_s, pins, m_keypad.selectPin);
        page.combo(7, u"Puerto Reloj Teclado Shift"_s, pins, m_keypad.clockPin);
        page.combo(8, u"Puerto Datos Teclado Shift"_s, pins, m_keypad.dataPin);
        page.combo(9, u"Puerto Retorno Teclado Shift"_s, pins, m_keypad.returnPin);
    } else {
        page.label(7, u"El Tipo de Display Actual No Requiere Configuración de Puertos"_s);
    }
}

void Tecladodialogo::describeResources(DialogPage &page) {
    describePins(page);

    page.frame();
    page.check(2, u"Pull_Up Retorno"_s, m_keypad.pullsUp);
    page.check(0, u"Negar Barrido"_s, m_keypad.negatesScan).beside();
    page.check(1, u"Negar Retorno"_s, m_keypad.negatesReturn).beside();

    page.frame();
    page.value(4, u"Ciclos de Operación"_s, {0, 31}, m_keypad.idleTurns);
    page.value(0, u"Retardo de Fiajción del Barrido"_s, {0, 31}, m_keypad.delay);
    page.combo(10, u"Rutina de Barrido y Retorno"_s, orNone(Listarutinas(sistema())),
               m_keypad.routine)
        .then([this] {
            if (!m_keypad.routine.isEmpty())
                m_keypad.type = std::max(m_keypad.type, Tipoteclado::DecodedRoutine);
        });
}

// --- The arrays

void Tecladodialogo::describeAdvanced(DialogPage &page) {
    const auto array = [&page](int index, const QString &caption, QString &text) {
        page.label(13 + index, caption);
        page.text(index, caption, text).unlabelled();
    };
    array(2, u"Arreglo de Codificación de la Tecla pulsada"_s, m_keypad.codes);
    page.button(0, u"Reponer Arreglo"_s, [this] { resetArray(m_keypad.codes, plainKeyCodes); });
    page.button(1, u"Iniciar Proceso de Calibración"_s, [this] { calibrate(); }).beside();

    page.frame();
    page.combo(11, u"Código de Borrado Digitación"_s,
               orNone(Listaconstantes(sistema(), ConstantsListed::WithValues)), m_keypad.clearCode);
    page.combo(12, u"Primera Tecla Digitación"_s, orNone(Listabanderas(sistema())),
               m_keypad.firstKeyFlag);

    page.frame();
    array(3, u"Arreglo de Digitación de Teclas Pulsadas en Cadenas"_s, m_keypad.texts);
    page.button(2, u"Reponer Arreglo"_s, [this] { resetArray(m_keypad.texts, plainKeyTexts); });
}

void Tecladodialogo::resetArray(QString &array, const QString &plain) {
    edited(workbench(), Edit::Configuration);
    array = plain;
    tell(u"Ahora Programe el Microcontrolador y Luego Realice la Calibración"_s);
}

void Tecladodialogo::calibrate() {
    edited(workbench(), Edit::Configuration);
    m_keypad.codes = calibratedKeyCodes(prompts(), m_keypad.codes, m_keypad.rows * keysInRow);
    tell(u"Ahora Puede Programar de Nuevo el Microcontrolador"_s);
}
