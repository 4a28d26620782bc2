#include "project/added_routines.h"

#include "build/codegen/assembly_line.h"
#include "build/resources/display.h"
#include "model/program/editable_devices.h"
#include "platform/text.h"

#include <QMultiHash>
#include <QRegularExpression>

#include <algorithm>

namespace {

/// What it does, with single blanks.
QStringList codeOf(const QString &routine) {
    QStringList code;
    for (const QString &line : workingLines(routine))
        code += line.simplified();
    return code;
}

QStringList labelsIn(const QStringList &code) {
    static const QRegularExpression label(u"^(\\w+):"_s,
                                          QRegularExpression::UseUnicodePropertiesOption);
    QStringList labels;
    for (const QString &line : code)
        if (const auto match = label.match(line); match.hasMatch())
            labels += match.captured(1).toUpper();
    return labels;
}

/// Nothing runs on from this line into the next one.
bool endsCode(const QString &line) {
    static const QRegularExpression end(
        uR"(^(?:\w+:)? ?(?:BRA|JMP|RTS|RTI|EQU|ORG|D[CS]\.[BW])\b)"_s,
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    return line.contains(end);
}

/// Each routine with the comments above it. A heading begins with ";***" or ends in " ***"; what
/// runs on behind one, or has no label there, still belongs to the routine before it.
QStringList routinesIn(const QString &text) {
    static const QRegularExpression heading(uR"(^(?=;\*\*\*|;.* \*\*\*\s*$))"_s,
                                            QRegularExpression::MultilineOption);
    QStringList routines;
    QString comments;
    bool isEnded = false;
    for (const QString &part : text.split(heading, Qt::SkipEmptyParts)) {
        comments += part;
        const QStringList code = codeOf(part);
        if (code.isEmpty())
            continue;
        if (routines.isEmpty() || (isEnded && !labelsIn(code.first(1)).isEmpty()))
            routines += QString();
        routines.last() += std::exchange(comments, {});
        isEnded = endsCode(code.last());
    }
    return routines;
}

bool doesNothing(const QStringList &code) {
    return code.size() == 2 && code[0].endsWith(u':') && code[1] == u"RTS";
}

QList<QStringList> codesIn(const QString &text) {
    QList<QStringList> codes;
    for (const QString &routine : routinesIn(text))
        codes += codeOf(routine);
    return codes;
}

/// What a code names, but for its own labels.
QStringList namesIn(const QStringList &code) {
    static const QRegularExpression notName(u"\\W+"_s,
                                            QRegularExpression::UseUnicodePropertiesOption);
    QStringList names;
    for (const QString &line : code)
        names += line.chopped(AssemblyLine::parse(line).comment.size())
                     .toUpper()
                     .split(notName, Qt::SkipEmptyParts);
    names.removeIf([own = labelsIn(code)](const QString &name) { return own.contains(name); });
    return names;
}

/// These names, and the routines that their devices and routines call.
QStringList withCalledRoutines(const QStringList &names, const QString &devices,
                               const QList<QStringList> &routines) {
    QStringList called;
    for (const QString &name : names)
        called += name.startsWith(u"[[") ? namesIn(codeOf(findDevice(devices, name)))
                                         : QStringList{name.toUpper()};
    QList<QStringList> left = routines;
    QMultiHash<QString, qsizetype> places;
    for (qsizetype i = 0; i < routines.size(); ++i)
        for (const QString &label : labelsIn(routines[i]))
            places.insert(label, i);
    for (qsizetype i = 0; i < called.size(); ++i)
        for (const qsizetype place : places.values(called[i]))
            called += namesIn(std::exchange(left[place], {}));
    return called;
}

} // namespace

AddedRoutines withRoutinesOf(const QString &own, const QString &others) {
    const QList<QStringList> present = codesIn(own);
    const QStringList taken = labelsIn(codeOf(own));

    AddedRoutines result{own, {}};
    for (const QString &routine : routinesIn(others)) {
        const QStringList code = codeOf(routine);
        if (present.contains(code))
            continue;
        const QStringList labels = labelsIn(code);
        const auto clash = std::ranges::find_if(
            labels, [&taken](const QString &label) { return taken.contains(label); });
        if (clash == labels.end())
            result.text += (result.text.endsWith(lineEnd) ? QString() : lineEnd) + routine;
        else if (!doesNothing(code))
            result.clashing += *clash;
    }
    return result;
}

QStringList routinesCalledIn(const Programa61 &programa, const QStringList &operands) {
    QStringList routines = labelsIn(codeOf(programa.Rutinas));
    const QStringList called = withCalledRoutines(operands, programa.Devices, {});
    routines.removeIf([&called](const QString &name) { return !called.contains(name); });
    return routines;
}

QStringList namesInRoutines(const Programa61 &programa, const QStringList &operands) {
    const QList<QStringList> routines = codesIn(programa.Rutinas);
    const QStringList called = withCalledRoutines(operands, programa.Devices, routines);
    QStringList names;
    for (const QStringList &code : routines)
        if (std::ranges::any_of(labelsIn(code),
                                [&called](const QString &label) { return called.contains(label); }))
            names += namesInAssembly(code.join(lineEnd));
    return names;
}

QStringList namesOfOtherRoutines(const ProgramDocument &program, const ProgramDocument &other,
                                 const QStringList &wanted) {
    const QString &own = program.programa.Rutinas;
    const QList<QStringList> present = codesIn(own);
    const QStringList taken = labelsIn(codeOf(own));
    Sistema61 sistema = program.sistema; // formats that are only looked for take no place
    const QList<QStringList> theirs =
        codesIn(withOwnFormat(sistema, other.sistema, {}, other.programa.Rutinas));
    const QStringList called = withCalledRoutines(wanted, other.programa.Devices, theirs);
    QStringList names;
    for (const QStringList &code : theirs)
        if (!present.contains(code))
            names += labelsIn(code);
    names.removeIf(
        [&](const QString &name) { return !taken.contains(name) || !called.contains(name); });
    return names;
}
