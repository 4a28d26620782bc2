#include "chip/parts/shift_register.h"
#include "libraries/hmi/hmi_program.h"

#include <QtEndian>

namespace {

/// All registers of the keypad have names: K0 to K14, in the order of their cells.
struct KeypadProgram : HmiProgram {
    explicit KeypadProgram(const QString &cells, const QStringList &formats = {})
        : HmiProgram(cells, formats) {
        for (int place = 0; place <= cell::keyCodeFalling.cell; ++place)
            set(place, row::keypad, variable(u"K%1"_s.arg(place)));
    }
    QByteArray registers(const TestChip &chip) const { return chip.bytes(label(u"K0"_s), 15); }

    /// What happens in so many turns: "+5=7" is the edge of key 5 with the code 7.
    QString events(TestChip &chip, int turns = 60) const {
        QStringList seen;
        for (int turn = 0; turn < turns && chip.runTo(u"TECLADO_"_s); ++turn) {
            const QByteArray now = registers(chip);
            for (const auto &[sign, first, code] : {std::tuple{u'+', 4, 13}, {u'-', 8, 14}}) {
                QString event;
                for (int key = 0; key < 32; ++key)
                    if (now[first + key / 8] >> key % 8 & 1)
                        event += sign + decimal(key);
                if (quint8(now[code]) != 0xFF)
                    event += u'=' + decimal(now[code]);
                if (!event.isEmpty())
                    seen += event;
            }
        }
        return seen.join(u' ');
    }
    quint32 states(const TestChip &chip) const {
        return qFromLittleEndian<quint32>(registers(chip));
    }

    void expectEveryKey(TestChip &chip, const QList<int> &keys,
                        const std::function<void(int key, bool down)> &move) const {
        EXPECT_EQ(events(chip), u"");
        EXPECT_EQ(quint8(registers(chip)[12]), 0xFF);
        for (const int key : keys) {
            move(key, true);
            EXPECT_EQ(events(chip), u"+%1=%1"_s.arg(key));
            EXPECT_EQ(states(chip), 1u << key);
            move(key, false);
            EXPECT_EQ(events(chip), u"-%1=%1"_s.arg(key));
            EXPECT_EQ(states(chip), 0u);
            ASSERT_EQ(registers(chip)[12], key);
        }
    }
    void expectEveryKey(TestChip &chip, gp32::Keys &keys, int columns = 4) const {
        QList<int> numbers;
        for (int key = 0; key < keys.count(); ++key)
            if (key % 4 < columns)
                numbers += key;
        expectEveryKey(chip, numbers,
                       [&](int key, bool down) { down ? keys.press(key) : keys.release(key); });
    }
};

TEST(KeypadKinds, EveryKeyOfAMatrixCountsOnce) {
    const struct {
        const char *cells, *rows = "A4,A5,A6,A7", *columns = "C0,C1,C2,C3";
        gp32::Drive resistor = gp32::Drive::Open;
    } cases[] = {
        {""},
        {"10,41= 10,42=1 6,42=AC 0,20=LUZ"},
        {"10,41= 10,43=1 0,43=20"},
        {"20,44=4 26,44=7,~5,~6 30,44=6,~1,~4", "A7,A5,A6", "C1,C4,C6"},
        {"25,44=B 26,44=0,1,2,3,4,5,6,7", "B0,B1,B2,B3,B4,B5,B6,B7"},
        {"27,44=1 31,44=1 29,44=0", "A4,A5,A6,A7", "C0,C1,C2,C3", gp32::Drive::PullDown},
        {"27,44=1"},
        {"16,18=COLUMNA"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.cells);
        KeypadProgram program(wired::matrix + QString::fromLatin1(c.cells));
        TestChip chip = program.chip();
        for (gp32::Pin *column : chip.pins(c.columns))
            column->set(c.resistor);
        gp32::Keys keys(chip.pins(c.rows), chip.pins(c.columns));
        keys.invertedRows =
            program.sistema[cell::keyScanLogic] != program.sistema[cell::keyReturnLogic];
        program.expectEveryKey(chip, keys, int(chip.pins(c.columns).size()));
    }
}

TEST(KeypadKinds, SoDoesEveryKeyOfShiftRegisters) {
    for (const auto &[rows, count] : {std::pair{u""_s, 16}, {u"0,1,2,3,4,5,6,7"_s, 32}}) {
        KeypadProgram program(u"10,42=1 22,44=A4,~A5 23,44=A6 24,44=A7 26,44="_s + rows);
        TestChip chip = program.chip();
        gp32::ShiftRegister chain(chip.pin("A5"), chip.pin("A4"), &chip.pin("A6"), count);
        gp32::Keys keys(chain.outputs(0, count), chip.pins("A7"));
        keys.diodes = gp32::Drive::Low;
        program.expectEveryKey(chip, keys);
    }
}

TEST(KeypadKinds, ARoutineAnswersRowsOrNumbers) {
    KeypadProgram coded(u"10,41=1 21,44=RUTINA 25,44=X 26,44=0,1,2,3,4"_s);
    coded.draw(u"SBFKF F, 1, [REG_A_INTERNO]"_s, segment::routines);
    TestChip chip = coded.chip();
    coded.expectEveryKey(chip, {0, 7, 8, 19}, [&](int key, bool down) {
        chip.write(coded.label(u"F"_s), {1 + (down ? key : 20)});
    });

    // The routine has the columns in G while it is asked for the row in F.
    KeypadProgram decoded(u"10,41=1 21,44=RUTINA 26,44=0,1,2"_s);
    decoded.draw(u"EQFFB [REG_A_INTERNO], F, B0; MKKF 255, [REG_A_INTERNO]; "
                 "MVBFF B0, G, [REG_A_INTERNO]"_s,
                 segment::routines);
    TestChip other = decoded.chip();
    decoded.expectEveryKey(other, {0, 6, 11}, [&](int key, bool down) {
        other.write(decoded.label(u"F"_s), {down ? 0xFF ^ 1 << key / 4 : 0, 0xFF ^ 1 << key % 4});
    });
}

TEST(Keys, TogetherHeldAtResetOrWithoutACode) {
    KeypadProgram program(wired::matrix + u"15,44=13,05,01"_s);
    TestChip chip = program.chip();
    gp32::Keys keys = wired::matrixOn(chip);
    keys.press(2);
    EXPECT_EQ(program.events(chip), u"");
    EXPECT_EQ(program.states(chip), 1u << 2);
    keys.release(2);
    EXPECT_EQ(program.events(chip), u"-2");
    keys.press(13);
    keys.press(5);
    EXPECT_EQ(program.events(chip), u"+5+13=1") << "one column, and no short";
    keys.press(0);
    chip.run(7ms);
    keys.release(0);
    EXPECT_EQ(program.events(chip), u"") << "too short";
}

TEST(Keys, AreNoFasterInTurnsThatAreMadeUpFor) {
    KeypadProgram program(wired::matrix);
    TestChip chip = program.chip();
    gp32::Keys keys = wired::matrixOn(chip);
    const int nextTurn = chip.address(u"TIMVARH_"_s);
    const auto due = [&] { return qFromBigEndian<quint16>(chip.bytes(nextTurn, 2)); };
    EXPECT_EQ(program.events(chip), u"");
    const int before = due();
    ASSERT_TRUE(chip.runTo(u"TECLADO_"_s));
    const int period = quint16(due() - before);

    keys.press(0);
    chip.run(5500us); // it has just stopped to bounce
    constexpr int lateTurns = 12;
    const int late = quint16(due() - lateTurns * period); // as if a task had taken so long
    chip.write(nextTurn, {late >> 8, late & 0xFF});
    const QString seen = program.events(chip, lateTurns);
    keys.release(0);
    EXPECT_EQ(seen + program.events(chip), u"") << "too short";
    keys.press(0);
    EXPECT_EQ(program.events(chip), u"+0=0");
}

TEST(Keys, ShareTheirRowsWithAnLcd) {
    KeypadProgram program(wired::matrix + wired::lcd + u"0,59=8 25,44=B 16,59=0"_s,
                          {u"TECLA (##)"_s});
    program.draw(u"VSFO K12, [VISUAL_0]"_s);
    TestChip chip = program.chip();
    const gp32::Lcd lcd = wired::lcdOn(chip, 1, 8);
    gp32::Keys keys(chip.pins("B4,B5,B6,B7"), chip.pins("C0,C1,C2,C3"));
    program.expectEveryKey(chip, keys);
    EXPECT_EQ(lcd.text(), u"TECLA 15");
}

/// Keys by their hexadecimal digits; "." lets a letter close, "!" clears the flag of the first key,
/// "-" the text, and "+" moves W from one text to the other.
TEST(EntryBlocks, GatherKeys) {
    const struct {
        const char *block, *keys;
        QByteArray bytes;
    } cases[] = {
        {"DGBW TRUE, T", "1A23", "\x23"},
        {"DDBW TRUE, T", "12345", "\x23\x45"},
        {"DTBW TRUE, T", "123456", "\x12\x34\x56"},
        {"DDBW TRUE, T", "12E3", QByteArray("\0\x03", 2)},
        {"DDBW TRUE, T", "12!A34", QByteArray("\0\x34", 2)},
        {"DDCW TRUE, T", "12", "UU"},
        {"DDBW B2, LEJOS; DGBw TRUE, W; DDBW TRUE, T", "78", "\x78"},
        {"DHKW 3, T", "1AFB", "\x0A\xFB"},
        {"DHBKw TRUE, 4, W", "C0D", "\x0C\x0D"},
        {"DAKW 6, T", "2233.3", QByteArray("AD3\0\0\0", 6)},
        {"DAKW 3, T", "22222777777", QByteArray("27\0", 3)},
        {"DABKw TRUE, 3, W", "2.345.5", QByteArray("23\0", 3)},
        {"DAKW 4, T", "234EF55", QByteArray("J\0\0\0", 4)},
        {"DAKW 4, T", "234.!6", QByteArray("6\0\0\0", 4)},
        {"DAKW 4, T", "234.-56", QByteArray("56\0\0", 4)},
        {"DAKW 4, T", "2-22", QByteArray("A\0\0\0", 4)},
        {"DABKw TRUE, 4, W", "23+456+6", QByteArray("236\000456\0", 8)},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(std::string(c.block) + " " + c.keys);
        HmiProgram program(wired::matrix + u"16,44=(BORRA) 0,31=BORRA 0,32=14 17,44=B0"_s);
        program.draw(QString::fromLatin1(c.block), segment::fastTask(0));
        TestChip chip = program.chip();
        gp32::Keys keys = wired::matrixOn(chip);
        chip.run(100ms);
        const int text = chip.address(program.label(u"T"_s));
        const auto pointTo = [&](int place) {
            chip.write(program.label(u"W"_s), {place >> 8, place & 0xFF});
        };
        int pointed = text;
        pointTo(pointed);
        chip.write(text - 1, QByteArray(9, 'U'));
        for (const QChar key : QString::fromLatin1(c.keys))
            if (key == u'.')
                chip.run(720ms);
            else if (key == u'!')
                chip.write(program.label(u"BITS"_s), {0});
            else if (key == u'-')
                chip.write(text, {0});
            else if (key == u'+')
                pointTo(pointed = pointed == text ? text + 4 : text);
            else
                tap(chip, keys, hexadecimalNumber(QString(key)));
        EXPECT_EQ(chip.bytes(text - 1, 9).toHex(), ('U' + c.bytes).leftJustified(9, 'U').toHex());
    }
}

} // namespace
