#include "dialogs/hmi/format_page.h"

#include "build/resources/display.h"
#include "dialogs/framework/dialog_page.h"
#include "names/display.h"
#include "platform/numbers.h"
#include "platform/prompts.h"
#include "platform/text.h"

namespace {

const QString kindCaptions[] = {u"El Caracter en Edición se Presenta Tal Como se Ve   <Mensaje>"_s,
                                u"Caracter Numér. Justificado"_s, u"Caracter de Valor Numérico"_s,
                                u"Caracter codificado ASCII"_s, u"Símbolo de Puntuaión"_s};

} // namespace

void FormatPage::build(const DisplayGeometry &geometry, bool sevenSegments, int format) {
    constexpr int longestLine = 65; // that the window has room for
    m_geometry = geometry;
    const int perLine = geometry.Caracteresporlinea;
    m_editor = {perLine > longestLine ? 0 : geometry.Cantidadcaracteres(), perLine, sevenSegments};
    show(format);
}

void FormatPage::show(int format) {
    Plantilla = format;
    m_isErased = false;
    const bool fits = m_editor.Armadigitos(carriedOver(format).text);
    m_cutText = fits ? std::nullopt : std::optional(m_editor.text());
}

/// Its text runs on from line to line, so on longer ones the second would slide into the first. One
/// that has no room keeps its lines, and as many blanks as its display had: so whoever opens the
/// dialog again knows that it is not of the one that was stored since.
FormatPage::Composed FormatPage::carriedOver(int format) const {
    const QString text = m_sistema[formatCell(format)];
    const Composed composed = m_composed.value(format);
    const DisplayGeometry geometry =
        composed.text == text ? composed.geometry : Calculadisplay(m_sistema).geometry;
    const int perLine = m_geometry.Caracteresporlinea;
    if (text.isEmpty() || geometry.Caracteresporlinea == perLine)
        return {text, m_geometry};
    Formatovisualizacion lines(geometry.Cantidadcaracteres(), geometry.Caracteresporlinea, false);
    const bool isWhole = lines.Armadigitos(text);
    const QString filled = lines.text();
    if (!isWhole || filled.size() < text.size())
        return {text, geometry};
    if (const std::optional<QString> carried = onOtherLines(
            trimEnd(filled), geometry.Caracteresporlinea, m_geometry.Cantidadlineas, perLine))
        return {*carried == trimEnd(text) ? text : *carried, m_geometry};
    return {filled.startsWith(text) ? filled : text, geometry};
}

void FormatPage::describe(DialogPage &page, const std::function<void()> &storeDisplay) {
    const bool hasCells = !m_editor.cells().cells.isEmpty();
    if (hasCells) {
        page.display(
            0, u"Caracteres del display"_s, m_editor.cells(),
            [this](int cell) { m_editor.Ubicatexto(cell); },
            [this](const CellKey &key) { m_editor.takeKey(key); });
        page.frame();
        describeKinds(page);
        page.frame();
    }
    Control &list = page.combo(0, u"Formato a Editar"_s, Listaformatos(m_sistema),
                               Bound<int>(Plantilla, [this](int chosen) {
                                   if (chosen >= 0)
                                       show(chosen);
                               }));
    if (list.number < 0)
        list.text = decimal(Plantilla);

    const auto command = [&](int number, const QString &caption, const std::function<void()> &put) {
        const auto press = [=, this] {
            put();
            if (fitsStoredDisplay())
                return;
            const int shown = Plantilla;
            storeDisplay();
            show(shown);
        };
        page.command(number, caption, press).enabled(hasCells);
    };
    command(2, u"Agregar"_s, [this] { add(); });
    command(1, u"Aplicar"_s, [this] { Asignaformatos(Plantilla, composed()); });
    page.command(0, u"Quitar"_s, [this] { Asignaformatos(Plantilla, freedFormat); });
}

void FormatPage::describeKinds(DialogPage &page) {
    using Kind = Formatovisualizacion::Kind;
    const Bound<int> kind(m_editor.kind(), [this](int chosen) { m_editor.setKind(Kind(chosen)); });
    for (int each = 0; each < std::ssize(kindCaptions); ++each) {
        Control &option = page.option(each, kindCaptions[each], kind, each);
        if (each == Kind::ValueDigit || each == Kind::Punctuation)
            option.beside();
    }
    page.button(0, u"Separar Numéricos"_s, [this] { m_editor.endGroup(); });
    page.button(1, u"Borrar Editor"_s,
                [this] {
                    m_editor.Armadigitos({});
                    m_isErased = true;
                })
        .beside();
}

void FormatPage::store() {
    for (int format = 0; format < formatCount; ++format) {
        m_composed[format] = carriedOver(format);
        m_sistema.set(formatCell(format), m_composed[format].text);
    }
    // A display begins with its first format: one that nobody has composed must not be that.
    const bool isUntouched = trimEnd(m_editor.text()) == trimEnd(m_sistema[formatCell(Plantilla)]);
    if (m_editor.cells().cells.isEmpty() || m_editor.text() == m_cutText || isUntouched)
        return;
    if (isAnotherOne()) {
        if (!trim(m_editor.text()).isEmpty())
            add();
        return;
    }
    Asignaformatos(Plantilla, composed());
}

/// Who erases the cells for his second screen does not mean to lose the first one.
bool FormatPage::isAnotherOne() const {
    const QString stored = trim(m_sistema[formatCell(Plantilla)]);
    return m_isErased && !stored.isEmpty() && stored != freedFormat
           && m_prompts.message({.text = u"Desea Reemplazar el Formato \"%1\"? Si No, se Agrega "
                                         "Otro"_s.arg(stored),
                                 .buttons = Prompts::Buttons::YesNo,
                                 .icon = Prompts::Icon::Question})
                  == Prompts::Answer::No;
}

QString FormatPage::composed() const {
    const QString text = m_editor.text();
    return trimEnd(text) == freedFormat ? freedFormat : text;
}

void FormatPage::Asignaformatos(int format, const QString &text) {
    m_sistema.set(formatCell(format), text);
    m_composed[format] = {text, m_geometry};
    show(format);
}

bool FormatPage::fitsStoredDisplay() const {
    return ChosenDisplay::of(m_sistema).type == DisplayType::None
           || Calculadisplay(m_sistema).geometry == m_geometry;
}

void FormatPage::add() {
    for (int format = 0; format < formatCount; ++format)
        if (const QString text = m_sistema[formatCell(format)];
            text.isEmpty() || text == freedFormat)
            return Asignaformatos(format, composed());
    m_prompts.message({.text = u"No Hay Espacio para más Formatos"_s});
}
