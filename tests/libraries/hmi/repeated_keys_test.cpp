#include "build/remarks/finders.h"
#include "libraries/hmi/hmi_program.h"

/// A timer calls the routine ten times while the normal group has the key.
TEST(RepeatedKeys, AreToldInAnInterrupt) {
    HmiProgram program(wired::matrix
                       + u"13,44=F 10,41= 10,42=1 9,70=VELOZ 0,48=1 1,48=1000 "
                         "4,120=09:0010:002458:001000"_s);
    program.set(group::routines, row::fastGroup, u"VELOZ"_s);
    program.draw(u"MKKF 1, W"_s);
    program.draw(u"EQFKB F, 1, B0; ADBFKF B0, G, 1, G"_s, segment::routines);
    TestChip chip = program.chip();
    gp32::Keys keys = wired::matrixOn(chip);
    chip.run(100ms);
    tap(chip, keys, 1);
    EXPECT_GT(chip.byte(program.label(u"G"_s)), 1);
    EXPECT_EQ(findRepeatedKey(program.bench.workbench.build).size(), 1);
}

/// Keys make something else of the program than they do when its task reads the keypad in each of
/// its turns.
TEST(RepeatedKeys, AreToldWhereTheyMatter) {
    const QString one = u"EQFKB F, 1, B0; "_s, last = u"EQFKB F, 15, B0; "_s;
    const struct {
        QString task, menu, value; ///< both states go on to the other one by B0
        QList<int> keys;
        bool isTold;
    } cases[] = {
        {one + u"ADBFKF B0, G, 1, G"_s, {}, {}, {1}, true},
        {one + u"JPBA B0; ADFKF G, 1, G; LPAA"_s, {}, {}, {1}, true},
        {one + u"FLBBB B0, B1, B2; ADBFKF B2, G, 1, G"_s, {}, {}, {1, 1}, false},
        {u"ADBFKF TECLA_2, G, 1, G"_s, {}, {}, {2}, true},
        {u"EQFKB T, 1, B0; ADBFKF B0, G, 1, G"_s, {}, {}, {1}, true}, // let go
        {u"LTFKB F, 10, B0; ADBFKF B0, G, 1, G"_s, {}, {}, {1}, true},
        {{}, one, u"DDBW TRUE, W; "_s + last, {1, 4}, true},
        {{}, last, u"DDBW TRUE, W; "_s + one, {15, 4}, false},
        {{}, last, u"DHKW 2, W; "_s + one, {15, 4}, true},
        {{}, last, u"MKKF 1, G; "_s + last, {15}, true},
        {{}, one, u"MKKF 1, G; "_s + last, {1}, false},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.task + c.menu + u" | "_s + c.value);
        QByteArray results[2];
        for (const bool isSlower : {false, true}) {
            HmiProgram program(wired::matrix
                               + u"13,44=F 14,44=T 4,44=COPIA 9,27=COPIA 12,27=TECLA_2 "_s
                               + (isSlower ? u"10,41= 10,42=1"_s : QString()));
            program.draw(c.task.isEmpty() ? u"MKKF 0, G"_s : c.task, segment::fastTask(0));
            if (!c.menu.isEmpty()) {
                program.set(group::sequences, row::fastGroup, u"PANTALLA"_s);
                program.add(segment::fastTask(0), {runSequence(u"PANTALLA"_s)});
                for (int state = 0; const QString &blocks : {c.menu, c.value}) {
                    program.sistema.Interface(state, 0, u"E%1"_s.arg(state));
                    program.draw(blocks.chopped(2), segment::firstState(0) + state);
                    program.add(segment::firstState(0) + state,
                                {changeStateIf(u"B0"_s, u"PANTALLA"_s, u"E%1"_s.arg(1 - state))});
                    ++state;
                }
            }
            TestChip chip = program.chip();
            gp32::Keys keys = wired::matrixOn(chip);
            chip.run(100ms);
            for (const int key : c.keys)
                tap(chip, keys, key);
            results[isSlower] = chip.bytes(program.label(u"W"_s), 4);
            EXPECT_EQ(!findRepeatedKey(program.bench.workbench.build).isEmpty(),
                      isSlower && c.isTold);
        }
        EXPECT_EQ(results[0] != results[1], c.isTold);
    }
}
