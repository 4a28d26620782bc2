#include "tree/keys.h"

#include "platform/numbers.h"

namespace treeKey {

QString member(const QString &group, int index) {
    return group + decimal(index + 1);
}

QString sequence(int sequence) {
    return states + QChar(u'A' + sequence);
}

QString state(int sequence, int state) {
    return member(treeKey::sequence(sequence), state);
}

bool isTask(const QString &key) {
    const QString group = left(key, 1);
    return group == events || group == fastTasks || group == normalTasks || group == slowTasks;
}

bool isModule(const QString &key) {
    const QString group = left(key, 1);
    return key == modules || group == states || group == routines || group == functions;
}

} // namespace treeKey
