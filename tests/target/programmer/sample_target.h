#pragma once

#include "support/dialog_driver.h"
#include "target/programmer/burn_script.h"
#include "target/programmer/test_target.h"

/// The first sample, open, and a blank chip for it.
struct SampleTarget {
    explicit SampleTarget(Road road) : target((openSample(bench), workbench), road) {}

    double seconds() const { return gp32::inSeconds(chip.now()); }
    BurnScript script() const {
        return parseBurnScript(
            workbench.libraries.Recuperalibreria(Library::Chip, BurnScript::title.toString()));
    }

    TestWorkbench bench;
    Workbench &workbench = bench.workbench;
    TestTarget target;
    TestChip &chip = target.chip;
    Grabacion61 &link = target.link;
};

inline constexpr Road bootloaderRoads[] = {Road::Direct, Road::OldBoard, Road::NewBoard};
