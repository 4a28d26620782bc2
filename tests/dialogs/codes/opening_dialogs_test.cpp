#include "dialogs/codes/dialog_codes.h"
#include "menus/block_menu.h"
#include "menus/tree_menu.h"
#include "support/drawing_bench.h"
#include "support/printers.h"

namespace {

class OpeningDialogs : public testing::Test, protected DrawingBench {
protected:
    /// Its code; it is closed again.
    QString opened() {
        const QString code = dialogo.isOpen() ? dialogo.Tipodialogo() : QString();
        dialogo.Finaldialogo();
        return code;
    }

    Dialogo61 dialogo{workbench, dialogCodes()};
};

TEST_F(OpeningDialogs, TheMenuOfTheSheetLeadsToEveryDevice) {
    const std::pair<QString, QString> items[] = {
        {u"Bases de Tiempo y Pulsos ..."_s, u"TIEMPOREAL"_s},
        {u"Temporización Hardware ..."_s, u"TEMPORIZA"_s},
        {u"Banderas, Entradas, Salidas ..."_s, u"BANDERAS"_s},
        {u"Entradas Análogas ..."_s, u"ANALOGO"_s},
        {u"Display y Visualización .."_s, u"DISPLAY"_s},
        {u"Teclados y Digitación .."_s, u"TECLADO"_s},
        {u"Almacenamiento Flash .."_s, u"ALMACENA"_s},
        {u"Puerto Serial SCI ..."_s, u"SERIALSC1"_s},
        {u"Puerto Serial SC2 ..."_s, u"SERIALSC2"_s},
        {u"Bus I2C por Software ..."_s, u"BUSIICSOFT"_s},
        {u"Configuraciones Generales ..."_s, u"HARDWARE"_s},
    };
    draw(u"48"_s);
    for (const QPoint place : {body(0), belowAll()})
        for (const auto &[item, code] : items) {
            prompts.reply(QStringList{u"Asistentes de Periféricos"_s, item});
            Activar_Tipopropiedad(workbench, pointAt(workbench, place), [] {});
            EXPECT_EQ(opened(), code);
        }
}

TEST_F(OpeningDialogs, TheMenuOfTheTreeLeadsToFlagsAndPins) {
    workbench.open.sistema.set(routineName(0), u"CALCULO"_s);
    edited(workbench, Edit::Configuration);
    prompts.reply(QStringList{u"Agregar ..."_s})
        .reply(QStringList{u"Agregar Banderas y E / S Digital"_s});
    Activar_Tipoproparbol(workbench, projectTree(workbench).keyOfSegment(segment::routines));
    EXPECT_EQ(opened(), u"BANDERAS");
}

TEST_F(OpeningDialogs, ADroppedBlockAsksForTheDeviceThatItLacks) {
    const struct {
        const char *devices, *code;
        Cell setUp;
    } cases[] = {
        {"68", "TIEMPOREAL", {group::timing, row::normalGroup}},
        {"160 162 164", "DISPLAY", {group::display, row::normalGroup}},
        {"160", "FORMATOS", cell::firstDisplayFormat},
        {"170 171 172 173", "ALMACENA", {group::flash, row::normalGroup}},
        {"168 169", "BUSIICSOFT", cell::softwareI2cClock},
        {"68 160 170", "", cell::softwareI2cClock},
    };
    for (const auto &[devices, code, setUp] : cases) {
        Sistema61 &sistema = workbench.open.sistema;
        sistema.set(setUp, {});
        for (const QString &device : QString::fromLatin1(devices).split(u' ')) {
            draw(device);
            EXPECT_EQ(opened(), QString::fromLatin1(code)) << device;
        }
        sistema.set(setUp, u"1"_s);
    }
}

} // namespace
