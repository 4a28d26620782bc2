#pragma once

#include "platform/prompts.h"

#include <QFileDialog>

/// Asks for the name of a file and lets go only of one that serves: a file that is there is found
/// whatever its capitals, a name without an extension gets that of the chosen filter, and a file is
/// replaced only when the user agrees.
class FileDialog : public QFileDialog {
public:
    FileDialog(Prompts &prompts, const Prompts::File &file, AcceptMode mode, QWidget *parent);

    QString choose(); ///< the path; empty when the user cancels

protected:
    void accept() override;

private:
    QString withExtension(const QString &path) const;
    bool serves(const QString &path);

    Prompts &m_prompts;
    bool m_mayBeNew;
    QHash<QString, QString> m_extensions; ///< by the name of the filter
    QStringList m_endings;                ///< the patterns of all filters
    QString m_path;
};
