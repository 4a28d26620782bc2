#include "build/codegen/routine_keys.h"

namespace {

constexpr qsizetype firstKindPlace = 3; ///< behind "[ME"

QChar Inviertetipo(QChar kind) {
    return kind == u'B' ? u'C' : kind == u'C' ? u'B' : kind;
}

/// What distinguishes the routines of the functional modules: which operands there are.
QString moduleVariant(QStringView kinds) {
    if (kinds[0] == u'X')
        return u"XFNN"_s;
    if (kinds[2] == u'N')
        return u"FXNN"_s;
    if (kinds[1] == u'X')
        return u"FXFN"_s;
    if (kinds[3] == u'N')
        return u"FFXN"_s;
    return kinds[2] == u'X' ? u"FFXF"_s : u"FFFX"_s;
}

} // namespace

void fillKeys(Argumentos &arguments, const QString &instruction, QStringView firstOperand) {
    QString &key = arguments[argument::key];
    key = u'[' + instruction + u']';
    constexpr qsizetype length = 11;
    if (key.size() != length)
        return;
    if (key.startsWith(u"[ME")) {
        const bool enabled = firstOperand == u"0BH";
        arguments[argument::fullKey] =
            enabled ? key : u"[MEB"_s + key.sliced(firstKindPlace, 5) + u"_]"_s;
        const qsizetype kinds = enabled ? firstKindPlace + 1 : firstKindPlace;
        const QString variant = moduleVariant(QStringView(key).sliced(kinds, 4));
        key.replace(kinds, variant.size(), variant);
    } else if (key.startsWith(u"[OR")) {
        // "a or b" is what "a and b" makes of the opposite bits.
        key.replace(1, 2, u"AN"_s);
        for (qsizetype kind = firstKindPlace; kind < firstKindPlace + 3; ++kind)
            key[kind] = Inviertetipo(key[kind]);
    }
}
