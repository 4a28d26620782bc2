#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

#include <map>
#include <optional>

/// What a program puts into the chip's memory, by address. Where it puts nothing, flash is blank.
class Image {
public:
    static constexpr int pageLength = 0x80, lastAddress = 0xFFFF;
    static constexpr char blank = '\xFF';

    static constexpr int pageOf(int address) { return address - address % pageLength; }

    /// False: the address is beyond the memory, or holds another value already.
    bool put(int address, char value);

    /// Takes over what the other one has from `first` to `last`, where this one has nothing.
    void add(const Image &other, int first, int last);

    bool isEmpty() const { return m_bytes.empty(); }
    /// The lowest address from `first` to `last` that the image fills.
    std::optional<int> firstFilled(int first, int last) const;
    bool fillsPage(int page) const { return firstFilled(page, page + pageLength - 1).has_value(); }
    /// Whether it fills the page, and the other image has the same there.
    bool fillsAlike(const Image &other, int page) const {
        return fillsPage(page) && this->page(page) == other.page(page);
    }
    /// Where the pages begin that it fills from `first` to `last`, ascending.
    QList<int> pages(int first, int last) const;

    QByteArray bytes(int first, int last) const;
    QByteArray page(int first) const { return bytes(first, first + pageLength - 1); }
    Image from(int first) const; ///< without what lies below

    /// Tells one program below the state page from another. Never `noFingerprint`.
    int fingerprint(int statePage) const;
    static constexpr int noFingerprint = 0xFFFF;

private:
    std::map<int, char> m_bytes;
};

struct ReadRecords {
    Image image;
    int damagedLine = 0; ///< from 1; 0 when all is sound
};
/// S-records. A text that lacks its closing record has been cut off, and counts as damaged.
ReadRecords readRecords(const QString &text);
