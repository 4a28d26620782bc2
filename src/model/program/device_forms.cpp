#include "model/program/device_forms.h"

#include "model/program/componentes62.h"
#include "model/program/device_form_table.h"
#include "platform/numbers.h"
#include "platform/text.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

/// A library entry, as it is stored: an enabler that is on does not count among its operands.
class StoredDevice {
public:
    StoredDevice(Componentes62 &componentes, int device)
        : m_componentes(componentes), m_device(device) {}

    QString code() const { return m_componentes.stored(Componentes62::Instruction, m_device); }

    void set(int field, QStringView text) {
        if (!text.isEmpty())
            m_componentes.Device(field, m_device, text.toString());
    }
    /// Writes all of a pattern but its points over a field.
    void overlay(int field, QStringView pattern) {
        QString text = m_componentes.stored(field, m_device);
        for (qsizetype i = 0; i < std::min(pattern.size(), text.size()); ++i)
            if (pattern[i] != u'.')
                text[i] = pattern[i];
        set(field, text);
    }
    void setOperand(QStringView type, QStringView value) {
        const int operand = wholeNumber(type.first(1));
        set(Componentes62::OperandType + operand, type);
        set(Componentes62::OperandValue + operand, value);
    }

private:
    Componentes62 &m_componentes;
    int m_device;
};

// --- Devices with a list of forms

const DeviceFamily *familyOf(int device) {
    const auto family = std::ranges::find_if(
        deviceFamilies(), [&](const DeviceFamily &each) { return each.devices.contains(device); });
    return family == deviceFamilies().end() ? nullptr : &*family;
}

bool stepFits(const FormStep &step, const QString &code, int key) {
    return step.keys.contains(decimal(key)) && code.size() >= step.when.size()
           && std::equal(
               step.when.begin(), step.when.end(), code.begin(),
               [](QChar wanted, QChar found) { return wanted == u'.' || wanted == found; });
}

void takeStep(StoredDevice device, const DeviceFamily &family, int key) {
    constexpr int usageField = Componentes62::OperandValue + 5;
    const auto step = std::ranges::find_if(
        family.steps, [&](const FormStep &each) { return stepFits(each, device.code(), key); });
    if (step == family.steps.end())
        return;
    device.overlay(Componentes62::Instruction, step->code);
    device.overlay(Componentes62::PropertyClass, step->propertyClass);
    device.set(Componentes62::Glyphs, step->glyphs);
    device.set(Componentes62::Name, step->name);
    device.set(usageField, step->usage);
    for (const auto &[type, value] : step->operands)
        device.setOperand(type, value);
}

// --- Devices that call one of the user's own (kind X), with operands of any kind around it

/// What a key does to the operand it stands for.
struct OperandKey {
    int device, operand;
    QStringView kinds; ///< that it steps through
    char16_t role;     ///< constants that are read have the role I instead
    QStringView fromX; ///< the types that operands take when this one is the called device
};
constexpr OperandKey operandKeys[] = {
    {161, 0, u"ABFWKDM", u'E', u"0AI 1XQ"},        {161, 1, u"BFWM", u'S', u"0XI 1BS"},
    {163, 0, u"BFWKDM", u'E', u"0FE 1XI 2FS"},     {163, 1, u"BFWKDM", u'E', u"1BE 2XQ"},
    {163, 2, u"BFWM", u'S', u"1XI 2BS"},           {165, 0, u"BFWKDM", u'E', u"0FE 1FE 2XQ 3FS"},
    {165, 1, u"BFWKDM", u'E', u"0FE 1FE 2XQ 3FS"}, {165, 2, u"BFWKDM", u'Q', u"2BQ 3XQ"},
    {165, 3, u"BFWM", u'S', u"2XQ 3BS"},
};

/// Keys beyond a device's operands stand for its last one. Null: it is no such device.
const OperandKey *operandKeyOf(int device, int key) {
    const OperandKey *found = nullptr;
    for (const OperandKey &each : operandKeys)
        if (each.device == device && each.operand < key)
            found = &each;
    return found;
}

QStringView firstValueOf(QStringView type) {
    switch (type[1].unicode()) {
    case u'B':
        return type.endsWith(u'Q') ? u"[[ TMPB ]]" : u"[[ BIT ]]";
    case u'F':
    case u'W':
        return type.startsWith(u'0') || type.endsWith(u'S') ? u"[[ DATO ]]" : u"[[ TMPF ]]";
    case u'K':
    case u'D':
        return u"[VALOR_CERO]";
    case u'M':
        return u"[VACIO]";
    case u'X':
        return u"[NO_DEV]";
    default:
        return u" ";
    }
}

/// Which of the operands can be negated follows from their kinds.
QStringView classOfKinds(const QString &kinds) {
    constexpr struct {
        QStringView kinds, propertyClass;
    } classes[] = {
        {u"X[BF]NN", u".E__"},           {u"[BF](XNN|X[WM]N|[WKDM]X[WM]|[WKDM][WMKD]X)", u".C__"},
        {u"[WKDM]X[BF]N", u".Y__"},      {u"[BF]X[BF]N", u".2__"},
        {u"[WKDM][WKDM]X[BF]", u".4__"}, {u"[BF][BFWKDM]X[BF]", u".3__"},
    };
    for (const auto &each : classes)
        if (kinds.contains(QRegularExpression(each.kinds.toString())))
            return each.propertyClass;
    return u".O__";
}

void Fijadispositivo(StoredDevice device, const OperandKey &key) {
    constexpr int firstKind = 3, kindCount = 4; // in the instruction code
    const QString kind = mid(device.code(), firstKind + key.operand, 1);
    const QChar next = key.kinds[(key.kinds.indexOf(kind) + 1) % key.kinds.size()];
    const bool isConstant = key.role == u'E' && QStringView(u"AKD").contains(next);
    const QString types = kind == u"X"
                              ? key.fromX.toString()
                              : decimal(key.operand) + next + (isConstant ? u'I' : key.role);
    for (const QStringView type : QStringView(types).split(u' ')) {
        const int before = firstKind - 1 + wholeNumber(type.first(1));
        device.overlay(Componentes62::Instruction, QString(before, u'.').append(type[1]));
        device.setOperand(type, firstValueOf(type));
    }
    device.overlay(Componentes62::PropertyClass,
                   classOfKinds(mid(device.code(), firstKind, kindCount)));
}

} // namespace

bool hasForms(int device) {
    return familyOf(device) || operandKeyOf(device, 1);
}

bool hasFormsByOperand(int device) {
    const DeviceFamily *family = familyOf(device);
    return family ? family->steps.first().keys.size() < formKeys : hasForms(device);
}

void switchForm(Componentes62 &componentes, int device, int key) {
    if (const DeviceFamily *family = familyOf(device))
        takeStep({componentes, device}, *family, key);
    else if (const OperandKey *operandKey = operandKeyOf(device, key))
        Fijadispositivo({componentes, device}, *operandKey);
}

Enabler enablerOf(const Componentes62 &componentes, int device) {
    const QString mark = left(componentes.stored(Componentes62::PropertyClass, device), 1);
    return mark == u"H" ? Enabler::On : mark == u"h" ? Enabler::Off : Enabler::None;
}

void switchEnabler(Componentes62 &componentes, int device) {
    if (const Enabler enabler = enablerOf(componentes, device); enabler != Enabler::None)
        StoredDevice(componentes, device)
            .overlay(Componentes62::PropertyClass, enabler == Enabler::On ? u"h" : u"H");
}
