#include "dialogs/operands/menu_chooser.h"
#include "dialogs/operands/operand_menu.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/asignacion61.h"
#include "names/flags.h"
#include "names/memory.h"
#include "support/blocks.h"
#include "support/printers.h"
#include "support/project_tree.h"
#include "support/test_workbench.h"

#include <gtest/gtest.h>

namespace {

const QString variablesMenu = u"Variables Ram Directa"_s,
              vectorsMenu = u"Variables Ram Extendida"_s, flashMenu = u"Vectores Memoria Flash"_s,
              constantsMenu = u"Constantes Declaradas"_s;

/// A program with a name of each sort, and a user who clicks on the operands of its blocks.
class OperandMenus : public testing::Test {
protected:
    TestWorkbench bench;
    Workbench &workbench = bench.workbench;
    Sistema61 &sistema = workbench.open.sistema;
    Programa61 &programa = workbench.open.programa;
    ScriptedPrompts &user = bench.prompts;
    QStringList dialogs; ///< that were opened

    void SetUp() override {
        using enum SymbolArea;
        const std::pair<SymbolArea, Symbol> symbols[] = {
            {Variables, {u"2: PESO"_s}},           {Variables, {u"1: CUENTA"_s}},
            {Vectors, {u"COLA"_s, u"4"_s}},        {Vectors, {u"UNO"_s, u"1"_s}},
            {Flash, {u"RELOJ"_s, u"(00A0):"_s}},   {Flash, {u"TEXTO"_s, u"16:AB"_s}},
            {Constants, {u"TOPE"_s, u"25"_s}},     {Constants, {u"DOBLE"_s, u"OP(TOPE) * (2)"_s}},
            {Definitions, {u"PIN"_s, u"3,PTA"_s}}, {Modules, {u"ANN:MEDIA"_s}}};
        for (const auto &[area, symbol] : symbols)
            ASSERT_TRUE(Buscareemplazo(sistema, area, symbol));
        sistema.set(routineName(10), u"PARAR"_s);
        QObject::connect(&workbench.servicios, &Servicios61::openDialog,
                         [this](const QString &code) { dialogs += code; });
    }

    /// Adds a block and puts the cursor on its operand of this type. Those before it are bytes.
    void pointAt(const QString &instruction, const QString &type, const QString &value = u"0"_s) {
        const int operand = type.front().digitValue();
        QStringList types(operand, u"0FE"_s), values(operand, u"PESO"_s);
        workbench.cursor = {
            .Puntero =
                addBlock(programa, 1, {instruction, {}, {}, types << type, {}, values << value}),
            .Posicion = type.endsWith(u'E') ? 4 : 16,
            .Tipovariable = value + type,
            .Indicevar = operand};
    }
    void pointAtByte(const QString &value = u"0"_s) { pointAt(u"ADFFFNNN_"_s, u"0FE"_s, value); }
    void pointAtValue(const QString &value = u"0"_s) { pointAt(u"ADFKFNNN_"_s, u"1KE"_s, value); }

    ScriptedPrompts &pick(const QString &item) { return user.reply(QStringList{item}); }
    ScriptedPrompts &pick(const QString &submenu, const QString &item) {
        return user.reply(QStringList{submenu, item});
    }
    /// What the operand holds afterwards.
    QString click() {
        MenuChooser chooser(workbench);
        Asigna(programa, sistema, workbench.cursor, chooser, user);
        return programa.Main(Programa61::OperandValue + workbench.cursor.Indicevar,
                             workbench.cursor.Puntero);
    }
    /// Items that are greyed stand in parentheses.
    QString lastMenu() const {
        QStringList texts;
        for (const Prompts::Item &item : user.menus.last())
            texts += item.enabled ? item.text : u'(' + item.text + u')';
        return texts.join(u'|');
    }
};

} // namespace

TEST_F(OperandMenus, OfferWhatTheDeviceCanReach) {
    const struct {
        const char *instruction, *type, *menu;
    } cases[] = {
        {"ADFFFNNN_", "0FE",
         "Variables Ram Directa|Variables Ram Extendida|Vectores Memoria Flash|Variables del RTOS|"
         "Registros de Procesador|Definiciones de Variables|[_[ ITEM 00 ]_]|([NO_VECTOR])|[[ DATO "
         "]]|-|"
         "Item ...|Desplazamiento ...|-|Buscar ...|Cambiar ...|Agregar ...|Eliminar ...|-|"
         "Configurar Trazador ..."},
        {"WHKFNNNN_", "1FQ",
         "Variables Ram Directa|Variables del RTOS|Registros de Procesador|Definiciones de "
         "Variables|"
         "[_[ ITEM 00 ]_]|([NO_VECTOR])|[[ DATO ]]|-|Item ...|-|Buscar ...|Cambiar ...|Agregar "
         "...|Eliminar "
         "...|-|"
         "Configurar Trazador ..."},
        {"ADFKFNNN_", "1KE",
         "Definiciones de Variables|Constantes Predefinidas|Constantes Declaradas|-|Item ...|-|"
         "Valor ...|Buscar ...|Cambiar ...|Agregar ...|Dirección ...|Longitud ...|Mascara ..."},
        {"JPBANNNN_", "0BE",
         "Definiciones de Variables|Banderas del Procesador|[_ACUMULA_BOOL_]|([VERDADERO])|"
         "[[ BIT ]]|[_[ ITEM 00 ]_]|[[ QUITAR CODIGO ]]|-|Buscar ...|Agregar ...|Editar ..."},
        {"MBBBNNNN_", "1BS",
         "Definiciones de Variables|[_ACUMULA_BOOL_]|([VERDADERO])|([[ BIT ]])|"
         "[_[ ITEM 00 ]_]|-|Buscar ...|Agregar ...|Editar ..."},
        {"LLBMNNNN_", "1MQ",
         "Rutinas de Aplicación|Rutinas del Sistema|-|Buscar ...|Cambiar ...|Agregar ..."},
        {"RDMKFNNN_", "0ME", "Direcciones Externas|-|Agregar ..."},
        {"CLMANNNN_", "0ME", "Vectores Memoria Flash|-|Agregar ..."},
        {"VSFONNNN_", "1OQ", "Agregar ...|Editar ..."},
    };
    for (const auto &[instruction, type, menu] : cases) {
        pointAt(QString::fromUtf8(instruction), QString::fromUtf8(type));
        user.cancel();
        EXPECT_EQ(click(), u"0");
        EXPECT_EQ(lastMenu(), QString::fromUtf8(menu)) << instruction;
    }
    EXPECT_FALSE(programa.marks.Modificado);
}

TEST_F(OperandMenus, PasteNamesWithoutWhatTheListsShowBehindThem) {
    pointAtValue();
    pick(constantsMenu, u"(DOBLE) = OP(TOPE) * (2)"_s);
    EXPECT_EQ(click(), u"(DOBLE)");
    pick(u"Definiciones de Variables"_s, u"<PIN> = 3,PTA"_s);
    EXPECT_EQ(click(), u"<PIN>");
    pointAt(u"LLBMNNNN_"_s, u"1MQ"_s);
    pick(u"Rutinas de Aplicación"_s, u"MEDIA:ANN"_s);
    EXPECT_EQ(click(), u"MEDIA");
}

TEST_F(OperandMenus, OfferTheRoutineOfASoftwarePortBeforeTheFirstBuild) {
    pointAt(u"LLBMNNNN_"_s, u"1MQ"_s);
    sistema.set(cell::softwareI2cData, u"A2"_s);
    sistema.set(cell::softwareI2cClock, u"A3"_s);
    sistema.set(cell::frameInputPin, u"A1"_s);
    for (const QString &routine : {u"I2CDEVICE"_s, u"NRZDEVICE"_s}) {
        pick(u"Rutinas de Aplicación"_s, routine);
        EXPECT_EQ(click(), routine);
    }
}

TEST_F(OperandMenus, GreyWhatTheBlockWouldRefuse) {
    pointAt(u"ANBBBNNN_"_s, u"1BE"_s);
    user.cancel();
    click();
    EXPECT_TRUE(lastMenu().contains(u"|(Banderas del Procesador)|")) << lastMenu();
    EXPECT_TRUE(lastMenu().contains(u"|([VERDADERO])|([[ BIT ]])|")) << lastMenu();
}

TEST_F(OperandMenus, TakeAFormatThatEndsInDotsButNoFreeOne) {
    sistema.Interfaz(0, row::displayFormats, u"."_s);
    sistema.Interfaz(1, row::displayFormats, u"ESPERE..."_s);
    pointAt(u"VSFONNNN_"_s, u"1OQ"_s);
    pick(u"[01] ESPERE..."_s);
    EXPECT_EQ(click(), u"[01] ESPERE...");
    EXPECT_TRUE(lastMenu().startsWith(u"([00] .)|"));
}

TEST_F(OperandMenus, LeaveTheOtherOperandsOfAColumnAddressAlone) {
    pointAt(u"CCWFKWNN_"_s, u"3WS"_s); // begins like the call of a state
    pick(variablesMenu, u"CUENTA"_s);
    EXPECT_EQ(click(), u"CUENTA");
    EXPECT_EQ(programa.Main(Programa61::OperandValue + 2, workbench.cursor.Puntero), u"PESO");
}

TEST_F(OperandMenus, MakeFormsOfNames) {
    constexpr int notAsked = -1, cancelled = -2;
    const struct {
        bool isValue;
        const char *command;
        QString submenu;
        const char *name;
        int answer;
        const char *operand;
    } cases[] = {
        {false, "Item ...", variablesMenu, "PESO", 2, "{{:PESO:} + !2}"},
        {false, "Item ...", variablesMenu, "CUENTA", notAsked, "CUENTA"},
        {false, "Item ...", flashMenu, "TEXTO", cancelled, "TEXTO"},
        {false, "Item ...", vectorsMenu, "[ RESET_FLAGS ]", notAsked, "[ RESET_FLAGS ]"},
        {false, "Desplazamiento ...", vectorsMenu, "COLA", 3, "{{:COLA:} + !3,X}"},
        {false, "Desplazamiento ...", vectorsMenu, "UNO", notAsked, "{{:UNO:},X}"},
        {true, "Dirección ...", flashMenu, "RELOJ", 300, "{{:RELOJ:} + !300}"},
        {true, "Longitud ...", vectorsMenu, "COLA", notAsked, "LV[COLA]"},
        {true, "Mascara ...", vectorsMenu, "COLA", notAsked, "MK[COLA]"},
    };
    for (const auto &[isValue, command, submenu, name, answer, operand] : cases) {
        isValue ? pointAtValue() : pointAtByte();
        pick(QString::fromUtf8(command));
        pick(submenu, QString::fromUtf8(name));
        if (answer == cancelled)
            user.cancel();
        else if (answer != notAsked)
            user.reply(Typed{.number = answer});
        EXPECT_EQ(click(), QString::fromUtf8(operand));
    }

    pointAtByte();
    pick(u"Desplazamiento ..."_s);
    pick(u"Valor ..."_s).reply(Typed{.number = 64});
    EXPECT_EQ(click(), u"{{:64:},X}");

    pick(u"Desplazamiento ..."_s);
    pick(constantsMenu, u"TOPE"_s).reply(u"# + 1"_s);
    EXPECT_EQ(click(), u"{{:(TOPE):} + !1}");
}

TEST_F(OperandMenus, OfferOnlyLengthsThatTheBuildKnows) {
    pointAtValue();
    pick(u"Longitud ..."_s).cancel();
    click();
    QStringList offered;
    for (const Prompts::Item &list : user.menus.last())
        for (const Prompts::Item &name : list.items)
            if (name.enabled)
                offered += name.text;
    EXPECT_EQ(offered.join(u' '), u"COLA UNO TEXTO");
}

TEST_F(OperandMenus, AskForAValueFromWhatTheOperandIsWorth) {
    pointAtValue(u"(TOPE)"_s);
    pick(u"Valor ..."_s).reply(Typed{});
    EXPECT_EQ(click(), u"25");
    setSymbol(sistema, SymbolArea::Constants, 0, {u"TOPE"_s, u"$1F"_s});
    pointAtValue(u"(TOPE)"_s);
    pick(u"Valor ..."_s).reply(Typed{});
    EXPECT_EQ(click(), u"31");

    pointAt(u"NLBDTWBN_"_s, u"1DE"_s, u"1000"_s);
    const int row = workbench.cursor.Puntero;
    programa.Main(Programa61::OperandType + 2, row, u"2KT"_s);
    programa.Main(Programa61::OperandValue + 2, row, u"2,CLOCK_"_s);
    pick(u"Valor ..."_s).reply(Typed{.option = 2});
    EXPECT_EQ(click(), u"1000") << "a long time is not cut to a byte";
    EXPECT_EQ(programa.Main(Programa61::OperandValue + 2, row), u"3,CLOCK_");
}

TEST_F(OperandMenus, DeclareVariablesAndPasteTheFirst) {
    pointAtByte();
    pick(u"Agregar ..."_s);
    pick(u"Agregar Variables Ram Directa"_s)
        .reply(Typed{.text = u" temp"_s, .option = 2})
        .reply(Typed{.text = u"n"_s, .option = 1})
        .reply(u"peso"_s)
        .reply(Prompts::Answer::Ok);
    EXPECT_EQ(click(), u"TEMP");
    EXPECT_EQ(Listavariables(sistema).join(u' '),
              u"PESO CUENTA TEMP TEMP_ALTO TEMP_MEDIO TEMP_BAJO N N_BAJO");
    EXPECT_EQ(user.asked.last(), u"Variable  \"PESO\"  Repetida, Cambie el Nombre");
}

TEST_F(OperandMenus, DeclareAndPasteNothingThatCannotBeUsed) {
    while (freeEntries(sistema, SymbolArea::Variables) > 3)
        ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Variables, {u"1: X_BAJO"_s}));
    const Sistema61 before = sistema;
    const std::pair<Typed, QStringView> cases[] = {
        {{.text = u"LARGA"_s, .option = 2}, noRoomForSymbol},
        {{.text = u"X"_s, .option = 1}, u"Variable  \"X_BAJO\"  Repetida, Cambie el Nombre"},
        {{.text = u"2DA"_s}, u"El Nombre no Puede Empezar por un Número"},
        {{.text = u"[DA]"_s}, u"El Nombre no Puede Empezar por [, como los del Sistema"}};
    pointAtByte();
    for (const auto &[typed, message] : cases) {
        pick(u"Agregar ..."_s);
        pick(u"Agregar Variables Ram Directa"_s).reply(typed).reply(Prompts::Answer::Ok);
        EXPECT_EQ(click(), u"0");
        EXPECT_EQ(user.asked.last(), message);
        EXPECT_TRUE(sistema == before);
    }
}

TEST_F(OperandMenus, DeclareTheOtherNamesWithTheirCompanions) {
    using enum SymbolArea;
    const auto last = [&](SymbolArea area) { return symbolsOf(sistema, area).last(); };
    const auto add = [&](const QString &item, const Typed &typed) {
        pick(item).reply(typed);
        addToProgram(workbench);
    };
    add(u"Agregar Vectores Ram Extendida"_s, {.text = u"v"_s, .number = 0});
    EXPECT_EQ(last(Vectors), (Symbol{u"V"_s, u"4"_s}));
    add(u"Agregar Vectores Memoria Flash"_s, {.text = u"f"_s, .line = u"ab"_s});
    EXPECT_EQ(last(Flash), (Symbol{u"F"_s, u"16:ab"_s}));
    add(u"Agregar Constantes y Literales"_s, {.text = u"k"_s, .number = 7});
    EXPECT_EQ(last(Constants), (Symbol{u"K"_s, u"7"_s}));
    add(u"Agregar Definiciones Textuales"_s, {.text = u"d"_s, .line = u"1,pta"_s});
    EXPECT_EQ(last(Definitions), (Symbol{u"D"_s, u"1,PTA"_s}));

    pointAt(u"RDMKFNNN_"_s, u"0ME"_s);
    pick(u"Agregar ..."_s).reply(Typed{.text = u"e"_s, .number = 160});
    click();
    EXPECT_EQ(last(Flash), (Symbol{u"E"_s, u"(00A0):"_s}));

    pointAt(u"LLBMNNNN_"_s, u"1MQ"_s);
    pick(u"Agregar ..."_s).reply(Typed{.text = u"m"_s, .option = 1});
    click();
    EXPECT_EQ(last(Modules), (Symbol{u"NNN:M"_s}));
    EXPECT_TRUE(programa.marks.Compilable);
}

TEST_F(OperandMenus, RemoveTheVectorThatWasPickedWhateverStandsBeforeIt) {
    sistema.Interfaz(group::serialPort, row::normalGroup, u"1"_s);
    sistema.set(cell::serialTransmitBuffer, u"TX"_s);
    pointAtByte(u"UNO"_s);
    pick(u"Eliminar ..."_s);
    pick(vectorsMenu, u"UNO"_s);
    EXPECT_EQ(click(), u"UNO");
    EXPECT_EQ(Listavectores(sistema).join(u' '), u"[ RESET_FLAGS ] [TX] COLA");
    EXPECT_EQ(lastMenu(),
              u"Variables Ram Directa|Variables Ram Extendida|Vectores Memoria Flash|"
              u"(Variables del RTOS)|(Registros de Procesador)|Definiciones de Variables");
}

TEST_F(OperandMenus, RemoveTheLowByteOfAWordOnlyAfterYes) {
    for (const QString &name : {u"1: CUENTA_BAJO"_s, u"1: OTRA"_s})
        ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Variables, {name}));
    pointAt(u"MKDWNNNN_"_s, u"1WS"_s, u"CUENTA"_s);
    for (const auto answer : {Prompts::Answer::No, Prompts::Answer::Yes}) {
        pick(u"Eliminar ..."_s);
        pick(variablesMenu, u"CUENTA_BAJO"_s).reply(answer);
        click();
        EXPECT_EQ(Listavariables(sistema).contains(u"CUENTA_BAJO"), answer == Prompts::Answer::No);
    }
}

TEST_F(OperandMenus, OfferNothingThatTheBuildWouldNotKnow) {
    nameSequence(sistema, 0, u"CICLO"_s, {u"REPOSO"_s});
    const std::tuple<QString, QString, QString> cases[] = {
        {u"CFFMKWNN_"_s, u"1ME"_s, u"Máquinas de Estados"_s},
        {u"JPFANNNN_"_s, u"0BE"_s, u"[[ QUITAR CODIGO ]]"_s},
    };
    for (const auto &[instruction, type, unknown] : cases) {
        pointAt(instruction, type);
        user.cancel();
        click();
        EXPECT_FALSE(user.asked.last().contains(unknown)) << user.asked.last();
        EXPECT_FALSE(user.menus.last().isEmpty());
    }
}

TEST_F(OperandMenus, OfferNoCallOfAServiceRoutine) {
    pointAt(u"LLBMNNNN_"_s, u"1MQ"_s);
    for (const bool serves : {false, true}) {
        sistema.Interfaz(9, row::interruptVectors, serves ? u"PARAR"_s : u"__NO_SERVICE__"_s);
        user.cancel();
        click();
        EXPECT_NE(user.menus.last()[0].items[0].enabled, serves);
    }
}

TEST_F(OperandMenus, CarryNewNamesThroughProgramAndConfiguration) {
    sistema.Interfaz(group::serialPort, row::normalGroup, u"1"_s);
    sistema.set(cell::serialReceiveBuffer, u"RX"_s);
    sistema.set(cell::keyboardInterrupt, u"PARAR"_s);
    ASSERT_TRUE(addFlagByte(sistema, u"PESO"_s));
    const auto rename = [&](const QString &submenu, const QString &name, const QString &to) {
        pick(u"Cambiar ..."_s);
        pick(submenu, name).reply(to);
        return click();
    };

    pointAtByte(u"{{:PESO:} + !1}"_s);
    EXPECT_EQ(rename(variablesMenu, u"PESO"_s, u"masa"_s), u"{{:MASA:} + !1}");
    EXPECT_EQ(symbolAt(sistema, SymbolArea::Variables, 0).name, u"2: MASA");
    EXPECT_EQ(flagBytes(sistema), QStringList{u"MASA"_s});

    pointAtByte(u"LV[TEXTO]"_s);
    EXPECT_EQ(rename(flashMenu, u"TEXTO"_s, u"AVISO"_s), u"LV[AVISO]");
    EXPECT_EQ(Listamemoria(sistema).join(u' '), u"RELOJ AVISO");

    pointAtByte(u"[RX]"_s);
    EXPECT_EQ(rename(vectorsMenu, u"[RX]"_s, u"LLEGA"_s), u"[LLEGA]");
    EXPECT_EQ(sistema[cell::serialReceiveBuffer], u"LLEGA");

    pointAt(u"LLBMNNNN_"_s, u"1MQ"_s, u"PARAR"_s);
    EXPECT_EQ(rename(u"Rutinas de Aplicación"_s, u"PARAR"_s, u"ALTO"_s), u"ALTO");
    EXPECT_EQ(sistema[routineName(10)], u"ALTO");
    EXPECT_EQ(sistema[cell::keyboardInterrupt], u"ALTO");
    rename(u"Rutinas de Aplicación"_s, u"MEDIA:ANN"_s, u"SUMA"_s);
    EXPECT_EQ(sistema[moduleName(0)], u"ANN:SUMA");

    pointAtValue(u"(DOBLE)"_s);
    EXPECT_EQ(rename(constantsMenu, u"(DOBLE) = OP(TOPE) * (2)"_s, u"PAR"_s), u"(PAR)");
    pick(u"Cambiar ..."_s);
    pick(constantsMenu, u"(TOPE) = 25"_s).reply(Typed{.text = u"MAX"_s, .number = 30});
    click();
    EXPECT_EQ(symbolsOf(sistema, SymbolArea::Constants),
              (QList<Symbol>{{u"MAX"_s, u"30"_s}, {u"PAR"_s, u"OP(MAX) * (2)"_s}}));
}

TEST_F(OperandMenus, AHexadecimalConstantStaysOne) {
    setSymbol(sistema, SymbolArea::Constants, 0, {u"CLAVE"_s, u"$1234"_s});
    const auto change = [&](const QString &shown, const Typed &typed) {
        pointAtValue(u"(CLAVE)"_s);
        pick(u"Cambiar ..."_s);
        pick(constantsMenu, u"(CLAVE) = "_s + shown).reply(typed);
        click();
        return symbolAt(sistema, SymbolArea::Constants, 0).companion;
    };
    EXPECT_EQ(change(u"$1234"_s, {}), u"$1234");
    EXPECT_EQ(user.inputBoxes.last().number->value, 0x1234);
    EXPECT_EQ(change(u"$1234"_s, {.number = 0x5678}), u"$5678");
    EXPECT_EQ(change(u"$5678"_s, {.number = qint16(0x9876)}), u"$9876");
}

TEST_F(OperandMenus, MergeVariablesButNothingElse) {
    pointAtByte(u"PESO"_s);
    pick(u"Cambiar ..."_s);
    pick(variablesMenu, u"PESO"_s).reply(u"CUENTA"_s).reply(Prompts::Answer::No);
    EXPECT_EQ(click(), u"PESO") << "he had forgotten that there is one";
    // The first of them counts, so it must have room for what the other held.
    pick(u"Cambiar ..."_s);
    pick(variablesMenu, u"PESO"_s).reply(u"CUENTA"_s).reply(Prompts::Answer::Yes);
    EXPECT_EQ(click(), u"CUENTA");
    for (const int entry : {0, 1})
        EXPECT_EQ(symbolAt(sistema, SymbolArea::Variables, entry).name, u"2: CUENTA");

    ASSERT_TRUE(Buscareemplazo(sistema, SymbolArea::Routines, {u"SEGUIR"_s}));
    for (const QString &taken : {u"CUENTA"_s, u"SEGUIR"_s, u"COLA"_s}) {
        pointAt(u"LLBMNNNN_"_s, u"1MQ"_s, u"PARAR"_s);
        pick(u"Cambiar ..."_s);
        pick(u"Rutinas de Aplicación"_s, u"PARAR"_s).reply(taken).reply(Prompts::Answer::Ok);
        EXPECT_EQ(click(), u"PARAR");
        EXPECT_EQ(user.asked.last(), u"Variable  \"%1\"  Repetida, Cambie el Nombre"_s.arg(taken));
        EXPECT_EQ(sistema[routineName(10)], u"PARAR");
    }
}

TEST_F(OperandMenus, MergeVariablesWithTheirLowerBytes) {
    const struct {
        QStringList declared, after; ///< the first of them is called "B"
        QString inTheWay = {};
    } cases[] = {
        {{u"1: A"_s, u"1: A_BAJO"_s}, {u"1: B"_s, u"1: B_BAJO"_s}},
        {{u"1: A"_s, u"1: A_BAJO"_s, u"1: B"_s, u"1: B_BAJO"_s},
         {u"1: B"_s, u"1: B_BAJO"_s, u"1: B"_s, u"1: B_BAJO"_s}},
        {{u"1: A"_s, u"1: A_BAJO"_s, u"1: B"_s}, {u"1: B"_s, u"1: B_BAJO"_s, u"1: B"_s}},
        // The words of the other one would lose their lower byte, or get a stranger's.
        {{u"1: A"_s, u"1: B"_s, u"1: B_BAJO"_s}, {}, u"B"_s},
        {{u"1: A"_s, u"1: A_BAJO"_s, u"2: B"_s}, {}, u"B"_s},
        {{u"1: A"_s, u"1: A_BAJO"_s, u"1: B_BAJO"_s}, {}, u"B_BAJO"_s},
    };
    for (const auto &[declared, after, inTheWay] : cases) {
        for (int entry = 0; entry < 5; ++entry)
            setSymbol(sistema, SymbolArea::Variables, entry, {declared.value(entry)});
        pointAtByte(u"A"_s);
        pick(u"Cambiar ..."_s);
        pick(variablesMenu, u"A"_s).reply(u"B"_s);
        if (!inTheWay.isEmpty())
            user.reply(Prompts::Answer::Ok);
        else if (declared.size() > 2)
            user.reply(Prompts::Answer::Yes);
        EXPECT_EQ(click(), after.isEmpty() ? u"A" : u"B");
        QStringList names;
        for (const Symbol &each : symbolsOf(sistema, SymbolArea::Variables))
            names += each.name;
        EXPECT_EQ(names, after.isEmpty() ? declared : after);
        if (!inTheWay.isEmpty()) {
            EXPECT_EQ(user.asked.last(),
                      u"Variable  \"%1\"  Repetida, Cambie el Nombre"_s.arg(inTheWay));
        }
    }
}

TEST_F(OperandMenus, UndoDoesNotBringBackANameThatNoLongerExists) {
    pointAtByte(u"PESO"_s);
    workbench.undo.push({programa, {}});
    pointAtByte(u"PESO"_s);
    workbench.undo.stage({programa, {}}); // as a click on the sheet does
    pick(u"Cambiar ..."_s);
    pick(variablesMenu, u"PESO"_s).reply(u"MASA"_s);
    click();
    workbench.undo.commitIfLeft(programa);

    ASSERT_TRUE(Deshacer(programa, workbench.undo));
    EXPECT_EQ(programa.Cantidadmain(), 1);
    EXPECT_EQ(programa.Main(Programa61::OperandValue, 1), u"MASA");
}

TEST_F(OperandMenus, OpenTheDialogOfThePinsOnTheSideThatWasClicked) {
    for (const QString &type : {u"0BE"_s, u"1BS"_s}) {
        pointAt(u"MBBBNNNN_"_s, type);
        pick(u"Editar ..."_s);
        click();
    }
    EXPECT_EQ(dialogs.join(u' '), u"ENTRADAS SALIDAS");
}

TEST_F(OperandMenus, OpenOnAByteWhoseStoredTypeIsNegated) {
    pointAt(u"ADGFFNNN_"_s, u"0GE"_s);
    pick(variablesMenu, u"CUENTA"_s);
    EXPECT_EQ(click(), u"CUENTA");
}

TEST_F(OperandMenus, OfAListFieldAnswerTheNameAndLeaveTheBlockAlone) {
    pointAtByte();
    const Programa61 before = programa;
    pick(vectorsMenu, u"COLA"_s);
    const auto picked = Abreasignacion(workbench, FieldKind::Byteram);
    ASSERT_TRUE(picked);
    EXPECT_EQ(picked->text, u"COLA");
    EXPECT_EQ(picked->key, Clavemenu::VEC);
    const Prompts::Item &resetFlags = user.menus.last().first().items.first();
    EXPECT_EQ(resetFlags.text, u"[ RESET_FLAGS ]");
    EXPECT_FALSE(resetFlags.enabled) << "They can only be read";

    pick(u"Agregar ..."_s).reply(u"NUEVA"_s).cancel();
    EXPECT_FALSE(Abreasignacion(workbench, FieldKind::Byteprt));
    EXPECT_EQ(lastMenu(), u"Variables del RTOS|PESO|CUENTA|-|Agregar ...");
    EXPECT_EQ(Listavariables(sistema).last(), u"NUEVA");
    EXPECT_TRUE(programa.Arrmain() == before.Arrmain());
}
