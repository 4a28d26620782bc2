#include "libraries/firmware.h"
#include "model/program/segments.h"

#include <gmock/gmock.h>

// A selector does what the chosen item would do by itself.

namespace {

class Selectors : public testing::TestWithParam<Firmware::Variables> {};
INSTANTIATE_TEST_SUITE_P(Variables, Selectors, bothKindsOfMemory(), nameOfMemory);

void giveConstants(Firmware &firmware) {
    const QStringList values{u"DEMORA"_s, u"7....[1/10 SEG.] / 2"_s, u"MENOS"_s, u"-1"_s};
    for (int i = 0; i < values.size(); ++i)
        firmware.sistema.Interfaz(i / 2, row::constants + i % 2, values[i]);
}

} // namespace

TEST_P(Selectors, DoWhatTheirItemsSay) {
    const struct {
        QString before, first, second, behind;
        QString variable;
        QList<int> values; ///< of the variable for the selectors 0, 1 and 2, which has no item
    } cases[] = {
        {{}, u"MKKF 10, F2"_s, u"MKKF 20, ITEM"_s, {}, u"F2"_s, {10, 20, 2}},
        {{}, u"MKDW 1000, W2"_s, u"MKDW 2000, ITEM"_s, {}, u"W2"_s, {1000, 2000, 0x202}},
        {{}, u"MKKF (DEMORA), F2"_s, u"MKKF (MENOS), ITEM"_s, {}, u"F2"_s, {7, 255, 2}},
        {{}, u"MVFF F3, F2"_s, u"MVFF F4, ITEM"_s, {}, u"F2"_s, {3, 4, 2}},
        {{}, u"MVFF F3, F2"_s, u"MVFF ITEM, F4"_s, {}, u"F2"_s, {3, 2, 2}},
        {{}, u"MVFF F3, F2"_s, u"MVFF ITEM, F4"_s, {}, u"F4"_s, {4, 3, 4}},
        {{}, u"MVFF F3, F2"_s, u"MVFF F4, F2"_s, {}, u"F2"_s, {3, 4, 2}}, // names in common
        {{}, u"MVFF F3, F2"_s, u"MVFF F3, F4"_s, {}, u"F4"_s, {4, 3, 4}},
        {{}, u"MVWW W3, W2"_s, u"MVWW W4, ITEM"_s, {}, u"W2"_s, {0x303, 0x404, 0x202}},
        {{}, u"MVWW W3, W2"_s, u"MVWW ITEM, W4"_s, {}, u"W4"_s, {0x404, 0x303, 0x404}},
        {{}, u"MVFW F3, W2"_s, u"MVFW F4, ITEM"_s, {}, u"W2"_s, {3, 4, 0x202}},
        {{}, u"MVFW F3, W2"_s, u"MVFW ITEM, W4"_s, {}, u"W4"_s, {0x404, 3, 0x404}},
        // The high byte of a word goes to that word.
        {{}, u"MVFW W3, W3"_s, u"MVFW F4, ITEM"_s, {}, u"W3"_s, {3, 4, 0x303}},
        {{}, u"MVFW W3, W2"_s, u"MVFW ITEM, W3"_s, {}, u"W3"_s, {0x303, 3, 0x303}},
        // Arrays lie beyond the first 256 addresses.
        {{}, u"MVFF X1, F2"_s, u"MVFF F4, ITEM"_s, {}, u"F2"_s, {0x51, 4, 2}},
        {{},
         u"MVWW W3, W2"_s,
         u"MVWW ITEM, X1"_s,
         u"MXWW X1, W4"_s,
         u"W4"_s,
         {0x5152, 0x303, 0x5152}},
        // Registers
        {u"MKKF 9, A"_s, u"MVFF A, F2"_s, u"MVFF ITEM, X1"_s, {}, u"F2"_s, {9, 2, 2}},
        {u"MKKF 9, A"_s, u"MVFW A, W2"_s, u"MVFW ITEM, X1"_s, {}, u"W2"_s, {9, 0x202, 0x202}},
        {u"MKKF 9, A"_s,
         u"MKKF 10, A"_s,
         u"MKKF 20, ITEM"_s,
         u"MVFF A, F2"_s,
         u"F2"_s,
         {10, 20, 9}},
        {u"MKDW 999, [[D]].[_INDICE_]"_s,
         u"MVWW [[D]].[_INDICE_], W2"_s,
         u"MVWW ITEM, W4"_s,
         {},
         u"W4"_s,
         {0x404, 999, 0x404}},
        // Routines, if their bit is set
        {{}, u"LLBM B1, RUTINA"_s, u"LLBM ITEM, M_AZN"_s, {}, u"F6"_s, {7, 6, 6}},
        {{}, u"LLBM B2, RUTINA"_s, u"LLBM ITEM, M_AZN"_s, {}, u"F6"_s, {6, 6, 6}},
    };
    for (const auto &[before, first, second, behind, variable, values] : cases) {
        SCOPED_TRACE(first + u"; "_s + second);
        Firmware firmware(GetParam());
        giveConstants(firmware);
        for (const QString &part :
             {before, u"SCFA F1; %1; %2; LPAA -, EC"_s.arg(first, second), behind})
            if (!part.isEmpty())
                firmware.draw(drawingOf(part));
        firmware.draw(drawingOf(u"ADFKF F6, 1, F6"_s), segment::routines);
        RunningFirmware running(firmware);
        const int stack = running.chip.registers().sp;
        for (int selector = 0; selector < values.size(); ++selector) {
            for (int i = 1; i <= 6; ++i)
                running.set(u"F%1"_s.arg(i), i);
            for (int i = 1; i <= 4; ++i)
                running.set(u"W%1"_s.arg(i), i << 8 | i);
            running.chip.write(u"BUF00_"_s, {0x51, 0x52});
            running.set(u"B1"_s, 1);
            running.set(u"F1"_s, selector);
            running.scan();
            EXPECT_EQ(running[variable], values[selector]) << "item " << selector;
            EXPECT_EQ(running.chip.registers().sp, stack);
        }
    }
}

/// An item that is switched off does nothing, and the others keep their numbers.
TEST_P(Selectors, LeaveOutWhatIsSwitchedOff) {
    const struct {
        const char *blocks;
        QList<QList<int>> values; ///< of F2 and F3 for the selectors 0 to 3
    } cases[] = {
        {"SCFA F1; MKKF 10, F2; ~MKKF 20, ITEM; MKKF 30, ITEM", {{10, 3}, {2, 3}, {30, 3}, {2, 3}}},
        {"SCFA F1; ~MKKF 10, F2; MKKF 20, ITEM; MKKF 30, ITEM", {{2, 3}, {20, 3}, {30, 3}, {2, 3}}},
        {"SCFJ F1; ~MKKF 10, F2; MKKF 20, ITEM; MKKF 30, ITEM", {{2, 3}, {20, 3}, {30, 3}, {2, 3}}},
        // The search keeps the register that the items store.
        {"MKKF 9, A; SCFA F1; MVFF A, X1; ~MVFF ITEM, F2; MVFF ITEM, F3",
         {{2, 3}, {2, 3}, {2, 9}, {2, 3}}},
        {"MKKF 9, A; SCFJ F1; ~MVFF A, F2; MVFF ITEM, X1; MVFF ITEM, F3",
         {{2, 3}, {2, 3}, {2, 9}, {2, 3}}},
        {"SCFA F1; LLBM B1, RUTINA; ~LLBM ITEM, RUTINA; LLBM ITEM, RUTINA",
         {{2, 4}, {2, 3}, {2, 4}, {2, 3}}},
    };
    for (const auto &[blocks, values] : cases) {
        SCOPED_TRACE(blocks);
        Firmware firmware(GetParam());
        firmware.draw(drawingOf(QLatin1StringView(blocks) + u"; LPAA -, EC"_s));
        firmware.draw(drawingOf(u"ADFKF F3, 1, F3"_s), segment::routines);
        RunningFirmware running(firmware);
        const int stack = running.chip.registers().sp;
        for (int selector = 0; selector < values.size(); ++selector) {
            running.set(u"F1"_s, selector);
            running.set(u"F2"_s, 2);
            running.set(u"F3"_s, 3);
            running.set(u"B1"_s, 1);
            running.scan();
            EXPECT_EQ((QList{running[u"F2"_s], running[u"F3"_s]}), values[selector]) << selector;
            EXPECT_EQ(running.chip.registers().sp, stack);
        }
    }
}

/// E0 calls E2, which chooses between E1 and the state that it was called from.
TEST_P(Selectors, ChangeStates) {
    for (const QChar form : u"IRSC"_s) {
        SCOPED_TRACE(form.toLatin1());
        const QString change = u"SCFA F1; CEMM [PROCESO], E1; CEMM ITEM, [<ESTD_ANTERIOR_1>]; "
                               "CEMM ITEM, E2; LPAA -, EC"_s;
        for (const bool callsBack : {false, true}) {
            Firmware firmware(GetParam());
            firmware.sistema.set(cell::stateForms, form + u",I,I,I,I,I,I,I,"_s);
            firmware.add(u"SEMA"_s, {u"[PROCESO]"_s, u"SEL ESTADO"_s});
            constexpr int first = segment::firstState(0);
            const auto drawCall = [&](const QString &blocks, int state) {
                const int before = firmware.programa.Cantidadmain();
                firmware.draw(drawingOf(blocks), first + state);
                for (int row = before + 1; row <= firmware.programa.Cantidadmain(); ++row)
                    if (firmware.programa.Main(Programa61::Instruction, row) == u"CEMMNNNN_")
                        firmware.programa.Main(Programa61::Instruction, row, u"CCMMNNNN_"_s);
            };
            drawCall(u"ADFKF F2, 1, F2; CEMM [PROCESO], E2"_s, 0);
            firmware.draw(drawingOf(u"ADFKF F3, 1, F3"_s), first + 1);
            if (callsBack)
                drawCall(u"ADFKF F4, 1, F4; "_s + change, 2);
            else
                firmware.draw(drawingOf(u"ADFKF F4, 1, F4; "_s + change), first + 2);

            RunningFirmware running(firmware);
            const auto turns = [&running](int count) {
                while (count-- > 0)
                    running.scan();
                return QList{running[u"F2"_s], running[u"F3"_s], running[u"F4"_s]};
            };
            running.set(u"F1"_s, 1);
            EXPECT_EQ(turns(4), (QList{2, 0, 2})) << "there and back, twice";
            running.set(u"F1"_s, 2);
            EXPECT_EQ(turns(3), (QList{3, 0, 4})) << "it stays";
            running.set(u"F1"_s, 0);
            EXPECT_EQ(turns(3), (QList{3, 2, 5})) << "and leaves";
        }
    }
}

TEST(SelectorItems, AreShownWhenTheAssemblerObjects) {
    Firmware firmware;
    firmware.draw(
        drawingOf(u"SCFA F1; MVFF F3, F2; MVFF F4, ITEM; MVFF NADIE, ITEM; LPAA -, EC"_s));
    const auto failure = firmware.failure();
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->message, u"NO EXISTE EL NOMBRE NADIE");
    EXPECT_EQ(failure->where, 4);
}
