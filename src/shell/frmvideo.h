#pragma once

#include <QDialog>
#include <QTimer>

#include <array>

class MovieView;
class QSlider;
class QToolButton;
struct Workbench;

/// The tutorial player. It shows the tutorial of what the user did last, or one that he picks.
class frmVideo : public QDialog {
    Q_OBJECT
public:
    /// `documents`: see openSession().
    frmVideo(Workbench &workbench, const QString &documents, QWidget *parent);

    void done(int result) override; ///< closes it, and lets the movie go

private:
    enum Button { Play, Open, Stop, Suspend };

    QWidget *buildBar();
    void Frmopenvid();
    void Cargarvideo();
    void Reproducir(const QString &path);

    void Commandvid_Click(Button button);
    void setSuspended(bool suspended); ///< to a small box, out of the way of the work
    void follow();                     ///< the slider goes where the movie is

    Workbench &m_workbench;
    QString m_documents;
    MovieView *m_movie;
    std::array<QToolButton *, 4> Commandvid{};
    QSlider *Slidervid;
    QTimer Timervid;
    bool m_suspended = false;
};
