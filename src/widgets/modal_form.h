#pragma once

#include <QDialog>

class QLabel;
class QLineEdit;
class QPushButton;
class QVBoxLayout;

/// The window that a question belongs to, also while the user is in another program.
QWidget *askingWindow();

/// Keeps the hourglass of the work behind a question away from the question.
class ArrowPointer {
public:
    ArrowPointer();
    ~ArrowPointer();
    Q_DISABLE_COPY_MOVE(ArrowPointer)

private:
    bool m_waiting;
};

/// One column of controls above "Aceptar" and "Cancelar".
class ModalForm : public QDialog {
public:
    explicit ModalForm(const QString &caption);

    void add(QWidget *control, int charactersWide = 45);
    void add(QLayout *line);
    bool isAccepted(); ///< shows it and waits

protected:
    /// Tells below the controls why the form stays open, and lets the user type again.
    void object(const QString &reason, QLineEdit *field);

    QPushButton *m_accept, *m_cancel;

private:
    QVBoxLayout *m_column;
    QLabel *m_objection = nullptr;
};
