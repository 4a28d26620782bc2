#include "widgets/theme_icon.h"

#include "platform/text.h"
#include "platform/whole_file.h"

#include <QGuiApplication>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QSvgRenderer>

namespace {

class ThemeIconEngine : public QIconEngine {
public:
    explicit ThemeIconEngine(const QByteArray &drawing) : m_drawing(drawing) {}

    void paint(QPainter *painter, const QRect &place, QIcon::Mode mode, QIcon::State) override {
        constexpr qreal disabled = 0.35;
        QByteArray drawing = m_drawing;
        const QColor text = QGuiApplication::palette().color(QPalette::ButtonText);
        drawing.replace("#000", text.name().toLatin1());
        painter->save();
        painter->setOpacity(mode == QIcon::Disabled ? disabled : 1);
        QSvgRenderer(drawing).render(painter, place);
        painter->restore();
    }

    QPixmap pixmap(const QSize &size, QIcon::Mode mode, QIcon::State state) override {
        QPixmap image(size);
        image.fill(Qt::transparent);
        QPainter painter(&image);
        paint(&painter, QRect(QPoint(), size), mode, state);
        return image;
    }

    QIconEngine *clone() const override { return new ThemeIconEngine(*this); }

private:
    QByteArray m_drawing;
};

} // namespace

QIcon themeIcon(const QString &file) {
    return QIcon(new ThemeIconEngine(readFile(file).value_or(QByteArray())));
}
