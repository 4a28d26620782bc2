#include "target/programmer/burn_script.h"

#include "target/programmer/burn_texts.h"

#include <QRegularExpression>

#include <optional>

namespace {

using Word = BurnScript::Word;

/// A letter for each argument: a address, b byte, d decimal number, n name. In the last place also
/// B for one byte or more, t for a text, and T for a text that may be missing.
struct Syntax {
    QStringView name;
    Word word;
    QStringView arguments;
};
constexpr Syntax syntaxes[] = {
    {u"DIVISOR", Word::Divisor, u"d"},    {u"BUS", Word::Bus, u"dd"},
    {u"PLL", Word::Pll, u"ddt"},          {u"PASO", Word::Paso, u"t"},
    {u"APAGA", Word::Apaga, u""},         {u"ENCIENDE", Word::Enciende, u""},
    {u"SEGURIDAD", Word::Seguridad, u""}, {u"PRUEBA", Word::Prueba, u""},
    {u"ESCRIBE", Word::Escribe, u"aB"},   {u"LAZOS", Word::Lazos, u"add"},
    {u"EXIGE", Word::Exige, u"abbt"},     {u"CARGA", Word::Carga, u"n"},
    {u"EJECUTA", Word::Ejecuta, u"nd"},   {u"SINVTST", Word::Sinvtst, u""},
    {u"GRABA", Word::Graba, u"aa"},       {u"VERIFICA", Word::Verifica, u"aaT"},
    {u"ESTADO", Word::Estado, u"a"},      {u"TERMINA", Word::Termina, u""},
    {u"CODIGO", Word::Codigo, u"na"},     {u"ENVIA", Word::Envia, u"na"},
};

std::optional<int> numberOfKind(QChar kind, const QString &word) {
    static const QRegularExpression address(u"^[0-9A-F]{1,4}$"_s), byte(u"^[0-9A-F]{1,2}$"_s),
        digits(u"^[0-9]{1,9}$"_s);
    if (!(kind == u'd' ? digits : kind == u'a' ? address : byte).match(word).hasMatch())
        return {};
    return kind == u'd' ? wholeNumber(word) : twosComplement(hexadecimalNumber(word), 16);
}

class ScriptParser {
public:
    BurnScript parse(const QString &section) {
        try {
            for (const QString &line : section.split(u'\n')) {
                ++m_line;
                m_words = line.simplified().split(u' ', Qt::SkipEmptyParts);
                if (m_line > 1 && !m_words.isEmpty() && !m_words.first().startsWith(u'\''))
                    m_block.isEmpty() ? readOrder() : readCode();
            }
            checkWhole();
        } catch (const QString &reason) {
            m_script.error = burnText::badScript(m_line, reason);
        }
        return m_script;
    }

private:
    void readOrder() {
        const QString name = m_words.takeFirst();
        const auto syntax = std::ranges::find(syntaxes, QStringView(name), &Syntax::name);
        if (syntax == std::end(syntaxes))
            throw u"ORDEN DESCONOCIDA: "_s + name;
        BurnScript::Order order{.word = syntax->word, .line = m_line};
        for (const QChar kind : syntax->arguments)
            readArgument(kind, order);
        if (!m_words.isEmpty())
            throw u"SOBRA "_s + m_words.first();

        const bool isRange = order.word == Word::Graba || order.word == Word::Verifica;
        if (isRange && order.numbers[0] > order.numbers[1])
            throw u"EL FINAL ESTA ANTES DEL COMIENZO"_s;
        if (order.word == Word::Divisor && order.numbers[0] == 0)
            throw u"EL DIVISOR ES CERO"_s;
        if (order.word == Word::Codigo) {
            m_block = order.text;
            m_script.code[m_block] = {.address = order.numbers[0], .bytes = {}};
        } else {
            m_script.orders += order;
        }
    }

    void readArgument(QChar kind, BurnScript::Order &order) {
        if (m_words.isEmpty() && kind != u'T')
            throw u"FALTA UN DATO"_s;
        if (kind == u't' || kind == u'T')
            order.text = std::exchange(m_words, {}).join(u' ');
        else if (kind == u'n')
            order.text = m_words.takeFirst();
        else
            do
                order.numbers += takeNumber(kind);
            while (kind == u'B' && !m_words.isEmpty());
    }

    int takeNumber(QChar kind) {
        const QString word = m_words.takeFirst();
        const std::optional<int> number = numberOfKind(kind, upper(word));
        if (!number)
            throw u"NUMERO INCORRECTO: "_s + word;
        return *number;
    }

    void readCode() {
        if (m_words == QStringList{u"FIN"_s})
            return m_block.clear();
        while (!m_words.isEmpty())
            m_script.code[m_block].bytes += char(takeNumber(u'b'));
    }

    void checkWhole() {
        if (!m_block.isEmpty())
            throw u"FALTA EL FIN DEL CODIGO "_s + m_block;
        if (!m_script.find(Word::Divisor))
            throw u"FALTA LA ORDEN DIVISOR"_s;
        for (const BurnScript::Order &order : std::as_const(m_script.orders)) {
            m_line = order.line;
            if (order.word == Word::Carga || order.word == Word::Ejecuta
                || order.word == Word::Envia)
                checkCode(order);
            if (order.word == Word::Graba && !isVerified(order))
                throw u"NADIE VERIFICA LO QUE SE GRABA"_s;
        }
    }

    void checkCode(const BurnScript::Order &order) const {
        const BurnScript::Code code = m_script.code.value(order.text);
        if (code.bytes.isEmpty())
            throw u"NO EXISTE EL CODIGO "_s + order.text;
        if (order.word == Word::Envia && code.address + code.bytes.size() > order.numbers[0])
            throw u"NO CABE EL CODIGO "_s + order.text;
    }

    bool isVerified(const BurnScript::Order &burned) const {
        return std::ranges::any_of(m_script.orders, [&](const BurnScript::Order &order) {
            return order.word == Word::Verifica && order.line > burned.line
                   && order.numbers[0] <= burned.numbers[0]
                   && order.numbers[1] >= burned.numbers[1];
        });
    }

    BurnScript m_script;
    int m_line = 0;
    QStringList m_words; ///< of the line, not yet read
    QString m_block;     ///< the block of code that is open
};

} // namespace

const BurnScript::Order *BurnScript::find(Word word) const {
    const auto order = std::ranges::find(orders, word, &Order::word);
    return order == orders.end() ? nullptr : &*order;
}

BurnScript parseBurnScript(const QString &section) {
    return ScriptParser().parse(section);
}
