/*
 * Joins QFile to the ZemFile interface, so that a caller needn't know where a file lies; map()
 * alone goes its own way and fills a buffer.
 */
#pragma once

#include "foundation/files/zem_file.h"

#include <memory>
#include <QFile>

/// A file of the local disk.
class ZemFileLocal : public QFile, public ZemFile
{
public:
    // The class name before each call picks QFile's version; without it the override would call
    // itself.
    QString fileName() const override { return QFile::fileName(); }
    bool setFileName(const QString &name) override;
    bool open(QIODeviceBase::OpenMode mode) override { return QFile::open(mode); }
    qint64 size() const override { return QFile::size(); }
    void close() override { QFile::close(); }
    bool exists() override { return QFile::exists(); }
    bool remove() override { return QFile::remove(); }
    qint64 read(char *data, qint64 maxSize) override { return QFile::read(data, maxSize); }
    QByteArray readAll() override { return QFile::readAll(); }
    qint64 write(const char *data, qint64 size) override { return QFile::write(data, size); }
    uchar *map(qint64 offset, qint64 size) override;

private:
    std::unique_ptr<uchar[]> mapBuffer; // kept from one map() to the next
    // Bytes that mapBuffer has room for, replaced together with it.
    qint64 mapCapacity = 0;
};
