#include "widgets/file_dialog.h"

#include "platform/paths.h"
#include "platform/replace_file.h"
#include "widgets/window_size.h"

#include <QDir>
#include <QFileInfo>
#include <QHeaderView>
#include <QLineEdit>
#include <QTreeView>

namespace {

struct FileKind {
    QString caption;
    QStringList patterns;
};

/// "caption|pattern|caption|pattern", several patterns with ";" between them.
QList<FileKind> fileKinds(const QString &filter) {
    QList<FileKind> kinds;
    const QStringList parts = filter.split(u'|');
    for (qsizetype i = 0; i + 1 < parts.size(); i += 2) {
        QStringList patterns = parts[i + 1].split(u';', Qt::SkipEmptyParts);
        patterns.replaceInStrings(u"*.*"_s, u"*"_s); // names without a point too
        kinds.append({parts[i].trimmed(), patterns});
    }
    return kinds;
}

/// The folder of the proposed name, else the given one, or what there is of it.
QString startFolder(const Prompts::File &file) {
    const QString named = folderOf(file.name);
    QString folder = findPath(named.isEmpty() ? file.folder : named);
    while (!folder.isEmpty() && !QFileInfo(folder).isDir())
        folder = folderOf(folder);
    return folder.isEmpty() ? QDir::homePath() : folder;
}

} // namespace

FileDialog::FileDialog(Prompts &prompts, const Prompts::File &file, AcceptMode mode,
                       QWidget *parent)
    : QFileDialog(parent), m_prompts(prompts), m_mayBeNew(mode == AcceptSave || file.mayBeNew) {
    const bool saves = mode == AcceptSave;
    setOptions(DontUseNativeDialog | HideNameFilterDetails);
    setAcceptMode(mode);
    setFileMode(AnyFile);
    setWindowTitle(!file.caption.isEmpty() ? file.caption : saves ? u"Guardar como"_s : u"Abrir"_s);
    setLabelText(LookIn, saves ? u"Guardar en:"_s : u"Buscar en:"_s);
    setLabelText(FileName, u"N&ombre:"_s);
    setLabelText(FileType, u"Tipo:"_s);
    setLabelText(Accept, saves ? u"&Guardar"_s : u"&Abrir"_s);
    setLabelText(Reject, u"Cancelar"_s);
    QStringList filters;
    for (const FileKind &kind : fileKinds(file.filter)) {
        filters.append(u"%1 (%2)"_s.arg(kind.caption, kind.patterns.join(u' ')));
        // Which of the two names the chosen filter depends on the version of Qt.
        for (const QString &name : {kind.caption, filters.last()})
            m_extensions.insert(name, QFileInfo(kind.patterns.value(0)).suffix().remove(u'*'));
        m_endings += kind.patterns.filter(u"."_s);
    }
    setNameFilters(filters);
    setDirectory(startFolder(file));
    selectFile(fileNameOf(file.name));

    // Qt leaves little room for the places at the side, for sizes and for dates.
    const int character = fontMetrics().averageCharWidth();
    resizeOnScreen(*this, QSize(110, 65) * character);
    if (auto *places = findChild<QWidget *>(u"sidebar"_s))
        places->setMinimumWidth(18 * character);
    if (auto *details = findChild<QTreeView *>(u"treeView"_s)) {
        enum { Size = 1, Type = 2 };
        details->header()->setStretchLastSection(true);
        details->header()->resizeSection(Size, 12 * character);
        details->hideColumn(Type); // Qt knows none of the program's
    }
}

QString FileDialog::choose() {
    return exec() == Accepted ? m_path : QString();
}

void FileDialog::accept() {
    const QStringList chosen = selectedFiles();
    if (chosen.isEmpty())
        return;
    QString path = findPath(chosen.first());
    if (QFileInfo(path).isDir()) {
        setDirectory(path);
        if (auto *name = findChild<QLineEdit *>(u"fileNameEdit"_s))
            name->selectAll();
        return;
    }
    if (acceptMode() == AcceptSave || !QFileInfo::exists(path))
        path = findPath(withExtension(path));
    if (!serves(path))
        return;
    m_path = QDir::toNativeSeparators(path);
    QDialog::accept();
}

/// Only an ending that the dialog offers is one: "Pozo.P12", "Bomba Ing.Ruiz" and "Prueba.txt" have
/// none. A file to open may have any of them.
QString FileDialog::withExtension(const QString &path) const {
    if (QDir::match(m_endings, fileNameOf(path)))
        return path;
    if (acceptMode() == AcceptOpen)
        for (const QFileInfo &file : QDir(folderOf(path)).entryInfoList(m_endings, QDir::Files))
            if (file.completeBaseName().compare(fileNameOf(path), Qt::CaseInsensitive) == 0)
                return file.filePath();
    const QString extension = m_extensions.value(selectedNameFilter());
    return extension.isEmpty() ? path : path + u'.' + extension;
}

bool FileDialog::serves(const QString &path) {
    const QFileInfo file(path);
    const QString needed = m_mayBeNew ? file.path() : path;
    if (!QFileInfo::exists(needed)) {
        m_prompts.message({.text = u"No se encuentra:\n%1"_s.arg(needed),
                           .icon = Prompts::Icon::Exclamation,
                           .caption = windowTitle()});
        return false;
    }
    return acceptMode() == AcceptOpen || mayReplaceFile(m_prompts, path, windowTitle());
}
