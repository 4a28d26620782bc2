#include "files/libraries.h"

#include "files/library_file.h"
#include "files/macro_blocks.h"
#include "platform/aplicacion.h"
#include "platform/folders.h"
#include "platform/paths.h"
#include "platform/prompts.h"

Libraries::Libraries(const Folders &folders, Prompts &prompts)
    : m_folders(folders), m_prompts(prompts) {}

bool Libraries::loadChip(const QString &name) {
    // The name stands in the program document, which may come from anywhere.
    const QString path = pathInside(m_folders.path(u"Zvs"_s), name + u".Zvl"_s);
    std::optional<QString> text = Recuperacodigo(path);
    if (text)
        text = Extraebloques(*text);
    // The program's first display format has this label; one of the library's own makes way.
    if (text)
        text->replace(u"PLANT00_"_s, u"PLANTXX_"_s);
    const bool loaded = load(Cachesistema, text, u"ERROR AL ABRIR EL SISTEMA"_s);
    if (loaded || !hasChip())
        m_chip = upper(name);
    return loaded;
}

bool Libraries::loadRoutines() {
    return load(Cachelibreria, Recuperacodigo(m_folders.path(u"Zvs/Zelvatronic.Zvm"_s)),
                u"ERROR AL ABRIR LA LIBRERIA"_s);
}

void Libraries::clear() {
    Cachesistema = {};
    Cachelibreria = {};
}

QString Libraries::Recuperalibreria(Library library, const QString &title, TitleLine titleLine) {
    Cache &cache = library == Library::Chip ? Cachesistema : Cachelibreria;
    const std::pair key(title, titleLine);
    auto section = cache.sections.constFind(key);
    if (section == cache.sections.constEnd())
        section = cache.sections.insert(key, sectionOf(cache.text, title, titleLine));
    return *section;
}

QString Libraries::Variablesap() {
    return Recuperalibreria(Library::Chip, u"[VARIABLES DE USUARIO]"_s);
}

bool Libraries::load(Cache &cache, const std::optional<QString> &text, const QString &complaint) {
    const bool loaded = text && !text->isEmpty();
    if (loaded)
        cache = {.text = *text, .sections = {}};
    if (cache.text.isEmpty())
        m_prompts.message({.text = complaint,
                           .icon = Prompts::Icon::Critical,
                           .caption = Aplicacion::Aplicacion});
    return loaded;
}
