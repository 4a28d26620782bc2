#include "dialogs/framework/dialog_page.h"

#include "names/values.h"

Control &DialogPage::text(int index, const QString &label, const Bound<QString> &bound) {
    return Ubicacontrol({.kind = Tipocontrol::TXT,
                         .index = index,
                         .caption = label,
                         .text = bound.value,
                         .takeText = bound.write});
}

Control &DialogPage::shown(int index, const QString &label, const QString &content) {
    return Ubicacontrol(
               {.kind = Tipocontrol::TXT, .index = index, .caption = label, .text = content})
        .readOnly();
}

Control &DialogPage::label(int index, const QString &content) {
    return Ubicacontrol({.kind = Tipocontrol::LBL, .index = index, .caption = content});
}

Control &DialogPage::combo(int index, const QString &label, const QStringList &items,
                           const Bound<int> &position) {
    const bool listed = position.value >= 0 && position.value < items.size();
    return Ubicacontrol({.kind = Tipocontrol::CMB,
                         .index = index,
                         .caption = label,
                         .text = items.value(position.value),
                         .number = listed ? position.value : -1,
                         .items = items,
                         .takeNumber = position.write});
}

Control &DialogPage::combo(int index, const QString &label, const QStringList &items,
                           const Bound<QString> &item) {
    int position = int(items.size()) - 1;
    while (position >= 0 && withoutValue(items[position]) != item.value)
        --position;
    const auto take = [items, write = item.write](int at) { write(withoutValue(items.value(at))); };
    Control &control = combo(index, label, items, Bound<int>(position, take));
    control.text = item.value;
    return control;
}

Control &DialogPage::check(int index, const QString &label, const Bound<bool> &ticked) {
    return Ubicacontrol({.kind = Tipocontrol::CHK,
                         .index = index,
                         .caption = label,
                         .number = ticked.value,
                         .takeNumber = ticked.write});
}

Control &DialogPage::option(int index, const QString &label, const Bound<int> &chosen, int value) {
    return Ubicacontrol({.kind = Tipocontrol::OPT,
                         .index = index,
                         .caption = label,
                         .number = chosen.value == value,
                         .press = [write = chosen.write, value] { write(value); }});
}

Control &DialogPage::value(int index, const QString &label, const ValueLimits &limits,
                           const Bound<int> &bound) {
    return Ubicacontrol({.kind = Tipocontrol::VLR,
                         .index = index,
                         .caption = label,
                         .number = bound.value,
                         .limits = limits,
                         .takeNumber = [limits, write = bound.write](int typed) {
                             write(limits.validated(typed));
                         }});
}

Control &DialogPage::list(int index, const QString &label, const QString &name,
                          Control::Action choose) {
    return Ubicacontrol({.kind = Tipocontrol::LST,
                         .index = index,
                         .caption = label,
                         .text = name,
                         .press = std::move(choose)});
}

Control &DialogPage::button(int index, const QString &label, Control::Action press) {
    return Ubicacontrol(
        {.kind = Tipocontrol::ORD, .index = index, .caption = label, .press = std::move(press)});
}

Control &DialogPage::grid(int index, const QString &spokenName, GridContent content,
                          std::function<void(int row, int column)> press) {
    return Ubicacontrol({.kind = Tipocontrol::GRD,
                         .index = index,
                         .caption = spokenName,
                         .grid = std::move(content),
                         .pressCell = std::move(press)});
}

Control &DialogPage::display(int index, const QString &spokenName, CharacterCells content,
                             std::function<void(int cell)> point,
                             std::function<void(const CellKey &)> takeKey) {
    return Ubicacontrol({.kind = Tipocontrol::DSP,
                         .index = index,
                         .caption = spokenName,
                         .display = std::move(content),
                         .takeNumber = std::move(point),
                         .takeKey = std::move(takeKey)});
}

Control &DialogPage::command(int index, const QString &label, Control::Action press) {
    return Ubicacontrol(
        {.kind = Tipocontrol::CMD, .index = index, .caption = label, .press = std::move(press)});
}

Control &DialogPage::apply(Control::Action instead) {
    return command(0, u"Aplicar"_s, instead ? std::move(instead) : m_applyDialog);
}

Control &DialogPage::Ubicacontrol(Control control) {
    if (control.kind == Tipocontrol::CMD)
        return commands.emplace_back(std::move(control));
    if (frames.empty())
        frame();
    return frames.back().controls.emplace_back(std::move(control));
}

const Control *DialogPage::find(const QString &name) const {
    for (const Frame &each : frames)
        for (const Control &control : each.controls)
            if (control.name() == name)
                return &control;
    for (const Control &control : commands)
        if (control.name() == name)
            return &control;
    return nullptr;
}
