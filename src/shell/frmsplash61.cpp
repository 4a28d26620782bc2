#include "shell/frmsplash61.h"

#include "platform/aplicacion.h"
#include "widgets/labels.h"
#include "widgets/theme_icon.h"
#include "widgets/twips.h"

#include <QGridLayout>
#include <QGuiApplication>
#include <QHBoxLayout>
#include <QPainter>
#include <QTimer>
#include <QVBoxLayout>

namespace {

constexpr int splashWidth = 7440, splashHeight = 4965; // twips
constexpr int shownFor = 2000;                         // milliseconds

/// The steps from a program to the chip, around the program's own picture.
class StepsCircle : public QWidget {
public:
    StepsCircle() {
        constexpr int diameter = 180, rim = 26, step = 30, chip = 60;
        setObjectName(u"Shape1"_s);
        setFixedSize(diameter, diameter);
        auto *places = new QGridLayout(this);
        places->setContentsMargins(QMargins() + rim);
        places->setSpacing(0);
        const auto put = [places](const QIcon &icon, int size, int row, int column) {
            places->addWidget(iconLabel(icon, size), row, column, Qt::AlignCenter);
        };
        put(themeIcon(u":/images/burn.svg"_s), step, 0, 0);
        put(themeIcon(u":/images/open.svg"_s), step, 0, 2);
        put(QGuiApplication::windowIcon(), chip, 1, 1);
        put(themeIcon(u":/images/assemble.svg"_s), step, 2, 0);
        put(themeIcon(u":/images/compile.svg"_s), step, 2, 2);
    }

protected:
    void paintEvent(QPaintEvent *) override {
        constexpr int line = 3;
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(palette().color(QPalette::Highlight), line));
        painter.drawEllipse(rect() - (QMargins() + line));
    }
};

QLayout *splashHeading() {
    auto *row = new QHBoxLayout;
    row->addWidget(textLabel(u"lblProductName"_s, u"Zelvatronic"_s, 3, true), 1);
    row->addWidget(textLabel(u"Label2"_s, u"Ambiente Integrado"_s, 1.2, true));
    return row;
}

QLayout *splashNotes() {
    QLabel *notice = textLabel(u"lblWarning"_s, u"Se entrega tal como es, sin garantía.\n"
                                                "Sus condiciones están en \"Acerca de...\"."_s);
    auto *column = new QVBoxLayout;
    column->addStretch();
    for (QLabel *label :
         {textLabel(u"lblVersion"_s, u"Versión   "_s + Aplicacion::version, 1.2, true), notice}) {
        label->setAlignment(Qt::AlignRight);
        column->addWidget(label);
        column->addStretch();
    }
    column->addWidget(textLabel(u"lblCompany"_s, u"Dibuje, grabe y observe"_s, 1.2, true), 0,
                      Qt::AlignRight);
    column->addWidget(textLabel(u"Label3"_s, u"Para la familia HC08"_s), 0, Qt::AlignRight);
    return column;
}

} // namespace

frmSplash61::frmSplash61(const QString &company)
    : QDialog(nullptr, Qt::SplashScreen | Qt::FramelessWindowHint) {
    constexpr int margin = 16;
    setObjectName(u"frmSplash61"_s);
    setMinimumSize(pixels(splashWidth), pixels(splashHeight));

    QLabel *licensee = textLabel(u"lblLicenseTo"_s, u"Instalado en:   "_s + company);
    licensee->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred); // however long it is
    QLabel *slogan = textLabel(u"Label1"_s, u"Del dibujo al microcontrolador"_s, 1, true);
    slogan->setForegroundRole(QPalette::Link);

    auto *lower = new QHBoxLayout;
    lower->addWidget(new StepsCircle);
    lower->addLayout(splashNotes(), 1);

    auto *all = new QVBoxLayout(this);
    all->setContentsMargins(QMargins() + margin);
    all->addWidget(licensee);
    all->addLayout(splashHeading());
    all->addWidget(slogan);
    all->addLayout(lower, 1);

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
