#include "components/component_work.h"
#include "editor/dialog/frmdialog61.h"
#include "support/controls.h"
#include "support/dialog_driver.h"
#include "support/every_row_dialog.h"
#include "support/pictures.h"
#include "support/printers.h"

#include <QAbstractButton>
#include <QAccessible>
#include <QApplication>
#include <QLabel>
#include <QRadioButton>
#include <QScreen>
#include <QScrollArea>
#include <QTabWidget>
#include <QTest>

// Every page of every dialog of the table, in a small font and in a large one. With ZVD_PICTURES
// naming a folder, a picture of each is left there.

namespace {

/// What a dialog needs so that it opens, or so that it shows all its pages.
const QHash<QString, void (*)(TestWorkbench &)> preparations = {
    {u"OBJPROPIEDADES"_s,
     [](TestWorkbench &bench) {
         bench.workbench.component->file.Configobjetos[0] = {.kind = recordKind::flag,
                                                             .value = u"LISTO"_s};
     }},
    {u"AJUSTES"_s,
     [](TestWorkbench &bench) {
         bench.workbench.open.sistema.Interfaz(1, row::adjustments, u"<KV:01031>Velocidad"_s);
     }},
    {u"ANALOGO"_s,
     [](TestWorkbench &bench) {
         bench.workbench.open.sistema.Interfaz(0, row::converter, u"TEMPERATURA"_s);
     }},
    {u"PROPIEDAD"_s,
     [](TestWorkbench &bench) {
         bench.workbench.cursor.Puntero = bench.workbench.open.programa.Cantidadmain();
     }},
    {u"FILAS"_s,
     [](TestWorkbench &bench) { bench.workbench.open.sistema.set(cell::serialDuplex, u"1"_s); }},
};

QList<DialogEntry> everyCode() {
    return dialogCodes() << EveryRowDialog::codes().first();
}

QList<QWidget *> shownParts(const QWidget &window) {
    QList<QWidget *> parts = window.findChildren<QWidget *>();
    parts.removeIf([](const QWidget *part) { return !part->isVisible(); });
    return parts;
}

QString describePart(const QWidget &part) {
    return part.objectName() + u' ' + part.property("text").toString();
}

void expectNothingCutOrCovered(const QWidget &window) {
    const QList<QWidget *> parts = shownParts(window);
    for (const QWidget *part : parts) {
        const bool captioned = qobject_cast<const QLabel *>(part)

                               || part->inherits("QPushButton") || part->inherits("QCheckBox")
                               || part->inherits("QRadioButton");
        if (!captioned && !part->objectName().contains(u"dlg_"))
            continue;
        const QSize needed = part->minimumSizeHint();
        EXPECT_TRUE(part->width() >= needed.width() && part->height() >= needed.height()
                    && part->parentWidget()->rect().contains(part->geometry()))
            << "cut: " << describePart(*part);
        for (const QWidget *other : parts)
            EXPECT_FALSE(other != part && other->parent() == part->parent()
                         && other->geometry().intersects(part->geometry()))
                << describePart(*part) << " covers " << describePart(*other);
    }
}

/// The Tab key visits every control that can be worked, as they are described, and each has a name.
void expectSpokenInOrder(frmDialog61 &window, const DialogPage &page) {
    QStringList described;
    for (const DialogPage::Frame &frame : page.frames)
        for (const Control &control : frame.controls)
            if (control.isEnabled && control.kind != Tipocontrol::LBL)
                described.append(control.name());
    for (const Control &command : page.commands)
        if (command.isEnabled)
            described.append(command.name());
    EXPECT_EQ(QStringList(described).removeDuplicates(), 0) << "two controls share an index";
    described << u"OKButtondlg"_s << u"CancelButtondlg"_s;

    QStringList visited;
    QWidget *const last = &control<QWidget>(window, u"CancelButtondlg"_s);
    for (QWidget *stop = last->nextInFocusChain();; stop = stop->nextInFocusChain()) {
        if (stop->isVisible() && stop->isEnabled() && stop->focusPolicy() & Qt::TabFocus
            && !stop->focusProxy()) {
            EXPECT_NE(QAccessible::queryAccessibleInterface(stop)->text(QAccessible::Name),
                      QString())
                << describePart(*stop);
            for (const QWidget *named : {stop, stop->parentWidget()})
                if (described.contains(named->objectName())
                    && !visited.endsWith(named->objectName()))
                    visited.append(named->objectName());
        }
        if (stop == last)
            break;
    }
    EXPECT_EQ(visited, described);
}

class EveryDialog : public testing::TestWithParam<int> {
protected:
    EveryDialog() {
        QFont font = m_usual;
        font.setPointSize(GetParam());
        QApplication::setFont(font);
    }
    ~EveryDialog() override { QApplication::setFont(m_usual); }

private:
    QFont m_usual = QApplication::font();
};

TEST_P(EveryDialog, IsTidyOnEveryPage) {
    for (const DialogEntry &row : everyCode()) {
        TestWorkbench bench;
        openSample(bench);
        if (const auto prepare = preparations.value(row.code))
            prepare(bench);
        frmDialog61 window(bench.workbench, everyCode(), nullptr);
        ASSERT_TRUE(window.mobjDialogo.Abredialogo(row.code))
            << row.code << " needs a row in `preparations`";
        auto &tabs = control<QTabWidget>(window, u"TabStripdlg"_s);
        for (int page = 0; page < tabs.count(); ++page) {
            const QString name = u"%1_%2_%3pt"_s.arg(row.code).arg(page).arg(GetParam());
            SCOPED_TRACE(name.toStdString());
            tabs.setCurrentIndex(page);
            QApplication::processEvents();
            EXPECT_TRUE(window.screen()->availableGeometry().contains(window.geometry()));
            expectNothingCutOrCovered(window);
            expectSpokenInOrder(window, window.mobjDialogo.pages()[size_t(page)]);
            leavePicture(window.grab().toImage(), name);
        }
    }
}

TEST_P(EveryDialog, HasItsOwnSizeWhateverWasOpenBefore) {
    TestWorkbench bench;
    openSample(bench);
    frmDialog61 window(bench.workbench, dialogCodes(), nullptr);
    QList<QSize> sizes;
    for (const QString &code : {u"NUEVO"_s, u"BANDERAS"_s, u"NUEVO"_s}) {
        window.mobjDialogo.Abredialogo(code);
        QApplication::processEvents();
        sizes.append(window.size());
        window.reject();
    }
    EXPECT_TRUE(sizes.first() == sizes.last());
}

TEST(DialogOptions, AnArrowChoosesTheNextOne) {
    TestWorkbench bench;
    openSample(bench);
    frmDialog61 window(bench.workbench, dialogCodes(), nullptr);
    window.mobjDialogo.Abredialogo(u"NUEVO"_s);
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    const auto options = window.findChildren<QRadioButton *>();
    for (const auto &[key, chosen] :
         {std::pair{Qt::Key_Down, 1}, {Qt::Key_Down, 2}, {Qt::Key_Up, 1}}) {
        QTest::keyClick(window.focusWidget(), key);
        for (int option = 0; option < options.size(); ++option)
            EXPECT_EQ(options[option]->isChecked(), option == chosen);
    }
}

INSTANTIATE_TEST_SUITE_P(Points, EveryDialog, testing::Values(9, 12));

} // namespace
