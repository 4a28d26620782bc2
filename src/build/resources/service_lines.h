#pragma once

#include "build/resources/service_plan.h"

/// Some pins of one port, in the order in which the user listed them.
struct PortBits {
    QString port;
    QList<int> bits;

    QStringList pins() const;
    int mask() const;
};

/// What display and keypad ask of a plan: their pins, and the names that the user has to choose.
/// `what` ends a refusal: "EL PIN DE MODO DEL DISPLAY".
class ServiceLines {
public:
    explicit ServiceLines(ServicePlan &plan) : m_plan(plan) {}

    void refuseMissing(QStringView what);
    void refuseBits(QStringView what);
    /// Whether the cell holds a name; refuses one that no longer exists.
    bool isNamed(Cell place, QStringView what);
    void needName(Cell place, QStringView what);
    /// The constant that a cell names.
    std::optional<int> constant(Cell place, QStringView what);

    /// Refuses what is no list of different pins of that port, and answers no bits then.
    PortBits bits(Cell port, Cell list, QStringView portWhat, QStringView bitsWhat);

    void claim(const QString &pin, PinUse use);
    /// The pin is an output from the start, at this level.
    void drive(const QString &pin, bool rest);

    enum class Line {
        Pulsed, ///< is back at rest, or free to change, when the step ends
        Held    ///< keeps its level between steps, also when a group writes its port
    };
    /// Takes an output that rests off. Figures: the instructions `name`On and `name`Off.
    void output(const QString &name, const QString &pin, QStringView what, bool negated = false,
                Line line = Line::Pulsed);
    bool isScanned(const QString &port) const;

private:
    ServicePlan &m_plan;
};

/// "$01,$FF", for DC.B
QString byteList(const QList<int> &bytes);
/// The passes of the templates' delay loop that take so many bus cycles at least.
int delayPasses(double cycles);
