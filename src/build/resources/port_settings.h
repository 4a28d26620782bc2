#pragma once

#include "build/resources/service_plan.h"

/// Reads the cells of a service, above all of those that communicate, for its plan. What cannot be
/// used is refused under the caption that the configuration shows beside it.
class PortSettings {
public:
    /// A variable or a vector.
    struct Storage {
        QString label = {}; ///< empty: there is none
        int length = 0;
    };
    enum class Level { Low, High };

    /// `service` names it in refusals: "SPI".
    PortSettings(ServicePlan &plan, const QString &service) : m_plan(plan), m_service(service) {}

    QString text(Cell place) const;
    bool isSet(Cell place) const { return !text(place).isEmpty(); }
    /// A whole number, or a constant that stands for one.
    int value(Cell place, int lowest, int highest, int whenEmpty = 0);
    bool isOn(Cell place) { return value(place, 0, 1) == 1; }

    // A cell that is empty answers nothing, and is not refused.
    Storage variableNamed(const QString &name) const;
    QString variable(Cell place);
    Storage storage(Cell place);
    bool flag(Cell place);

    /// A byte that is fixed, or a variable that starts as it. Figures: `name`, the operand, empty
    /// when there is neither; nameVariable; nameCode, -1 when none is fixed. False: neither.
    bool tellNumberOrVariable(const QString &name, Cell fixed, Cell variableCell);

    /// The service takes a pin for itself.
    void claim(const QString &pin);
    /// Figures: `name`, the pin, empty when there is none; and its bit in each of its registers,
    /// namePort, nameImage and nameDirection.
    void tellPin(const QString &name, Cell place);
    void tellOutput(const QString &name, Cell place, Level rest);

    void require(Cell place);
    void refuseValue(Cell place);

private:
    QString captionOf(Cell place) const;

    ServicePlan &m_plan;
    QString m_service;
};
