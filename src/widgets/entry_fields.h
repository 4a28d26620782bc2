#pragma once

#include "dialogs/framework/value_limits.h"

#include <QAbstractSpinBox>
#include <QComboBox>

class Prompts;
class QLineEdit;
class QToolButton;

/// Lets a line drop the TAB, CR and LF of a pasted text, which no cell can hold.
void keepToOneLine(QLineEdit &line);

/// A caption in which "&" is no mark for a key.
QString plainCaption(QString caption);

/// A drop-down list that takes a choice and says so to whoever types into it.
class ChoiceBox : public QComboBox {
public:
    explicit ChoiceBox(Prompts &prompts);

    /// Silently. Until the next choice it shows `text`, which need not be an item.
    void offer(const QStringList &items, int position, const QString &text);
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void initStyleOption(QStyleOptionComboBox *option) const override;
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override; ///< as that of a StepField

private:
    Prompts &m_prompts;
    QStringList m_items;
    QString m_text;
};

/// A line of text with two arrows, whose meaning is its owner's.
class StepField : public QAbstractSpinBox {
    Q_OBJECT
public:
    StepField();
    using QAbstractSpinBox::lineEdit;
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }
    void stepBy(int steps) override;

signals:
    void stepped(bool up);

protected:
    /// Changes only the field that the user is in: over any other he scrolls the page.
    void wheelEvent(QWheelEvent *event) override;
    StepEnabled stepEnabled() const override { return StepUpEnabled | StepDownEnabled; }
};

/// Why a number is not taken as it was typed.
QString wholeNumberWanted(int highest);

/// A whole number within limits, with arrows and a switch between "Dec" and "Hex".
class ValueField : public QWidget {
    Q_OBJECT
public:
    ValueField();
    ~ValueField() override;

    /// Silently. What is being typed stays as long as the value does.
    void present(int value, const ValueLimits &limits);
    void take(int value); ///< as if the user had typed it
    int typed() const;
    /// Takes what is typed. True: it had to be corrected.
    bool finish();
    ValueBase base() const { return m_base; }
    void setBase(ValueBase base);

    StepField *const field;
    QToolButton *const baseSwitch;

signals:
    void valueChanged(int value);

private:
    ValueLimits m_limits;
    ValueBase m_base = ValueBase::Dec;
    int m_value = 0;
};
