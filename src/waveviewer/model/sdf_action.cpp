#include "sdf_action.h"

QString SdfAction::ActionName() const
{
    constexpr const char *names[] = {"Creating bus", "Expanding bus", "Splitting bus", "Swapping bus"};
    return names[type];
}

int SdfAction::Exec(SdfIntf *sdfIntf, SdfIntf::Percent *progress, bool *written)
{
    if (type == ExpandBus || type == SplitBus)
        return sdfIntf->ExpandBus(srcIds.first(), dstIds, progress, written);

    int resultId = dstIds.value(0);
    const int result = type == CreateBus ? sdfIntf->CreateBus(srcIds, resultId, busName, progress, written)
                                         : sdfIntf->SwapBus(srcIds.first(), resultId, progress, written);
    dstIds = {resultId};
    return result;
}
