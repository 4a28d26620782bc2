#include "dialogs/framework/control.h"

#include "platform/numbers.h"
#include "platform/text.h"

QString Control::name() const {
    static constexpr QStringView arrays[] = {
        u"Textdlg", u"Combodlg", u"Checkdlg",   u"Optiondlg", u"Labeldlg", u"Textvaldlg",
        u"Listdlg", u"Ordendlg", u"Commanddlg", u"Grid1dlg",  u"Textdsp"};
    return arrays[int(kind)].toString() + u'_' + decimal(index);
}
