#include "waveviewer/model/sdf_intf.h"

#include "signaldb/format/sdf_edit_lock.h"
#include "signaldb/signal_data_base_encoder_incr.h"

#include <algorithm>

namespace
{

/// 0, or the code of the last failure.
int ResultCode(const ZemRes &result)
{
    if (!result.HasError())
        return 0;
    for (qsizetype i = result.ErrCount() - 1; i >= 0; --i)
        if (result.ErrAt(i).getErr() != 0)
            return result.ErrAt(i).getErr();
    return -1;
}

/// Empty when the file isn't to blame.
QString WhyNotWritable(const QString &fileName)
{
    QFile file(fileName);
    if (!file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly))
        return SdfIntf::tr("File '%1' can't be written: %2.").arg(fileName, file.errorString());
    if (!SdfEditLock(fileName).tryLock())
        return SdfIntf::tr("File '%1' is being edited by another program.").arg(fileName);
    return {};
}

/// Whether the result that was found is the wanted one. 0 takes any.
bool IsWanted(int &wantedId, int foundId)
{
    if (wantedId == 0)
        wantedId = foundId;
    return foundId != 0 && wantedId == foundId;
}

} // namespace

bool SdfIntf::HasBus(const QList<int> &sourceIds, int &busId) const
{
    if (sourceIds.isEmpty())
        return false;
    const QList<SignalInfo *> signalList = GetSignalInfoList();
    const auto bus = std::ranges::find(signalList, sourceIds, &SignalInfo::getChildIds);
    return IsWanted(busId, bus == signalList.end() ? 0 : int((*bus)->getId()));
}

bool SdfIntf::HasChildren(int busId, QList<int> &bitIds) const
{
    const SignalInfo *bus = GetSignalInfo(quint32(busId));
    if (!bus || !bus->HasChildren() || !HasSignals(bus->getChildIds()))
        return false;
    if (bitIds.isEmpty())
        bitIds = bus->getChildIds();
    return bitIds == bus->getChildIds();
}

bool SdfIntf::HasSwappedBus(int busId, int &swappedId) const
{
    const SignalInfo *bus = GetSignalInfo(quint32(busId));
    if (!bus)
        return false;
    if (bus->getSwappedBus())
        return IsWanted(swappedId, int(bus->getBaseId()));
    const QList<SignalInfo *> signalList = GetSignalInfoList();
    const auto copy = std::ranges::find(signalList, quint32(busId), &SignalInfo::getBaseId);
    return IsWanted(swappedId, copy == signalList.end() ? 0 : int((*copy)->getId()));
}

QString SdfIntf::WhyNotEdited() const
{
    if (const QString problem = WhyNotWritable(GetFileName()); !problem.isEmpty())
        return problem;
    return decoder->IsOutdated()
               ? tr("File '%1' has changed since it was opened. Please reload the signal database.")
                     .arg(GetFileName())
               : ReadError();
}

template <typename Local, typename Remote>
int SdfIntf::Edit(bool *written, const Local &local, const Remote &remote)
{
    if (written)
        *written = true;
    editProblem.clear();
    if (!decoder) // nothing is open, such as after a failed reload
        return -1;
    if (const auto *file = dynamic_cast<const SdfFileRemote *>(source.get())) {
        ZemRes result = file->Told(remote(*file->getVantelIntf(), file->NameOfCapture()));
        editProblem = result.getErrMsgs(false);
        return ResultCode(result);
    }
    SignalDataBaseEncoderIncr encoder(decoder.get());
    const int result = local(encoder);
    if (result != 0)
        editProblem = WhyNotEdited();
    return result;
}

int SdfIntf::CreateBus(const QList<int> &sourceIds, int &busId, const QString &busName, Percent *progress,
                       bool *written)
{
    const SdfAccess held(this);
    if (written)
        *written = false;
    if (HasBus(sourceIds, busId))
        return 0;
    return Edit(
        written, [&](auto &encoder) { return encoder.RunCreateBus(sourceIds, busId, busName, progress); },
        [&](VantelIntf &vantel, const QString &database) {
            return vantel.SdfCreateBus(database, sourceIds, busId, busName, progress);
        });
}

int SdfIntf::ExpandBus(int busId, QList<int> &bitIds, Percent *progress, bool *written)
{
    const SdfAccess held(this);
    if (written)
        *written = false;
    if (HasChildren(busId, bitIds))
        return 0;
    return Edit(
        written, [&](auto &encoder) { return encoder.RunExpandBus(busId, bitIds, progress); },
        [&](VantelIntf &vantel, const QString &database) {
            return vantel.SdfExpandBus(database, busId, bitIds, progress);
        });
}

int SdfIntf::SwapBus(int busId, int &swappedId, Percent *progress, bool *written)
{
    const SdfAccess held(this);
    if (written)
        *written = false;
    if (HasSwappedBus(busId, swappedId))
        return 0;
    return Edit(
        written, [&](auto &encoder) { return encoder.RunSwapBus(busId, swappedId, progress); },
        [&](VantelIntf &vantel, const QString &database) {
            return vantel.SdfSwapBus(database, busId, swappedId, progress);
        });
}
