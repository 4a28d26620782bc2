#include "documents/document.h"
#include "project/import_list.h"
#include "shell/documents/writing_desk.h"
#include "workbench/program_edits.h"

#include <gtest/gtest.h>

namespace {

/// Keys of the project tree, or the types of documents that have none.
const QString kindsOfText[]{
    u"Y1"_s, u"Y2"_s, u"Y3"_s, u"M4"_s, documentType::comments, documentType::components};

struct WayOut {
    const char *name;
    void (*take)(WritingDesk &);
};

const WayOut waysOut[]{
    {"AnotherWindow", [](WritingDesk &user) { user.activate(u"frmTarea"_s); }},
    {"AnotherDocument", [](WritingDesk &user) { user.goTo(u"Y5"_s); }},
    {"AnotherStep", [](WritingDesk &user) { user.goTo(u"M1"_s); }},
    {"Closing", [](WritingDesk &user) { user.area.currentSubWindow()->close(); }},
    {"Building", [](WritingDesk &user) { Generarcodhex(user.workbench); }},
    {"Importing",
     [](WritingDesk &user) {
         Import import{
             .other = {},
             .rows = {{.kind = ImportRow::Kind::Documentation, .mode = ImportMode::Adiciona}}};
         import.other.documentacion = RichText(u"importado"_s);
         pasteImport(user.workbench, import);
         user.area.Cierraventanas();
         EXPECT_GT(user.workbench.open.documentacion.find(u"importado"), 0);
     }},
    {"Saving", [](WritingDesk &user) { user.run(u"Save"_s); }},
    {"AnotherProgram",
     [](WritingDesk &user) {
         const QString other = user.folder.filePath(u"otro.Zvd"_s);
         ASSERT_TRUE(QFile::copy(user.path, other));
         user.prompts.reply(Prompts::Answer::Yes);
         ASSERT_TRUE(Abrirprograma(user.workbench, other));
         QApplication::processEvents();
         EXPECT_LT(user.workbench.open.documentacion.find(u"tecleado"), 0);
         EXPECT_FALSE((user.programa.Rutinas + user.programa.Devices).contains(u"tecleado"));
     }},
    {"EndOfTheRun",
     [](WritingDesk &user) {
         user.prompts.reply(Prompts::Answer::Yes);
         user.run(u"Salir"_s);
         user.path = user.workbench.servicios.path; // it has moved to the folder of the programs
     }},
};

class NothingTypedIsLost : public testing::TestWithParam<WayOut> {};

/// The user types, looks at a sheet, comes back and types on.
TEST_P(NothingTypedIsLost, InAnyKindOfText) {
    for (const QString &kind : kindsOfText) {
        SCOPED_TRACE(kind.toStdString());
        WritingDesk user;
        if (kind.size() == 2)
            user.goTo(kind);
        else
            showDocument(user.workbench, kind);
        const QString window = user.area.activeChild()->objectName();
        user.type(u";tec"_s);
        user.activate(u"frmTarea"_s);
        user.run(u"Save"_s);
        user.activate(window);
        user.type(u"leado"_s);

        GetParam().take(user);
        // What has reached the program must not need the window any more.
        QObject::disconnect(&user.workbench.servicios, &Servicios61::aboutToRead, nullptr, nullptr);
        if (user.workbench.servicios.path == user.path && hasChanges(user.workbench))
            Guardarprograma(user.workbench, Save::Here);
        EXPECT_EQ(readFile(user.path).value().count(";tecleado"), 1);
    }
}

INSTANTIATE_TEST_SUITE_P(By, NothingTypedIsLost, testing::ValuesIn(waysOut),
                         [](const auto &way) { return way.param.name; });

} // namespace
