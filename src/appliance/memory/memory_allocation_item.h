#pragma once

#include <QList>
#include <QString>

/// One capture unit's share of the capture memory.
class MemoryAllocationItem
{
public:
    QString getName() const { return name; }
    void setName(const QString &value) { name = value; }
    quint32 getNrOfProbes() const { return nrOfProbes; }
    void setNrOfProbes(quint32 value) { nrOfProbes = value; }
    quint32 getSizeInMBytes() const { return sizeInMBytes; }
    void setSizeInMBytes(quint32 value) { sizeInMBytes = value; }
    /// A sample takes one bit for each probe.
    quint64 getSizeInSamples() const { return nrOfProbes ? (quint64(sizeInMBytes) << 23) / nrOfProbes : 0; }

private:
    QString name;
    quint32 nrOfProbes = 0;
    quint32 sizeInMBytes = 0;
};

/// What all of them hold together.
inline qint64 UsedMBytes(const QList<MemoryAllocationItem> &items)
{
    qint64 sum = 0;
    for (const MemoryAllocationItem &item : items)
        sum += item.getSizeInMBytes();
    return sum;
}
