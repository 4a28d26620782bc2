#include "names/values.h"

#include "model/configuration/name_marks.h"
#include "model/configuration/symbol_areas.h"
#include "model/program/asignacion61.h"
#include "names/listing.h"
#include "platform/numbers.h"

#include <QRegularExpression>

namespace {

struct PredefinedConstant {
    QString name, value;
    bool usable = true;
};

QList<PredefinedConstant> predefinedConstants(const Sistema61 &sistema) {
    const auto isSetUp = [&](int row) {
        return !sistema.Interfaz(timer::prescaler, row).isEmpty()
               && !sistema.Interfaz(timer::frequency, row).isEmpty();
    };
    return {
        {u"[VALOR_CERO]"_s, u"0"_s},
        {u"[VALOR_UNO]"_s, u"1"_s},
        {u"[VALOR_DOS]"_s, u"2"_s},
        {u"[VALOR_TRES]"_s, u"3"_s},
        {u"[VALOR_CUATRO]"_s, u"4"_s},
        {u"[VALOR_OCHO]"_s, u"8"_s},
        {u"[VALOR_DIEZ]"_s, u"10"_s},
        {u"[VALOR_DIEZYSEIS]"_s, u"16"_s},
        {u"[VALOR_CIEN]"_s, u"100"_s},
        {u"[MASCARA_0x0F]"_s, u"15"_s},
        {u"[MASCARA_0xF0]"_s, u"240"_s},
        {u"[MASCARA_ESTADOS]"_s, u"63"_s},
        {u"[VALOR_MEDIO_0x7F]"_s, u"127"_s},
        {u"[VALOR_FINAL_0xFF]"_s, u"255"_s},
        {u"[EEPROM_24XX]"_s, u"160"_s},
        {u"[RTC_DSXX]"_s, u"208"_s},
        {u"[TIM1_CHAN0_CONF]"_s, u"0"_s, isSetUp(row::timers)},
        {u"[TIM1_CHAN1_CONF]"_s, u"0"_s, isSetUp(row::timers)},
        {u"[TIM2_CHAN0_CONF]"_s, u"0"_s, isSetUp(row::timers + 1)},
        {u"[TIM2_CHAN1_CONF]"_s, u"0"_s, isSetUp(row::timers + 1)},
        {u"[LONGITUD DE VARIABLES]"_s, decimal(Cuentadatos(sistema))},
        {u"[LONGITUD DE PAGINA]"_s, sistema[cell::flashPageLength]},
    };
}

/// "[REGTMP0]", "[REGTMP1]" ...: nothing without a prefix.
QStringList numberedNames(const QString &prefix, QStringView suffixes) {
    QStringList names;
    if (!prefix.isEmpty())
        for (const QChar suffix : suffixes)
            names += bracketed(prefix + suffix);
    return names;
}

} // namespace

QStringList Listaconstantes(const Sistema61 &sistema, ConstantsListed how) {
    QStringList entries;
    for (const auto &[name, value] : symbolsOf(sistema, SymbolArea::Constants))
        entries += how == ConstantsListed::Names ? name : u"(%1) = %2"_s.arg(name, value);
    return entries;
}

QStringList Listapredefinidas(const Sistema61 &sistema, PredefinedListed which) {
    QStringList names;
    for (const PredefinedConstant &constant : predefinedConstants(sistema))
        if (constant.usable || which == PredefinedListed::All)
            names += constant.name;
    return names;
}

QString constantValue(const Sistema61 &sistema, const QString &operand) {
    if (operand.startsWith(u'(')) {
        const auto entry = findSymbol(sistema, SymbolArea::Constants, Quitamarca(operand, u'('));
        return entry ? symbolAt(sistema, SymbolArea::Constants, *entry).companion : QString();
    }
    for (const PredefinedConstant &constant : predefinedConstants(sistema))
        if (constant.name == operand)
            return constant.value;
    return {};
}

QStringList Listadefiniciones(const Sistema61 &sistema) {
    QStringList entries;
    for (int entry = 0;; ++entry) {
        const Symbol definition = symbolAt(sistema, SymbolArea::Definitions, entry);
        if (definition == Symbol{})
            return entries;
        entries += u"<%1> = %2"_s.arg(definition.name, definition.companion);
    }
}

QString withoutValue(const QString &entry) {
    const qsizetype end = entry.indexOf(entry.startsWith(u'<') ? u"> = " : u") = ");
    return end < 0 ? entry : entry.first(end + 1);
}

QStringList Listavarimplicitas(const Sistema61 &sistema) {
    const bool hasTwoRegisters = sistema[cell::temporaryRegisterSuffixes] == u"0,1";
    return QStringList{u"[_[ ITEM 00 ]_]"_s, u"[NO_VECTOR]"_s, u"[[ DATO ]]"_s}
           + numberedNames(sistema[cell::temporaryRegisterPrefix],
                           hasTwoRegisters ? u"01" : u"0123")
           + numberedNames(sistema[cell::localCounterPrefix], u"01");
}

QStringList Listabolimplicitos(const Sistema61 &sistema, const QString &instruction) {
    QStringList names{u"[_ACUMULA_BOOL_]"_s, u"[VERDADERO]"_s, u"[[ BIT ]]"_s,
                      u"[_[ ITEM 00 ]_]"_s};
    static const QRegularExpression countsDown(u"^JP[BC]?[Ff]"_s);
    if (instruction.startsWith(u"JP") && !instruction.contains(countsDown))
        names += u"[[ QUITAR CODIGO ]]"_s;
    return names + numberedNames(sistema[cell::temporaryBitPrefix], u"AB");
}

QStringList Listacondiciones() {
    // The capitals V, U and L hold for the lesser value; a small letter is the opposite condition.
    return {u"[[B]] [_ACUMULA_BOOL_]"_s,  u"[[C]] [_ACARREO_]"_s,   u"[[Z]] [_CERO, IGUAL_]"_s,
            u"[[v]] [_MAYOR O IGUAL_]"_s, u"[[u]] [_MAYOR QUE_]"_s, u"[[H]] [_ACARREO DIGITO_]"_s,
            u"[[l]] [_MAS ALTO_]"_s,      u"[[Q]] [_PIN IRQ_]"_s,   u"[[I]] [_BANDERA IRQ_]"_s,
            u"[[N]] [_NEGATIVO_]"_s};
}
