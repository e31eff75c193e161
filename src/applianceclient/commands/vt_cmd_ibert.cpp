#include "applianceclient/commands/vt_cmd_ibert.h"

#include "applianceclient/transport/eye_scan_proxy.h"

VtCmdEyeScanValue::~VtCmdEyeScanValue()
{
    if (eyeScanProxy)
        eyeScanProxy->setEnded();
}
