#pragma once

#include <QStringList>

#include <functional>

class Programa61;
class Sistema61;

// A name stands as a text wherever the blocks and the settings use it. This is the one place that
// knows where. Names are given as operands have them: a constant in parentheses, a name of the
// system in square brackets, an input with the suffix of its group.

/// Whether an operand or a setting uses a name, alone or within an expression.
bool usesName(const QString &value, const QString &name);
/// The value with another name in the place of this one.
QString withOtherName(QString value, const QString &oldName, const QString &newName);

/// Those among the names that some operand uses in this form: a name of the system is "[%1]".
QStringList usedNames(const QStringList &operands, QStringList names,
                      const QString &form = QStringLiteral("%1"));

/// What the blocks work with. Each once.
QStringList operandsInBlocks(const Programa61 &programa);

using ValueChange = std::function<QString(const QString &)>;
/// Lets `change` rewrite every operand of the blocks that has a text.
void changeOperands(Programa61 &programa, const ValueChange &change);
/// Lets `change` rewrite every setting that stands where the user's names do.
void changeNamesInSettings(Sistema61 &sistema, const ValueChange &change);

bool isUsedInBlocks(const Programa61 &programa, const QString &name);
bool isUsedInSettings(const Sistema61 &sistema, const QString &name);
void Reemplazaetiqueta(Programa61 &programa, const QString &oldName, const QString &newName);
void Reemplazaconfigura(Sistema61 &sistema, const QString &oldName, const QString &newName);
