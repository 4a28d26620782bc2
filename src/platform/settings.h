#pragma once

#include <QSettings>
#include <QString>

// The settings store that main() or a test hands in. All values are texts of the section "Options";
// a key is the whole name, such as "Zelvatronic Dirzvd" or "Posicion Separador".

QString setting(const QSettings &settings, const QString &key, const QString &missing = {});
void storeSetting(QSettings &settings, const QString &key, const QString &value);
void forgetSettings(QSettings &settings); ///< all of them
