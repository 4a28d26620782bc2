#include "model/program/clipboard.h"
#include "model/program/segments_under_test.h"
#include "model/program/ubicacion61.h"
#include "model/program/undo_ring.h"
#include "platform/folders.h"
#include "platform/whole_file.h"
#include "support/blocks.h"
#include "support/printers.h"
#include "support/scripted_prompts.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

/// Two tasks, with the blocks A to C and D to F.
class ClipboardTest : public testing::Test {
protected:
    ClipboardTest() {
        programa.Tarea = task;
        for (char16_t name = u'A'; name <= u'F'; ++name)
            addBlock(programa, name < u'D' ? task : nextTask, {.comment = QChar(name)});
    }

    void select(int first, int last) {
        ubicacion.Inisel = first;
        ubicacion.Finsel = last;
    }
    bool paste(int segment, int row) {
        programa.Tarea = segment;
        ubicacion.Puntero = row;
        return clipboard.paste(programa, ubicacion, undo, {});
    }
    /// The blocks of both tasks: "ABC DEF".
    QString blocks() const {
        QString all;
        for (int row = 1; row <= programa.Cantidadmain(); ++row) {
            if (row == programa.Mapa(Programa61::FirstRow, nextTask))
                all += u' ';
            all += programa.Main(Programa61::RowComment, row);
        }
        return all;
    }

    QTemporaryDir folder;
    Folders folders{folder.path()};
    ScriptedPrompts prompts;
    Programa61 programa;
    Ubicacion61 ubicacion;
    UndoRing undo;
    Clipboard clipboard{folders, prompts};
};

TEST_F(ClipboardTest, RowsAreCutAndPastedAndBothCanBeUndone) {
    select(1, 2);
    EXPECT_TRUE(clipboard.cut(programa, ubicacion, undo, {}));
    EXPECT_EQ(blocks(), u"C DEF");
    EXPECT_EQ(ubicacion.Inisel, 0);
    EXPECT_TRUE(paste(nextTask, 3));
    EXPECT_EQ(blocks(), u"C DABEF");
    Deshacer(programa, undo);
    Deshacer(programa, undo);
    EXPECT_EQ(blocks(), u"ABC DEF");
}

TEST_F(ClipboardTest, NothingIsCopiedWithoutASelectionInTheSegment) {
    select(2, 2);
    ASSERT_TRUE(clipboard.copy(programa, ubicacion));
    for (const auto &[first, last] : {std::pair{0, 0}, {4, 4}, {3, 4}, {3, 0}}) {
        select(first, last);
        EXPECT_FALSE(clipboard.copy(programa, ubicacion));
        EXPECT_FALSE(clipboard.cut(programa, ubicacion, undo, {}));
    }
    EXPECT_EQ(clipboard.Longclip(), 1);
    EXPECT_TRUE(undo.empty());
}

TEST_F(ClipboardTest, ASelectionInAnotherSegmentIsNoPlaceToPasteAt) {
    select(1, 1);
    clipboard.copy(programa, ubicacion);
    EXPECT_TRUE(paste(nextTask, 5));
    EXPECT_EQ(blocks(), u"ABC DEFA");
}

TEST_F(ClipboardTest, APasteThatDoesNotFitChangesNothing) {
    EXPECT_FALSE(paste(task, 1)) << "Nothing was copied";
    while (programa.Cantidadmain() < Programa61::Entradas - 2)
        addBlock(programa, nextTask, {});
    select(1, 2);
    clipboard.copy(programa, ubicacion);
    const Programa61 before = programa;
    EXPECT_FALSE(paste(task, 1));
    EXPECT_EQ(programa, before);
    EXPECT_TRUE(undo.empty());
}

TEST_F(ClipboardTest, AnotherProgramImportsAllRows) {
    constexpr int rows = 300;
    while (programa.Mapa(Programa61::LastRow, task) < rows)
        addBlock(programa, task, {.comment = u"é;"_s});
    select(1, rows);
    clipboard.copy(programa, ubicacion);

    Programa61 other;
    Ubicacion61 cursor;
    Clipboard empty(folders, prompts);
    empty.load();
    EXPECT_TRUE(empty.paste(other, cursor, undo, {}));
    ASSERT_EQ(other.Cantidadmain(), rows);
    for (const int row : {1, 2, rows})
        EXPECT_EQ(other.Main(Programa61::RowComment, row),
                  programa.Main(Programa61::RowComment, row));
}

/// There a variable may be longer than its namesake.
TEST_F(ClipboardTest, AnotherRunLearnsWhatTheBlocksWorkedWith) {
    constexpr Cell variable{0, row::ramVariables};
    clipboard.origin.emplace().set(variable, u"2: TOTAL"_s);
    programa.Devices = u"[[ESCALA]]\r\n        INCA\r\n[[FIN_DISPOSITIVOS]]\r\n"_s;
    clipboard.originProgram = programa;
    select(1, 1);
    clipboard.copy(programa, ubicacion);
    Clipboard other(folders, prompts);
    other.load();
    ASSERT_TRUE(other.origin);
    EXPECT_EQ((*other.origin)[variable], u"2: TOTAL");
    EXPECT_EQ(other.originProgram.Arrmapa(), programa.Arrmapa());
    EXPECT_EQ(other.originProgram.Arrmain(), programa.Arrmain());
    EXPECT_EQ(other.originProgram.Devices, programa.Devices);

    clipboard.origin.reset();
    select(2, 2);
    clipboard.copy(programa, ubicacion);
    other.load();
    EXPECT_FALSE(other.origin) << "it is that of other blocks";
}

TEST_F(ClipboardTest, TheFileAnnouncesItsRows) {
    select(2, 2);
    clipboard.copy(programa, ubicacion);
    const QByteArray row = QByteArray(28, '\t') + "B\t\r\n";
    EXPECT_EQ(readFile(folder.filePath(u"Clipper.txt"_s)), "ZvdClipper=0001\r\n" + row + "\r\n");

    const struct {
        QByteArray text;
        int rows;
    } files[] = {
        {"ZvdClipper=0002\r\n" + row + row + "\r\n", 2},
        {"Clipper=0003\r\n" + row + row + row, 2}, // Not ours: what is here stays.
        {"ZvdClipper=9999\r\n" + row + "\r\n", 1},
        {"ZvdClipper=0000\r\n" + row + "\r\n", 0},
        {"ZvdClipper=", 0},
    };
    for (const auto &[text, rows] : files) {
        ASSERT_TRUE(writeFile(folder.filePath(u"Clipper.txt"_s), text));
        clipboard.load();
        EXPECT_EQ(clipboard.paste(programa, ubicacion, undo, {}), rows > 0);
        EXPECT_EQ(clipboard.Longclip(), rows) << text.constData();
    }
}

} // namespace
