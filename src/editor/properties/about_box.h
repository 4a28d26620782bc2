#pragma once

#include <QDialog>

struct Workbench;

/// Name, version and terms of the program, and the way to the facts of this installation.
class AboutBox : public QDialog {
public:
    AboutBox(const Workbench &workbench, QWidget *parent);
};
