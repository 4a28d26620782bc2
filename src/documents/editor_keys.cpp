#include "documents/editor_keys.h"

#include "platform/numbers.h"
#include "platform/text.h"
#include "workbench/search.h"
#include "workbench/workbench.h"

#include <algorithm>

namespace {

constexpr std::pair<Qt::Key, EditorKey> controlKeys[]{
    {Qt::Key_B, EditorKey::FindNext},   {Qt::Key_D, EditorKey::FindBlock},
    {Qt::Key_F, EditorKey::FindText},   {Qt::Key_G, EditorKey::FindInProgram},
    {Qt::Key_H, EditorKey::Help},       {Qt::Key_K, EditorKey::FindMain},
    {Qt::Key_L, EditorKey::GoToLine},   {Qt::Key_O, EditorKey::FindOrigin},
    {Qt::Key_P, EditorKey::FindWord},   {Qt::Key_U, EditorKey::RestoreLine},
    {Qt::Key_Y, EditorKey::DeleteLine},
};

const QStringList keysHelp{
    u"Ctrl< K > = Buscar  MAIN"_s,
    u"Ctrl< O > = Buscar  ORG"_s,
    u"Ctrl< L > = Buscar Línea Texto"_s,
    u"Ctrl< F > = Buscar  Texto"_s,
    u"Ctrl< B > = Buscar  Siguiente"_s,
    u"< F3 > = Buscar  Siguiente"_s,
    u"Ctrl< P > = Buscar  Palabra Cursor"_s,
    u"Ctrl< Y > = Borrar Línea Texto"_s,
    u"Ctrl< U > = Deshacer Borrado Línea"_s,
    u"Ctrl< G > = Buscar Texto Programa"_s,
    u"Ctrl< D > = Buscar Dispositivo Virtual"_s,
};

bool partsWords(QChar character) {
    return QStringView(u" :\t\n").contains(character);
}

} // namespace

std::optional<EditorKey> editorKey(QKeyCombination pressed) {
    if (pressed.keyboardModifiers() != Qt::ControlModifier)
        return pressed.key() == Qt::Key_F3 ? std::optional(EditorKey::FindNext) : std::nullopt;
    for (const auto &[key, command] : controlKeys)
        if (key == pressed.key())
            return command;
    return {};
}

EditorKeys::EditorKeys(Workbench &workbench, EditedText &box)
    : m_workbench(workbench), m_prompts(workbench.prompts), m_box(box) {}

void EditorKeys::run(EditorKey key) {
    switch (key) {
    case EditorKey::FindText:
        return findText();
    case EditorKey::FindNext:
        return findNext();
    case EditorKey::FindWord:
        return findWord();
    case EditorKey::FindMain:
        return findMain();
    case EditorKey::FindOrigin:
        if (!selectNext(u"ORG"_s))
            reportMissing(u"ORG"_s);
        return;
    case EditorKey::FindBlock:
        return findBlock();
    case EditorKey::FindInProgram:
        return findInProgram();
    case EditorKey::GoToLine:
        return goToLine();
    case EditorKey::DeleteLine:
        return deleteLine();
    case EditorKey::RestoreLine:
        return restoreLine();
    case EditorKey::Help:
        m_prompts.message({.text = keysHelp.join(lineEnd),
                           .icon = Prompts::Icon::Information,
                           .caption = u"Ayuda del Editor"_s});
    }
}

// --- Searching

void EditorKeys::findText() {
    const QString wanted = ask(u"Digite el Texto a Buscar:"_s, m_searched);
    if (wanted.isEmpty())
        return;
    m_searched = wanted;
    findNext();
}

void EditorKeys::findNext() {
    if (canFindNext() && !selectNext(m_searched))
        reportMissing(m_searched);
}

void EditorKeys::findWord() {
    const QString text = m_box.text();
    qsizetype start = m_box.selection().start, end = start;
    while (start > 0 && !partsWords(text[start - 1]))
        --start;
    while (end < text.size() && !partsWords(text[end]))
        ++end;
    if (start == end)
        return;
    m_box.select({start, end - start});
    m_searched = text.sliced(start, end - start);
    findNext();
}

void EditorKeys::findMain() {
    constexpr qsizetype shownBehind = 500; // characters: the main program is below its title
    if (!selectNext(u"(MAIN)"_s))
        return reportMissing(u"MAIN"_s);
    const qsizetype found = m_box.selection().start;
    m_box.select({std::min(found + shownBehind, m_box.text().size())});
    m_box.select({found});
}

/// Not every block has a label: one of the next few is near enough.
void EditorKeys::findBlock() {
    constexpr int tried = 6, rowDigits = 4, rowsInLabel = 10'000;
    const QString answer = trim(ask(u"Digite el Número del DV a Buscar:"_s, m_block));
    const int row = wholeNumber(answer);
    if (row <= 0)
        return;
    for (int i = 0; i < tried; ++i) {
        m_searched = u"LI"_s + zeroPadded(row % rowsInLabel + i, rowDigits);
        if (selectNext(m_searched)) {
            m_block = answer;
            return;
        }
    }
    m_prompts.message(
        {.text = u"No se ha Encontrado el Dispositivo Virtual Número  "_s + m_searched});
}

void EditorKeys::findInProgram() {
    if (const auto [start, length] = m_box.selection(); length > 0)
        Buscar(m_workbench, SearchKind::Comment, m_box.text().sliced(start, length));
}

// --- Lines

void EditorKeys::goToLine() {
    const QString answer = ask(u"Digite el numero de la linea:"_s, decimal(m_line));
    if (answer.isEmpty())
        return;
    const QString text = m_box.text();
    m_line = std::clamp(wholeNumber(answer), 1, int(text.count(u'\n')) + 1);
    qsizetype start = 0;
    for (int line = 1; line < m_line; ++line)
        start = text.indexOf(u'\n', start) + 1;
    m_box.select({start});
}

void EditorKeys::deleteLine() {
    constexpr int remembered = 32;
    const QString text = m_box.text();
    const qsizetype caret = m_box.selection().start;
    const qsizetype start = QStringView(text).first(caret).lastIndexOf(u'\n') + 1;
    const qsizetype end = text.indexOf(u'\n', start);
    const QString line = end < 0 ? text.sliced(start) : text.sliced(start, end + 1 - start);
    if (line.isEmpty())
        return;
    if (m_deleted.size() == remembered)
        m_deleted.removeFirst();
    m_deleted.append(line);
    m_box.replace({start, line.size()}, {});
    m_box.select({start});
}

void EditorKeys::restoreLine() {
    const EditedText::Range selected = m_box.selection();
    m_box.replace(selected, m_deleted.isEmpty() ? QString() : m_deleted.takeLast());
    m_box.select({selected.start});
}

// --- Their steps

bool EditorKeys::selectNext(const QString &wanted) {
    const auto [start, length] = m_box.selection();
    const qsizetype found =
        m_box.text().indexOf(wanted, length > 0 ? start + 1 : start, Qt::CaseInsensitive);
    if (found >= 0)
        m_box.select({found, wanted.size()});
    return found >= 0;
}

void EditorKeys::reportMissing(const QString &text) {
    m_prompts.message({.text = u"No se ha Encontrado el Texto \""_s + text + u'"'});
}

QString EditorKeys::ask(const QString &prompt, const QString &proposal) {
    return m_prompts.input({.prompt = prompt, .proposal = proposal}).value_or(QString());
}
