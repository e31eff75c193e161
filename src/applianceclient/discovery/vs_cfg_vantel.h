#pragma once

#include "applianceclient/discovery/vs_ip_changer_intf.h"
#include "foundation/logging/zem_log.h"

#include <stop_token>

/// The identity of an appliance: from its discovery reply, or from the files of appliance software that is
/// installed on this machine.
class VsCfgVantel : public LoggingQObject
{
public:
    explicit VsCfgVantel(LoggingQObject *parent = nullptr) : LoggingQObject(parent) {}

    /// The local identity. An interface that has no address yet is asked for again, for ten seconds at most,
    /// and then left out.
    ZemRes InitForVantel(const VsIpChangerIntf &changer = VsIpChangerIntf(), std::stop_token cancel = {});
    ZemRes ReadNameAndSerialNrFromFile();
    ZemResV<QStringList> ReadNicsFile() const;

    QString getName() const { return name; }
    QString getSerialNr() const { return serialNr; }
    const QList<VsCfgNic> &getNics() const { return nics; }

    friend QDataStream &operator>>(QDataStream &stream, VsCfgVantel &identity);

private:
    /// False when it has to be tried again.
    bool AddLocalNic(const QString &line, const VsIpChangerIntf &changer);

    QString name;
    QString serialNr;
    QList<VsCfgNic> nics;
};
