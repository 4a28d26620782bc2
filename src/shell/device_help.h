#pragma once

#include <QImage>
#include <QString>

class Componentes62;
class QWidget;

// The help on the devices, in Markdown. Names, operands, first values and forms are read from the
// catalogue itself; libraries/blocks/devices_help.txt adds the words on what each one does.

/// The device that a help context stands for: its number, or that of one of its forms. 0: none.
int deviceOfContext(int context);

QString devicePageName(int device);
QString devicePage(const Componentes62 &componentes, int device);
/// Links to the pages of all devices, group by group.
QString deviceLinks(const Componentes62 &componentes);

/// One of the forms that the page of a device shows, as it looks in a window.
QImage deviceFormPicture(const Componentes62 &componentes, int device, int form,
                         const QWidget &window);
