#include "shell/frmvideo.h"

#include "files/text_file.h"
#include "project/tutorial_index.h"
#include "widgets/movie_view.h"
#include "widgets/twips.h"
#include "widgets/window_size.h"
#include "workbench/workbench.h"

#include <QBoxLayout>
#include <QFile>
#include <QScreen>
#include <QSlider>
#include <QToolButton>

namespace {

constexpr QSize smallestPlayer(pixels(1000), pixels(1000));
constexpr QSize firstPlayer(pixels(11565), pixels(8715));
constexpr QSize largestPlayer(pixels(12100), pixels(9100));

} // namespace

frmVideo::frmVideo(Workbench &workbench, const QString &documents, QWidget *parent)
    : QDialog(parent, Qt::Tool),
      m_workbench(workbench),
      m_documents(documents),
      m_movie(new MovieView),
      Slidervid(new QSlider(Qt::Horizontal)) {
    setObjectName(u"frmVideo"_s);
    setWindowTitle(u"Tutorial de Zelvatronic"_s);
    m_movie->setObjectName(u"Pelicula"_s);
    auto *all = new QVBoxLayout(this);
    all->setSizeConstraint(QLayout::SetNoConstraint);
    all->setContentsMargins({});
    all->setSpacing(0);
    all->addWidget(m_movie, 1);
    all->addWidget(buildBar());
    setMinimumSize(smallestPlayer);
    setSuspended(false);
    resizeOnScreen(*this, firstPlayer);

    Timervid.setInterval(std::chrono::milliseconds(500));
    Timervid.callOnTimeout(this, &frmVideo::follow);
    connect(Slidervid, &QSlider::valueChanged, m_movie, &MovieView::goTo);
    connect(Slidervid, &QSlider::sliderPressed, this, [this] { Commandvid_Click(Stop); });
    connect(&workbench.servicios, &Servicios61::showTool, this, [this](Tool tool) {
        if (tool == Tool::Tutorial)
            Frmopenvid();
    });
}

QWidget *frmVideo::buildBar() {
    constexpr int buttonWidth = 500, gap = 60; // twips
    const struct {
        Button button;
        QString caption = {}, hint = {};
    } buttons[]{
        {Suspend},
        {Open, u"( * )"_s, u"Abrir un Nuevo Tema"_s},
        {Play, u">>"_s, u"Continuar la Reproducción"_s},
        {Stop, u"|||"_s, u"Parar la Reproducción"_s},
    };
    auto *bar = new QWidget;
    bar->setObjectName(u"Framevid"_s);
    auto *row = new QHBoxLayout(bar);
    row->setContentsMargins(QMargins() + pixels(gap));
    for (const auto &each : buttons) {
        QToolButton *button = Commandvid[each.button] = new QToolButton;
        button->setObjectName(u"Commandvid_%1"_s.arg(each.button));
        button->setText(each.caption);
        button->setToolTip(each.hint);
        button->setAccessibleName(each.hint);
        button->setMinimumWidth(pixels(buttonWidth));
        connect(button, &QToolButton::clicked, this,
                [this, which = each.button] { Commandvid_Click(which); });
        row->addWidget(button);
    }
    Slidervid->setObjectName(u"Slidervid"_s);
    Slidervid->setToolTip(u"Progreso de la Reproducción"_s);
    Slidervid->setAccessibleName(Slidervid->toolTip());
    row->addWidget(Slidervid, 1);
    return bar;
}

// --- Opening and closing

void frmVideo::Frmopenvid() {
    const QString path = Buscatema(m_workbench.servicios.tutorialContext, m_workbench.folders,
                                   m_workbench.settings, m_workbench.prompts);
    path.isEmpty() ? Cargarvideo() : Reproducir(path);
}

void frmVideo::Cargarvideo() {
    close();
    const QString path = pickTutorial(m_workbench.folders, m_documents, m_workbench.prompts);
    if (!path.isEmpty())
        Reproducir(path);
}

void frmVideo::Reproducir(const QString &path) {
    if (!QFile::exists(path))
        return showMissingTutorial(m_workbench.settings, m_workbench.prompts);
    if (!m_movie->load(path)) {
        close();
        return showReadError(path, m_workbench.prompts);
    }
    setWindowTitle(u"Tutorial de "_s + Nombretema(path));
    Slidervid->setRange(1, m_movie->frames());
    follow();
    setSuspended(false);
    if (!testAttribute(Qt::WA_Moved)) // Qt would put the title of so high a window off the screen
        moveOnScreen(*this, screen()->availableGeometry().center() - rect().center());
    show();
    raise();
    activateWindow();
    Commandvid[Play]->setFocus();
}

void frmVideo::done(int result) {
    Timervid.stop();
    m_movie->unload();
    QDialog::done(result);
}

// --- Playing

void frmVideo::Commandvid_Click(Button button) {
    if (button == Open)
        return Cargarvideo();
    setSuspended(button == Suspend && !m_suspended);
    if (button == Play) {
        m_movie->play();
        Timervid.start();
    } else {
        m_movie->stop();
    }
    if (!Slidervid->isSliderDown())
        follow();
    if (!m_suspended)
        Slidervid->setFocus();
}

void frmVideo::setSuspended(bool suspended) {
    QToolButton &button = *Commandvid[Suspend];
    button.setText(suspended ? u"I"_s : u"O"_s);
    button.setToolTip(suspended ? u"Reanudar la Presentación"_s : u"Suspender la Presentación"_s);
    button.setAccessibleName(button.toolTip());
    for (QWidget *other : std::initializer_list<QWidget *>{Commandvid[Open], Commandvid[Play],
                                                           Commandvid[Stop], Slidervid})
        other->setVisible(!suspended);
    setMaximumSize(suspended ? smallestPlayer : largestPlayer);
    if (std::exchange(m_suspended, suspended) && !suspended) {
        resizeOnScreen(*this, largestPlayer);
        moveOnScreen(*this, pos());
    }
}

void frmVideo::follow() {
    const QSignalBlocker silent(Slidervid);
    Slidervid->setValue(m_movie->frame());
    if (!m_movie->isPlaying())
        Timervid.stop();
}
