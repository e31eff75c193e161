#pragma once

#include <QIcon>
#include <QPixmapCache>

/// For a picture that is set again and again: each new QIcon would leave a copy of its own in Qt's cache.
inline QPixmap IconPixmap(const QString &file, int side)
{
    const QString key = file + '@' + QString::number(side);
    QPixmap pixmap;
    if (!QPixmapCache::find(key, &pixmap)) {
        pixmap = QIcon(file).pixmap(side);
        QPixmapCache::insert(key, pixmap);
    }
    return pixmap;
}
