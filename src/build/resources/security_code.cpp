#include "build/resources/security_code.h"

#include "model/configuration/sistema61.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <QCryptographicHash>
#include <QRandomGenerator>

bool completeSecurityCode(Sistema61 &sistema) {
    constexpr qsizetype length = 20, partLength = 4;
    QString code = left(sistema[cell::securityCode], length);
    const bool isShort = code.size() < length;
    while (code.size() < length)
        code += hexadecimal(QRandomGenerator::system()->bounded(16));
    sistema.set(cell::securityCode, code);

    // The chip tells the first to whoever asks, so the second must not follow from it.
    const QString digits = QString::fromLatin1(
        QCryptographicHash::hash(code.toLatin1(), QCryptographicHash::Sha256).toHex().toUpper());
    sistema.set(cell::encryptedCode, u'$' + left(digits, partLength));
    sistema.set(cell::encryptedVector, u'$' + mid(digits, 1 + partLength, partLength));
    return isShort;
}
