#pragma once

#include <QLineEdit>

/// Shows as much of the program's path as fits, from its end, where the name is.
class PathBox : public QLineEdit {
public:
    PathBox();

    void setPath(const QString &path);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void fitPath();

    QString m_path;
};
