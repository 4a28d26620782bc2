#pragma once

#include "model/configuration/sistema61.h"

#include <QList>

/// A variable of the user's with which a service works by itself, as the settings say.
struct ServiceVariable {
    enum class Use {
        Reads,
        Receives, ///< from time to time: blocks may begin, clear or go on with what came
        Renews    ///< whatever blocks have left there
    };
    static constexpr int all = 0;

    QString service; ///< "el Canal ADC-0"
    QString name;
    Use use = Use::Reads;
    int bytes = 1;    ///< that it uses; `all` of them
    int channel = -1; ///< of the converter; -1: another service has it
};

bool servesSpi(const Sistema61 &sistema);

/// Those of all services that are on.
QList<ServiceVariable> serviceVariables(const Sistema61 &sistema);

/// A flag of the user's that a service obeys or gives.
struct ServiceFlag {
    QString purpose; ///< "la Bandera de Enmascaramiento del Display"
    QString name;
};

QList<ServiceFlag> serviceFlags(const Sistema61 &sistema);
