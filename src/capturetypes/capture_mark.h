#pragma once

#include <QCryptographicHash>

/// What tells a capture that an appliance keeps from the next one there: its time as the appliance writes it,
/// and the size of its raw samples. Captures of one second may have another text behind it.
inline QString CaptureMark(const QString &time, qint64 size)
{
    const QByteArray text = (time + '/' + QString::number(size)).toUtf8();
    return QCryptographicHash::hash(text, QCryptographicHash::Sha1).toHex();
}
