#pragma once

#include "model/configuration/symbol_areas.h"

#include <QStringList>

/// The variables of the direct RAM.
QStringList Listavariables(const Sistema61 &sistema);

/// What stands before the user's vectors: the reset flags, and the buffers of the serial port.
struct SystemVector {
    QString operand;
    std::optional<Cell> name = {}; ///< of one that the user can give another name
    int length = 1;
};
QList<SystemVector> systemVectors(const Sistema61 &sistema);

/// The vectors of the extended RAM.
enum class VectorsListed { All, Declared };
QStringList Listavectores(const Sistema61 &sistema, VectorsListed which = VectorsListed::All);

/// Flash vectors and external addresses share one list.
enum class MemoryListed { All, FlashVectors, ExternalAddresses };
QStringList Listamemoria(const Sistema61 &sistema, MemoryListed which = MemoryListed::All);

struct FlashEntry {
    QString length;  ///< decimal; of an external address the address
    QString content; ///< the data that a vector starts with
    bool operator==(const FlashEntry &) const = default;
};
/// Empty for a name that is not there.
FlashEntry readFlashEntry(const Sistema61 &sistema, const QString &name);
/// Replaces the data of a name, or adds the name. False: there is no room for it.
[[nodiscard]] bool storeFlashEntry(Sistema61 &sistema, const QString &name, const QString &data);
/// "16:ABC". It is never shorter than its content.
QString flashVectorData(int length, const QString &content);
/// The same from what is typed: "16", "$10:ABC", or a text alone.
QString flashDataText(const QString &typed);
QString externalAddressData(int address); ///< "(00A0):"

/// The tables in ROM: the user's, and behind them those of converter and display.
enum class TablesListed { All, Declared };
QStringList Listatablas(const Sistema61 &sistema, TablesListed which = TablesListed::All);
