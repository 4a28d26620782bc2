#pragma once

#include <QString>
#include <QStringList>

#include <functional>
#include <optional>

// What the modal boxes show, as data. Prompts shows them and writes the answers back.

/// A prompt with its answer and, below them, those of the parts that are given.
struct InputBox {
    struct Number {
        static constexpr int lowest = -32768, highest = 65535; ///< a word, with a sign or without
        QString caption;
        int value = 0;
        bool withCharacter = false; ///< shown in hexadecimal and as a character too
        bool first = false;         ///< it is what the user came to type
        QString written = {};       ///< "$18": it opens so, and 20 typed over it is $20, until
                                    ///< another item of the list makes it a time
    };
    struct Line {
        QString caption, text;
        bool readOnly = false;
    };
    struct List {
        QString caption;
        QStringList items;
        int position = 0;
        QList<int> ofAnswers = {}; ///< the position it takes with each of the `answers`
        QString text() const { return items.value(position); }
    };

    QString prompt, text = {};
    std::optional<QStringList> answers = {}; ///< offered in a drop-down
    bool onlyAnswers = false;                ///< and nothing else can be typed
    bool wide = false;

    QStringList options = {};
    int option = 0;
    QString fixedCheck = {}; ///< caption of a box beside the options that stays ticked
    std::optional<Number> number = {};
    std::optional<Line> line = {};
    std::optional<List> list = {};
    QStringList buttons = {};
    std::function<void(int button)> pressed = {}; ///< the box stays open
};

/// One whole number of a range, and perhaps the clock that counts it.
struct ValueBox {
    QString prompt;
    int value = 0, maximum = 0;
    QStringList timeBases = {};
    int timeBase = 0; ///< position among them
    /// The converter: `prompt` is its caption, and the number can be typed in any of its forms.
    bool converts = false;
    int minimum = 0; ///< of the converter
};

/// A few lines that the user switches with a click each.
struct OptionsBox {
    struct Line {
        QString caption;
        QStringList states = {}; ///< that its clicks go round; none: it is a check box
        int state = 0;           ///< position among them, or 1 for a tick

        void click() { state = (state + 1) % (states.isEmpty() ? 2 : int(states.size())); }
    };

    QString caption, frame;
    QList<Line> lines = {};
};

/// A list to pick from.
struct ListBox {
    /// Whom the list serves decides its caption, its place and its look.
    enum class Client {
        Items,      ///< any items, under the caller's caption
        Windows,    ///< the open windows
        Traceables, ///< the variables that can be traced
        Devices,    ///< a library of editable devices
        Modules     ///< the libraries of functional modules
    };

    QStringList items;
    Client client = Client::Items;
    QString caption = {};
    int proposal = 0; ///< its row is picked when the user only accepts

    QString title() const;
};
