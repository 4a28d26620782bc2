#include "platform/whole_file.h"
#include "samples/test_board.h"
#include "shell/by_hand/hands.h"
#include "support/pictures.h"

// The traffic light of the fifth sample, made from a new program as a user would make it.

namespace {

class TrafficLightByHand : public testing::Test, protected Hands {
protected:
    enum Device {
        Sequence = 32,
        ChangeState = 34,
        And = 48,
        Copy = 55,
        Edge = 57,
        Set = 64,
        Reset = 65,
        StateTimer = 76,
        Counter = 166
    };

    void startProgram() {
        command(u"New"_s);
        press(u"Iniciar Seleccionando un Microcontrolador"_s);
        willType({u"ZVP32SYS.Zvl"_s}).press(u"Aceptar"_s);
        willPick(u"Editar Grupos de Tareas"_s).willPick(u"Agregar Tarea Normal"_s);
        willType({u"cruce"_s}).nodeMenu(u"U1"_s);
        clickNode(u"U2"_s);
        startLine(Set);
    }

    Hands &willAdd(const QString &item) { return willPick(u"Agregar ..."_s).willPick(item); }

    void declareNames() {
        willAdd(u"Agregar Variables Ram Directa"_s).willType({u"apagadas"_s});
        willType({u"banderas"_s}).willCancel().blockMenu();
        for (const QString &constant : {u"segundos_carros 10"_s, u"segundos_amarillo 3"_s,
                                        u"segundos_peatones 8"_s, u"parpadeos 6"_s})
            willAdd(u"Agregar Constantes"_s).willType(constant.split(u' ')).blockMenu();
        willAdd(u"Agregar Secuencia"_s);
        for (const QString &name :
             u"semaforo tiempo carros precaucion peatones despeje"_s.split(u' '))
            willType({name});
        willCancel().blockMenu();
    }

    void namePinsAndFlags() {
        willAdd(u"Agregar Banderas"_s).blockMenu();
        goToTab(u"Banderas"_s);
        willPick(u"BANDERAS"_s).press(u"Agregar Variable a la Lista"_s);
        type(u"Nombre del Primer Bit"_s, u"pedido"_s);
        type(u"Nombre del Segundo Bit"_s, u"estaba_apagada"_s);

        goToTab(u"Entradas"_s);
        choose(u"Seleccione el Puerto"_s, u"PORTD0_D0"_s);
        type(u"Nombre del Flanco Descendente"_s, u"peaton"_s);
        tick(u"Activar el Pull Up"_s);

        goToTab(u"Salidas"_s);
        int pin = 0;
        for (const QString &light :
             u"verde amarillo rojo peaton_cruza peaton_espera"_s.split(u' ')) {
            choose(u"Seleccione el Puerto"_s, u"PORTB%1_B%1"_s.arg(pin++));
            type(u"Nombre de la Salida"_s, light);
            press(u"Aplicar"_s);
        }
        press(u"Aceptar"_s);
    }

    void operand(int number, const QString &name) { willPick(name).clickOperand(number); }
    void property(const QString &caption) {
        willPick(u"Propiedades ..."_s).blockMenu();
        tick(caption);
        press(u"Aceptar"_s);
    }
    void switchBit(Device device, const QString &bit) {
        startLine(device);
        operand(1, bit);
    }
    void after(const QString &seconds) {
        startLine(StateTimer);
        operand(0, u"[INICIO_SEMAFORO"_s);
        operand(1, seconds);
        operand(3, u"TIEMPO"_s);
        property(u"[1 SEG.]"_s);
    }
    void goOnTo(const QString &state) {
        continueLine(ChangeState);
        operand(1, u"[SEMAFORO"_s);
        operand(2, state);
        picture(workbench.servicios.Menuactual);
    }

    void drawTask() {
        operand(0, u"PEATON_N"_s);
        operand(1, u"PEDIDO"_s);
        startLine(Sequence);
        operand(0, u"[SEMAFORO"_s);
    }

    void drawStates() {
        for (const Device enabled : {ChangeState, Counter})
            willPick(u"Activar Habilitador"_s).iconMenu(enabled);
        clickNode(u"SA1"_s);
        switchBit(Set, u"VERDE"_s);
        switchBit(Reset, u"ROJO"_s);
        switchBit(Reset, u"PEATON_CRUZA"_s);
        switchBit(Set, u"PEATON_ESPERA"_s);
        after(u"(SEGUNDOS_CARROS)"_s);
        continueLine(And);
        operand(1, u"PEDIDO"_s);
        goOnTo(u"PRECAUCION"_s);

        clickNode(u"SA2"_s);
        switchBit(Reset, u"VERDE"_s);
        switchBit(Set, u"AMARILLO"_s);
        after(u"(SEGUNDOS_AMARILLO)"_s);
        goOnTo(u"PEATONES"_s);

        clickNode(u"SA3"_s);
        switchBit(Reset, u"AMARILLO"_s);
        switchBit(Set, u"ROJO"_s);
        switchBit(Reset, u"PEATON_ESPERA"_s);
        switchBit(Set, u"PEATON_CRUZA"_s);
        switchBit(Reset, u"PEDIDO"_s);
        after(u"(SEGUNDOS_PEATONES)"_s);
        goOnTo(u"DESPEJE"_s);

        clickNode(u"SA4"_s);
        startLine(Edge);
        operand(0, u"PEATON_CRUZA"_s);
        operand(1, u"ESTABA_APAGADA"_s);
        property(u"Entrada Negada"_s);
        continueLine(Counter);
        operand(1, u"APAGADAS"_s);
        operand(2, u"(PARPADEOS)"_s);
        goOnTo(u"CARROS"_s);
        switchBit(Copy, u"PEATON_CRUZA"_s);
        operand(0, u"[PULSO_0.8SEG]"_s);
    }

    void picture(const QString &name) {
        leavePicture(window.grab().toImage(), u"semaforo_"_s + name);
    }
    void TearDown() override { picture(u"end"_s); }
};

TEST_F(TrafficLightByHand, WorksAsTheSampleDoes) {
    startProgram();
    declareNames();
    namePinsAndFlags();
    drawTask();
    drawStates();
    willType({u"Semaforo"_s}).command(u"Guardar"_s);
    command(u"Generarhex"_s);
    const std::optional<QByteArray> image = readFile(workbench.folders.path(u"X.Sx"_s));
    ASSERT_TRUE(image) << workbench.servicios.Mensaje().toStdString();
    command(u"Up"_s);

    TestBoard board(*image, workbench.folders);
    expectPedestrianCrossing(board);
}

} // namespace
