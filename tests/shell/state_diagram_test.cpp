#include "dialogs/operands/state_menus.h"
#include "menus/tree_menu.h"
#include "project/user_folders.h"
#include "shell/child_area.h"
#include "shell/mdifrmppal61.h"
#include "support/controls.h"
#include "support/printers.h"
#include "support/test_workbench.h"
#include "workbench/commands.h"
#include "workbench/navigation.h"

#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QMdiSubWindow>

namespace {

/// The main window with the sample of the traffic light.
struct StateDiagram : testing::Test, TestWorkbench {
    void SetUp() override {
        ASSERT_EQ(fillProgramFolder(folder.path(), QStringLiteral(ZVD_DATA)), QString());
        Distribuir(workbench.folders, documents.path(), workbench.servicios, settings);
        ASSERT_TRUE(Abrirprograma(
            workbench, documents.filePath(u"Zelvatronic/Zvd/05_Semaforo_peatonal.Zvd"_s)));
        window.resize(1400, 900);
        window.show();
    }

    QMdiSubWindow &open() {
        Seleccionamenu(workbench, u"SA2"_s);
        up.trigger();
        return *control<ChildArea>(window, u"Ventanas"_s).currentSubWindow();
    }
    QString drawn() { return control<QWidget>(window, u"Picturewiz"_s).accessibleDescription(); }

    QTemporaryDir documents;
    MDIfrmPpal61 window{workbench};
    QAction &up = control<QAction>(window, u"Up"_s);
};

} // namespace

TEST_F(StateDiagram, ShowsTheSequenceOfTheStateAndFollowsTheTreesMenu) {
    Seleccionamenu(workbench, u"U1"_s);
    EXPECT_FALSE(up.isEnabled());
    open();
    EXPECT_EQ(drawn(), u"00 Carros ->01; 01 Precaucion ->02; 02 Peatones ->03; 03 Despeje ->00"_s);

    prompts.reply(QStringList{u"Renombrar Estado ..."_s}).reply(u"cruzan"_s);
    Activar_Tipoproparbol(workbench, u"SA3"_s);
    EXPECT_EQ(drawn(), u"00 Carros ->01; 01 Precaucion ->02; 02 Cruzan ->03; 03 Despeje ->00"_s);

    control<QAction>(window, u"Copiarimagen"_s).trigger();
    EXPECT_FALSE(QApplication::clipboard()->image().isNull());
}

TEST_F(StateDiagram, NamesANewStateThatNothingLeadsToYet) {
    open();
    prompts.reply(u"falla"_s);
    addState(workbench, 0);
    EXPECT_TRUE(drawn().endsWith(u"->00; Sin camino desde el estado inicial: 04 Falla"))
        << drawn().toStdString();
}

TEST_F(StateDiagram, KeepsItsButtonDownUntilItClosesAndComesBackInItsPlace) {
    const QRect place(30, 40, 300, 350);
    QMdiSubWindow &frame = open();
    EXPECT_EQ(&open(), &frame);
    EXPECT_TRUE(up.isChecked());

    frame.setGeometry(place);
    frame.close();
    EXPECT_FALSE(up.isChecked());
    EXPECT_EQ(workbench.servicios.Menuactual, u"SA2"_s);
    EXPECT_EQ(open().geometry(), place);
}
