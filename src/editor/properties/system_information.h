#pragma once

#include <QDialog>

struct Workbench;

/// Versions, system and folders: what whoever helps the user will ask him for. It can be copied.
class SystemInformation : public QDialog {
public:
    SystemInformation(const Workbench &workbench, QWidget *parent);
};
