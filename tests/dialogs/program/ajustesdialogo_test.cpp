#include "dialogs/program/adminajustes.h"
#include "model/configuration/adjustments.h"
#include "model/configuration/symbol_areas.h"
#include "project/import_list.h"
#include "support/dialog_driver.h"
#include "support/printers.h"
#include "workbench/commands.h"
#include "workbench/program_edits.h"

#include <QCoreApplication>
#include <QThread>

namespace {

class Adjustments : public testing::Test, protected DialogDriver {
protected:
    Adjustments() { new Adminajustes(dialogo); }

    void mark(int slot, const QString &record) { sistema.Interfaz(slot, row::adjustments, record); }
    bool areOnScreen() {
        QThread::msleep(5); // they come a moment later
        QCoreApplication::processEvents();
        return dialogo.isOpen() && dialogo.Tipodialogo() == u"AJUSTES";
    }
    void setInGeneralSettings(const char *action) {
        open("GENCONFIG");
        choose("Combodlg_2", action);
        accept();
    }
    QString shown(int line) { return (*this)[u"Grid1dlg_0"].grid.rows.value(line).join(u'|'); }
};

TEST_F(Adjustments, AreChangedWhereTheyStand) {
    const Cell constant{4, row::constants + 1}, vector{0, row::flashVectors + 1};
    const Cell inTable{2, row::romTables}, inNextTable{2, row::romTables + 1};
    sistema.set(constant, u"25....[1 SEG.] / 3"_s);
    sistema.set(vector, u"8:x\\41\\0A"_s);
    for (int entry = 1; entry <= 4; ++entry)
        sistema.Interfaz(entry, row::romTables, QString::number(entry));
    mark(1, u"<KV:05031>Riego"_s);
    mark(2, u"<FL:01049>Clave"_s);
    mark(3, u"<RV:03001>Paso"_s);
    mark(4, u"<RT:00001>Curva"_s);
    open("AJUSTES");
    EXPECT_EQ(shown(1), u"2|FLASH|Clave|LISTA|65,10");

    prompts.reply(u"66,10"_s);
    pressCell("Grid1dlg_0", 1, 4);
    EXPECT_EQ(sistema[vector], u"8:x\\42\\0A") << "the characters stay";
    sistema.set(vector, u"MAQUINA DE LAVADO NUMERO \\07"_s);
    prompts.reply(u"9"_s);
    pressCell("Grid1dlg_0", 1, 4);
    EXPECT_EQ(sistema[vector], u"MAQUINA DE LAVADO NUMERO \\09");
    sistema.set(vector, u"8:x\\42\\0A"_s);

    const struct {
        int line;
        Typed typed;
        QStringView shown;
    } edits[] = {
        {0, {.number = 30}, u"1|CONST|Riego|VALOR|30....[1 SEG.] / 3"},
        {1, {.text = u"1,,2,44,"_s}, u"2|FLASH|Clave|LISTA|1,2,44,0"},
        {2, {.number = 9}, u"3|TABLA|Paso|VALOR|9"},
        {3, {.text = u"5,,7"_s}, u"4|TABLA|Curva|TABLA|5,9,7,4"},
        {3, {.text = u"1,2,"_s}, u"4|TABLA|Curva|TABLA|1,2"},
    };
    for (const auto &[line, typed, expected] : edits) {
        prompts.reply(typed);
        pressCell("Grid1dlg_0", line, 4);
        EXPECT_EQ(shown(line), expected.toString());
    }
    EXPECT_EQ(sistema[vector], u"8:\\01\\02\\2C\\00");
    EXPECT_EQ(sistema[inTable], u"2");
    EXPECT_EQ(sistema[inNextTable], u"");
    EXPECT_EQ(sistema.Interfaz(4, row::romTables), u"") << "a build would refuse the gap";

    sistema.set(vector, u"2::\\01\\2C\\00\\64\\07"_s);
    prompts.reply(u"1,2,3,4,5"_s).reply(Prompts::Answer::Ok).reply(u"1,44,1,44"_s);
    pressCell("Grid1dlg_0", 1, 4);
    EXPECT_EQ(prompts.asked.last(), u"En el Vector Solo Caben 4 Bytes");
    EXPECT_EQ(shown(1), u"2|FLASH|Clave|LISTA|1,44,0,100") << "what is burned";
    pressCell("Grid1dlg_0", 1, 4);
    EXPECT_EQ(sistema[vector], u"2::\\01\\2C\\01\\2C");

    for (const QString &typed : {u"1,300"_s, u"$1F"_s, u"10;20"_s}) {
        prompts.reply(typed).reply(Prompts::Answer::Ok);
        pressCell("Grid1dlg_0", 1, 4);
    }
    EXPECT_EQ(prompts.asked.last(), u"10;20 No es un Byte. Digite Números de 0 a 255, con Comas");
    EXPECT_EQ(sistema[vector], u"2::\\01\\2C\\01\\2C");

    sistema.set(constant, u"40000"_s);
    prompts.reply(Typed{}).cancel();
    for (const int column : {4, 4, 2})
        pressCell("Grid1dlg_0", 0, column);
    EXPECT_EQ(sistema[constant], u"40000");

    sistema.set(constant, u"$18"_s);
    prompts.reply(Typed{.number = 0x20});
    pressCell("Grid1dlg_0", 0, 4);
    EXPECT_EQ(prompts.inputBoxes.last().number->written, u"$18");
    EXPECT_EQ(shown(0), u"1|CONST|Riego|VALOR|$20");
}

/// The menus stay in reach, and an import may bring constants in another order.
TEST_F(Adjustments, ShowWhatACommandHasChanged) {
    setSymbol(sistema, SymbolArea::Constants, 0, {u"MAX"_s, u"5"_s});
    mark(1, u"<KV:01031>Riego"_s);
    open("AJUSTES");
    Import import;
    import.rows.append({.kind = ImportRow::Kind::Configuration,
                        .first = row::constants,
                        .count = 4,
                        .mode = ImportMode::Reemplaza});
    setSymbol(import.other.sistema, SymbolArea::Constants, 0, {u"MIN"_s, u"2"_s});
    setSymbol(import.other.sistema, SymbolArea::Constants, 1, {u"MAX"_s, u"6"_s});
    pasteImport(workbench, import);
    EXPECT_EQ(shown(0), u"1|CONST|Riego|VALOR|6");
    prompts.reply(Typed{.number = 7});
    pressCell("Grid1dlg_0", 0, 4);
    EXPECT_EQ(symbolAt(sistema, SymbolArea::Constants, 0).companion, u"2");
    EXPECT_EQ(symbolAt(sistema, SymbolArea::Constants, 1).companion, u"7");
}

TEST_F(Adjustments, StayUntilTheSettingsHideThem) {
    prompts.reply(Prompts::Answer::Ok);
    setInGeneralSettings("Ver Ajustes");
    EXPECT_FALSE(areOnScreen());
    EXPECT_EQ(prompts.asked.last(), u"No hay Ajustes Seleccionados");
    EXPECT_FALSE(Controlajustes::areShown(sistema));

    mark(1, u"<KV:01031>Riego"_s);
    setInGeneralSettings("Ver Ajustes");
    ASSERT_TRUE(areOnScreen());
    emit workbench.servicios.closeDialog();
    prompts.reply(Prompts::Answer::Ok);
    cancel();
    EXPECT_TRUE(areOnScreen());
    open("BANDERAS");
    cancel();
    EXPECT_TRUE(areOnScreen());

    setInGeneralSettings("Forzar Ajustes");
    setInGeneralSettings("Ocultar Ajustes");
    EXPECT_FALSE(areOnScreen());
    ASSERT_TRUE(Guardarprograma(workbench, Save::Here));
    ASSERT_TRUE(Abrirprograma(workbench, QString(workbench.servicios.path)));
    EXPECT_TRUE(areOnScreen()) << "they are forced";

    emit workbench.servicios.aboutToLeave();
    EXPECT_FALSE(areOnScreen()) << "they would keep the run from ending";
}

} // namespace
