#pragma once

#include "model/program/alambrado61.h"
#include "support/dialog_driver.h"
#include "target/programmer/bootloader_burner.h"
#include "target/programmer/test_target.h"
#include "target/trace/sheet_trace.h"
#include "target/trace/sheet_tracer.h"

/// The traffic light, set up to trace everything from its button to its flags.
struct TracedLight {
    explicit TracedLight(Road road, int tracingRow = row::fastGroup)
        : target((openSample(bench, u"05_Semaforo_peatonal"_s), workbench), road) {
        target.set({group::tracing, tracingRow}, u"1"_s);
        target.set(cell::tracePin, road == Road::Direct ? QString() : u"D3"_s);
        target.set(cell::firstTraced, u"[SEMAFORO]"_s);
        target.set(cell::lastTraced, u"BANDERAS"_s);
    }

    void burn() {
        target.installBootloader();
        ASSERT_TRUE(Quemarflash(target.link, target.build(), BurnPages::All).succeeded);
        target.chip.run(300ms);
    }

    /// Lets chip and watcher run, in the chip's time.
    void runFor(Timer1::Time time, const std::function<void()> &step) {
        Timer1 &timer = *target.link.timer;
        for (const Timer1::Time end = timer.now() + time; timer.now() < end; step())
            for (int pass = 0; pass < 10; ++pass)
                timer.pass();
    }
    void traceFor(Timer1::Time time) {
        runFor(time, [this] { workbench.tracer->step(); });
    }

    void showSheet(int segment, int scrolled = 0) {
        const Programa61 &programa = workbench.open.programa;
        workbench.sheetTrace->record(
            Alambrado61(programa, segment, programa.Mapa(Programa61::FirstRow, segment) + scrolled,
                        Alambrado61::Filas),
            programa);
    }
    /// What stands beside the first operand of this name.
    QString valueBeside(const QString &name) const {
        const SheetTrace &sheet = *workbench.sheetTrace;
        for (const auto side : {&SheetTrace::Sides::inputs, &SheetTrace::Sides::outputs})
            for (const SheetTrace::Entry &operand : sheet.operands().*side)
                for (const SheetTrace::Entry &value : sheet.values.*side)
                    if (operand.text.chopped(3) == name && value.y == operand.y)
                        return value.text;
        return {};
    }

    TestWorkbench bench;
    Workbench &workbench = bench.workbench;
    TestTarget target;
};
