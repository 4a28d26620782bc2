#include "editor/explorer/node_looks.h"

#include "platform/text.h"
#include "widgets/dark_theme.h"
#include "widgets/theme_icon.h"

#include <QMap>
#include <QPalette>

/// Resources of a static library have to be asked for, and not from within a namespace.
static void loadExplorerImages() {
    Q_INIT_RESOURCE(explorer);
}

namespace {

struct TwinColor {
    QRgb light, dark;
    QColor on(const QPalette &palette) const { return isDark(palette) ? dark : light; }
};

constexpr TwinColor rootInk{0x800080, 0xDDA0F0}, systemTextInk{0xA000A0, 0xF08BE0};
constexpr TwinColor developmentInk{0xD02020, 0xFFA08F}, configurationInk{0xFF0000, 0xFF8078};
constexpr TwinColor documentInk{0x0000FF, 0x8FBCFF}, debuggingInk{0x008001, 0x7BD88F};
constexpr TwinColor markGround{0xFFEE58, 0x6B5D12};

} // namespace

QIcon explorerIcon(const QString &name) {
    loadExplorerImages();
    return themeIcon(u":/explorer/images/%1.svg"_s.arg(name));
}

QIcon nodeIcon(NodeImage image) {
    static const QMap<NodeImage, QString> names{
        {NodeImage::Page, u"page"_s},
        {NodeImage::Sheet, u"sheet"_s},
        {NodeImage::Document, u"document"_s},
        {NodeImage::Terminal, u"terminal"_s},
        {NodeImage::Root, u"root"_s},
        {NodeImage::PageGroup, u"page_group"_s},
        {NodeImage::DocumentGroup, u"document_group"_s},
        {NodeImage::Plotter, u"plotter"_s},
        {NodeImage::Options, u"options"_s},
        {NodeImage::SheetGroup, u"sheet_group"_s},
        {NodeImage::Modules, u"modules"_s},
        {NodeImage::System, u"system"_s},
        {NodeImage::Sequence, u"sequence"_s},
        {NodeImage::States, u"states"_s},
        {NodeImage::DebugGroup, u"debug_group"_s},
        {NodeImage::RecordGroup, u"record_group"_s},
        {NodeImage::RecordStep, u"record_step"_s},
    };
    return explorerIcon(names[image]);
}

QColor Colortexto(const Nodoarbol &node, const QPalette &palette) {
    switch (node.tab) {
    case Tab::None:
        break;
    case Tab::Desarrollo:
        return developmentInk.on(palette);
    case Tab::Configura:
        return (node.Imagen == NodeImage::Options ? rootInk : configurationInk).on(palette);
    case Tab::Programa:
        return node.isSystemText() ? systemTextInk.on(palette) : palette.color(QPalette::Text);
    case Tab::Documenta:
        return documentInk.on(palette);
    case Tab::Depura:
        return debuggingInk.on(palette);
    }
    return rootInk.on(palette);
}

QColor markColor(const QPalette &palette) {
    return markGround.on(palette);
}
