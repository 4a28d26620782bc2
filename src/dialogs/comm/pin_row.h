#pragma once

#include <QString>

class DialogPage;
class Sistema61;
struct Control;

enum class PinChoice { Needed, Optional };

/// A list of the chip's pins, bound to one in the form in which cells hold it: "B3". An optional
/// one begins with an empty item.
Control &portPinRow(DialogPage &page, int index, const QString &label, const Sistema61 &sistema,
                    QString &pin, PinChoice choice = PinChoice::Needed);
