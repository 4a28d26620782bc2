#include "libraries/hmi/hmi_program.h"

namespace {

struct CallingProgram : HmiProgram {
    CallingProgram(const char *task, const char *routine, const char *other = "MKKF 1, COPIA")
        : HmiProgram({}) {
        set({{routineName(1), u"OTRA"_s}});
        programa.Devices = u"[[LLAMA]]\r\n\tJSR\t[<:RUTINA>]\r\n\r\n[[FIN_DISPOSITIVOS]]"_s;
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
        {"LLBM TRUE, RUTINA", "MEFX F, [[LLAMA]]", "MKKF 1, COPIA", 2, "SE LLAMA A SI MISMA"},
        {"WHKF 2, F; LLBM TRUE, RUTINA; WHAA -, Q", loop, "MKKF 1, COPIA", 2,
         "CAMBIA F, QUE CUENTA"},
        {"WHKF 2, F; WHKF 2, COPIA; LLBM B0, OTRA; WHAA -, Q; WHAA -, Q", loop, "LLBM B1, RUTINA",
         3, "CAMBIA F, QUE CUENTA"},
        {"WHKF 2, F; LLBM TRUE, RUTINA; WHAA -, Q", "MKKF 50, F; MVFF F, G", "MKKF 1, COPIA", 2,
         "CAMBIA F, QUE CUENTA"},
        {"WHKF 2, G; LLBM TRUE, RUTINA; WHAA -, Q", "LLBM B0, OTRA", "MKDW 7, F", 2,
         "CAMBIA G, QUE CUENTA"},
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
        const char *other = "MKKF 1, COPIA";
    } cases[] = {
        {"LLBM TRUE, RUTINA",
         "ADFKF G, 1, G; LTFKB G, 3, BIT + JPBA BIT, IF000; LLBM TRUE, RUTINA; LPAA -, EI000", 3},
        {"LLBM TRUE, RUTINA", "ADFKF G, 1, G; LTFKB G, 3, BIT + LLBM BIT, RUTINA", 3},
        {"WHKF 2, COPIA; LLBM TRUE, RUTINA; WHAA -, Q", loop, 6},
        {"WHKF 2, F; WHAA -, Q; LLBM TRUE, RUTINA", loop, 3},
        {"WHKF 2, F; LLBM TRUE, RUTINA; WHAA -, Q",
         "PSFX F, [STACK]; WHKF 3, F; ADFKF G, 1, G; WHAA -, Q; PUXF [STACK], F", 6},
        {"WHKF 2, F; LLBM TRUE, RUTINA; WHAA -, Q",
         "MVFF F, COPIA; MKKF 9, F; ADFFF F, G, G; MVFF COPIA, F", 18},
        {"WHKF 2, F; LLBM TRUE, RUTINA; WHAA -, Q; LLBM TRUE, OTRA", "ADFFF F, G, G", 3,
         "MKKF 9, F"},
    };
    for (const auto &[task, routine, result, other] : cases) {
        CallingProgram program(task, routine, other);
        TestChip chip = program.chip();
        chip.runTo(u"CICLON_"_s);
        chip.runTo(u"CICLON_"_s);
        EXPECT_EQ(chip.byte(program.label(u"G"_s)), result) << task << " | " << routine;
    }
}

/// A state may order the next one and run it at once, if none of those leads back: with both
/// buttons pressed that would not end.
TEST(EndlessCalls, AreNotThoseOfTheNextState) {
    const QString next =
                      u"JPBA B0, IF000; CEMM [MOTOR], MARCHA; SEMA [MOTOR], SEL; LPAA -, EI000"_s,
                  back =
                      u"JPBA B1, IF000; CEMM [MOTOR], PARADO; SEMA [MOTOR], SEL; LPAA -, EI000"_s;
    const struct {
        QString first, second;
        bool isSound;
    } cases[] = {
        {next, u"MKKF 1, W"_s, true},
        {next, back, false},
        {back, u"MKKF 1, W"_s, false},
        {u"CEMM [MOTOR], MARCHA; SEMA [MOTOR], SEL"_s, u"MKKF 1, W"_s, true},
        {u"JPBA B0, IF000; SEMA [MOTOR], SEL; LPAA -, EI000"_s, u"MKKF 1, W"_s, false},
        {u"CEMM [MOTOR], MARCHA; CEBMM B1, [MOTOR], PARADO; SEMA [MOTOR], SEL"_s, u"MKKF 1, W"_s,
         false},
    };
    for (const auto &[first, second, isSound] : cases) {
        SCOPED_TRACE((first + u" | "_s + second).toStdString());
        HmiProgram program({});
        program.set({{sequenceNameCell(0), u"MOTOR"_s}});
        program.sistema.Interface(0, 0, u"PARADO"_s);
        program.sistema.Interface(1, 0, u"MARCHA"_s);
        program.draw(u"STBB TRUE, B0"_s, segment::initialization);
        program.draw(u"SEMA [MOTOR], SEL; ADFKF COPIA, 1, COPIA"_s);
        program.draw(u"ADFKF F, 1, F; "_s + first, segment::firstState(0));
        program.draw(u"ADFKF G, 1, G; "_s + second, segment::firstState(0) + 1);
        EXPECT_EQ(program.build().contains(u"ESTE SELECTOR ESTA EN UN ESTADO"), !isSound);
        if (!isSound)
            continue;
        TestChip chip = program.chip();
        chip.run(200ms);
        EXPECT_EQ(chip.byte(program.label(u"F"_s)), 1);
        EXPECT_GT(chip.byte(program.label(u"G"_s)), 10);
        EXPECT_EQ(chip.byte(program.label(u"G"_s)), chip.byte(program.label(u"COPIA"_s)));
    }
}

/// Also when the counter is no output of the block.
TEST(Loops, KeepTheirCounters) {
    const std::pair<const char *, const char *> cases[] = {
        {"WHKF 3, [REG_A_INTERNO]; DIWFW W, G, T; WHAA -, Q", "CAMBIA [REG_A_INTERNO], QUE CUENTA"},
        {"WHKF 3, F; RTBFKB TRUE, F, 10, B0; WHAA -, Q", "CAMBIA F, QUE CUENTA"},
        {"WHKF 3, F; WHKF 3, G; CHFF F, COPIA; WHAA -, Q; WHAA -, Q", "CAMBIA F, QUE CUENTA"},
        {"WHKF 3, G; MKDW 7, F; WHAA -, Q", "CAMBIA G, QUE CUENTA"},
        {"WHKF 3, F; MKDW 7, G; WHAA -, Q", "Exitosa"},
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
