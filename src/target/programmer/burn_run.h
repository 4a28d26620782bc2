#pragma once

#include "target/programmer/chip_notes.h"

#include <QString>

#include <functional>

class Grabacion61;
class Image;
struct LinkContext;
class Sistema61;

enum class BurnPages { All, Changed };

struct BurnResult {
    bool succeeded = false;
    bool erased = false; ///< the chip has lost the program that it had
    QString text;
};

/// Ends a burn from wherever it stands; BurnRun::perform() makes the result of it.
struct BurnFailure {
    QString text;
    bool silence = false; ///< somebody did not answer, which may be the line's fault
};

/// What every burn does alike, on whichever road: progress, the request to stop, pages that fail,
/// and the truth about the chip in the end.
class BurnRun {
public:
    BurnRun(Grabacion61 &link, Pipe pipe);

    Loader loader;
    /// Asks whether to stop although the chip has lost its program.
    std::function<bool(const QString &question)> confirmStop;

    /// Runs the work, which answers the text of its success.
    BurnResult perform(const std::function<QString()> &work);
    /// From now on the chip has no program.
    void beginErasing();
    /// From now on nobody knows: what is written last makes the program complete.
    void beginCompleting() { m_completes = m_mayBeComplete = true; }

    /// So many more bytes are to be sent and compared.
    void expect(qsizetype bytes) { m_total += int(bytes); }
    /// The progress begins anew, and what the chip holds stays as it is until it is erased again.
    void startOver() {
        m_done = 0;
        m_completes = false;
    }
    /// Fails when the user wants to stop, and knows what that leaves. What completes the program is
    /// not worth stopping.
    void heedStop();

    /// Both fail when the chip falls silent; write() also when the chip refuses.
    void write(int address, const QByteArray &bytes);
    bool holds(int address, const QByteArray &bytes);
    static constexpr qsizetype longestComparison = 16 * 0x80;

    [[noreturn]] void failSilent();

private:
    void advance(qsizetype bytes);

    Grabacion61 &m_link;
    const Pipe m_pipe;
    bool m_erased = false, m_completes = false, m_mayBeComplete = false;
    int m_done = 0, m_total = 0;
};

/// The key of the open project. The chip tells it, so that a program does not land in another
/// machine.
int projectKey(const Sistema61 &sistema);

/// The first pages of the flash are reserved for data that the program itself may change. Answers
/// the address behind them.
int dataEndOf(const Sistema61 &sistema);
/// The pages in which the program looks for the backup of its variables.
QList<int> backupPagesOf(const LinkContext &context);
/// Where nothing is reserved, the build has given the arrays the pages that they need.
DataPlace dataPlaceOf(const Image &image, const LinkContext &context);

/// A question in whose answer something can be lost: Enter says no.
bool confirmBurning(Grabacion61 &link, const QString &question);
