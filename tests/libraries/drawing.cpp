#include "libraries/drawing.h"

#include <QHash>

namespace {

const QHash<QString, QString> &shortNames() {
    static const QHash<QString, QString> names{
        {u"BIT"_s, drawn::bit}, {u"DATO"_s, drawn::data}, {u"TRUE"_s, drawn::always},
        {u"A"_s, drawn::a},     {u"X"_s, drawn::x},       {u"H"_s, drawn::h},
        {u"C"_s, drawn::carry}, {u"ITEM"_s, drawn::item}, {u"-"_s, QString()}};
    return names;
}

} // namespace

Drawing drawingOf(const QString &text) {
    Drawing drawing;
    for (const QString &line : text.split(u"; "_s)) {
        int level = level::first;
        for (const QString &written : line.split(u" + "_s)) {
            DrawnBlock block{.code = written.section(u' ', 0, 0).remove(u'~'),
                             .level = std::exchange(level, level + level::step),
                             .switchedOff = written.startsWith(u'~')};
            for (const QString &name : written.section(u' ', 1).split(u", "_s, Qt::SkipEmptyParts))
                block.operands += shortNames().value(name, name);
            drawing += block;
        }
    }
    return drawing;
}

QString textOf(const Drawing &drawing) {
    QString text;
    for (const DrawnBlock &block : drawing) {
        QStringList names;
        for (const QString &name : block.operands)
            names += shortNames().key(name, name);
        if (!text.isEmpty())
            text += block.level == level::first ? u"; "_s : u" + "_s;
        text +=
            trim((block.switchedOff ? u"~"_s : QString()) + block.code + u' ' + names.join(u", "));
    }
    return text;
}
