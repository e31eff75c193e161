#include "applianceclient/discovery/vs_cfg_vantel.h"

#include "capturetypes/zem_err_codes.h"
#include "foundation/files/sdf_file_manip.h"
#include "foundation/hand_over.h"

#include <optional>
#include <QDataStream>
#include <QDeadlineTimer>
#include <QFile>

using namespace std::chrono_literals;

/// Those that aren't empty.
static std::optional<QStringList> LinesOf(const QString &identityFile)
{
    QFile file(QString("%1/cfg/%2").arg(SdfFileManip::SoftwareFolder(), identityFile));
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        return {};
    return QString::fromUtf8(file.readAll()).split('\n', Qt::SkipEmptyParts);
}

ZemRes VsCfgVantel::ReadNameAndSerialNrFromFile()
{
    const std::optional<QStringList> lines = LinesOf("NameAndSerial.cfg");
    if (!lines)
        return ZemErrCodes::Failure(ZemErrCodes::IdentityFileMissing);
    if (lines->size() < 2)
        return ZemErrCodes::Failure(ZemErrCodes::IdentityFileCorrupted);
    name = lines->at(0);
    serialNr = lines->at(1);
    emit Log(QString("Vantel name : %1\nSerial number : %2\n").arg(name, serialNr));
    return {};
}

ZemResV<QStringList> VsCfgVantel::ReadNicsFile() const
{
    ZemResV<QStringList> result;
    if (const std::optional<QStringList> lines = LinesOf("Nics.cfg"))
        result.setValue(*lines);
    else
        result.AddErr(ZemErrCodes::NicsFileRead);
    return result;
}

ZemRes VsCfgVantel::InitForVantel(const VsIpChangerIntf &changer, std::stop_token cancel)
{
    if (ZemRes result = ReadNameAndSerialNrFromFile(); result.HasError())
        return result;
    const ZemResV<QStringList> lines = ReadNicsFile();
    if (lines.HasError())
        return lines;

    const HandOver cancelled;
    const std::stop_callback wake(cancel, [cancelled] { cancelled.MarkDone(); });
    const QDeadlineTimer budget(10s);
    for (QStringList pending = lines.getValue();;) {
        QStringList deferred;
        for (const QString &line : std::as_const(pending)) {
            if (budget.hasExpired() || cancelled.IsDone())
                return {};
            if (!AddLocalNic(line, changer))
                deferred.append(line);
        }
        if (deferred.isEmpty() || cancelled.WaitFor(1s))
            return {};
        pending = deferred;
    }
}

bool VsCfgVantel::AddLocalNic(const QString &line, const VsIpChangerIntf &changer)
{
    const QStringList parts = line.split(',', Qt::SkipEmptyParts);
    const QString nicName = parts.value(0).simplified();
    if (nicName.isEmpty())
        return true;
    const bool fixed = parts.size() == 2 && parts[1].simplified() == "fixed";

    QHostAddress address, subnet, gateway;
    if (changer.GetIpSettings(nicName, address, subnet, gateway).HasError() || address.isNull() ||
        address == QHostAddress::AnyIPv4)
        return false;
    emit Log(QString("Detected NIC '%1' at IP address %2%3.")
                 .arg(nicName, address.toString(), fixed ? " (fixed)" : ""));
    nics.append({nicName, address, subnet, gateway, fixed});
    return true;
}

QDataStream &operator>>(QDataStream &stream, VsCfgNic &nic)
{
    QString mode;
    stream >> nic.name >> nic.address >> nic.subnet >> nic.gateway >> mode;
    nic.fixedAddress = mode != "changeable";
    return stream;
}

QDataStream &operator>>(QDataStream &stream, VsCfgVantel &identity)
{
    QString count;
    stream >> identity.name >> identity.serialNr >> count;
    for (int left = count.toInt(); left > 0; --left) {
        VsCfgNic nic;
        if ((stream >> nic).status() != QDataStream::Ok)
            break;
        identity.nics.append(nic);
    }
    return stream;
}
