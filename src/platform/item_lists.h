#pragma once

#include <QStringList>

class Prompts;

/// The items of a separated text, up to the first empty one and 256 at most.
QStringList Loadlist(const QString &text, QChar separator = u',');

/// The item that the user picks, or `fallback` when he picks none.
QString Getitemobj(Prompts &prompts, const QStringList &items, const QString &caption,
                   const QString &fallback = {});
