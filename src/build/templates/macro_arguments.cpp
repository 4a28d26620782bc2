#include "build/templates/macro_arguments.h"

#include "platform/text.h"

namespace {

constexpr qsizetype codeLength = 8;

/// The instruction code without the letter of the device, which stands for no operand.
QString withoutDevice(const QString &code) {
    const qsizetype device = code.indexOf(u'X', 1);
    return device < 0 ? QString() : QString(code).remove(device, 1);
}

} // namespace

QString takeMacroArguments(MacroArguments &arguments, const QString &text) {
    constexpr QStringView marker = u"[[_MACRO_FUNCTION_]]\t", codeOpening = u"[ME",
                          lineEnd = u"\r\n";
    if (!text.startsWith(marker))
        return text;
    arguments = {};
    const qsizetype end = text.indexOf(lineEnd);
    if (end < 0)
        return {};
    const QString line = text.sliced(marker.size(), end - marker.size());
    if (const qsizetype code = line.indexOf(codeOpening); code >= 0) {
        arguments[macro_argument::code] = line.mid(code + 1, codeLength);
        arguments[macro_argument::codeWithoutDevice] =
            withoutDevice(arguments[macro_argument::code]);
    }
    QStringList fields = line.split(u'\t');
    fields.removeLast(); // not closed by a TAB
    for (std::size_t i = 0; i < macro_argument::count && !fields.value(i).isEmpty(); ++i)
        arguments[macro_argument::first + i] = fields[i];
    return text.sliced(end + lineEnd.size());
}
