#include "files/text_file.h"
#include "model/configuration/sistema61.h"
#include "model/program/editable_devices.h"
#include "model/program/programa61.h"
#include "platform/folders.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <QFile>
#include <QSettings>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

const QString ending = u"[[FIN_DISPOSITIVOS]]\r\n"_s;

QString devices(int from, int to) {
    QString text;
    for (int i = from; i <= to; ++i)
        text += u"[[D%1]]\r\n\tLDA\t#%1\r\n"_s.arg(i);
    return text;
}

class EditableDevicesTest : public testing::Test {
protected:
    EditableDevicesTest() { programa.Devices = devices(1, 2) + ending; }

    /// Chooses this library, and this row of the list.
    bool choose(const QString &library, int row) {
        ScriptedPrompts quiet;
        const QString path = folder.filePath(u"mine.Zvq"_s);
        EXPECT_TRUE(Guardacadena(path, library, quiet));
        prompts.reply(path).reply(row);
        return Asignaeditables(programa, programa.Devices, folders, settings, prompts);
    }
    QString library() const {
        return Recuperacadena(folder.filePath(u"mine.Zvq"_s)).value_or(QString());
    }

    QTemporaryDir folder;
    Folders folders{folder.path()};
    QSettings settings{folder.filePath(u"settings.ini"_s), QSettings::IniFormat};
    ScriptedPrompts prompts;
    Sistema61 sistema;
    Programa61 programa;
};

enum { UpdateLibrary, AddAll, SaveChanges, DropChanges, FirstDevice };

TEST_F(EditableDevicesTest, ANameMeansATitleLineAndNothingElse) {
    const QString text =
        u"[[A]]\r\n\tJSR\tB_ ; [[B]]\r\n[[ B ]] ;note\r\n\tRTS\r\n"_s + ending + u"[[C]]\r\n"_s;
    EXPECT_EQ(findDevice(text, u"A"_s), u"[[A]]\r\n\tJSR\tB_ ; [[B]]\r\n");
    for (const QString &name : {u"B"_s, u" B"_s, u"[[B]]"_s, u"[[ B ]] ;note"_s})
        EXPECT_EQ(findDevice(text, name), u"[[ B ]] ;note\r\n\tRTS\r\n") << name;
    for (const QString &name : {u"JSR"_s, u"C"_s, u"FIN_DISPOSITIVOS"_s, u""_s})
        EXPECT_EQ(findDevice(text, name), u"") << name;
}

TEST_F(EditableDevicesTest, TheFirstOnesArePublished) {
    programa.Devices = devices(1, 70);
    Dispositivosvariables(programa, sistema, folders, prompts);
    EXPECT_TRUE(programa.Devices.endsWith(u"\r\n"_s + ending));
    EXPECT_EQ(sistema.Interfaz(31, row::editableComponents), u"[[D32]]");
    EXPECT_EQ(sistema.Interfaz(31, row::editableComponents + 1), u"[[D64]]");
    programa.Devices = devices(1, 1) + ending;
    Dispositivosvariables(programa, sistema, folders, prompts);
    EXPECT_EQ(sistema.Interfaz(0, row::editableComponents), u"[[D1]]");
    EXPECT_EQ(sistema.Interfaz(1, row::editableComponents), u"");
}

TEST_F(EditableDevicesTest, MissingOnesAreAddedBeforeTheEnd) {
    programa.marks = {};
    const QString added = u"XXXXXXXX\r\n"_s + devices(2, 70);
    const QString misplaced = u"\r\n[[OTRO]]\r\n\tNOP\r\n"_s;
    programa.Devices += misplaced;
    Pegaeditables(programa, added);
    EXPECT_EQ(programa.Devices, devices(1, 70) + ending + misplaced) << "the user's work stays";
    EXPECT_EQ(programa.marks, (Marks{true, true, true}));

    programa.Devices = devices(1, 2);
    Pegaeditables(programa, added);
    EXPECT_EQ(programa.Devices,
              devices(1, 70) + ending
                  + u"\r\n;Argumentos [<ARGx>] ;Tipo_de_Archivos[<TIPx>] ;Etiquetas[<LBLx>]\r\n"
                    ";Dato_Puertos [<PRTx>];Direccion_Puertos [<DDRx>]\r\n"_s);
}

TEST_F(EditableDevicesTest, ALibraryGivesAndTakes) {
    EXPECT_TRUE(choose(devices(2, 4) + ending, FirstDevice + 2));
    EXPECT_NE(findDevice(programa.Devices, u"D4"_s), u"");
    EXPECT_EQ(findDevice(programa.Devices, u"D3"_s), u"");

    EXPECT_TRUE(choose(devices(5, 6) + ending, UpdateLibrary));
    for (const QString &name : {u"D1"_s, u"D2"_s, u"D4"_s, u"D5"_s, u"D6"_s})
        EXPECT_NE(findDevice(library(), name), u"") << name;
    EXPECT_EQ(findDevice(programa.Devices, u"D5"_s), u"");

    // Other editors end lines with LF alone, and the code of a block begins behind its first line.
    EXPECT_TRUE(choose(devices(7, 8).remove(u'\r'), AddAll));
    EXPECT_EQ(findDevice(programa.Devices, u"D7"_s), devices(7, 7));
}

TEST_F(EditableDevicesTest, ThoseThatDifferStayAndAreNamed) {
    const QString other = u"[[D2]]\r\n\tCLRA\r\n"_s;
    for (const int row : {int(UpdateLibrary), int(AddAll), int(FirstDevice)}) {
        prompts.asked.clear();
        programa.Devices = devices(1, 2) + ending;
        ASSERT_TRUE(Guardacadena(folder.filePath(u"mine.Zvq"_s), other + devices(1, 1), prompts));
        prompts.reply(folder.filePath(u"mine.Zvq"_s)).reply(row).reply(Prompts::Answer::Ok);
        EXPECT_TRUE(Asignaeditables(programa, programa.Devices, folders, settings, prompts));
        EXPECT_TRUE(prompts.asked.last().endsWith(u":\n[[D2]]"));
        EXPECT_EQ(findDevice(library(), u"D2"_s), other);
        EXPECT_EQ(findDevice(programa.Devices, u"D2"_s), devices(2, 2));
    }
}

TEST_F(EditableDevicesTest, WhatIsBeingTypedIsLostOnlyWhenDropped) {
    const QString path = folder.filePath(u"mine.Zvq"_s);
    ASSERT_TRUE(Guardacadena(path, devices(9, 9) + ending, prompts));
    const QString before = programa.Devices, typed = devices(1, 3) + ending;
    prompts.reply(path).reply(DropChanges).reply(path).reply(FirstDevice);
    Asignaeditables(programa, typed, folders, settings, prompts);
    EXPECT_EQ(programa.Devices, before);
    Asignaeditables(programa, typed, folders, settings, prompts);
    EXPECT_TRUE(programa.Devices.startsWith(devices(1, 3) + devices(9, 9)));
}

TEST_F(EditableDevicesTest, AFileOfAnotherKindIsNoLibrary) {
    const QString path = folder.filePath(u"program.Zvd"_s);
    ASSERT_TRUE(Guardacadena(path, devices(1, 1) + ending, prompts));
    prompts.reply(path).reply(Prompts::Answer::Ok);
    EXPECT_FALSE(Asignaeditables(programa, devices(2, 2), folders, settings, prompts));
    EXPECT_EQ(findDevice(Recuperacadena(path).value_or(QString()), u"D2"_s), u"");
}

TEST_F(EditableDevicesTest, ALibraryThatCannotBeReadIsNotWritten) {
    const QString missing = folder.filePath(u"none.Zvq"_s), before = programa.Devices;
    prompts.cancel().reply(missing).reply(Prompts::Answer::Ok);
    EXPECT_FALSE(Asignaeditables(programa, {}, folders, settings, prompts));
    EXPECT_FALSE(Asignaeditables(programa, {}, folders, settings, prompts));
    EXPECT_FALSE(QFile::exists(missing));
    EXPECT_EQ(programa.Devices, before);
}

} // namespace
