#include "platform/settings.h"

#include "platform/text.h"

namespace {

QString optionKey(const QString &key) {
    return u"Options/"_s + key;
}

} // namespace

QString setting(const QSettings &settings, const QString &key, const QString &missing) {
    return settings.value(optionKey(key), missing).toString();
}

void storeSetting(QSettings &settings, const QString &key, const QString &value) {
    settings.setValue(optionKey(key), value);
}

void forgetSettings(QSettings &settings) {
    settings.remove(optionKey({}));
}
