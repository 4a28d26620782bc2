#include "libraries/services/service_program.h"

// What the services take of memory and time, beyond a program without them.

namespace {

struct Cost {
    int ram, flash;
    qint64 cycles; ///< of the longest turn
    int stack;
};

/// `act` is called before each of 40 turns.
Cost costOf(const Settings &settings, const QList<TestBlock> &blocks,
            const std::function<void(TestChip &, int turn)> &act) {
    ServiceProgram program(settings);
    program.set({{{0, row::flags}, program.variable(u"ORDENES"_s)}, {{1, row::flags}, u"ORDEN"_s}});
    program.variable(u"VALOR"_s, 2);
    program.variable(u"OTRA"_s, 8);
    program.variable(u"TERCERA"_s, 9);
    program.add(segment::fastTask(0), blocks + QList{setByte(u"ORDENES"_s, 0)});
    TestChip chip = program.chip();
    chip.pin("B0").setVolts(1);
    chip.runTo(u"LAZO_"_s);
    qint64 longest = 0;
    for (int turn = 0; turn < 40; ++turn) {
        act(chip, turn);
        chip.runTo(chip.address(u"LAZO_"_s) + samplerLength);
        const qint64 before = chip.cycles();
        chip.runTo(u"LAZO_"_s);
        longest = std::max(longest, chip.cycles() - before);
    }
    return {chip.address(u"FINRAM_"_s), chip.address(u"FINROM_"_s) - chip.address(u"INICIO_"_s),
            longest, chip.deepestStack()};
}

} // namespace

TEST(ServiceBudgets, Hold) {
    const Settings plain{{{group::converter, row::fastGroup}, u"1"_s},
                         {{0, row::converter}, u"VALOR"_s}};
    const Settings scaled = plain
                            + Settings{{{1, row::converter}, u"4"_s},
                                       {{1, row::converter + 1}, u"3"_s},
                                       {{3, row::converter}, u"-9000"_s}};
    const Settings flash{{{group::flash, row::fastGroup}, u"1"_s}};
    const Settings blank = flash + arrayOf(u"MEMORIA"_s, u"128:"_s);
    const Settings few = flash + arrayOf(u"MEMORIA"_s, u"2:ab"_s);
    const Settings full = flash + arrayOf(u"MEMORIA"_s, u"128:"_s + QString(128, u'x'));
    const QList writing{flashBlock(u"ORDEN"_s, u"F VALOR"_s, u"K 2"_s, u"M MEMORIA"_s)};
    const QList saving{callIf(u"ORDEN"_s, u"[RUTINA_BACKUP]"_s)};
    const struct {
        const char *what;
        Settings settings;
        QList<TestBlock> blocks;
        bool ordered;
        Cost most;
    } cases[] = {{"converter", plain, {}, false, {2, 75, 70, 8}},
                 {"scaled converter", scaled, {}, false, {18, 400, 700, 12}},
                 {"idle flash", blank, {}, false, {212, 450, 15, 4}},
                 {"write on erased bytes", blank, writing, true, {212, 470, 3500, 12}},
                 {"rewrite of two bytes", few, writing, true, {212, 470, 14'500, 12}},
                 {"rewrite of a full page", full, writing, true, {212, 470, 44'000, 12}},
                 {"backup of 20 bytes", {}, saving, true, {76, 330, 6700, 12}}};
    const Cost none = costOf({}, {}, [](TestChip &, int) {});
    for (const auto &[what, settings, blocks, ordered, most] : cases) {
        SCOPED_TRACE(what);
        const Cost cost = costOf(settings, blocks, [once = ordered](TestChip &chip, int turn) {
            chip.write(u"DAT00_"_s, {once && turn == 0});
        });
        EXPECT_LE(cost.ram - none.ram, most.ram);
        EXPECT_LE(cost.flash - none.flash, most.flash);
        EXPECT_LE(cost.cycles - none.cycles, most.cycles);
        EXPECT_LE(cost.stack, most.stack);
    }
}
