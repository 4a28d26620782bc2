#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

class QDateTime;

/// The bytes of a frame that the user wrote. A backslash and two characters stand for a check (\SH
/// sum, \XH exclusive or), a part of the date or the time (\YH \MH \IH \RH \NH \GH), or a byte in
/// hexadecimal. With A in the place of H, the byte goes as its two digits.
QByteArray Tramaserial(const QString &frame, const QDateTime &now);

/// The ways in which the terminal shows what it receives.
enum class ReceiveView { Ascii, Mixed, Binary, Hexadecimal };
QStringList receiveViewNames(); ///< as they are stored, in that order
ReceiveView receiveViewOf(const QString &name);

QString receivedText(const QByteArray &bytes, ReceiveView view);
