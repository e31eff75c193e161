#pragma once

#include <QIODeviceBase>
#include <QString>

/// A file on the local disk or on the appliance, whichever it is.
class ZemFile
{
public:
    virtual ~ZemFile() = default;

    virtual QString fileName() const = 0;
    virtual bool setFileName(const QString &name) = 0;
    virtual bool open(QIODeviceBase::OpenMode mode) = 0;
    /// -1 when it can't be told.
    virtual qint64 size() const = 0;
    virtual void close() = 0;
    virtual bool exists() = 0;
    virtual bool remove() = 0;
    virtual qint64 read(char *data, qint64 maxSize) = 0;
    virtual QByteArray readAll() = 0;
    virtual qint64 write(const char *data, qint64 size) = 0;
    /// The bytes of a region, valid until the next call; null when they can't be had.
    virtual uchar *map(qint64 offset, qint64 size) = 0;
};
