#include "appliance/memory/unit_link_memory_management.h"

#include "appliance/memory/vt_memory_management.h"
#include "config/main_app_cfg_db.h"

MemConfig MemConfigOf(const QList<MemoryAllocationItem> &items)
{
    MemConfig sizes;
    for (const MemoryAllocationItem &item : items)
        sizes.insert(quint32(sizes.size()), item.getSizeInMBytes());
    return sizes;
}

QList<MemoryAllocationItem> UnitLinkMemoryManagement::GetMemoryItems() const
{
    const CfgDBCaptureUnits &units = *project->CoreInsertion()->CaptureUnits();
    QList<MemoryAllocationItem> items(units.NrOfCaptureUnits());
    for (int i = 0; i < items.size(); ++i) {
        const CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(i);
        items[i].setName(unit.Name());
        items[i].setNrOfProbes(quint32(unit.NrOfDataProbes()));
        if (CfgDBCaptureUnitSettings *settings = project->DesignDebugging()->CaptureUnitSettingsByIndex(i))
            items[i].setSizeInMBytes(quint32(settings->CaptureControlSettings()->CaptureMemory() >> 20));
    }
    return items;
}

void UnitLinkMemoryManagement::UpdateMemoryAllocation(const MemConfig &sizes)
{
    const CfgDBDesignDebugging &debugging = *project->DesignDebugging();
    for (int i = 0; i < debugging.NrOfCaptureUnits(); ++i) {
        const quint64 bytes = quint64(sizes.value(quint32(i))) << 20;
        debugging.CaptureUnitSettingsByIndex(i)->CaptureControlSettings()->SetCaptureMemory(bytes);
    }
}

bool UnitLinkMemoryManagement::SettleReturnedUnits(int totalMBytes)
{
    const QList<MemoryAllocationItem> all = GetMemoryItems();
    QList<MemoryAllocationItem> returned;
    QList<CfgDBCaptureUnitSettings *> settings;
    for (int i = 0; i < all.size(); ++i) {
        CfgDBCaptureUnitSettings *const unit = project->DesignDebugging()->CaptureUnitSettingsByIndex(i);
        if (!unit || !unit->IsBack())
            continue;
        unit->SetIsBack(false);
        returned += all[i];
        settings += unit;
    }
    const qint64 free = std::max<qint64>(totalMBytes - UsedMBytes(all) + UsedMBytes(returned), 0);
    if (UsedMBytes(returned) <= free && std::ranges::all_of(returned, &MemoryAllocationItem::getSizeInMBytes))
        return !returned.isEmpty();
    VtMemoryManagement(int(free), &returned).DistributeBySamples();
    for (int i = 0; i < settings.size(); ++i) {
        const quint64 bytes = quint64(returned[i].getSizeInMBytes()) << 20;
        settings[i]->CaptureControlSettings()->SetCaptureMemory(bytes);
    }
    return true;
}
