#pragma once

#include "project/import_names.h"

/// Gathers what the user has to look at after an import: what means something else in his program
/// than in the one that the parts come from.
class ImportNotes {
public:
    /// `before`: the program's configuration before anything was taken over.
    ImportNotes(const NamedImport &named, const ProgramDocument &program, const Sistema61 &before);

    void addOtherThings(const QStringList &names) { m_otherThings += names; }
    void addKeptBeginning(const QString &sequence) { m_keptBeginnings += sequence; }
    /// Blocks that come.
    void addBlocks(const TextTable &rows);
    void addDevices(const QString &devices) { m_wantedDevices += devices; }

    /// Devices that the parts need, and that this program has under the same name, but otherwise.
    QStringList otherDevices() const;
    /// `brought`: the rows of the blocks that came. The others are the program's own.
    QStringList texts(const QList<int> &brought) const;

private:
    void addPortByte(const QString &operand);
    QStringList idleRoutines() const;
    QStringList textsOnRestart(bool hasOwnBlocks) const;

    const Import &m_import;
    const ProgramDocument &m_program;
    const Sistema61 &m_before;
    const bool m_keptVariables; ///< through a reset, before anything was taken over
    QStringList m_otherThings;  ///< names that mean something else here
    QStringList m_systemNames;  ///< "[SALIDA_C]" and others that the blocks use
    QStringList m_changedPortBytes;
    QStringList m_keptBeginnings; ///< of sequences whose new first state is not the first here
    bool m_hasBlocks = false;
    QString m_wantedDevices; ///< the titles of those that the parts need
};
