#include "workbench/file_kinds.h"

#include "platform/paths.h"
#include "platform/settings.h"

namespace {

QString remembered(Workbench &workbench, const FileKind &kind, const QString &path) {
    const QString folder = folderOf(path);
    const bool onFloppy = folder.startsWith(u"A:"_s);
    if (!folder.isEmpty() && !kind.setting.isEmpty() && !onFloppy) {
        workbench.servicios.*kind.folder = folder;
        storeSetting(workbench.settings, kind.setting, folder);
    }
    return path;
}

} // namespace

QString askForFile(Workbench &workbench, const FileKind &kind) {
    return remembered(workbench, kind,
                      workbench.prompts.openFile(
                          {.filter = kind.filter, .folder = workbench.servicios.*kind.folder}));
}

QString askForTarget(Workbench &workbench, const FileKind &kind, const QString &proposal) {
    return remembered(
        workbench, kind,
        workbench.prompts.saveFile(
            {.filter = kind.filter, .folder = workbench.servicios.*kind.folder, .name = proposal}));
}
