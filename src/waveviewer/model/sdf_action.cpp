#include "waveviewer/model/sdf_action.h"

QString SdfAction::ActionName() const
{
    constexpr const char *names[] = {"Creating bus", "Expanding bus", "Splitting bus", "Swapping bus"};
    return names[type];
}

int SdfAction::Exec(SdfIntf *sdfIntf, SdfIntf::Percent *progress, bool *written)
{
    int result = 0;
    if (MakesBits()) {
        result = sdfIntf->ExpandBus(srcIds.first(), dstIds, progress, written);
    } else {
        int resultId = dstIds.value(0);
        result = type == CreateBus ? sdfIntf->CreateBus(srcIds, resultId, busName, progress, written)
                                   : sdfIntf->SwapBus(srcIds.first(), resultId, progress, written);
        dstIds = {resultId};
    }
    if (result != 0) {
        const QString problem = sdfIntf->EditProblem();
        emit sdfIntf->Log(problem.isEmpty() ? QStringLiteral("%1 failed (%2).").arg(ActionName()).arg(result)
                                            : QStringLiteral("%1 failed. %2").arg(ActionName(), problem),
                          ZemLog::Error);
    }
    return result;
}
