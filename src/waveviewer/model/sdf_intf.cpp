#include "waveviewer/model/sdf_intf.h"

#include "config/capture_files.h"

#include <QRegularExpression>

/// As the description of the capture says, which lies beside the database or is the reference to it.
static QString CaptorOf(const QString &capture)
{
    const Captor captor = StoredCapture(capture).captor;
    return captor.core.isEmpty() ? QString()
                                 : QStringList({captor.core, captor.captureUnit, captor.dataGroup}).join('/');
}

SdfIntf::SdfIntf() = default;
SdfIntf::~SdfIntf() = default;

int SdfIntf::SetSource(std::unique_ptr<SdfFile> file)
{
    const SdfAccess held(this);
    Close();
    source = std::move(file);
    return Open();
}

int SdfIntf::ReloadSource()
{
    const SdfAccess held(this);
    Close();
    return Open();
}

int SdfIntf::Open()
{
    decoder = std::make_unique<SignalDataBaseDecoder>();
    connect(decoder.get(), &SignalDataBaseDecoder::Log, this, &SdfIntf::Log);
    if (const int result = decoder->Open(source.get()); result != 0) {
        decoder.reset();
        return result;
    }
    NameSwappedBits();

    const QString name = source->getFileName();
    const auto *remote = dynamic_cast<const SdfFileRemote *>(source.get());
    const QString capture = remote ? remote->getReference() : name;
    heldCapture = HoldCapture(capture);
    SetFacts(*decoder->GetFileInfo(), name,
             remote ? CfgFile(CfgFile::NameFor(name), remote->getVantelIntf(), remote->NameOfCapture())
                    : CfgFile(CfgFile::NameFor(name)),
             CaptorOf(capture));
    return 0;
}

/// The bits of a swapped bus have the numbers of those that they are in the bus itself.
void SdfIntf::NameSwappedBits()
{
    for (SignalInfo *bus : GetSignalInfoList()) {
        if (!bus->getSwappedBus())
            continue;
        qsizetype bit = bus->getChildIds().size();
        for (const int id : bus->getChildIds())
            decoder->GetSignalInfo(quint32(id))->setName(bus->getName() + '[' + QString::number(--bit) + ']');
    }
}

void SdfIntf::Close()
{
    const SdfAccess held(this);
    SetFacts({}, {}, {}, {});
    heldCapture.reset();
    decoder.reset();
}

bool SdfIntf::IsCaptured(const SignalInfo &signal)
{
    return signal.getType() == SignalDefinition::Bit || signal.getType() == SignalDefinition::Bus;
}

QString SdfIntf::OwnName(const SignalInfo &signal)
{
    const QString name = signal.getName();
    if (!signal.getSwappedBus())
        return name;
    static const QRegularExpression range(R"(\[(\d+)(\.\.|:)(\d+)\]$)");
    const QString swapped = QString(name).replace(range, R"([\3\2\1])");
    return swapped == name ? name + QStringLiteral("[0..%1]").arg(signal.getWidthInBits() - 1) : swapped;
}

void SdfIntf::SetFacts(const std::optional<FileInfo> &newFacts, const QString &newFileName,
                       const std::optional<CfgFile> &newCfgFile, const QString &newCaptor)
{
    const QMutexLocker lock(&factsLock);
    facts = newFacts;
    fileName = newFileName;
    cfgFile = newCfgFile;
    captor = newCaptor;
}

quint64 SdfIntf::GetNrOfSamples() const { return Facts().getNrOfSamples(); }

quint64 SdfIntf::GetNrOfCaptures() const { return Facts().getNrOfCaptures(); }

quint64 SdfIntf::GetNrOfSamplesPerCaptures() const
{
    const FileInfo info = Facts();
    return info.getNrOfCaptures() > 0 ? info.getNrOfSamples() / info.getNrOfCaptures() : 0;
}

QString SdfIntf::GetTimingUnit() const { return Facts().getTimeUnit(); }

quint64 SdfIntf::GetTriggerPosition() const { return Facts().getTriggerPosition(); }

quint64 SdfIntf::GetSamplingFrequency() const
{
    const FileInfo info = Facts();
    const QString unit = info.getTimeUnit();
    if (unit.isEmpty())
        return info.getSamplingFrequency();
    return unit == "ns" ? 1'000'000'000 : unit == "us" ? 1'000'000 : unit == "ms" ? 1'000 : 1;
}

qint64 SdfIntf::PreviousTriggerPosition(quint64 sample) const
{
    const auto length = qint64(GetNrOfSamplesPerCaptures());
    if (GetNrOfCaptures() < 2 || length == 0)
        return -1;
    const auto trigger = qint64(GetTriggerPosition());
    const qint64 capture = qint64(sample) / length;
    const bool inThisCapture = trigger < qint64(sample) % length;
    const qint64 previous = length * (inThisCapture ? capture : capture - 1) + trigger;
    return previous >= 0 && previous <= qint64(sample) ? previous : -1;
}

qint64 SdfIntf::NextTriggerPosition(quint64 sample) const
{
    const auto length = qint64(GetNrOfSamplesPerCaptures());
    if (GetNrOfCaptures() < 2 || length == 0)
        return -1;
    const auto trigger = qint64(GetTriggerPosition());
    const qint64 capture = qint64(sample) / length;
    const bool inThisCapture = trigger > qint64(sample) % length;
    const qint64 next = length * (inThisCapture ? capture : capture + 1) + trigger;
    return next < qint64(GetNrOfSamples()) ? next : -1;
}

bool SdfIntf::HasSignals(const QList<int> &ids) const { return decoder && decoder->ValidSignalIds(ids); }

const SignalInfo *SdfIntf::GetSignalInfo(quint32 signalId) const
{
    return decoder ? decoder->GetSignalInfo(signalId) : nullptr;
}

QList<SignalInfo *> SdfIntf::GetSignalInfoList() const
{
    return decoder ? decoder->GetSignalInfoList() : QList<SignalInfo *>();
}

QList<ValueRun> SdfIntf::GetValuesUpTo(quint32 signalId, quint64 sample)
{
    const QList<const FileIndexItem *> index = decoder->GetBlockIndex({signalId, 0, sample, sample});
    return index.isEmpty() ? QList<ValueRun>()
                           : GetValueRuns(signalId, 0, index.first()->getTimestamp(), sample, 1);
}

SdfAccess::SdfAccess(SdfIntf *sdfIntf, bool keepBlocks) : sdfIntf(sdfIntf), keepBlocks(keepBlocks)
{
    sdfIntf->access.lock();
    if (keepBlocks && sdfIntf->decoder)
        sdfIntf->decoder->setDisableMemoryManagement(true);
}

SdfAccess::~SdfAccess()
{
    if (keepBlocks && sdfIntf->decoder)
        sdfIntf->decoder->setDisableMemoryManagement(false);
    sdfIntf->access.unlock();
}

bool SdfAccess::IsFree(SdfIntf *sdfIntf)
{
    const bool isFree = sdfIntf->access.tryLock();
    if (isFree)
        sdfIntf->access.unlock();
    return isFree;
}
