#pragma once

#include "names/memory.h"

struct Workbench;

/// The part of a dialog that adds and changes what the flash keeps under a name: an array, or an
/// external address. There is one set of fields for all of them, and name and data may be typed in
/// any order; no entry gets the data of another, and none is lost.
class FlashEntryFields {
public:
    FlashEntryFields(Workbench &workbench, MemoryListed kind, const QString &questionForName)
        : m_workbench(workbench), m_kind(kind), m_questionForName(questionForName) {}
    virtual ~FlashEntryFields() = default;

    QString listed; ///< the entry that the fields show; empty: none that is stored
    QString name;

    /// What was typed for another one is lost only when the user wants that.
    void showListed();
    /// The user has typed the name: of a new entry, of one that is there, or a better one.
    void finishName();
    /// The button that adds one.
    void add();
    /// Empties the fields. False: the user has been told why not, and they stay.
    bool store();

protected:
    virtual bool hasData() const = 0; ///< the user has typed some
    /// What was added may still get its data, which lie in the fields then.
    virtual bool mayLackData() const { return !hasData(); }
    virtual QString data() const = 0; ///< as it is stored
    virtual void show(const FlashEntry &entry) = 0;

private:
    void clear();
    /// What was typed goes with the name that follows, and the entry that was shown stays as it is.
    void keepForNewName();
    bool wouldOverwrite() const; ///< the data of the entry that is shown
    bool isStored(const QString &entry) const;
    QString askForName();
    bool storeTyped();
    bool isRenamed(const QString &newName);

    Workbench &m_workbench;
    MemoryListed m_kind;
    QString m_questionForName;
    std::optional<QString> m_shownData; ///< as the entry that is shown has it
    bool m_awaitsData = false;          ///< it was just added, and what is typed is for it
};
