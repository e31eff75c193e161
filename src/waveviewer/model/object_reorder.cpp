#include "waveviewer/model/object_reorder.h"

#include <algorithm>
#include <QSet>

namespace
{

/// Without the rows that are inside others of the list.
QList<CfgObject *> Outermost(const QList<CfgObject *> &objects)
{
    const QSet<const CfgObject *> all(objects.begin(), objects.end());
    QList<CfgObject *> outermost = objects;
    outermost.removeIf([&](const CfgObject *object) {
        const CfgObject *around = object->getParent();
        while (around && !all.contains(around))
            around = around->getParent();
        return around;
    });
    return outermost;
}

CfgObjects OneRow(std::unique_ptr<CfgObject> row)
{
    CfgObjects rows;
    rows.push_back(std::move(row));
    return rows;
}

} // namespace

void ObjectReorder::SetSelectObjects(const QList<CfgObject *> &objects, bool move)
{
    remembered.clear();
    for (const CfgObject *object : objects)
        remembered.append(object->getObjectId());
    moveRemembered = move;
}

void ObjectReorder::PasteSelectedObjects(CfgObject *target, bool above)
{
    const QMutexLocker lock(&wavesCfg->getObjectsMutex());
    QHash<quint32, CfgObject *> found;
    const auto note = [&](CfgObject *row) { found.insert(row->getObjectId(), row); };
    ForEachRow(*wavesCfg, true, note);
    ForEachRow(*wavesCfg->getHiddenWaves(), true, note);

    QList<CfgObject *> objects;
    for (const quint32 id : std::as_const(remembered))
        if (CfgObject *object = found.value(id))
            objects.append(object);
    if (moveRemembered)
        MoveWaves(above, target, objects);
    else
        CopyWaves(above, target, objects);
}

void ObjectReorder::MoveWaves(bool above, CfgObject *target, const QList<CfgObject *> &objects)
{
    const QMutexLocker lock(&wavesCfg->getObjectsMutex());
    if (objects.contains(target))
        return;
    QList<CfgObject *> rows = objects;
    rows.removeIf([target](const CfgObject *row) { return target && target->IsInside(row); });
    rows = Outermost(rows);

    // Hidden ones come back into the tree first.
    const QSet<const CfgObject *> moved(rows.begin(), rows.end());
    wavesCfg->Insert(
        wavesCfg->getChildren().size(),
        wavesCfg->getHiddenWaves()->TakeWaves([&](const WaveCfg *wave) { return moved.contains(wave); }));
    Place(above && target, target, Take(rows));
}

void ObjectReorder::CopyWaves(bool above, CfgObject *target, const QList<CfgObject *> &objects)
{
    const QMutexLocker lock(&wavesCfg->getObjectsMutex());
    HiddenWaves *hidden = wavesCfg->getHiddenWaves();
    CfgObjects copies;
    for (CfgObject *object : Outermost(objects)) {
        const bool isHidden = object->getParent() == hidden;
        copies.push_back(isHidden ? hidden->TakeWave(static_cast<WaveCfg *>(object)->getSignalId())
                                  : object->New());
        if (!copies.back()->HasChildren())
            copies.back()->setExpanded(false);
    }
    Place(above, target, std::move(copies));
}

void ObjectReorder::Place(bool above, CfgObject *target, CfgObjects rows)
{
    const QMutexLocker lock(&wavesCfg->getObjectsMutex());
    if (!target || !target->IsInside(wavesCfg)) {
        wavesCfg->Insert(above ? 0 : wavesCfg->getChildren().size(), std::move(rows));
    } else if (target->getObjectType() == CfgObject::Group && !above) {
        target->Insert(0, std::move(rows));
    } else {
        while (target->getParent()->getObjectType() == CfgObject::Wave)
            target = target->getParent();
        CfgObject *around = target->getParent();
        around->Insert(around->IndexOf(target) + (above ? 0 : 1), std::move(rows));
    }
    wavesCfg->UpdateObjects();
}

void ObjectReorder::AddSignals(bool above, CfgObject *target, const QStringList &names)
{
    const QMutexLocker lock(&wavesCfg->getObjectsMutex());
    HiddenWaves *hidden = wavesCfg->getHiddenWaves();
    // They look like their first row, else like the hidden wave.
    QHash<quint32, const WaveCfg *> waves;
    const auto note = [&](const CfgObject *row) {
        if (const auto *wave = AsWave(row); wave && !waves.contains(wave->getSignalId()))
            waves.insert(wave->getSignalId(), wave);
    };
    ForEachRow(*wavesCfg, true, note);
    ForEachRow(*hidden, true, note);
    QHash<QString, const SignalInfo *> signalsByName;
    for (const SignalInfo *signal : wavesCfg->getSdfIntf()->GetSignalInfoList())
        if (const QString name = SdfIntf::OwnName(*signal); !signalsByName.contains(name))
            signalsByName.insert(name, signal);

    CfgObjects rows;
    QSet<quint32> shown;
    for (const QString &name : names) {
        const SignalInfo *signal = signalsByName.value(name);
        if (!signal)
            continue;
        const WaveCfg *wave = waves.value(signal->getId());
        rows.push_back(wave ? wave->New() : std::make_unique<WaveCfg>(*signal));
        shown.insert(signal->getId());
    }
    wavesCfg->Retire(
        hidden->TakeWaves([&](const WaveCfg *wave) { return shown.contains(wave->getSignalId()); }));
    Place(above, target, std::move(rows));
}

GroupCfg *ObjectReorder::MakeGroup(const QString &name, const QList<CfgObject *> &objects)
{
    const QMutexLocker lock(&wavesCfg->getObjectsMutex());
    const QList<CfgObject *> rows = Outermost(objects);
    if (rows.isEmpty())
        return nullptr;
    auto made = std::make_unique<GroupCfg>();
    GroupCfg *group = made.get();
    group->setName(name);
    group->setExpanded(true);
    Place(true, rows.first(), OneRow(std::move(made)));
    group->Insert(0, Take(rows));
    wavesCfg->UpdateObjects();
    return group;
}

void ObjectReorder::SplitGroup(GroupCfg *group)
{
    const QMutexLocker lock(&wavesCfg->getObjectsMutex());
    Place(true, group, group->TakeChildren());
    wavesCfg->Retire(Take({group}));
    wavesCfg->UpdateObjects();
}

void ObjectReorder::AddSeparator(const QString &name, CfgObject *target)
{
    auto separator = std::make_unique<SeparatorCfg>();
    separator->setName(name);
    Place(false, target, OneRow(std::move(separator)));
}

void ObjectReorder::Delete(const QList<CfgObject *> &objects)
{
    const QMutexLocker lock(&wavesCfg->getObjectsMutex());
    CfgObjects rows = Take(Outermost(objects));
    QSet<quint32> known; // signals that are shown or hidden
    for (const WaveCfg *wave : wavesCfg->AllWaves())
        known.insert(wave->getSignalId());

    // What is inside a row follows it, each on its own.
    for (size_t i = 0; i < rows.size(); ++i) {
        std::ranges::move(rows[i]->TakeChildren(), std::back_inserter(rows));
        const auto *wave = AsWave(rows[i].get());
        if (!wave || known.contains(wave->getSignalId()))
            continue;
        known.insert(wave->getSignalId());
        wavesCfg->getHiddenWaves()->AddWave(std::move(rows[i]));
    }
    std::erase(rows, nullptr);
    wavesCfg->Retire(std::move(rows));
    wavesCfg->UpdateObjects();
}

void ObjectReorder::SwapObjects(const QList<CfgObject *> &objects)
{
    QList<CfgObject *> rows = Outermost(objects);
    if (rows.size() < 2)
        return;
    CfgObject *first = rows.takeFirst();
    std::ranges::reverse(rows);
    MoveWaves(true, first, rows);
}

/// Takes rows out of the tree; they come in the order of the list.
CfgObjects ObjectReorder::Take(const QList<CfgObject *> &objects)
{
    QHash<const CfgObject *, size_t> places;
    QSet<CfgObject *> parents;
    for (CfgObject *object : objects) {
        if (!places.contains(object))
            places.insert(object, size_t(places.size()));
        parents.insert(object->getParent());
    }
    CfgObjects taken(size_t(places.size()));
    for (CfgObject *parent : std::as_const(parents)) {
        CfgObjects rows = parent->TakeChildren([&](const CfgObject *row) { return places.contains(row); });
        for (std::unique_ptr<CfgObject> &row : rows)
            taken[places.value(row.get())] = std::move(row);
    }
    return taken;
}
