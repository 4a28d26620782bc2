#include "editor/palette/device_icon.h"

#include "drawing/looks.h"
#include "drawing/palette.h"
#include "editor/painting/canvas.h"
#include "menus/palette_menu.h"
#include "model/program/device_forms.h"
#include "platform/numbers.h"
#include "workbench/workbench.h"

#include <QCursor>
#include <QKeyEvent>

#include <algorithm>

namespace {

constexpr QSize iconBox(850, 510); ///< twips
constexpr int iconScale = 37;      ///< twips to a unit of its glyphs

} // namespace

DeviceIcon::DeviceIcon(Workbench &workbench, int icon) : m_workbench(workbench), m_icon(icon) {
    setObjectName(u"Picture1_"_s + decimal(icon));
    setCheckable(true);
    setAttribute(Qt::WA_Hover);
    connect(this, &DeviceIcon::clicked, this, [this] { selectIcon(m_workbench, m_icon); });
}

void DeviceIcon::refresh() {
    const Componentes62 &componentes = m_workbench.componentes;
    const int device = iconDevice(componentes, m_icon);
    setChecked(componentes.Dispositivo == iconSlot(componentes, m_icon));
    setToolTip(iconHint(componentes, m_icon));
    setAccessibleName(u"Dispositivo "_s + toolTip());
    m_hasForms = hasForms(device);
    m_height = hexadecimalNumber(left(componentes.Device(Componentes62::Size, device), 1));
    m_height += m_height % 2; // the size says B for 12, and F for 16
    const QString glyphs = iconGlyphs(componentes, device);
    if (std::exchange(m_glyphs, glyphs) != glyphs)
        update();
}

QSize DeviceIcon::sizeHint() const {
    const Zoom zoom = Zoom::of(*this);
    return {zoom.pixels(iconBox.width()), zoom.pixels(iconBox.height())};
}

void DeviceIcon::paintEvent(QPaintEvent *) {
    constexpr int blockWidth = 13, free = 40, corner = 5; // units, twips, pixels
    constexpr float selected = 0.22F, hovered = 0.1F;
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    const QColor highlight = palette().color(QPalette::Active, QPalette::Highlight);
    const bool hasKeys = hasFocus() && window()->testAttribute(Qt::WA_KeyboardFocusChange);
    if (isChecked() || underMouse() || hasKeys) {
        QColor ground = highlight;
        ground.setAlphaF(isChecked() ? selected : hovered);
        painter.setPen(isChecked() || hasKeys ? QPen(highlight) : QPen(Qt::NoPen));
        painter.setBrush(ground);
        painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), corner, corner);
    }

    const Zoom zoom = Zoom::of(*this);
    Canvas canvas(painter, SheetColours(palette()), zoom);
    const QSize box(zoom.twips(width()), zoom.twips(height()));
    if (m_hasForms && !isChecked()) {
        constexpr int inset = 30, radius = 50, thin = 10;
        canvas.outline(QRect({}, box).adjusted(inset, inset, -inset - thin, -inset - thin), radius,
                       thin, canvas.colours().fill(hue::structure));
    }
    const int scale = std::min(iconScale, (box.height() - free) / std::max(m_height, 1));
    canvas.Dibuja(m_glyphs,
                  {(box.width() - blockWidth * scale) / 2, (box.height() - m_height * scale) / 2},
                  scale);
}

void DeviceIcon::mousePressEvent(QMouseEvent *event) {
    if (event->button() == Qt::LeftButton && event->modifiers() == Qt::ControlModifier)
        Actualizafavoritos(m_workbench, m_icon);
    else
        QAbstractButton::mousePressEvent(event);
}

void DeviceIcon::mouseDoubleClickEvent(QMouseEvent *event) {
    if (event->button() == Qt::LeftButton && event->modifiers() == Qt::NoModifier)
        jumpFromIcon(m_workbench, m_icon);
}

void DeviceIcon::contextMenuEvent(QContextMenuEvent *) {
    showIconMenu(m_workbench, m_icon);
    // Nobody tells that the pointer has left while the menu held it.
    setAttribute(Qt::WA_UnderMouse, rect().contains(mapFromGlobal(QCursor::pos())));
    update();
}

void DeviceIcon::keyPressEvent(QKeyEvent *event) {
    const int digit = event->key() - Qt::Key_0;
    const bool isFormKey =
        digit >= 1 && digit <= formKeys && !event->modifiers().testFlag(Qt::KeypadModifier);
    if (!isFormKey || !switchIconForm(m_workbench, m_icon, digit))
        QAbstractButton::keyPressEvent(event); // what it leaves goes to the palette
}

/// F1 is the device's here, not the sheet's.
bool DeviceIcon::event(QEvent *event) {
    const bool isKey =
        event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress;
    if (!isKey || !static_cast<QKeyEvent *>(event)->matches(QKeySequence::HelpContents))
        return QAbstractButton::event(event);
    if (event->type() == QEvent::KeyPress)
        emit m_workbench.servicios.showHelp(iconHelpContext(m_workbench.componentes, m_icon));
    event->accept();
    return true;
}
