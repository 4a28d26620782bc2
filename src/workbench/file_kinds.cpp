#include "workbench/file_kinds.h"

#include "platform/paths.h"
#include "platform/settings.h"
#include "workbench/workbench.h"

namespace {

QString remembered(Workbench &workbench, const FileKind &kind, const QString &path) {
    const QString folder = folderOf(path);
    const bool onFloppy = folder.startsWith(u"A:"_s);
    if (!folder.isEmpty() && kind.movesFolder && !onFloppy) {
        workbench.servicios.*kind.folder.path = folder;
        storeSetting(workbench.settings, kind.folder.setting, folder);
    }
    return path;
}

} // namespace

QString askForFile(Workbench &workbench, const FileKind &kind) {
    return remembered(
        workbench, kind,
        workbench.prompts.openFile(
            {.filter = kind.filter, .folder = workbench.servicios.*kind.folder.path}));
}

QString askForTarget(Workbench &workbench, const FileKind &kind, const QString &proposal) {
    return remembered(workbench, kind,
                      workbench.prompts.saveFile({.filter = kind.filter,
                                                  .folder = workbench.servicios.*kind.folder.path,
                                                  .name = proposal}));
}

QString askForFileOrName(Workbench &workbench, const FileKind &kind, const QString &proposal) {
    return remembered(workbench, kind,
                      workbench.prompts.openFile({.filter = kind.filter,
                                                  .folder = workbench.servicios.*kind.folder.path,
                                                  .name = proposal,
                                                  .mayBeNew = true}));
}
