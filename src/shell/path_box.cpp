#include "shell/path_box.h"

#include "platform/text.h"
#include "widgets/twips.h"

#include <utility>

PathBox::PathBox() {
    constexpr int widest = 6500; // twips
    setObjectName(u"Textpath_0"_s);
    setAccessibleName(u"Ruta del programa"_s);
    setReadOnly(true);
    setFocusPolicy(Qt::NoFocus);
    setMaximumWidth(pixels(widest));
    setPlaceholderText(u"Programa sin guardar"_s);
}

void PathBox::setPath(const QString &path) {
    if (std::exchange(m_path, path) == path)
        return;
    setToolTip(path);
    fitPath();
}

void PathBox::resizeEvent(QResizeEvent *event) {
    QLineEdit::resizeEvent(event);
    fitPath();
}

void PathBox::fitPath() {
    constexpr int mostCharacters = 75;
    const QString dots = u" ... "_s;
    const int room = width() - fontMetrics().height(); // less its frame and margins
    QString end = ::lower(right(m_path, mostCharacters));
    while (!end.isEmpty() && fontMetrics().horizontalAdvance(dots + end) > room)
        end.remove(0, 1);
    setText(m_path.isEmpty() ? QString() : dots + end);
}
