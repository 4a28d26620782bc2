#include "drawing/palette.h"
#include "menus/block_menu.h"
#include "menus/palette_menu.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/device_forms.h"
#include "model/program/pin_options.h"
#include "support/drawing_bench.h"
#include "support/printers.h"
#include "support/project_tree.h"

#include <gmock/gmock.h>

namespace {

class DrawingMenus : public testing::Test, protected DrawingBench {
protected:
    void showMenuAt(QPoint place) {
        Activar_Tipopropiedad(workbench, pointAt(workbench, place), [] {});
    }
    /// Which of these texts the last menu offered.
    QStringList offered(const QStringList &texts) const {
        QStringList found;
        for (const Prompts::Item &item : prompts.menus.last())
            if (item.shown && texts.contains(item.text))
                found.append(item.text);
        return found;
    }
};

TEST_F(DrawingMenus, TheSheetOffersWhatFitsThePlace) {
    const QString negate = u"Cambiar Propiedades"_s, indirect = u"Cambiar Indirecto"_s,
                  clock = u"Reloj"_s, erase = u"Borrar Dispositivo"_s;
    switchEnabler(componentes, 82);
    draw(u"48 96 68 82 76"_s);
    const std::pair<QPoint, QStringList> cases[] = {
        {name(0, 1), {negate}},
        {body(0), {erase}},
        {name(1, 0), {}},
        {name(1, 2), {negate}},
        {name(2, 1), {clock}},
        {body(2), {clock, erase}},
        {name(3, 0), {negate}}, // the enabler
        {name(3, 1), {indirect}},
        {name(3, 2), {negate, indirect}},
        {name(4, 4), {negate, clock}},
        {{9700, 200}, {}},
    };
    for (const auto &[place, items] : cases) {
        prompts.cancel();
        showMenuAt(place);
        EXPECT_EQ(offered({negate, indirect, clock, erase}), items)
            << place.x() << ' ' << place.y();
    }
    componentes.Dispositivo = 55;
    EXPECT_EQ(pointAt(workbench, {3400, belowAll().y()}), Pointed::Blank);
    EXPECT_EQ(pointAt(workbench, name(0, 0)), Pointed::Name);
    EXPECT_EQ(componentes.Dispositivo, 55);
}

TEST_F(DrawingMenus, PinsAndClocksAreSwitchedAndUndone) {
    draw(u"82 68"_s);
    workbench.open.sistema.Interfaz(cell::firstClock.cell + 2, cell::firstClock.row, u"1 SEG."_s);
    const std::size_t steps = workbench.undo.size();
    const auto choose = [&](QPoint place, const QStringList &way) {
        prompts.reply(way);
        showMenuAt(place);
    };
    choose(name(0, 1), {u"Cambiar Propiedades"_s});
    choose(name(0, 1), {u"Cambiar Indirecto"_s});
    EXPECT_EQ(programa.Main(Programa61::Instruction, block(0).row), u"MVFgNNNN_");
    choose(name(0, 1), {u"Cambiar Propiedades"_s});
    EXPECT_EQ(programa.Main(Programa61::Instruction, block(0).row), u"MVFfNNNN_");
    choose(body(1), {u"Reloj"_s, u"[1 SEG.]"_s});
    const int timer = block(1).row;
    EXPECT_EQ(clockOf(workbench.open.sistema, programa, timer), 3);
    EXPECT_EQ(workbench.undo.size(), steps + 4);

    // A constant that holds a time counts by its own clock.
    setSymbol(workbench.open.sistema, SymbolArea::Constants, 0,
              {u"PAUSA"_s, u"25....[PERIODO_TAREA] / 1"_s});
    programa.Main(Programa61::OperandValue + 1, timer, u"(PAUSA)"_s);
    EXPECT_EQ(clockOf(workbench.open.sistema, programa, timer), 1);
    prompts.cancel();
    showMenuAt(body(1));
    const auto item = std::ranges::find(prompts.menus.last(), u"Reloj"_s, &Prompts::Item::text);
    EXPECT_FALSE(item->enabled);
}

TEST_F(DrawingMenus, ANewStateGoesOnlyIntoTheStateThatIsPointedAt) {
    nameSequence(workbench.open.sistema, 0, u"CICLO_SEC_1"_s, {u"REPOSO"_s});
    edited(workbench, Edit::Configuration);
    draw(u"55 34"_s);
    const auto addState = [&](QPoint place, const QString &state) {
        prompts.reply(QStringList{u"Agregar Estado ..."_s}).reply(state);
        showMenuAt(place);
    };
    const TextTable rows = programa.Arrmain();
    addState(name(0, 1), u"LLENADO"_s);
    EXPECT_TRUE(programa.Arrmain() == rows);
    addState(name(1, 1), u"VACIADO"_s);
    EXPECT_TRUE(programa.Main(Programa61::OperandValue + 1, block(1).row).startsWith(u"VACIADO"));

    QString reached;
    QObject::connect(&workbench.servicios, &Servicios61::placeChosen,
                     [&](const Place &place) { reached = place.caption; });
    prompts.reply(QStringList{u"Abrir Destino"_s});
    showMenuAt(body(1));
    EXPECT_TRUE(reached.startsWith(u"068=Vaciado")) << reached;
}

TEST_F(DrawingMenus, TheSelectorOfASequenceLeadsToItsFirstState) {
    nameSequence(workbench.open.sistema, 0, u"CICLO_SEC_1"_s, {u"REPOSO"_s});
    edited(workbench, Edit::Configuration);
    draw(u"32"_s);
    programa.Main(Programa61::OperandValue, block(0).row, u"[CICLO_SEC_1]"_s);
    QString reached;
    QObject::connect(&workbench.servicios, &Servicios61::placeChosen,
                     [&](const Place &place) { reached = place.caption; });
    prompts.reply(QStringList{u"Abrir Destino"_s});
    showMenuAt(body(0));
    EXPECT_TRUE(reached.startsWith(u"066=Reposo")) << reached;
}

TEST_F(DrawingMenus, AnIconOffersWhatItsDeviceHas) {
    const QString enabler = u"Activar Habilitador"_s, other = u"Mostrar DV Alterno"_s,
                  operands = u"Cambiar Operandos"_s;
    const std::pair<int, QStringList> cases[] = {
        {48, {}}, {96, {other}}, {80, {enabler, other}}, {161, {enabler, operands}}};
    for (const auto &[device, items] : cases) {
        openGroup(workbench, device / 16);
        prompts.cancel();
        showIconMenu(workbench, device % 16);
        EXPECT_EQ(offered({enabler, other, operands}), items) << device;
    }

    prompts.reply(QStringList{u"Seleccionar Dispositivo ..."_s})
        .reply(QStringList{u"Seleccionar una Operación"_s, u"Restar"_s, u"Byte de Constante"_s});
    showIconMenu(workbench, 0);
    EXPECT_EQ(componentes.Dispositivo, 120);
}

TEST_F(DrawingMenus, AnIconBecomesWhatItsMenuSays) {
    constexpr int device = 161, icon = device % 16;
    const auto choose = [&](const QString &item) -> ScriptedPrompts & {
        return prompts.reply(QStringList{item});
    };
    openGroup(workbench, device / 16);
    for (const auto &[item, enabler] : {std::pair(u"Activar Habilitador"_s, Enabler::On),
                                        std::pair(u"Desactivar Habilitador"_s, Enabler::Off)}) {
        choose(item);
        showIconMenu(workbench, icon);
        EXPECT_EQ(enablerOf(componentes, device), enabler);
    }
    choose(u"Cambiar Operandos"_s).reply(Typed{.pressed = {0, 3}});
    showIconMenu(workbench, icon);
    EXPECT_EQ(componentes.stored(Componentes62::Instruction, device), u"MEXBNNNN_");

    choose(u"Agregar a Favoritos"_s);
    showIconMenu(workbench, icon);
    const int place = favoritePlace(componentes, device).value_or(-1);
    EXPECT_EQ(iconDevice(componentes, place), device);
    choose(u"Quitar de Favoritos"_s);
    showIconMenu(workbench, place);
    EXPECT_EQ(favoritePlace(componentes, device), std::nullopt);
}

} // namespace
