#include "files/library_file.h"

#include "platform/codepage.h"
#include "platform/whole_file.h"

namespace {

constexpr QByteArrayView closing = "\r\n";
/// The first byte is mixed with 38, each that follows with one more. Done twice it gives the same
/// bytes again.
void mix(QByteArray &bytes) {
    unsigned char mixed = 38;
    for (char &byte : bytes)
        byte = char(byte ^ mixed++);
}

} // namespace

QByteArray scrambled(QStringView text) {
    QByteArray bytes = toCodePage(text);
    mix(bytes);
    return bytes.append(closing);
}

QString unscrambled(QByteArrayView bytes) {
    if (!bytes.endsWith(closing)) // a part of a library would build a part of a program
        return {};
    QByteArray text = bytes.chopped(closing.size()).toByteArray();
    mix(text);
    return fromCodePage(text);
}

std::optional<QString> Recuperacodigo(const QString &path) {
    const std::optional<QByteArray> bytes = readFile(path);
    return bytes ? std::optional(unscrambled(*bytes)) : std::nullopt;
}
