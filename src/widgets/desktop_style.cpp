#include "widgets/desktop_style.h"

#include "platform/text.h"
#include "widgets/dark_theme.h"
#include "widgets/theme_icon.h"

#include <QDialogButtonBox>
#include <QDockWidget>
#include <QPainter>
#include <QStyleOption>

#include <cmath>

namespace {

// How much of the text's colour goes into the window's.
constexpr float gridShare = 0.12F, borderShare = 0.25F, disabledShare = 0.42F;

QColor towardsText(const QPalette &palette, float share) {
    const QColor from = palette.color(QPalette::Active, QPalette::Window);
    const QColor to = palette.color(QPalette::Active, QPalette::WindowText);
    return QColor::fromRgbF(std::lerp(from.redF(), to.redF(), share),
                            std::lerp(from.greenF(), to.greenF(), share),
                            std::lerp(from.blueF(), to.blueF(), share));
}

void drawRim(QPainter &painter, const QRect &place, const QColor &colour, qreal radius = 0) {
    constexpr qreal halfLine = 0.5;
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(colour);
    painter.setBrush(Qt::NoBrush);
    painter.drawRoundedRect(QRectF(place) - (QMarginsF() + halfLine), radius, radius);
    painter.restore();
}

} // namespace

/// Not every theme has a colour for the hints in empty fields, or one in which the captions of a
/// disabled page can still be read.
void DesktopStyle::polish(QPalette &palette) {
    QProxyStyle::polish(palette);
    QColor hint = palette.color(QPalette::Active, QPalette::Text);
    hint.setAlphaF(0.5F);
    palette.setColor(QPalette::PlaceholderText, hint);
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
        palette.setColor(QPalette::Disabled, role, towardsText(palette, disabledShare));
}

int DesktopStyle::styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
                            QStyleHintReturn *answer) const {
    // The buttons of the boxes are like those of the dialogs: "Aceptar" first, and no pictures.
    if (hint == SH_DialogButtonLayout)
        return QDialogButtonBox::WinLayout;
    if (hint == SH_DialogButtonBox_ButtonsHaveIcons || hint == SH_EtchDisabledText)
        return false;
    if (hint == SH_Table_GridLineColor && option && isDark(option->palette))
        return int(towardsText(option->palette, gridShare).rgba());
    return QProxyStyle::styleHint(hint, option, widget, answer);
}

/// A long caption would touch the edges of its button.
QSize DesktopStyle::sizeFromContents(ContentsType type, const QStyleOption *option,
                                     const QSize &contents, const QWidget *widget) const {
    const int air = type == CT_PushButton ? option->fontMetrics.height() : 0;
    return QProxyStyle::sizeFromContents(type, option, contents + QSize(air, 0), widget);
}

QIcon DesktopStyle::standardIcon(StandardPixmap icon, const QStyleOption *option,
                                 const QWidget *widget) const {
    static const QHash<StandardPixmap, QString> ofBoxes{
        {SP_ArrowBack, u"back"_s},
        {SP_ArrowForward, u"forward"_s},
        {SP_FileDialogToParent, u"parent"_s},
        {SP_MessageBoxInformation, u"information"_s},
        {SP_MessageBoxQuestion, u"help"_s},
        {SP_MessageBoxWarning, u"warning"_s},
        {SP_MessageBoxCritical, u"error"_s},
    };
    static const QHash<StandardPixmap, QString> ofDocks{
        {SP_TitleBarCloseButton, u"close"_s},
        {SP_TitleBarNormalButton, u"float"_s},
    };
    const QString name =
        (qobject_cast<const QDockWidget *>(widget) ? ofDocks : ofBoxes).value(icon);
    return name.isEmpty() ? QProxyStyle::standardIcon(icon, option, widget)
                          : themeIcon(u":/images/%1.svg"_s.arg(name));
}

void DesktopStyle::drawPrimitive(PrimitiveElement element, const QStyleOption *option,
                                 QPainter *painter, const QWidget *widget) const {
    QProxyStyle::drawPrimitive(element, option, painter, widget);
    if (!isDark(option->palette))
        return;
    const QRect &place = option->rect;
    if (element == PE_PanelMenu || element == PE_FrameMenu) {
        drawRim(*painter, place, towardsText(option->palette, borderShare));
    } else if (element == PE_IndicatorCheckBox || element == PE_IndicatorRadioButton) {
        const float share = option->state & State_Enabled ? disabledShare : borderShare;
        drawRim(*painter, place, towardsText(option->palette, share),
                element == PE_IndicatorRadioButton ? place.height() / 2.0 : 0);
    }
}

void DesktopStyle::drawControl(ControlElement element, const QStyleOption *option,
                               QPainter *painter, const QWidget *widget) const {
    constexpr int inset = 5;
    QProxyStyle::drawControl(element, option, painter, widget);
    const auto *item = qstyleoption_cast<const QStyleOptionMenuItem *>(option);
    if (element == CE_MenuItem && item && item->menuItemType == QStyleOptionMenuItem::Separator
        && isDark(item->palette))
        painter->fillRect(item->rect.left() + inset, item->rect.center().y(),
                          item->rect.width() - 2 * inset, 1,
                          towardsText(item->palette, borderShare));
}

void DesktopStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex *option,
                                      QPainter *painter, const QWidget *widget) const {
    const auto *slider = qstyleoption_cast<const QStyleOptionSlider *>(option);
    if (control != CC_Slider || !slider || !isDark(slider->palette))
        return QProxyStyle::drawComplexControl(control, option, painter, widget);
    QStyleOptionSlider lighter = *slider;
    lighter.palette.setColor(QPalette::Button, towardsText(slider->palette, borderShare));
    QProxyStyle::drawComplexControl(control, &lighter, painter, widget);
}
