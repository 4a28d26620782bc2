#pragma once

#include "files/library_file.h"
#include "platform/whole_file.h"
#include "support/catalogue.h"
#include "support/no_ports.h"
#include "support/scripted_prompts.h"
#include "workbench/workbench.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

/// A whole program without windows: its own folder and settings, and a script for the user.
struct TestWorkbench {
    TestWorkbench() { unplugAll(workbench.ports, folder); }

    QTemporaryDir folder;
    QSettings settings{folder.filePath(u"settings.ini"_s), QSettings::IniFormat};
    ScriptedPrompts prompts;
    Workbench workbench{folder.path(), settings, prompts};

    /// Loads a chip library, or a routine library, that holds just this text.
    void useChip(const QString &text, const QString &name = u"CHIP"_s) {
        writeLibrary(name + u".Zvl"_s, text);
        workbench.libraries.loadChip(name);
    }
    void useRoutines(const QString &text) {
        writeLibrary(u"Zelvatronic.Zvm"_s, text);
        workbench.libraries.loadRoutines();
    }

    /// Puts libraries where commands look for them: small ones, with the block that every new
    /// program begins with.
    void installLibraries() {
        writeLibrary(u"ZVP32SYS.Zvl"_s, u"[VALORES POR DEFECTO]\n<0055>=MC68HC908GP32:\n"
                                        u"[DISPOSITIVOS FAVORITOS]\n161,999\n"_s);
        writeLibrary(u"Zelvatronic.Zvm"_s, smallCatalogueSection());
        EXPECT_TRUE(writeFile(folder.filePath(u"Zvs/Zelvatronic.zvq"_s),
                              "[[ESPERA]]\r\n\t\tNOP\r\n\r\n[[FIN_DISPOSITIVOS]]\r\n"));
    }

private:
    void writeLibrary(const QString &name, QString text) {
        QDir(folder.path()).mkpath(u"Zvs"_s);
        text.replace(u"\r\n"_s, u"\n"_s).replace(u"\n"_s, u"\r\n"_s);
        EXPECT_TRUE(writeFile(folder.filePath(u"Zvs/"_s + name), scrambled(text)));
    }
};
