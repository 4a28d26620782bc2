#include "libraries/hmi/hmi_program.h"

namespace {

struct CallingProgram : HmiProgram {
    CallingProgram(const char *task, const char *routine, const char *other = "MKKF 1, COPIA")
        : HmiProgram({}) {
        set({{routineName(1), u"OTRA"_s}});
        draw(QString::fromLatin1(task));
        draw(QString::fromLatin1(routine), segment::routines);
        draw(QString::fromLatin1(other), segment::routines + 1);
    }
};

const char *const loop = "WHKF 3, F; ADFKF G, 1, G; WHAA -, Q";

} // namespace

TEST(EndlessCalls, AreRefusedAtTheirBlock) {
    const struct {
        const char *task, *routine, *other;
        int row;
        const char *refusal;
    } cases[] = {
        {"LLBM TRUE, RUTINA", "LLBM TRUE, RUTINA", "LLBM B0, OTRA", 2, "SE LLAMA A SI MISMA"},
        {"LLBM B0, OTRA", "MXKF 1, F; LLBM TRUE, OTRA", "LLBM TRUE, RUTINA", 3,
         "SE LLAMA A SI MISMA"},
        {"WHKF 2, F; LLBM TRUE, RUTINA; WHAA -, Q", loop, "MKKF 1, COPIA", 2, "F CUENTA ESTE BLOQUE"},
        {"WHKF 2, F; WHKF 2, COPIA; LLBM B0, OTRA; WHAA -, Q; WHAA -, Q", loop, "LLBM B1, RUTINA",
         3, "F CUENTA ESTE BLOQUE"},
    };
    for (const auto &[task, routine, other, row, refusal] : cases) {
        CallingProgram program(task, routine, other);
        EXPECT_THAT(program.build().toStdString(), testing::HasSubstr(refusal));
        EXPECT_EQ(program.compiler.result().failedRow, row) << task;
    }
}

TEST(EndlessCalls, AreNotThoseThatEnd) {
    const struct {
        const char *task, *routine;
        int result; ///< in G, after one turn
    } cases[] = {
        {"LLBM TRUE, RUTINA",
         "ADFKF G, 1, G; LTFKB G, 3, BIT + JPBA BIT, IF000; LLBM TRUE, RUTINA; LPAA -, EI000", 3},
        {"LLBM TRUE, RUTINA", "ADFKF G, 1, G; LTFKB G, 3, BIT + LLBM BIT, RUTINA", 3},
        {"WHKF 2, COPIA; LLBM TRUE, RUTINA; WHAA -, Q", loop, 6},
        {"WHKF 2, F; WHAA -, Q; LLBM TRUE, RUTINA", loop, 3},
        {"WHKF 2, F; LLBM TRUE, RUTINA; WHAA -, Q",
         "PSFX F, [STACK]; WHKF 3, F; ADFKF G, 1, G; WHAA -, Q; PUXF [STACK], F", 6},
    };
    for (const auto &[task, routine, result] : cases) {
        CallingProgram program(task, routine);
        TestChip chip = program.chip();
        chip.runTo(u"CICLON_"_s);
        chip.runTo(u"CICLON_"_s);
        EXPECT_EQ(chip.byte(program.label(u"G"_s)), result) << task << " | " << routine;
    }
}

/// Also when the counter is no output of the block.
TEST(Loops, KeepTheirCounters) {
    const std::pair<const char *, const char *> cases[] = {
        {"WHKF 3, [REG_A_INTERNO]; DIWFW W, G, T; WHAA -, Q", "CAMBIA [REG_A_INTERNO], QUE CUENTA"},
        {"WHKF 3, F; RTBFKB TRUE, F, 10, B0; WHAA -, Q", "CAMBIA F, QUE CUENTA"},
        {"WHKF 3, F; WHKF 3, G; CHFF F, COPIA; WHAA -, Q; WHAA -, Q", "CAMBIA F, QUE CUENTA"},
        {"WHKF 3, F; CHFF G, COPIA; ADFFF F, G, G; WHAA -, Q; CHFF F, G", "Exitosa"},
    };
    for (const QString &unified : {u""_s, u"1"_s})
        for (const auto &[task, answer] : cases) {
            CallingProgram program(task, "MKKF 1, COPIA");
            program.set({{cell::unifiedMemory, unified}});
            EXPECT_THAT(program.build().toStdString(), testing::HasSubstr(answer)) << task;
        }
}

TEST(Loops, ShareNoCounterWithAnInterrupt) {
    const std::tuple<const char *, const char *, bool> cases[] = {
        {"WHKF 200, F; WHAA -, Q", "WHKF 3, F; WHAA -, Q", false},
        {"LLBM TRUE, OTRA", "LLBM TRUE, OTRA", false},
        {"WHKF 200, F; WHAA -, Q", "WHKF 3, G; WHAA -, Q", true},
        {"WHKF 200, [REG_A_INTERNO]; WHAA -, Q", "WHKF 3, [REG_A_INTERNO]; WHAA -, Q", true},
        {"WHKF 200, F; WHAA -, Q", "PSFX F, [STACK]; WHKF 3, F; WHAA -, Q; PUXF [STACK], F", true},
    };
    for (const auto &[task, service, isBuilt] : cases) {
        CallingProgram program(task, service, loop);
        program.set(timerAt(2, u"1000"_s) + routineOn(9));
        EXPECT_EQ(program.build().contains(u"Exitosa"), isBuilt) << task << " | " << service;
        EXPECT_EQ(program.compiler.result().text.contains(u"UNA INTERRUPCION EJECUTA"), !isBuilt);
    }
}
