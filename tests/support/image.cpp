#include "support/image.h"

#include "ahc08/output.h"
#include "platform/codepage.h"
#include "support/printers.h"

#include <gtest/gtest.h>
#include <numeric>

AssembledProgram assembleProgram(const QString &assembly) {
    const std::string source = toCodePage(assembly).toStdString();
    const ahc08::Program program = ahc08::assemble(source);
    EXPECT_TRUE(program.problems.empty())
        << fromCodePage(QByteArray::fromStdString(ahc08::problemReport(program)));

    AssembledProgram result{QByteArray::fromStdString(ahc08::records(program)), {}};
    for (const auto &[name, known] : program.names.all())
        if (known.value.defined)
            result.names.insert(fromCodePage(QByteArrayView(name.data(), qsizetype(name.size()))),
                                int(known.value.number));
    return result;
}

QList<DataRecord> dataRecordsOf(const QByteArray &records) {
    constexpr int headerLength = 3; // count of what follows, address
    QList<DataRecord> data;
    for (const QByteArray &line : records.split('\n')) {
        if (!line.startsWith("S1"))
            continue;
        const QByteArray record = QByteArray::fromHex(line.mid(2));
        if (record.size() <= headerLength || quint8(record[0]) != record.size() - 1
            || quint8(std::accumulate(record.begin(), record.end(), 0)) != 0xFF)
            return {};
        data.append(
            {quint8(record[1]) << 8 | quint8(record[2]), record.sliced(headerLength).chopped(1)});
    }
    return data;
}

int addressIn(const QHash<QString, int> &names, const std::variant<int, QString> &place) {
    if (const int *number = std::get_if<int>(&place))
        return *number;
    const QString &name = std::get<QString>(place);
    EXPECT_TRUE(names.contains(name)) << "The program defines no " << name;
    return names.value(name);
}
