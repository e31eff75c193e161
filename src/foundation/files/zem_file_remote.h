#pragma once

#include "foundation/files/remote_file_intf.h"
#include "foundation/files/zem_file.h"
#include "foundation/logging/zem_log.h"

#include <QIODevice>

/// A file of the appliance. Every operation is one call there, and its failures go to the log.
class ZemFileRemote : public QIODevice, public ZemFile
{
    Q_OBJECT

public:
    using MapBurstItem = ::MapBurstItem;

    /// The interface is borrowed and must outlive the file.
    explicit ZemFileRemote(RemoteFileIntf *remoteFiles) : remoteFiles(remoteFiles) {}
    ~ZemFileRemote() override;

    QString fileName() const override { return name; }
    bool setFileName(const QString &newName) override;
    /// Closes the file that was open before.
    bool open(QIODeviceBase::OpenMode mode) override;
    qint64 size() const override;
    void close() override;
    bool exists() override;
    bool remove() override;
    qint64 read(char *data, qint64 maxSize) override { return readData(data, maxSize); }
    /// All of the file or nothing.
    QByteArray readAll() override;
    qint64 write(const char *data, qint64 size) override { return writeData(data, size); }
    uchar *map(qint64 offset, qint64 size) override;

    /// Reads many regions in one call. The buffers hold file content only when it returns true.
    bool mapBurst(const QList<MapBurstItem *> *items);

signals:
    void Log(const QString &text, ZemLog::MessageType type = ZemLog::Info, bool msgBox = false) const;

protected:
    qint64 readData(char *data, qint64 maxSize) override;
    qint64 writeData(const char *data, qint64 size) override;

private:
    static constexpr quint32 noHandle = ~0u;

    /// Logs the errors of a call; true when there were none.
    bool HandleErrors(ZemRes result) const;

    RemoteFileIntf *remoteFiles;
    QString name;
    quint32 handle = noHandle;
    std::unique_ptr<uchar[]> mapBuffer; // kept from one map() to the next
    qint64 mapCapacity = 0;
};
