#pragma once

#include <QByteArray>
#include <QList>
#include <QMap>
#include <QString>

/// How a chip is burned in monitor mode: a section of its library. docs/programmer.md describes the
/// orders.
struct BurnScript {
    static constexpr QStringView title = u"[ALGORITMO DE GRABACION]";

    enum class Word {
        Divisor,
        Bus,
        Pll,
        Paso,
        Apaga,
        Enciende,
        Seguridad,
        Prueba,
        Escribe,
        Lazos,
        Exige,
        Carga,
        Ejecuta,
        Envia,
        Sinvtst,
        Graba,
        Verifica,
        Estado,
        Termina,
        Codigo
    };
    struct Order {
        Word word;
        QList<int> numbers = {};
        QString text = {}; ///< a message, or the name of a block of code
        int line = 0;
    };
    struct Code {
        int address = 0;
        QByteArray bytes;
    };

    QList<Order> orders;
    QMap<QString, Code> code;
    QString error; ///< the first one, with its line; such a script must not run

    /// The first order of its kind.
    const Order *find(Word word) const;
};

/// The section with its title, which is line 1.
BurnScript parseBurnScript(const QString &section);
