// A plugin that Qt loads into the installed program, so that a script outside can see what a user
// sees. It only looks: keys and clicks come through the X server. For each line that it receives on
// the socket that QT_QPA_GENERIC_PLUGINS names ("lookout:PATH") it answers one line of JSON.

#include <QAbstractItemView>
#include <QApplication>
#include <QGenericPlugin>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLocalServer>
#include <QLocalSocket>
#include <QMenu>
#include <QMenuBar>
#include <QMouseEvent>
#include <QPointer>
#include <QTabBar>
#include <QTreeView>
#include <QWindow>

using namespace Qt::StringLiterals;

namespace {

struct Part {
    QString text;
    QRect place;
    bool enabled = true;
};

QString textOf(const QWidget &widget) {
    if (widget.isWindow() && !widget.windowTitle().isEmpty())
        return widget.windowTitle();
    for (const char *property : {"text", "currentText", "plainText"})
        if (const QVariant text = widget.property(property); text.isValid())
            return text.toString();
    return {};
}

template<typename Menu>
QList<Part> itemsOf(const Menu &menu) {
    QList<Part> parts;
    for (QAction *action : menu.actions())
        if (action->isVisible() && !action->isSeparator())
            parts.append(
                {action->text().remove(u'&'), menu.actionGeometry(action), action->isEnabled()});
    return parts;
}

QList<Part> rowsOf(const QAbstractItemView &view, const QModelIndex &parent) {
    QList<Part> parts;
    const auto *tree = qobject_cast<const QTreeView *>(&view);
    for (int row = 0; view.model() && row < view.model()->rowCount(parent); ++row) {
        const QModelIndex index = view.model()->index(row, 0, parent);
        parts.append({index.data().toString(), view.visualRect(index)});
        if (tree && tree->isExpanded(index))
            parts += rowsOf(view, index);
    }
    return parts;
}

/// What a widget shows that is no widget itself.
QList<Part> partsOf(const QWidget &widget) {
    if (const auto *menu = qobject_cast<const QMenu *>(&widget))
        return itemsOf(*menu);
    if (const auto *bar = qobject_cast<const QMenuBar *>(&widget))
        return itemsOf(*bar);
    const auto *view = qobject_cast<const QAbstractItemView *>(widget.parent());
    if (view && view->viewport() == &widget)
        return rowsOf(*view, view->rootIndex());
    QList<Part> parts;
    if (const auto *tabs = qobject_cast<const QTabBar *>(&widget))
        for (int tab = 0; tab < tabs->count(); ++tab)
            parts.append({tabs->tabText(tab), tabs->tabRect(tab)});
    return parts;
}

class Lookout : public QObject {
public:
    explicit Lookout(const QString &socket) {
        qApp->installEventFilter(this);
        connect(&m_server, &QLocalServer::newConnection, this, [this] {
            QLocalSocket *script = m_server.nextPendingConnection();
            connect(script, &QLocalSocket::readyRead, this, [=, this] { answer(*script); });
        });
        m_server.listen(socket);
    }

private:
    bool eventFilter(QObject *watched, QEvent *event) override {
        auto *window = qobject_cast<QWindow *>(watched);
        if (window && (event->type() == QEvent::MouseMove || event->type() == QEvent::Enter)) {
            const auto *mouse = static_cast<const QSinglePointEvent *>(event);
            m_pointed = window;
            m_inWindow = mouse->position().toPoint();
            m_onScreen = mouse->globalPosition().toPoint();
        }
        m_presses += window && event->type() == QEvent::MouseButtonPress;
        return false;
    }

    void answer(QLocalSocket &script) const {
        for (; script.canReadLine(); script.readLine())
            script.write(QJsonDocument(scene()).toJson(QJsonDocument::Compact) + '\n');
        script.flush();
    }

    QJsonObject scene() const {
        QJsonArray things;
        for (const QWidget *widget : QApplication::allWidgets()) {
            if (!widget->isVisible() || !widget->window()->windowHandle()->isExposed())
                continue;
            things.append(described(*widget));
            for (const Part &part : partsOf(*widget))
                if (const QRect seen = part.place & widget->rect(); !seen.isEmpty())
                    things.append(described(*widget, u"item"_s, {part.text, seen, part.enabled}));
        }
        const QCursor *cursor = QGuiApplication::overrideCursor();
        return {{u"things"_s, things},
                {u"pointer"_s, QJsonArray{m_onScreen.x(), m_onScreen.y()}},
                {u"presses"_s, m_presses},
                {u"pressing"_s, QGuiApplication::mouseButtons() != Qt::NoButton},
                {u"busy"_s, cursor && cursor->shape() == Qt::WaitCursor}};
    }

    QJsonObject described(const QWidget &widget) const {
        QJsonObject thing = described(widget, QLatin1StringView(widget.metaObject()->className()),
                                      {textOf(widget), widget.rect()});
        thing[u"name"] = widget.objectName();
        thing[u"label"] = widget.accessibleName();
        thing[u"checked"] = widget.property("checked").toBool();
        thing[u"focused"] = widget.hasFocus();
        thing[u"active"] = &widget == QApplication::activeWindow();
        return thing;
    }

    QJsonObject described(const QWidget &widget, const QString &kind, const Part &part) const {
        const QPoint corner = widget.mapToGlobal(part.place.topLeft());
        const QWidget &window = *widget.window();
        return {{u"kind"_s, kind},
                {u"text"_s, part.text},
                {u"window"_s, QLatin1StringView(window.metaObject()->className())},
                {u"enabled"_s, widget.isEnabled() && part.enabled},
                {u"pointed"_s, isPointed(widget, part.place)},
                {u"box"_s,
                 QJsonArray{corner.x(), corner.y(), part.place.width(), part.place.height()}}};
    }

    /// By what the X server has told the window, which holds even while that is being moved. A
    /// pop-up never is, and hears of the pointer through whichever window has grabbed it.
    bool isPointed(const QWidget &widget, const QRect &place) const {
        const QWidget *window = widget.window();
        if (window->windowType() == Qt::Popup)
            return place.contains(widget.mapFromGlobal(m_onScreen));
        return window->windowHandle() == m_pointed
               && place.contains(widget.mapFrom(window, m_inWindow));
    }

    QLocalServer m_server;
    QPointer<QWindow> m_pointed;
    QPoint m_inWindow, m_onScreen;
    int m_presses = 0;
};

} // namespace

class LookoutPlugin : public QGenericPlugin {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID QGenericPluginFactoryInterface_iid FILE "lookout.json")
public:
    QObject *create(const QString &, const QString &socket) override { return new Lookout(socket); }
};

#include "lookout.moc"
