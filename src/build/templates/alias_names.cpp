#include "build/templates/alias_names.h"

#include "build/resources/display.h"
#include "build/resources/scan_groups.h"
#include "build/resources/state_machines.h"
#include "model/configuration/name_marks.h"
#include "model/program/segments.h"
#include "platform/numbers.h"

#include <QSet>

#include <algorithm>

namespace {

/// The label as it stands in code: one in flash lies beyond the direct page when RAM and flash are
/// addressed alike.
QString flashLabel(const Sistema61 &sistema, const QString &label) {
    return sistema[cell::unifiedMemory] == u"1" ? label + extendedMark.toString() : label;
}

/// A vector, with its length and the mask that keeps an index within it.
void addVector(AliasTable &aliases, const QString &name, const QString &label, int length) {
    aliases.add(name, label);
    aliases.add(u"LV["_s + name + u']', decimal(length));
    aliases.add(u"MK["_s + name + u']', decimal(length - 1.0));
}

QString sequenceName(const Sistema61 &sistema, int sequence) {
    return sistema[sequenceNameCell(sequence)];
}

/// A list of names with their values in the row below.
void addValues(const Sistema61 &sistema, AliasTable &aliases, int row, int count, QChar opening,
               QChar closing) {
    for (int i = 0; i < count; ++i) {
        const QString &name = sistema.Interfaz(i, row);
        if (name.isEmpty())
            return;
        aliases.add(opening + name + closing, sistema.Interfaz(i, row + 1));
    }
}

} // namespace

void addStateBackupNames(const Sistema61 &sistema, AliasTable &aliases) {
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
        if (const int counting = countingSequence(sistema, sequence);
            number(sistema[stateCallsOf(counting)]) > 0)
            aliases.add(u"[<ESTD_ANTERIOR_%1>]"_s.arg(sequence + 1), u"BCKP%1_"_s.arg(counting));
}

void addDisplayNames(const Sistema61 &sistema, AliasTable &aliases) {
    constexpr int formats = 64;
    const int fields = std::min(wholeNumber(sistema[cell::numericFields]), visualizerCount);
    for (int i = 0; i < fields; ++i)
        aliases.addBracketed(sistema[cell::formatPointerPrefix] + u'_' + decimal(i),
                             u"PVIS%1_"_s.arg(i));
    if (!someGroupServes(sistema, group::display)) // its formats are not placed
        return;
    for (int i = 0; i < formats; ++i) {
        const QString &format = sistema[inRows(cell::firstDisplayFormat, i)];
        if (format.isEmpty())
            return;
        if (!format.startsWith(u'.'))
            aliases.add(u"[FORMATO_%1]"_s.arg(i),
                        flashLabel(sistema, u"PLANT"_s + zeroPadded(i, 2) + u'_'));
    }
}

void addSequenceRegisterNames(const Sistema61 &sistema, AliasTable &aliases) {
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence) {
        const QString &name = sequenceName(sistema, sequence);
        if (name.isEmpty())
            return;
        const QString label = u"ESTD%1_"_s.arg(sequence);
        aliases.addBracketed(sistema[cell::stateStartPrefix] + u'_' + name, u"7,"_s + label);
        aliases.addBracketed(sistema[cell::stateEndPrefix] + u'_' + name, u"6,"_s + label);
        aliases.addBracketed(sistema[cell::stateRegisterPrefix] + u'_' + name, label);
    }
}

void addFlashVectorNames(const Sistema61 &sistema, AliasTable &aliases) {
    // Two lists side by side, and behind them, when both are full, two more.
    const auto addLists = [&](int firstRow, const QString &prefix) {
        constexpr int rowsOfList = 2, lists = 2;
        for (int i = 0; i < listLength; ++i) {
            bool named = false;
            for (int list = 0; list < lists; ++list) {
                const int row = firstRow + list * rowsOfList;
                const QString &name = sistema.Interfaz(i, row);
                const QString &content = sistema.Interfaz(i, row + 1);
                if (name.isEmpty())
                    continue;
                named = true;
                if (content.startsWith(u'(')) {
                    constexpr int digits = 4;
                    const int address = hexadecimalNumber(mid(content, 2, digits));
                    aliases.add(name, u'$' + hexadecimal(address, digits));
                } else {
                    const QString number = zeroPadded(i + list * listLength, 2);
                    addVector(aliases, name, flashLabel(sistema, prefix + number + u'_'),
                              wholeNumber(content));
                }
            }
            if (!named)
                return;
        }
    };
    addLists(row::flashVectors, u"DATME"_s);
    if (!sistema[cell::lastFlashVector].isEmpty())
        addLists(row::moreFlashVectors, u"MASME"_s);
}

void addVariableNames(const Sistema61 &sistema, AliasTable &aliases) {
    constexpr int rows = 4;
    QSet<QString> named; // two variables become one by getting the same name: the first of them
    for (int row = 0; row < rows; ++row) {
        for (int i = 0; i < listLength; ++i) {
            const QString &variable = sistema.Interfaz(i, row::ramVariables + row);
            if (variable.isEmpty())
                break;
            const QString name = Longvariables::presenta(variable);
            if (named.contains(name))
                continue;
            named.insert(name);
            aliases.add(name, u"DAT"_s + hexadecimal(row * listLength + i, 2) + u'_');
        }
    }
}

void addFlagNames(const Sistema61 &sistema, AliasTable &aliases) {
    constexpr int rows = 4, groups = 4, bits = 8;
    for (const int firstRow : {row::flags, row::moreFlags}) {
        for (int row = firstRow; row < firstRow + rows; ++row) {
            for (int group = 0; group < groups; ++group) {
                const int byteCell = group * (1 + bits);
                const QString &byte = sistema.Interfaz(byteCell, row);
                if (byte.isEmpty())
                    return;
                const QString real = Aliastoreal(aliases, byte).text;
                for (int bit = 0; bit < bits; ++bit)
                    if (const QString &name = sistema.Interfaz(byteCell + 1 + bit, row);
                        !name.isEmpty())
                        aliases.add(name, decimal(bit) + u',' + real);
            }
        }
    }
}

void addRomTableNames(const Sistema61 &sistema, AliasTable &aliases) {
    const auto addRows = [&](int firstRow, int count) {
        for (int row = firstRow; row < firstRow + count; ++row) {
            const QString &table = sistema.Interfaz(0, row);
            if (!table.isEmpty())
                aliases.add(table.left(table.indexOf(u':')),
                            flashLabel(sistema, u"TABLA"_s + zeroPadded(row, 2) + u'_'));
        }
    };
    addRows(row::romTables, 16);
    addRows(row::moreRomTables, 8);
}

void addSequenceNames(const Sistema61 &sistema, AliasTable &aliases) {
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
        if (const QString &name = sequenceName(sistema, sequence); !name.isEmpty())
            aliases.addBracketed(name, decimal(countingSequence(sistema, sequence)) + u','
                                           + stateFormOf(sistema, sequence));
}

void addStateNames(const Sistema61 &sistema, AliasTable &aliases) {
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence) {
        const QString &name = sequenceName(sistema, sequence);
        if (name.isEmpty())
            return;
        const QString real = Aliastoreal(aliases, u'[' + name + u']').text;
        const QString base = decimal(countingSequence(sistema, sequence));
        const QString form = right(real, 1);
        for (int state = 0; state < segment::statesPerSequence; ++state) {
            const QString &stateName = sistema.Interface(state, sequence);
            if (stateName.isEmpty())
                break;
            const QString code = zeroPadded(segment::firstState(sequence) + state, 3);
            // Long registers hold the place of the state's code, short ones its place in a table.
            QString value = u"{((STD%1_ - ROMET%2_) / 2) | $40}"_s;
            if (form == u"R")
                value = u"{(EST%1_ - ROMES%2_) | $4000}"_s;
            else if (form == u"S" || form == u"C")
                value = u"{EST%1_ - ROMES%2_}"_s;
            aliases.add(stateName, value.arg(code, base));
        }
    }
}

void addRoutineNames(const Sistema61 &sistema, AliasTable &aliases) {
    constexpr int groups = 3, routinesPerGroup = segment::routineCount / groups;
    for (int routine = 0; routine < routinesPerGroup; ++routine) {
        bool named = false;
        for (int group = 0; group < groups; ++group) {
            const int number = group * routinesPerGroup + routine;
            const QString &name = sistema[routineName(number)];
            if (name.isEmpty())
                continue;
            named = true;
            aliases.add(name, u"RUT%1_"_s.arg(segment::routines + number));
        }
        if (!named)
            return;
    }
}

void addModuleNames(const Sistema61 &sistema, AliasTable &aliases) {
    for (int module = 0; module < segment::moduleCount; ++module) {
        const QString &name = sistema[moduleName(module)];
        if (name.isEmpty())
            return;
        aliases.add(name, u"RUT%1_"_s.arg(segment::module(module)));
    }
}

void addDefinitionNames(const Sistema61 &sistema, AliasTable &aliases) {
    for (const int row : {row::definitions, row::definitions + 2})
        addValues(sistema, aliases, row, listLength, u'<', u'>');
}

void addConstantNames(const Sistema61 &sistema, AliasTable &aliases) {
    constexpr int constants = listLength + 1; // the cell behind each list counts too
    const auto addRows = [&](int firstRow) {
        for (const int row : {firstRow, firstRow + 2})
            addValues(sistema, aliases, row, constants, u'(', u')');
    };
    addRows(row::constants);
    if (!sistema[cell::lastConstant].isEmpty())
        addRows(row::moreConstants);
}

void addRamVectorNames(const Sistema61 &sistema, AliasTable &aliases) {
    const QString flashBuffer = u"__BUFFER_FLASH__"_s;
    constexpr int lists = 2;
    for (int i = 0; i < lists * listLength; ++i) {
        const int row = row::ramVectors + i / listLength * 2;
        const QString &name = sistema.Interfaz(i % listLength, row);
        if (name.isEmpty())
            return;
        addVector(aliases, name,
                  name == flashBuffer ? u"BUFFLA_"_s : u"BUF"_s + hexadecimal(i, 2) + u'_',
                  wholeNumber(sistema.Interfaz(i % listLength, row + 1)));
        if (name == flashBuffer) // the last one
            return;
    }
}

void addValueNames(const Sistema61 &sistema, AliasTable &aliases) {
    addConstantNames(sistema, aliases);
    addRamVectorNames(sistema, aliases);
    addFlashVectorNames(sistema, aliases);
}

QString valuesAsNumbers(const AliasTable &aliases, const QString &values) {
    QStringList numbers = values.split(u',');
    for (QString &value : numbers) {
        value = trim(value);
        if (const QString real = Aliastoreal(aliases, value).text; isNumber(real))
            value = real;
    }
    return numbers.join(u',');
}
