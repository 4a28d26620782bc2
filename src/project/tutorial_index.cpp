#include "project/tutorial_index.h"

#include "files/text_file.h"
#include "platform/folders.h"
#include "platform/paths.h"
#include "platform/prompts.h"
#include "platform/settings.h"
#include "platform/text.h"

#include <QDir>

namespace {

const QString tutorialsFolder = u"Tutoriales"_s;

QString webAddress(const QSettings &settings) {
    return setting(settings, u"Zelvatronic Web"_s);
}

} // namespace

QString Buscatema(const QString &key, const Folders &folders, const QSettings &settings,
                  Prompts &prompts) {
    const QString path = folders.path(joined(tutorialsFolder, u"Indice.Txt"_s));
    if (!QFile::exists(path))
        return {};
    const QString index = Recuperacadena(path, prompts).value_or(QString());
    const QString mark = u'[' + key + u']';
    const qsizetype entry = index.indexOf(mark);
    if (entry < 0)
        return {};
    const qsizetype name = entry + mark.size() + 1; // behind any one character
    const qsizetype end = index.indexOf(lineEnd, entry);
    if (name < end)
        return pathInside(folders.path(tutorialsFolder), index.sliced(name, end - name));

    const QString web = webAddress(settings);
    prompts.message({.text = u"Pida la Actualización del Presente Tema"_s
                             + (web.isEmpty() ? QString() : u" a "_s + web)});
    return {};
}

QString Nombretema(const QString &path) {
    const QString name = fileNameOf(path);
    const qsizetype point = name.lastIndexOf(u'.');
    return point < 0 ? name : point == 0 ? u"Zelvatronic"_s : name.first(point);
}

QString pickTutorial(const Folders &folders, const QString &documents, Prompts &prompts) {
    const QString own = findPath(joined(documents, joined(u"Zelvatronic"_s, tutorialsFolder)));
    const bool hasOwn =
        !documents.isEmpty() && !QDir(own).entryList({u"*.Gif"_s}, QDir::Files).isEmpty();
    return prompts.openFile({.filter = u"Tutoriales Animados (*.gif)|*.gif"_s,
                             .folder = hasOwn ? own : folders.path(tutorialsFolder)});
}

void showMissingTutorial(const QSettings &settings, Prompts &prompts) {
    const QString web = webAddress(settings);
    prompts.message({.text = web.isEmpty()
                                 ? u"No se Encuentra el Tutorial Respectivo"_s
                                 : u"Visite %1 para Descargar el Tutorial Respectivo"_s.arg(web)});
}
