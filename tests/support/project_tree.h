#pragma once

#include "model/configuration/sistema61.h"
#include "model/program/segments.h"
#include "platform/text.h"

#include <QStringList>

/// Three scan groups with a task each, and no interrupt in use.
inline void startScanning(Sistema61 &sistema) {
    sistema.set({group::frequency, row::fastGroup}, u"1000"_s);
    sistema.set({group::frequency, row::normalGroup}, u"100"_s);
    sistema.set({group::frequency, row::slowGroup}, u"10"_s);
    sistema.set(cell::firstFastTask, u"LECTURA"_s);
    sistema.Interfaz(0, row::normalTasks, u"CONTROL"_s);
    sistema.Interfaz(0, row::slowTasks, u"NIVEL"_s);
    for (int vector = 1; vector <= 24; ++vector)
        sistema.Interfaz(vector, row::interruptVectors, u"__NO_SERVICE__"_s);
}

inline void nameRoutines(Sistema61 &sistema, const QStringList &names) {
    for (int routine = 0; routine < names.size(); ++routine)
        sistema.set(routineName(routine), names[routine]);
}

inline void nameSequence(Sistema61 &sistema, int sequence, const QString &name,
                         const QStringList &states) {
    sistema.Interfaz(group::sequences + sequence, row::fastGroup, name);
    for (int state = 0; state < states.size(); ++state)
        sistema.Interface(state, sequence, states[state]);
}

/// As many tasks, states, routines and modules as a program can have.
inline void nameEverySegment(Sistema61 &sistema) {
    const auto numbered = [](const QString &name, int count) {
        QStringList names;
        for (int i = 0; i < count; ++i)
            names.append(name + QString::number(i));
        return names;
    };
    startScanning(sistema);
    sistema.set(cell::integrityBytes, u"2"_s);
    for (const int tasks : {row::fastTasks, row::normalTasks, row::slowTasks})
        for (int task = 0; task < segment::scanTasksPerGroup; ++task)
            sistema.Interfaz(task, tasks, u"TAREA_%1"_s.arg(task));
    nameRoutines(sistema, numbered(u"RUTINA_"_s, segment::routineCount));
    for (int sequence = 0; sequence < segment::sequenceCount; ++sequence)
        nameSequence(sistema, sequence, u"SECUENCIA_%1"_s.arg(sequence),
                     numbered(u"PASO_%1_"_s.arg(sequence), segment::statesPerSequence));
    for (int module = 0; module < segment::moduleCount; ++module)
        sistema.set(moduleName(module), u"NNN:MODULO_%1"_s.arg(module));
}
