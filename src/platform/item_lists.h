#pragma once

#include <QStringList>

class Prompts;

/// The item that the user picks, or `fallback` when he picks none. The list proposes that one.
QString Getitemobj(Prompts &prompts, const QStringList &items, const QString &caption,
                   const QString &fallback = {});
