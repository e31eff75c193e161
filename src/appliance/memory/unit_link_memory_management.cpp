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
    const CfgDBCaptureUnits &units = *project->Debugged().coreInsertion.CaptureUnits();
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
    CfgDBDesignDebugging &debugging = *project->DesignDebugging();
    for (int i = 0; i < debugging.NrOfCaptureUnits(); ++i) {
        const quint64 bytes = quint64(sizes.value(quint32(i))) << 20;
        debugging.CaptureUnitSettingsByIndex(i)->CaptureControlSettings()->SetCaptureMemory(bytes);
    }
}

bool UnitLinkMemoryManagement::ShareOut(int totalMBytes)
{
    QList<MemoryAllocationItem> items = GetMemoryItems();
    if (UsedMBytes(items) != 0)
        return false;
    VtMemoryManagement(totalMBytes, &items).DistributeBySamples();
    UpdateMemoryAllocation(MemConfigOf(items));
    return UsedMBytes(items) != 0;
}
