#pragma once

#include "target/programmer/burn_run.h"
#include "target/programmer/grabacion61.h"

/// Ends a burn whose user has connected another chip while he was asked something.
struct OtherChip {};

/// A burn of the chip that has answered last from its bootloader. What is asked and answered here
/// goes for this one chip only.
class BootloaderSession {
public:
    explicit BootloaderSession(Grabacion61 &link);
    BootloaderSession(const BootloaderSession &) = delete;

    BurnRun run;
    Identity chip; ///< all zero until the bootloader has answered

    /// Stops the program, and waits until the bootloader answers.
    void enter();

    bool hasProgram() const { return chip.fingerprint != Image::noFingerprint; }
    bool hasProgramOfAnother(int key) const { return hasProgram() && chip.key != key; }
    bool hasThisProgram(const Image &image, int key) const {
        return chip.fingerprint == image.fingerprint(chip.statePage) && chip.key == key;
    }
    /// The last page of the program, which every one fills.
    int jumpTable() const { return chip.statePage - Image::pageLength; }

    /// An answer holds only for the chip whose state was read before the question. One may end the
    /// burn, whatever chip is there by then.
    bool confirm(const QString &question, std::optional<bool> ending = {});
    void demandConsent(const QString &question);

    bool isBlank(int page) { return run.holds(page, Image().page(page)); }
    /// What the sum of a page means. It has no sum of its own, so one that means nothing may have
    /// been changed on its way.
    template<typename Meaning>
    auto readSum(int page, const Meaning &meaningOf) -> decltype(meaningOf(0)) {
        bool answered = false;
        for (int attempt = 0; attempt < mostAttempts; ++attempt) {
            const std::optional<int> sum = run.loader.sumOfPage(page);
            answered = answered || sum;
            if (const auto meaning = sum ? meaningOf(*sum) : std::nullopt)
                return meaning;
        }
        if (!answered)
            run.failSilent();
        return {};
    }

private:
    void stopProgram();
    void resetThroughBoard();
    bool answers(Timer1::Time patience);
    void returnToBootloader();
    std::optional<int> steadySum(int page);

    Grabacion61 &m_link;
};

/// Program and bootloader may differ in their speed, and another programmer may have taken the
/// place of the last one. False: nobody answers at any speed, and all is as before.
bool findsAnew(Grabacion61 &link);
