#include "build/resources/converter.h"

#include "build/resources/byte_text.h"
#include "build/resources/converter_channel.h"
#include "build/resources/keypad.h"
#include "build/resources/scan_groups.h"
#include "build/resources/table_bytes.h"
#include "build/resources/tables.h"

namespace {

/// What the firmware has to be able to do for the channels in use.
enum Need { Scaling = 1, FlashFields = 2, Averaging = 4 };

constexpr int scaleLength = 8;

bool isScaled(const ConverterChannel &channel) {
    return channel.measuredHigh != channel.presentedHigh
           || channel.measuredLow != channel.presentedLow;
}

/// The two tables that the firmware runs the converter by: an entry for each channel, and the
/// scales that entries point to.
class ConverterTables {
public:
    ConverterTables(const Sistema61 &sistema, const AliasTable &aliases)
        : m_aliases(aliases), m_hasScalingFlag(!sistema[cell::scalingFlag].isEmpty()) {}

    void add(const ConverterChannel &channel, const QString &selection) {
        const bool hasField = !channel.flashField.isEmpty();
        const QString ownScale =
            escapedAddress(u"(ADCPARM_ + !"_s + decimal(m_scalesLength) + u')');
        m_entries += escapedByte(wholeNumber(selection))
                     + escapedByte(wholeNumber(channel.integrations)) + address(channel.variable)
                     + (hasField ? address(channel.flashField) : ownScale);
        if (m_hasScalingFlag)
            m_entries += ownScale;
        ++m_count;
        if (!hasField || m_hasScalingFlag) {
            m_scales += channel.scale();
            m_scalesLength += scaleLength;
        }
    }

    int count() const { return m_count; }
    /// With a flag that switches the scaling an entry points to a second scale.
    int entryLength() const { return m_hasScalingFlag ? 8 : 6; }
    QString entries() const { return decimal(m_count * entryLength()) + u':' + m_entries; }
    QString scales() const {
        return m_scales.isEmpty() ? QString() : decimal(m_scalesLength) + u':' + m_scales;
    }

private:
    QString address(const QString &name) const {
        return escapedAddress(Aliastoreal(m_aliases, name).text);
    }

    const AliasTable &m_aliases;
    bool m_hasScalingFlag;
    QString m_entries, m_scales;
    int m_count = 0, m_scalesLength = 0;
};

/// The scale that changes nothing.
QString identity(const Sistema61 &sistema) {
    const QString &largest = sistema[cell::largestReading];
    const ConverterChannel channel{.measuredHigh = largest, .presentedHigh = largest};
    return decimal(scaleLength) + u':' + channel.scale();
}

void writeConverterTables(Sistema61 &sistema, const AliasTable &aliases) {
    ConverterTables tables(sistema, aliases);
    int needs = 0;
    for (int i = 0; i < converterChannelCount; ++i) {
        ConverterChannel channel = converterChannel(sistema, i);
        if (channel.variable.isEmpty())
            continue;
        if (number(channel.integrations) >= 2) {
            needs |= Averaging;
        } else {
            channel.integrations = u"1"_s;
            sistema.Interfaz(i * ConverterChannel::length + 1, row::converter,
                             channel.integrations);
        }
        if (isScaled(channel))
            needs |= Scaling;
        if (const QString &selection = sistema[inPairs(cell::converterChannels, i)];
            !selection.isEmpty()) {
            if (!channel.flashField.isEmpty())
                needs |= FlashFields;
            tables.add(channel, selection);
        }
    }

    const bool isRead = !ofAllGroups(sistema, group::converter).isEmpty();
    sistema.set(cell::converterNeeds, decimal(needs));
    sistema.set(cell::converterEntries, tables.entries());
    sistema.set(cell::converterEntryCount, decimal(isRead ? tables.count() : 0));
    if (isRead)
        sistema.set(cell::converterEntryLength, decimal(tables.entryLength()));
    sistema.set(cell::converterScales, needs & Scaling       ? tables.scales()
                                       : needs & FlashFields ? identity(sistema)
                                                             : QString());
}

} // namespace

void Armaparametrosadc(BuildContext &context) {
    Sistema61 &sistema = context.sistema;
    const AliasTable &aliases = context.prepared.aliases;
    Conformatablas(sistema);
    writeConverterTables(sistema, aliases);
    completeFlashBuffers(sistema);
    if (const QString complaint = writeTableBytes(sistema, aliases); !complaint.isEmpty())
        context.prepared.fail(complaint);
    writeKeypadTables(sistema);
}
