#pragma once

#include <QByteArray>
#include <QString>
#include <QStringView>

#include <ostream>

// Lets a failed assertion show Qt's texts.

QT_BEGIN_NAMESPACE
inline void PrintTo(QStringView text, std::ostream *out) {
    *out << '"' << text.toUtf8().constData() << '"';
}
inline void PrintTo(const QString &text, std::ostream *out) {
    PrintTo(QStringView(text), out);
}
inline void PrintTo(const QByteArray &bytes, std::ostream *out) {
    *out << '"' << bytes.toPercentEncoding(" ").constData() << '"';
}
inline std::ostream &operator<<(std::ostream &out, QStringView text) {
    PrintTo(text, &out);
    return out;
}
QT_END_NAMESPACE
