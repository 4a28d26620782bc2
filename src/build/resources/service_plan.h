#pragma once

#include "build/resources/prepared.h"
#include "model/configuration/sistema61.h"

#include <QHash>
#include <QList>

#include <optional>

/// A vector that the image brings in flash.
struct FlashArray {
    QString name;
    int length; ///< bytes
};

/// Each goes with itself and with those above it as far as goTogether() says.
enum class PinUse {
    Read,   ///< by the user's blocks, whoever drives it
    Signal, ///< the program waits for its edges
    Input,  ///< of a module or for a button: nobody in the chip may drive it
    Pulses, ///< a timer drives it
    Output, ///< the user's blocks drive it, and may read it back
    Line,   ///< a service drives or scans it, and its levels mean nothing to others
    Analog, ///< or any other use that leaves nothing of the pin to the port
};

/// What the services of the firmware work out together before the template is read: who has which
/// pin, the figures that the template places, and the first setting that cannot work.
class ServicePlan {
public:
    ServicePlan(Sistema61 &configuration, Prepared &preparation,
                const QList<FlashArray> &flashArrays);

    Sistema61 &sistema;
    const AliasTable &aliases;
    const Prepared &prepared;
    const QList<FlashArray> arrays;

    /// The template reads it as `<!name>`.
    void tell(const QString &name, const QString &text);
    void tell(const QString &name, int value);
    /// Sets the bit of a pin in a figure that each port has: "outputsAtOne" and "B3" mean bit 3 of
    /// outputsAtOneB. See planPins().
    void markPin(const QString &masks, const QString &pin);

    /// Only the first refusal counts. `subject` is the pin, channel or array that it is about.
    void refuse(QStringView text, const QString &subject = {});
    const QString &refusal() const { return m_refusal; }

    bool hasPin(const QString &pin) const { return m_pins.contains(pin); }
    /// Whether a pin, "D4", exists and can serve like this too.
    bool isFree(const QString &pin, PinUse use) const;
    /// Refuses a pin that is not free.
    void claim(const QString &pin, PinUse use);
    /// Those that were refused for that.
    const QStringList &pinsWithTwoUses() const { return m_pinsWithTwoUses; }

    /// The row of the scan group whose cell has the mark of a service; nothing: it is off. Refuses
    /// a mark in two groups, or in one that does not run.
    std::optional<int> groupOf(int markCell, const QString &service);

private:
    QHash<QString, QString> &m_figures;
    QHash<QString, QList<PinUse>> m_pins;
    QStringList m_pinsWithTwoUses;
    QString m_refusal;
};

inline constexpr QStringView pinInUse = u"EL PIN YA TIENE OTRO USO";
inline constexpr QStringView noSuchPin = u"EL MICROCONTROLADOR NO TIENE ESE PIN O PUERTO";
inline constexpr QStringView needsOneRunningGroup =
    u"EL RECURSO DEBE ESTAR EN UN SOLO GRUPO DE TAREAS, Y ESE GRUPO DEBE EXISTIR";
inline constexpr QStringView moduleIsOff =
    u"HAY UN CANAL O UNA INTERRUPCION EN UN MODULO DESACTIVADO";

/// The user has given an interrupt a routine.
bool hasRoutine(const Sistema61 &sistema, int vector);
/// The routine ends like one that an interrupt calls, and nobody else can call it.
bool servesInterrupt(const Sistema61 &sistema, const QString &routine);
