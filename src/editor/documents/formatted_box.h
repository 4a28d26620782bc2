#pragma once

#include "platform/rich_text.h"

#include <QTextEdit>

/// A box for a formatted text. What is pasted into it looks as it will be stored.
class FormattedBox : public QTextEdit {
    Q_OBJECT
public:
    FormattedBox(const QString &name, const QString &spokenName);

    void setContent(const RichText &text); ///< silently
    RichText content() const;

protected:
    bool canInsertFromMimeData(const QMimeData *source) const override;
    void insertFromMimeData(const QMimeData *source) override;
    QMimeData *createMimeDataFromSelection() const override;
    void contextMenuEvent(QContextMenuEvent *event) override;

private:
    void chooseFont();
    void chooseColor();
};
