#include "waveviewer/model/waves_cfg.h"

#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/signals_of_layout.h"
#include "waveviewer/model/text_width.h"

#include <algorithm>

WavesCfg::WavesCfg(SdfIntf *sdfIntf) : CfgObject(Undefined), sdfIntf(sdfIntf), actionTree(sdfIntf)
{
    connect(&writer, &WavesCfgWriteCache::Log, sdfIntf, &SdfIntf::Log);
}

WavesCfg::~WavesCfg() = default;

void WavesCfg::Clear(bool clearActions)
{
    const QMutexLocker lock(&objectsMutex);
    if (clearActions)
        actionTree.Clear();
    Retire(TakeChildren());
    Retire(hiddenWaves.TakeWaves([](const WaveCfg *) { return true; }));
    UpdateObjects();

    nrOfSamples = 0;
    shortSignalNames = false;
    firstSample = lastSample = 0;
    viewerUnit.clear();
    mayStore = false;
}

void WavesCfg::TakeFactsFromSdf()
{
    nrOfSamples = sdfIntf->GetNrOfSamples();
    sdfUnit = sdfIntf->GetTimingUnit();
    captor = sdfIntf->Captor();
}

void WavesCfg::UpdateFromSdf(const QString &reason)
{
    WaitStoreCfgIdle();
    {
        const QMutexLocker lock(&objectsMutex);
        Clear(false);
        TakeFactsFromSdf();
        AddSdfSignals();
        actionTree.AddMadeBefore();
        UpdateObjects();
        UpdateObjectWidths();
    }
    SetCfgFileAside(reason);
}

bool WavesCfg::AddSdfSignals()
{
    const QMutexLocker lock(&objectsMutex);
    QHash<quint32, WaveCfg *> shown;
    for (WaveCfg *wave : AllWaves())
        if (!shown.contains(wave->getSignalId()))
            shown.insert(wave->getSignalId(), wave);

    bool added = false;
    for (const SignalInfo *signal : sdfIntf->GetSignalInfoList()) {
        if (shown.contains(signal->getId()) || hiddenWaves.HasWave(signal->getId()))
            continue;
        CfgObject *around = this;
        if (const SignalInfo *bus = sdfIntf->GetSignalInfo(signal->getParentId()))
            around = bus->getChildIds().contains(signal->getId()) ? shown.value(bus->getId()) : nullptr;
        if (!around)
            continue; // a bit whose bus isn't shown, or which the bus has already
        CfgObjects wave;
        wave.push_back(std::make_unique<WaveCfg>(*signal));
        shown.insert(signal->getId(), static_cast<WaveCfg *>(wave.front().get()));
        around->Insert(around == this ? getChildren().size() : 0, std::move(wave)); // bit 0 comes last
        added = true;
    }
    return added;
}

QList<CfgObject *> WavesCfg::Objects() const
{
    const QMutexLocker lock(&objectsMutex);
    return objects;
}

void WavesCfg::UpdateObjects()
{
    const QMutexLocker lock(&objectsMutex);
    objects.clear();
    objectsById.clear();
    ForEachRow(*this, false, [this](CfgObject *row) { objects.append(row); });
}

void WavesCfg::UpdateVerticalOffsets()
{
    const QMutexLocker lock(&objectsMutex);
    quint32 offset = 0;
    for (CfgObject *object : std::as_const(objects)) {
        object->setVerticalOffset(offset);
        offset += object->getHeight();
    }
}

void WavesCfg::UpdateObjectWidths()
{
    const QMutexLocker lock(&objectsMutex);
    LetterWidthCache letters(KorvanPersistentSettings::GetInstance()->getDefaultFont());
    for (CfgObject *object : std::as_const(objects))
        if (object->getNameStringWidth() == 0)
            object->setNameStringWidth(letters.Width(object->getName()));
}

CfgObject *WavesCfg::Object(quint32 objectId) const
{
    const QMutexLocker lock(&objectsMutex);
    if (objectsById.isEmpty())
        for (CfgObject *object : objects)
            objectsById.insert(object->getObjectId(), object);
    return objectsById.value(objectId);
}

QList<WaveCfg *> WavesCfg::AllWaves() const
{
    const QMutexLocker lock(&objectsMutex);
    QList<WaveCfg *> waves;
    ForEachRow(*this, true, [&](CfgObject *row) {
        if (auto *wave = AsWave(row))
            waves.append(wave);
    });
    return waves;
}

namespace
{

QList<WaveCfg *> WavesOf(const QList<CfgObject *> &objects)
{
    QList<WaveCfg *> waves;
    for (CfgObject *object : objects)
        if (auto *wave = AsWave(object))
            waves.append(wave);
    return waves;
}

} // namespace

QList<CfgObject *> WavesCfg::SelectedObjects() const
{
    QList<CfgObject *> selected = Objects();
    selected.removeIf([](const CfgObject *object) { return !object->getSelected(); });
    return selected;
}

QList<WaveCfg *> WavesCfg::SelectedWaves() const { return WavesOf(SelectedObjects()); }

QList<CfgObject *> WavesCfg::VisibleObjects() const
{
    const QMutexLocker lock(&objectsMutex);
    return visibleObjects;
}

QList<WaveCfg *> WavesCfg::VisibleWaves() const { return WavesOf(VisibleObjects()); }

void WavesCfg::SetVisibleObjects(const QList<CfgObject *> &objects)
{
    const QMutexLocker lock(&objectsMutex);
    visibleObjects = objects;
}

void WavesCfg::Retire(CfgObjects rows)
{
    const QMutexLocker lock(&objectsMutex);
    std::ranges::move(rows, std::back_inserter(retired));
}

void WavesCfg::DropRetired()
{
    const QMutexLocker lock(&objectsMutex);
    visibleObjects.removeIf([this](const CfgObject *object) { return !object->IsInside(this); });
    retired.clear();
}

WavesCfgContent WavesCfg::Content() const
{
    const QMutexLocker lock(&objectsMutex);
    const quint64 shownEnd = lastSample + 1 == nrOfSamples ? 0 : lastSample;
    return {shortSignalNames,
            firstSample,
            shownEnd,
            viewerUnit,
            actionTree.AllActions(),
            Stored()->children,
            hiddenWaves.Stored()->children,
            captor};
}

void WavesCfg::StoreCfg(bool waitDone)
{
    {
        const QMutexLocker lock(&objectsMutex); // the newest request comes last
        if (const std::optional<CfgFile> file = sdfIntf->GetCfgFile(); file && mayStore)
            writer.Write(*file, Content());
    }
    if (waitDone)
        WaitStoreCfgIdle();
}

void WavesCfg::WaitStoreCfgIdle() { writer.Flush(); }

void WavesCfg::DropPendingStore()
{
    Set(mayStore, false);
    if (const std::optional<CfgFile> file = sdfIntf->GetCfgFile())
        writer.Discard(*file);
}

void WavesCfg::SetCfgFileAside(const QString &reason)
{
    // A file that can't be moved stays as it is, at the cost of what the user changes from now on.
    const std::optional<CfgFile> file = sdfIntf->GetCfgFile();
    QString newName;
    const bool isFree = !file || file->SetAside(LogReceiver(), newName);
    if (!newName.isEmpty())
        emit sdfIntf->Log(tr("The layout of the waves %1, and is kept as '%2'.").arg(reason, newName),
                          ZemLog::Warning);
    if (!isFree)
        emit sdfIntf->Log(
            tr("File %1 can't be renamed. Changes of the view aren't stored.").arg(file->getFileName()),
            ZemLog::Warning);
    FollowFile(isFree);
}

void WavesCfg::FollowFile(bool store, const QByteArray &document)
{
    if (const std::optional<CfgFile> file = sdfIntf->GetCfgFile())
        writer.Follow(*file, Content(), document);
    Set(mayStore, store);
}

CfgFile::Log WavesCfg::LogReceiver()
{
    return [this](const QString &text, ZemLog::MessageType type, bool msgBox) {
        emit sdfIntf->Log(text, type, msgBox);
    };
}

std::unique_ptr<ZemFile> WavesCfg::GetCfgZemFile()
{
    const std::optional<CfgFile> file = sdfIntf->GetCfgFile();
    return file ? file->MakeZemFile(LogReceiver()) : nullptr;
}

bool WavesCfg::HasCfgFile()
{
    WaitStoreCfgIdle();
    const std::unique_ptr<ZemFile> file = GetCfgZemFile();
    return file && file->exists();
}

int WavesCfg::ReadCfg(bool *isOfOthers)
{
    WaitStoreCfgIdle();
    const std::unique_ptr<ZemFile> file = GetCfgZemFile();
    if (!file || !file->open(QIODevice::ReadOnly))
        return -1;
    const QByteArray document = file->readAll();
    std::optional<WavesCfgContent> content = WavesCfgFromXml(document);
    file->close();
    if (!content)
        return -1;
    if (isOfOthers)
        *isOfOthers = content->captor != sdfIntf->Captor();
    if (const QStringList lost = FindSignals(*content, *sdfIntf); !lost.isEmpty())
        emit sdfIntf->Log(
            tr("Left out, because not all of their signals are there any more: %1.").arg(lost.join(", ")),
            ZemLog::Warning);

    QMutexLocker lock(&objectsMutex);
    Clear(true);
    TakeFactsFromSdf();
    shortSignalNames = content->shortSignalNames;
    firstSample = content->firstSample;
    lastSample = content->lastSample;
    viewerUnit = content->viewerUnit.isEmpty() ? sdfUnit : content->viewerUnit;

    CfgObjects rows;
    for (const std::shared_ptr<const StoredRow> &row : std::as_const(content->rows))
        rows.push_back(New(*row));
    Insert(0, std::move(rows));
    QHash<int, QString> names; // of the signals as the user calls them, in the first row of each
    for (const WaveCfg *wave : AllWaves())
        if (!names.contains(int(wave->getSignalId())))
            names.insert(int(wave->getSignalId()), wave->getName());
    for (const std::shared_ptr<const StoredRow> &wave : std::as_const(content->hiddenWaves)) {
        const int id = int(wave->row.signalId);
        if (names.contains(id))
            continue; // shown, whatever the file says
        names.insert(id, wave->row.name);
        hiddenWaves.AddWave(New(*wave));
    }
    for (SdfAction &action : content->actions) {
        if (action.type != SdfAction::CreateBus || action.dstIds.isEmpty())
            continue;
        action.busName = names.value(action.dstIds.first());
        if (action.busName.isEmpty())
            action.busName = QStringLiteral("bus%1").arg(action.dstIds.first());
    }
    actionTree.PopulateTree(content->actions);

    UpdateObjects();
    UpdateObjectWidths();
    lock.unlock(); // a slow write of other waves may hold the next step up, but not the window
    FollowFile(!names.isEmpty(), document);
    return names.isEmpty() ? -1 : 0;
}
