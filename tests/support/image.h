#pragma once

#include <QByteArray>
#include <QHash>
#include <QList>
#include <QString>

#include <variant>

// How a program gets into the simulator and into the test chip.

struct AssembledProgram {
    QByteArray records;
    QHash<QString, int> names;
};
/// The test fails when the text has errors.
AssembledProgram assembleProgram(const QString &assembly);

struct DataRecord {
    int address;
    QByteArray bytes;
};
/// The S1 records of an image; none when one of them is damaged.
QList<DataRecord> dataRecordsOf(const QByteArray &records);

/// An address, or what a name stands for. The test fails when there is no such name.
int addressIn(const QHash<QString, int> &names, const std::variant<int, QString> &place);
