#include "drawing/palette.h"
#include "files/text_file.h"
#include "menus/tree_menu.h"
#include "platform/settings.h"
#include "shell/frmvideo.h"
#include "shell/mdifrmppal61.h"
#include "support/controls.h"
#include "support/dialog_driver.h"
#include "support/printers.h"
#include "widgets/movie_view.h"

#include <QAction>
#include <QSlider>
#include <QTest>
#include <QToolButton>

#include <gmock/gmock.h>

namespace {

/// One dot, which is black, white and black again, for a hundredth of a second each.
QByteArray blinkingDot() {
    const QByteArray frame = "21f9040001000000 2c000000000100010000 0202";
    return "GIF89a"
           + QByteArray::fromHex("01000100800000 000000ffffff" + frame + "440100" + frame + "4c0100"
                                 + frame + "440100 3b");
}

class TutorialPlayer : public testing::Test, protected TestWorkbench {
protected:
    TutorialPlayer() { QDir(folder.path()).mkpath(u"Tutoriales"_s); }

    QString put(const QString &name, const QByteArray &bytes) {
        const QString path = folder.filePath(u"Tutoriales/"_s + name);
        EXPECT_TRUE(writeFile(path, bytes));
        return path;
    }
    void askForTutorial() { control<QAction>(window, u"Tutorial"_s).trigger(); }
    void openDot() {
        prompts.reply(put(u"Un punto.v2.gif"_s, blinkingDot()));
        askForTutorial();
    }
    QToolButton &button(int index) {
        return control<QToolButton>(player, u"Commandvid_%1"_s.arg(index));
    }
    QColor dot() {
        return movie.grab().toImage().pixelColor((movie.width() - 1) / 2, (movie.height() - 1) / 2);
    }

    MDIfrmPpal61 window{workbench};
    frmVideo &player = control<frmVideo>(window, u"frmVideo"_s);
    MovieView &movie = control<MovieView>(player, u"Pelicula"_s);
    QSlider &slider = control<QSlider>(player, u"Slidervid"_s);
};

TEST_F(TutorialPlayer, ShowsTheTutorialOfWhatTheUserDidLast) {
    openSample(*this);
    for (const QString &name : {u"copia.gif"_s, u"salidas.gif"_s, u"tareas.gif"_s})
        put(name, blinkingDot());
    put(u"Indice.Txt"_s,
        "[DEV_555] otra.gif\r\nnota [DEV_55]=COPIA.gif\r\n[WIZ_SALIDAS] salidas.gif\r\n"
        "[TRE_U] tareas.gif\r\n");

    workbench.componentes.Grupo = 3;
    selectIcon(workbench, 7);
    askForTutorial();
    EXPECT_EQ(player.windowTitle(), u"Tutorial de copia"_s);
    emit workbench.servicios.openDialog(u"SALIDAS"_s);
    askForTutorial();
    EXPECT_EQ(player.windowTitle(), u"Tutorial de salidas"_s);
    prompts.reply(QStringList{u"Ver Tutoriales ..."_s});
    Activar_Tipoproparbol(workbench, u"U"_s);
    EXPECT_EQ(player.windowTitle(), u"Tutorial de tareas"_s);
    EXPECT_TRUE(player.isVisible());
}

TEST_F(TutorialPlayer, PlaysEveryTutorialThatIsDelivered) {
    openSample(*this);
    static const QRegularExpression entry(uR"(\[(\w*)\])"_s);
    const QString index = Recuperacadena(folder.filePath(u"Tutoriales/Indice.Txt"_s)).value();
    QSet<QString> titles;
    for (const QRegularExpressionMatch &key : entry.globalMatch(index)) {
        workbench.servicios.tutorialContext = key.captured(1);
        askForTutorial();
        titles.insert(player.windowTitle());
        EXPECT_GT(movie.frames(), 1) << key.captured();
    }
    EXPECT_EQ(titles.size(), QDir(folder.filePath(u"Tutoriales"_s), u"*.gif"_s).count());
}

TEST_F(TutorialPlayer, SaysWhatIsMissingAndStaysClosed) {
    const QString picker = u"Tutoriales Animados (*.gif)|*.gif"_s;
    const QString update = u"Pida la Actualización del Presente Tema"_s;
    const struct {
        QByteArray index;
        QString web;
        QStringList asked;
    } cases[]{
        {"[OTRO] a.gif\r\n", {}, {picker}},
        {"[TRE_U] ../fuera.gif\r\n", {}, {picker}},
        {"[TRE_U] \r\n", {}, {update, picker}},
        {"[TRE_U]\r\n", u"la.web"_s, {update + u" a la.web"_s, picker}},
        {"[TRE_U] a.gif\r\n", {}, {u"No se Encuentra el Tutorial Respectivo"_s}},
        {"[TRE_U] a.gif\r\n",
         u"la.web"_s,
         {u"Visite la.web para Descargar el Tutorial Respectivo"_s}},
    };
    put(u"../fuera.gif"_s, blinkingDot());
    workbench.servicios.tutorialContext = u"TRE_U"_s;
    for (const auto &[index, web, asked] : cases) {
        SCOPED_TRACE(index.toStdString());
        put(u"Indice.Txt"_s, index);
        storeSetting(settings, u"Zelvatronic Web"_s, web);
        prompts.asked.clear();
        for (const QString &question : asked)
            question == picker ? prompts.cancel() : prompts.reply(Prompts::Answer::Ok);
        askForTutorial();
        EXPECT_EQ(prompts.asked, asked);
        EXPECT_FALSE(player.isVisible());
    }
}

TEST_F(TutorialPlayer, RefusesAFileThatIsNoMovie) {
    prompts.reply(put(u"texto.gif"_s, "GIF89a nada")).reply(Prompts::Answer::Ok);
    askForTutorial();
    EXPECT_FALSE(player.isVisible());
}

TEST_F(TutorialPlayer, WaitsAtTheStartPlaysToTheEndAndGoesWhereTheSliderIs) {
    openDot();
    EXPECT_EQ(player.windowTitle(), u"Tutorial de Un punto.v2"_s);
    EXPECT_EQ(slider.maximum(), 3);
    EXPECT_FALSE(movie.isPlaying());

    button(0).click();
    ASSERT_TRUE(QTest::qWaitFor([&] { return slider.value() == 3; }, 60'000));
    EXPECT_FALSE(movie.isPlaying());
    EXPECT_EQ(dot(), Qt::black);
    slider.setValue(2);
    EXPECT_EQ(dot(), Qt::white);

    button(0).click();
    player.close();
    EXPECT_FALSE(movie.isPlaying());
}

TEST_F(TutorialPlayer, ShrinksOutOfTheWayAndComesBack) {
    openDot();
    button(0).click();
    button(3).click();
    EXPECT_FALSE(movie.isPlaying());
    EXPECT_EQ(button(3).text(), u"I"_s);
    player.resize(500, 500);
    EXPECT_EQ(player.size(), QSize(66, 66));
    button(3).click();
    EXPECT_EQ(button(3).text(), u"O"_s);
    EXPECT_GT(player.width(), 500);
}

} // namespace
