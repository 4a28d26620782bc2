#include "support/scripted_prompts.h"

#include "support/printers.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

using Buttons = Prompts::Buttons;
using Answer = Prompts::Answer;
using Item = Prompts::Item;

bool offers(Buttons buttons, Answer answer) {
    switch (answer) {
    case Answer::Ok:
        return buttons == Buttons::Ok || buttons == Buttons::OkCancel;
    case Answer::Cancel:
        return buttons == Buttons::OkCancel || buttons == Buttons::YesNoCancel;
    case Answer::Yes:
    case Answer::No:
        return buttons == Buttons::YesNo || buttons == Buttons::YesNoCancel;
    }
    return false;
}

/// What Escape means in a message box.
Answer dismissal(Buttons buttons) {
    for (const Answer answer : {Answer::Cancel, Answer::No})
        if (offers(buttons, answer))
            return answer;
    return Answer::Ok;
}

QString textsOf(const QList<Item> &items) {
    QStringList texts;
    for (const Item &item : items)
        texts.append(item.text);
    return texts.join(u", "_s);
}

/// Row of the item that a user can choose; -1, and the test fails, when there is none.
int rowOf(const QString &text, const QList<Item> &items) {
    const char *reason = "missing";
    for (int row = 0; row < items.size(); ++row) {
        const Item &item = items[row];
        if (item.text != text || text == u"-")
            continue;
        if (item.shown && item.enabled)
            return row;
        reason = item.shown ? "disabled" : "hidden";
    }
    ADD_FAILURE() << "The menu item " << text << " is " << reason << " in: " << textsOf(items);
    return -1;
}

int positionOf(const QString &item, const QStringList &items) {
    EXPECT_TRUE(items.contains(item)) << item << " is not among: " << items.join(u", "_s);
    return int(items.indexOf(item));
}

void typeInto(InputBox &box, const Typed &typed) {
    ASSERT_TRUE((!typed.number || box.number) && (!typed.line || box.line)
                && (!typed.listed || box.list) && (typed.pressed.isEmpty() || box.pressed)
                && typed.option.value_or(-1) < box.options.size())
        << "The script fills a field that is not there: " << box.prompt;
    box.text = typed.text.value_or(box.text);
    if (typed.text && box.onlyAnswers) {
        const int answer = positionOf(box.text, *box.answers);
        if (box.list)
            box.list->position = box.list->ofAnswers.value(answer, box.list->position);
    }
    box.option = typed.option.value_or(box.option);
    if (typed.number)
        box.number->value = *typed.number;
    if (typed.line)
        box.line->text = *typed.line;
    if (typed.listed)
        box.list->position = positionOf(*typed.listed, box.list->items);
    for (const int button : typed.pressed)
        box.pressed(button);
}

} // namespace

ScriptedPrompts::~ScriptedPrompts() {
    EXPECT_TRUE(m_replies.isEmpty()) << m_replies.size() << " replies were never asked for";
}

ScriptedPrompts &ScriptedPrompts::reply(const Reply &reply) {
    m_replies.append(reply);
    return *this;
}

ScriptedPrompts &ScriptedPrompts::cancel() {
    m_replies.append(std::nullopt);
    return *this;
}

/// The reply to this question, nothing when it is cancelled.
template<class Kind>
std::optional<Kind> ScriptedPrompts::next(const char *question, const QString &text) {
    asked.append(text);
    if (m_replies.isEmpty()) {
        ADD_FAILURE() << "Nobody foresaw this " << question << ": " << text;
        return {};
    }
    const std::optional<Reply> reply = m_replies.takeFirst();
    if (!reply)
        return {};
    if (const Kind *answer = std::get_if<Kind>(&*reply))
        return *answer;
    static constexpr const char *kinds[] = {"an answer of a message box", "a text", "a row",
                                            "the way to a menu item", "what is typed into a box"};
    ADD_FAILURE() << "The script replies with " << kinds[reply->index()] << " to this " << question
                  << ": " << text;
    return {};
}

Prompts::Answer ScriptedPrompts::message(const Message &message) {
    messages.append(message);
    const Answer cancelled = dismissal(message.buttons);
    const Answer answer = next<Answer>("message box", message.text).value_or(cancelled);
    if (offers(message.buttons, answer))
        return answer;
    ADD_FAILURE() << "The script presses a button that is not there: " << message.text;
    return cancelled;
}

std::optional<QString> ScriptedPrompts::input(const Input &input) {
    return next<QString>("input box", input.prompt);
}

bool ScriptedPrompts::fill(InputBox &box) {
    inputBoxes.append(box);
    if (!m_replies.isEmpty() && m_replies.first())
        if (const auto *text = std::get_if<QString>(&*m_replies.first()))
            m_replies.first() = Typed{.text = *text};
    const std::optional<Typed> typed = next<Typed>("input box", box.prompt);
    if (typed)
        typeInto(box, *typed);
    return typed.has_value();
}

bool ScriptedPrompts::fill(ValueBox &box) {
    valueBoxes.append(box);
    if (!m_replies.isEmpty() && m_replies.first())
        if (const int *value = std::get_if<int>(&*m_replies.first()))
            m_replies.first() = Typed{.number = *value};
    const std::optional<Typed> typed = next<Typed>("value editor", box.prompt);
    if (!typed)
        return false;
    box.value = std::clamp(typed->number.value_or(box.value), box.minimum, box.maximum);
    box.timeBase = typed->option.value_or(box.timeBase);
    EXPECT_TRUE(!typed->option || box.timeBase < box.timeBases.size()) << "No such time base";
    return true;
}

bool ScriptedPrompts::fill(OptionsBox &box) {
    optionsBoxes.append(box);
    const std::optional<QStringList> clicks = next<QStringList>("box of options", box.caption);
    for (const QString &caption : clicks.value_or(QStringList())) {
        const auto line = std::ranges::find(box.lines, caption, &OptionsBox::Line::caption);
        if (line == box.lines.end())
            ADD_FAILURE() << box.caption << " has no line " << caption;
        else
            line->click();
    }
    return clicks.has_value();
}

int ScriptedPrompts::pickFrom(const ListBox &box) {
    lists.append(box);
    const QStringList &items = box.items;
    const int row = next<int>("list", box.title()).value_or(-1);
    if (row >= -1 && row < items.size())
        return row;
    ADD_FAILURE() << "The list has no row " << row << ": " << items.join(u", "_s);
    return -1;
}

QString ScriptedPrompts::openFile(const File &file) {
    files.append(file);
    return next<QString>("open dialog", file.filter).value_or(QString());
}

QString ScriptedPrompts::saveFile(const File &file) {
    files.append(file);
    return next<QString>("save dialog", file.filter).value_or(QString());
}

const Prompts::Item *ScriptedPrompts::chooseItem(const QList<Item> &items) {
    menus.append(items);
    const QStringList texts = next<QStringList>("menu", textsOf(items)).value_or(QStringList());
    const Item *chosen = nullptr;
    for (const QString &text : texts) {
        const QList<Item> &level = chosen ? chosen->items : items;
        const int row = rowOf(text, level);
        if (row < 0)
            return nullptr;
        chosen = &level.at(row);
    }
    if (chosen && !chosen->items.isEmpty()) {
        ADD_FAILURE() << texts.join(u" > "_s) << " opens a menu and cannot be chosen";
        return nullptr;
    }
    return chosen;
}
