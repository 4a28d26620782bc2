#include "model/configuration/name_marks.h"

namespace {

constexpr qsizetype lengthMark = 3; // "2: "

bool hasLength(QStringView variable) {
    return variable.indexOf(u": ") == 1;
}

constexpr qsizetype registerCount = 3;
constexpr QStringView noRegisters = u"NNN";

bool hasRegisters(QStringView module) {
    return module.size() > registerCount && module[registerCount] == u':';
}

QString registersOf(const QString &module) {
    return hasRegisters(module) ? module.first(registerCount) : noRegisters.toString();
}

} // namespace

QString Longvariables::asigna(const QString &variable, const QString &size) {
    return left(size, 1) + u": "_s + presenta(variable);
}

QString Longvariables::modifica(const QString &variable, const QString &name) {
    if (name.isEmpty())
        return {};
    return (hasLength(variable) ? variable.first(lengthMark) : u"1: "_s) + name;
}

QString Longvariables::presenta(const QString &text) {
    return hasLength(text) ? text.sliced(lengthMark) : text;
}

QStringList Longvariables::separadas(const QString &name, int bytes) {
    QStringList names{name};
    if (bytes > 2)
        names << name + u"_ALTO"_s << name + u"_MEDIO"_s;
    if (bytes > 1)
        names << name + lowByte;
    return names;
}

void Longvariables::actualiza(Sistema61 &sistema) {
    constexpr int rows = 4;
    for (int row = row::ramVariables; row < row::ramVariables + rows; ++row)
        for (int cell = 0; cell < listLength; ++cell)
            if (const QString &name = sistema.Interfaz(cell, row); !name.isEmpty())
                sistema.Interfaz(cell, row, u"1: "_s + name);
}

QString Propfunciones::asigna(const QString &module, int argument, QChar letter) {
    QString registers = registersOf(module);
    if (argument >= 1 && argument <= registerCount)
        registers[argument - 1] = letter;
    return registers + u':' + presenta(module);
}

QString Propfunciones::modifica(const QString &module, const QString &name) {
    return name.isEmpty() ? QString() : registersOf(module) + u':' + name;
}

QString Propfunciones::presenta(const QString &text) {
    return hasRegisters(text) ? text.sliced(registerCount + 1) : text;
}

QString Propfunciones::presfunc(const QString &text) {
    const QString registers = registersOf(text);
    return registers == noRegisters ? presenta(text) : presenta(text) + u':' + registers;
}

QString Propfunciones::presasig(const QString &text) {
    const qsizetype colon = text.indexOf(u':');
    return colon > 0 ? text.first(colon) : text;
}

QString sequenceSuffix(int sequence) {
    return u"_SEC_%1"_s.arg(sequence + 1);
}

QString Quitasecuencia(const QString &name) {
    for (int sequence = 0; sequence < Sistema61::sequenceCount; ++sequence)
        if (const QString suffix = sequenceSuffix(sequence);
            name.size() > suffix.size() && name.endsWith(suffix))
            return name.chopped(suffix.size());
    return name;
}

QString Quitamarca(const QString &text, QChar bracket) {
    if (text.size() <= 2 || text.front() != bracket)
        return text;
    return trim(QStringView(text).sliced(1).chopped(1));
}
