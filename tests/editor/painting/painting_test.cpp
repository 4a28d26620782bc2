#include "drawing/looks.h"
#include "editor/painting/canvas.h"
#include "editor/painting/planilla61.h"
#include "editor/painting/printing.h"
#include "model/program/comments.h"
#include "model/program/device_forms.h"
#include "model/program/pin_options.h"
#include "support/drawing_bench.h"
#include "support/pictures.h"
#include "support/printers.h"

#include <QPalette>
#include <QPdfWriter>

#include <gmock/gmock.h>

namespace {

class Painting : public testing::Test, protected DrawingBench {
protected:
    static SheetColours darkColours() {
        QPalette theme;
        theme.setColor(QPalette::Base, QColor(0x1E, 0x21, 0x26));
        return SheetColours(theme);
    }

    /// `size` in twips.
    static QImage painted(QSize size, const SheetColours &colours, int ratio,
                          const std::function<void(Canvas &)> &paint) {
        const Zoom zoom{0.08 * ratio};
        QImage image(zoom.dots(size.width()), zoom.dots(size.height()), QImage::Format_RGB32);
        image.fill(colours.ground());
        QPainter painter(&image);
        Canvas canvas(painter, colours, zoom);
        paint(canvas);
        return image;
    }

    QImage sheetPicture(const SheetColours &colours = {}, int ratio = 1) {
        constexpr QSize size(12500, 7000);
        layOut();
        return painted(size, colours, ratio, [&](Canvas &canvas) {
            Planilla61 planilla(canvas, *workbench.alambrado, programa, size.width());
            planilla.Pintar(workbench.open.sistema);
            Pintatrazado(canvas, traceBoxes(workbench.sheetTrace->values));
            planilla.paintCursor(cursor);
        });
    }
};

TEST_F(Painting, EveryDeviceHasAPictureOfItsOwn) {
    constexpr QSize box(1050, 800);
    constexpr int first = 32, last = 176, columns = 16;
    const auto drawIcon = [&](Canvas &canvas, int device, QPoint corner, int scale) {
        EXPECT_TRUE(
            canvas.Dibuja(iconGlyphs(componentes, device), corner + QPoint(200, 100), scale));
    };
    QList<QImage> icons;
    for (int device = first; device <= last; ++device) {
        const QImage icon =
            painted(box, {}, 1, [&](Canvas &canvas) { drawIcon(canvas, device, {}, 37); });
        EXPECT_EQ(icons.indexOf(icon), -1) << device;
        icons.append(icon);
    }

    const auto drawAll = [&](Canvas &canvas) {
        for (int i = 0; i <= last - first; ++i)
            drawIcon(canvas, first + i, {i % columns * box.width(), i / columns * box.height()},
                     50);
    };
    const QSize all(columns * box.width(), 10 * box.height());
    leavePicture(painted(all, {}, 1, drawAll), u"devices"_s);
    leavePicture(painted(all, {}, 2, drawAll), u"devices_200"_s);
    for (int device = first; device <= last; ++device)
        switchForm(componentes, device, 1);
    leavePicture(painted(all, darkColours(), 1, drawAll), u"other_forms_dark"_s);
}

TEST_F(Painting, AllThatARowHoldsShows) {
    switchEnabler(componentes, 113);
    draw(u"33 96+48 41+39 113 35 68+55+64 37 83+114 37 36"_s);
    const auto row = [&](int index) { return block(index).row; };
    const std::function<void()> changes[] = {
        [&] { programa.Main(Programa61::OperandValue, row(1), u"PESO"_s); },
        [&] { programa.Main(Programa61::OperandValue + 2, row(2), u"ALARMA"_s); },
        [&] { setNegated(programa, row(2), 1, true); },
        [&] { setNegated(programa, row(2), 2, true); },
        [&] { setIndirect(programa, row(11), 0, true); },
        [&] { setClock(programa, row(7), 2); },
        [&] {
            setLineComment(programa, row(1),
                           u"AVISA CUANDO LA CAJA PESA DEMASIADO Y HAY PERMISO"_s);
        },
        [&] { setLineComment(programa, row(0), u"SOLO EN MARCHA"_s); },
        [&] { programa.Main(Programa61::BlockComment, row(5), u"Piezas"_s); },
        [&] { switchOff(programa, programa.Cantidadmain(), programa.Cantidadmain(), true); },
        [&] { cursor.Puntero = row(2); },
        [&] { cursor.Indicador = CursorMark::CompileError; },
        [&] {
            workbench.sheetTrace->values = {{{u".05LISTO"_s, 140}, {u"255"_s, 440}},
                                            {{u"1"_s, 740}}};
        },
    };
    QImage before = sheetPicture();
    for (const auto &change : changes) {
        change();
        const QImage after = sheetPicture();
        EXPECT_NE(after, std::exchange(before, after)) << &change - changes;
    }
    leavePicture(before, u"sheet"_s);
    leavePicture(sheetPicture(darkColours(), 2), u"sheet_dark_200"_s);
}

TEST_F(Painting, TheWholeSegmentGoesToPaper) {
    draw(u"33 68+48 96+55+64 37"_s);
    setLineComment(programa, block(1).row, u"UN COMENTARIO DE CUARENTA Y OCHO LETRAS, NO MAS."_s);
    drag(body(0), body(6));
    Formedicion(workbench, ClipboardCommand::Copiar);
    for (int i = 0; i < 19; ++i) // 27 rows of the grid each, and a page has about 180
        Formedicion(workbench, ClipboardCommand::Pegar);

    const QString path = folder.filePath(u"hoja.pdf"_s);
    {
        QPdfWriter paper(path);
        paper.setPageSize(QPageSize(QPageSize::A4));
        paper.setPageMargins({15, 15, 15, 15}, QPageLayout::Millimeter);
        ASSERT_TRUE(printSheet(paper, workbench.open, programa.Tarea, u"002=Prueba"_s));
    }
    EXPECT_EQ(readFile(path)->count("/Type /Page\n"), 3);
    if (const QString kept = picturePath(u"sheet.pdf"_s); !kept.isEmpty()) {
        EXPECT_TRUE(writeFile(kept, *readFile(path)));
    }

    QPdfWriter nowhere(folder.filePath(u"no/hoja.pdf"_s));
    EXPECT_FALSE(printSheet(nowhere, workbench.open, programa.Tarea, {}));
}

} // namespace
