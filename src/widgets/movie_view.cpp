#include "widgets/movie_view.h"

#include "platform/whole_file.h"

#include <QImageReader>
#include <QPainter>

#include <algorithm>

MovieView::MovieView(QWidget *parent) : QWidget(parent) {
    m_next.setSingleShot(true);
    m_next.callOnTimeout(this, &MovieView::advance);
}

MovieView::~MovieView() = default;

bool MovieView::load(const QString &path) {
    unload();
    m_file.setData(readFile(path).value_or(QByteArray()));
    rewind();
    m_frames = std::max(m_reader->imageCount(), 0);
    goTo(1);
    return m_frames > 0;
}

void MovieView::unload() {
    stop();
    m_reader.reset();
    m_file.close();
    m_file.setData({});
    m_picture = {};
    m_frames = m_frame = 0;
    update();
}

/// A frame holds only what differs from the one before, so the way back leads over the start.
void MovieView::goTo(int frame) {
    if (m_frames == 0)
        return;
    frame = std::clamp(frame, 1, m_frames);
    if (frame < m_frame)
        rewind();
    for (QImage picture; m_frame < frame; ++m_frame) {
        if (!m_reader->read(&picture)) { // the file is cut short
            m_frames = m_frame;
            break;
        }
        m_picture = picture;
    }
    update();
}

void MovieView::play() {
    if (m_frames == 0)
        return;
    if (m_frame == m_frames)
        goTo(1);
    m_next.start(m_reader->nextImageDelay());
}

void MovieView::rewind() {
    m_reader.reset();
    m_file.close();
    m_file.open(QIODevice::ReadOnly);
    m_reader = std::make_unique<QImageReader>(&m_file, "gif");
    m_frame = 0;
}

void MovieView::advance() {
    goTo(m_frame + 1);
    if (m_frame < m_frames)
        m_next.start(m_reader->nextImageDelay());
}

void MovieView::paintEvent(QPaintEvent *) {
    QPainter painter(this);
    if (m_picture.isNull())
        return;
    const qreal dots = devicePixelRatio();
    QImage shown = m_picture.scaled(size().boundedTo(m_picture.size()) * dots, Qt::KeepAspectRatio,
                                    Qt::SmoothTransformation);
    shown.setDevicePixelRatio(dots);
    const QSize free = size() - shown.deviceIndependentSize().toSize();
    painter.drawImage(free.width() / 2, free.height() / 2, shown);
}
