#include "shell/frmsplash61.h"

#include "platform/aplicacion.h"
#include "widgets/theme_icon.h"
#include "widgets/twips.h"

#include <QGuiApplication>
#include <QHBoxLayout>
#include <QIcon>
#include <QLabel>
#include <QPainter>
#include <QTimer>
#include <QVBoxLayout>

namespace {

constexpr int splashWidth = 7440, splashHeight = 4965; // twips
constexpr int shownFor = 2000;                         // milliseconds

QLabel *label(const QString &name, const QString &text, qreal size, bool bold = false) {
    auto *shown = new QLabel(text);
    shown->setObjectName(name);
    QFont font = shown->font();
    font.setPointSizeF(font.pointSizeF() * size);
    font.setBold(bold);
    shown->setFont(font);
    return shown;
}

QLabel *picture(const QIcon &icon, int size, qreal scale) {
    auto *shown = new QLabel;
    shown->setPixmap(icon.pixmap(QSize(size, size), scale));
    return shown;
}

} // namespace

frmSplash61::frmSplash61(const QString &company)
    : QDialog(nullptr, Qt::SplashScreen | Qt::FramelessWindowHint) {
    setObjectName(u"frmSplash61"_s);
    setFixedSize(pixels(splashWidth), pixels(splashHeight));

    constexpr int chip = 112, step = 36, margin = 28;
    auto *steps = new QHBoxLayout;
    steps->setSpacing(step / 2);
    for (const QString &name : {u"open"_s, u"compile"_s, u"assemble"_s, u"burn"_s})
        steps->addWidget(
            picture(themeIcon(u":/images/%1.svg"_s.arg(name)), step, devicePixelRatioF()));
    steps->addStretch();

    auto *names = new QVBoxLayout;
    names->addStretch();
    names->addWidget(label(u"lblProductName"_s, u"Zelvatronic"_s, 3, true));
    names->addWidget(label(u"Label2"_s, u"Ambiente Integrado"_s, 1.3, true));
    names->addWidget(label(u"Label1"_s, u"Del dibujo al microcontrolador"_s, 1));
    names->addSpacing(margin);
    names->addLayout(steps);
    names->addStretch();

    auto *middle = new QHBoxLayout;
    middle->setSpacing(margin);
    middle->addWidget(picture(QGuiApplication::windowIcon(), chip, devicePixelRatioF()));
    middle->addLayout(names, 1);

    auto *bottom = new QHBoxLayout;
    bottom->addWidget(label(u"lblLicenseTo"_s, u"Instalado en:   "_s + company, 1), 1);
    bottom->addWidget(label(u"lblVersion"_s, u"Versión   "_s + Aplicacion::version, 1, true));

    auto *all = new QVBoxLayout(this);
    all->setContentsMargins(margin, margin, margin, margin);
    all->addLayout(middle, 1);
    all->addLayout(bottom);

    QTimer::singleShot(shownFor, this, &QDialog::accept);
}

void frmSplash61::keyPressEvent(QKeyEvent *) {
    accept();
}

void frmSplash61::mousePressEvent(QMouseEvent *) {
    accept();
}

void frmSplash61::paintEvent(QPaintEvent *) {
    QPainter painter(this);
    painter.setPen(palette().color(QPalette::Mid));
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}
