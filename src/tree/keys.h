#pragma once

#include "platform/text.h"

/// Keys of the project tree that code names.
namespace treeKey {

inline const QString root = u"Z"_s; ///< leads to the first task of the slowest group

inline const QString basicDefinition = u"M4"_s;

inline const QString system = u"X"_s; ///< above the groups of configuration pages
inline const QString chipPage = u"B1"_s;

inline const QString initialization = u"W"_s;
inline const QString events = u"L"_s;
inline const QString fastTasks = u"V"_s;
inline const QString normalTasks = u"U"_s;
inline const QString slowTasks = u"T"_s;
inline const QString modules = u"Z2"_s; ///< above the next three
inline const QString states = u"S"_s;
inline const QString routines = u"R"_s;
inline const QString functions = u"Q"_s;

inline const QString assemblerRoutines = u"Y2"_s;
inline const QString editableDevices = u"Y3"_s;
inline const QString generatedAssembly = u"Y4"_s;
inline const QString librarySource = u"Y6"_s;
inline const QString listings = u"YB"_s;

inline const QString information = u"G4"_s;
inline const QString terminalFrames = u"G2"_s;
inline const QString terminal = u"P1"_s;
inline const QString plotter = u"P2"_s;
inline const QString grapher = u"P3"_s;

/// Of a group's member, counted from 0: "U1" is the first normal task.
QString member(const QString &group, int index);
QString sequence(int sequence);
QString state(int sequence, int state);

/// One of the groups that run by themselves, events and the three scan groups, or a task of one.
bool isTask(const QString &key);
/// States, routines and functional modules, and the groups that hold them.
bool isModule(const QString &key);

} // namespace treeKey
