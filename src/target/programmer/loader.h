#pragma once

#include <QByteArray>

#include <chrono>
#include <optional>

class Grabacion61;

/// How frames reach the chip: as they are, or in pieces that a board passes on.
enum class Pipe { Straight, Board };

/// What a bootloader tells of itself and of the program that it guards.
struct Identity {
    int firstPage = 0, statePage = 0;
    int fingerprint = 0; ///< Image::noFingerprint: no complete program
    int key = 0;         ///< of the project that the program came from
    bool operator==(const Identity &) const = default;
};

/// Speaks with the loader in the chip: the bootloader, or the program that monitor mode has put
/// into its RAM. docs/programmer.md describes the frames.
class Loader {
public:
    enum class Outcome { Done, Differs, Silent };

    Loader(Grabacion61 &link, Pipe pipe) : m_link(link), m_pipe(pipe) {}

    /// Asks once, quickly enough to meet a bootloader in the moment in which it listens. True:
    /// something came back.
    bool knock();
    /// The answer that the bootloader gave twice.
    std::optional<Identity> identify();

    /// Finds out whether the board takes a piece while the one before leaves its pin. Unless it has
    /// shown that it does, each piece is waited for.
    void tryBoardsPace();

    /// Writes bytes within one page; the bootloader erases the page first. Done may be only the
    /// chip's word for it: compare() tells.
    Outcome write(int address, const QByteArray &bytes);
    /// Whole pages, or less than one.
    Outcome compare(int address, const QByteArray &bytes);
    /// The CRC of a page, for one whose bytes have few possible values.
    std::optional<int> sumOfPage(int address);

    /// The quick way of the program in RAM. False proves nothing: compare() tells.
    bool isBlank(int address, qsizetype length);

    /// Sends code, up to the address `last`, to the receiver that monitor mode has started. True:
    /// it has arrived whole, runs, and is a loader.
    bool sendCode(int address, QByteArray code, int last);

    /// Asks the bootloader to start the program. The program in RAM only answers.
    bool start();

private:
    using Time = std::chrono::microseconds;
    enum class Operation { Identify = 1, Write, Sum, Blank = 5 };
    struct Reply {
        enum { Done, Refused, None } kind = None;
        QByteArray data = {};
    };

    bool send(Operation operation, int address, const QByteArray &data);
    bool passThroughBoard(const QByteArray &frame);
    Reply receive(qsizetype length, Time timeout, bool secret = false);
    Reply exchange(Operation operation, int address, const QByteArray &data, qsizetype replyLength,
                   Time timeout);
    Reply sum(int address, int length);
    Outcome compareOnce(int address, const QByteArray &bytes);

    Grabacion61 &m_link;
    Pipe m_pipe;
    bool m_piecesInARow = false;
};
