#pragma once

#include <QMimeData>
#include <QPlainTextEdit>

/// Some versions of Qt crash when they paste from an empty clipboard.
class PlainTextBox : public QPlainTextEdit {
public:
    using QPlainTextEdit::QPlainTextEdit;

protected:
    void insertFromMimeData(const QMimeData *source) override {
        if (!source->formats().isEmpty())
            QPlainTextEdit::insertFromMimeData(source);
    }
};
