#include "libraries/firmware.h"
#include "model/program/segments.h"
#include "project/block_meaning.h"
#include "workbench/parted_variables.h"
#include "workbench/shared_names.h"

#include <gtest/gtest.h>

/// Its stop button would stop another machine.
TEST(SharedNames, AreThoseOfRoutinesWithOtherBlocks) {
    Firmware firmware;
    firmware.draw(drawingOf(u"LLBM B1, RUTINA"_s));
    firmware.draw(drawingOf(u"RSBB TRUE, B2; LLBM B3, RUTINA"_s), segment::routines);
    const Programa61 &programa = firmware.programa;
    const QList<int> rows = allRowsOf(programa);
    ScriptedPrompts &prompts = firmware.bench.prompts;
    for (const auto &[theirLines, told] :
         {std::pair(linesAsTexts(programa), 0), {QStringList(), 1}}) {
        if (told)
            prompts.reply(Prompts::Answer::Ok);
        tellSharedNames(firmware.bench.workbench, {programa, rows.sliced(1), {}},
                        {programa, rows.first(1), theirLines});
        ASSERT_EQ(prompts.asked.size(), told);
    }
    EXPECT_TRUE(prompts.asked.last().endsWith(u"\nRUTINA"));
}
