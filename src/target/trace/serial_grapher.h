#pragma once

#include "target/trace/plot.h"

/// Plots what a program of the user's sends on the serial line, and sends it commands.
class SerialGrapher final : public Plot {
public:
    static constexpr int slowestBaud = 1200;

    explicit SerialGrapher(Grabacion61 &link);

    QStringList variableNames() const override;

    /// Asks the user for the speed of the line, and stores it.
    void askBaud();
    /// At once, or during a run between two frames.
    void Enviacomponentes(const QByteArray &command);

    void showVariables(bool shown); ///< only then are they all asked for
    const QList<GrapherVariable> &variables() const { return m_variables; }
    void setVariable(int row, const GrapherVariable &variable); ///< in the program, too
    QString valueOfVariable(int row) const { return m_variableValues[row]; }

    bool isAsynchronous = false; ///< the chip sends without being asked

private:
    std::unique_ptr<FrameSource> acquire() override;
    bool canPlot(const QString &name) const override { return !name.startsWith(u"(("); }
    int offsetOf(int channel) const override;
    QString takeFrame(const QByteArray &frame) override;

    bool openPort();
    int frameLength() const;

    QList<GrapherVariable> m_variables;
    QStringList m_variableValues;
};
