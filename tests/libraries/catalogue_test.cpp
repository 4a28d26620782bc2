#include "build/codegen/routine_index.h"
#include "build/codegen/routine_keys.h"
#include "libraries/firmware.h"
#include "model/program/device_forms.h"
#include "model/program/instruction_codes.h"
#include "model/program/placement.h"

#include <gtest/gtest.h>

namespace {

constexpr int firstKind = 2; ///< of an instruction code, from 0

/// The operands that a check box of the properties dialog changes, by the letter of the device's
/// class that offers them. With an enabler they stand one further.
const QMap<QChar, QList<int>> negations{
    {u'A', {0, 1, 2}}, {u'B', {0, 4}}, {u'H', {4}},    {u'C', {0}},    {u'E', {1}},
    {u'6', {1}},       {u'G', {0, 2}}, {u'R', {0, 2}}, {u'T', {0, 2}}, {u'I', {2}},
    {u'J', {0, 2}},    {u'2', {0, 2}}, {u'3', {0, 3}}, {u'P', {0, 2}}, {u'Z', {0, 1}},
    {u'X', {0}},       {u'N', {1}},    {u'@', {2}},    {u'1', {2}},    {u'7', {0, 1}},
    {u'L', {0}},       {u'U', {0, 1}}, {u'V', {1}},
};
const QMap<QChar, QList<int>> indirections{
    {u'B', {0, 3}}, {u'C', {0}}, {u'D', {0, 1}}, {u'E', {1}}, {u'G', {0, 2}}, {u'U', {0, 1}},
};

QChar negated(QChar kind) {
    constexpr QStringView plain = u"BFWOUKAbfwou", opposite = u"CGVRZÑJcgvrz";
    const qsizetype at = plain.indexOf(kind);
    return at < 0 ? kind : opposite[at];
}

/// The code with every choice of the boxes ticked.
QStringList withBoxes(const QStringList &codes, const QList<int> &operands,
                      QChar (*ticked)(QChar)) {
    QStringList all = codes;
    for (const int operand : operands)
        for (QString code : QStringList(all)) {
            code[firstKind + operand] = ticked(code[firstKind + operand]);
            all.append(code);
        }
    return all;
}

} // namespace

TEST(Catalogue, HoldsEveryDeviceAtItsNumber) {
    const Firmware firmware;
    const Componentes62 &catalogue = firmware.catalogue();
    constexpr int first = 32, pasteComponent = 176;
    for (int device = first; device < pasteComponent; ++device) {
        const QString code = catalogue.Device(Componentes62::Instruction, device);
        EXPECT_EQ(Buscadevice(code, {}), device) << code;
    }
    EXPECT_EQ(catalogue.Device(Componentes62::Instruction, pasteComponent), u"CPAAAANN_");
    for (int group = 2; group <= 10; ++group)
        EXPECT_EQ(catalogue.Cantidad(group), 16);
    EXPECT_EQ(catalogue.Cantidad(11), 1);
    // A program tells these two from each other by their size.
    EXPECT_EQ(catalogue.Device(Componentes62::Size, 163), u"83");
    EXPECT_EQ(catalogue.Device(Componentes62::Size, 165), u"B3");
}

/// A letter in the wrong place would offer the user a block that nothing can be built from.
TEST(Catalogue, EveryBoxOfTheDialogGivesABlockWithARoutine) {
    Firmware firmware;
    RoutineIndex routines;
    routines.read(firmware.bench.workbench.libraries.Recuperalibreria(
        Library::Routines, u"[COMPILADORES PRESENTES]"_s));
    for (int device = 32; device < 176; ++device) {
        const QString properties =
            firmware.catalogue().Device(Componentes62::PropertyClass, device);
        const QString plain = firmware.catalogue().Device(Componentes62::Instruction, device);
        QStringList codes = withBoxes({plain}, indirections.value(properties[2]),
                                      [](QChar kind) { return kind.toLower(); });
        codes = withBoxes(codes, negations.value(properties[1]), negated);
        if (properties[0] == u'h')
            for (const QString &code : QStringList(codes))
                for (const QChar enabler : u"BC"_s)
                    codes.append(code.first(firstKind) + enabler + code.sliced(firstKind, 5)
                                 + u'_');
        for (const QString &code : codes) {
            const auto hasRoutine = [&](QStringView firstOperand) {
                Argumentos arguments;
                fillKeys(arguments, code, firstOperand);
                return routines.find(arguments[argument::key]).has_value();
            };
            EXPECT_TRUE(hasRoutine({}) || hasRoutine(u"0BH")) << device << ' ' << code;
            EXPECT_NE(Buscadevice(code, {}), 0) << "the dialog would hide the box of " << code;
        }
    }
}

/// A block that was only placed builds, or says what the user still has to choose.
TEST(Catalogue, PlacedBlocksBuildOrAskForAChoice) {
    Firmware firmware;
    firmware.sistema.set(cell::temporaryBitPrefix, u"BIT"_s);
    firmware.sistema.set(cell::temporaryRegisterPrefix, u"REG"_s);
    constexpr int firstWithoutStructure = 48, pasteComponent = 176;
    for (int device = firstWithoutStructure; device < pasteComponent; ++device) {
        firmware.clear();
        firmware.programa.Tarea = 1;
        const int row = firmware.programa.Mapa(Programa61::LastRow, 1) + 1;
        EXPECT_TRUE(Pega(firmware.programa, firmware.sistema, firmware.catalogue(), device, row, 8)
                        .changed);
        const QString error = firmware.compile();
        SCOPED_TRACE(device);
        if (error.isEmpty())
            TestChip::withProgram(firmware.code());
        else
            EXPECT_TRUE(error.startsWith(u"ERROR: FALTA ")
                        || error.endsWith(u"CODIGO EN ESTA VERSION")
                        || error.contains(u" LA PILA HAY QUE ")) // both blocks, or none
                << error;
    }
}

TEST(Catalogue, KeepsAnEnablerThroughAllForms) {
    const Firmware firmware;
    constexpr int first = 32, pasteComponent = 176;
    for (int device = first; device < pasteComponent; ++device) {
        Componentes62 catalogue = firmware.catalogue();
        if (enablerOf(catalogue, device) != Enabler::Off)
            continue;
        switchEnabler(catalogue, device);
        for (int key = 1; key <= formKeys; ++key) {
            switchForm(catalogue, device, key);
            EXPECT_EQ(enablerOf(catalogue, device), Enabler::On) << device << ", key " << key;
        }
    }
}
