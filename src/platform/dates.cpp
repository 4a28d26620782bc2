#include "platform/dates.h"

#include "platform/text.h"

#include <array>

QString longDate(const QDate &date) {
    static constexpr std::array days{u"lunes",   u"martes", u"miércoles", u"jueves",
                                     u"viernes", u"sábado", u"domingo"};
    static constexpr std::array months{u"enero",      u"febrero", u"marzo",     u"abril",
                                       u"mayo",       u"junio",   u"julio",     u"agosto",
                                       u"septiembre", u"octubre", u"noviembre", u"diciembre"};
    if (!date.isValid())
        return {};
    return u"%1, %2 de %3 de %4"_s.arg(QStringView(days[std::size_t(date.dayOfWeek() - 1)]))
        .arg(date.day())
        .arg(QStringView(months[std::size_t(date.month() - 1)]))
        .arg(date.year());
}
