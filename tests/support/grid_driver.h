#pragma once

#include "grid/page_layout.h"
#include "menus/grid_clicks.h"
#include "support/dialog_driver.h"
#include "support/printers.h"
#include "workbench/grid_editing.h"

/// A user before the configuration grid, without its window, in a sample for the MC68HC908GP32.
/// Grid cells are (row, column).
struct GridDriver : TestWorkbench {
    explicit GridDriver(const QString &sample = u"01_Parpadeo"_s) {
        openSample(*this, sample);
        programa.marks = {};
    }

    void open(QAnyStringView key) { openPage(workbench, key.toString()); }
    void click(int row, int column) { clickCell(workbench, row, column); }
    /// Into any cell, without the picker or the paste that a click would start.
    void type(int row, int column, QAnyStringView text) {
        page.moveTo(row, column);
        page.typed = text.toString();
        Textcfgacepta(workbench);
    }
    /// Clicks, and chooses from the menu that opens.
    void pick(int row, int column, const char *path) {
        willChoose(path);
        click(row, column);
    }
    void rightClick(int row, int column, const char *path) {
        willChoose(path);
        rightClickCell(workbench, row, column, clipboard);
    }
    /// The items on the way, parted by ">>". Answers to their questions follow with `prompts`.
    ScriptedPrompts &willChoose(const char *path) {
        return prompts.reply(QString::fromUtf8(path).split(u">>"_s));
    }
    std::string text(int row, int column) const { return page.text(row, column).toStdString(); }
    std::string stored(Cell place) const { return sistema[place].toStdString(); }

    Sistema61 &sistema = workbench.open.sistema;
    Programa61 &programa = workbench.open.programa;
    GridPage &page = *workbench.page;
    QString clipboard;
};
