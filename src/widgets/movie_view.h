#pragma once

#include <QBuffer>
#include <QImage>
#include <QTimer>
#include <QWidget>

#include <memory>

class QImageReader;

/// Shows an animated GIF, shrunk to fit. Frames count from 1. Only the one in sight is kept, since
/// all of a long movie would take hundreds of megabytes.
class MovieView : public QWidget {
    Q_OBJECT
public:
    explicit MovieView(QWidget *parent = nullptr);
    ~MovieView() override;

    /// The movie waits at its start. False: the file is none, and the view is empty.
    bool load(const QString &path);
    void unload();

    int frames() const { return m_frames; }
    int frame() const { return m_frame; }
    void goTo(int frame);

    void play(); ///< to its end; from there, from its start again
    void stop() { m_next.stop(); }
    bool isPlaying() const { return m_next.isActive(); }

protected:
    void paintEvent(QPaintEvent *) override;

private:
    void rewind();
    void advance();

    QBuffer m_file;
    std::unique_ptr<QImageReader> m_reader;
    QImage m_picture;
    int m_frames = 0, m_frame = 0;
    QTimer m_next;
};
