#include "applianceclient/records/vt_cfg_nic.h"

VtCfgLink *VtCfgNic::AddLink(std::unique_ptr<VtCfgLink> link, bool append)
{
    const VtCfgLock lock;
    if (!append && links.Count() == 1 && links.At(0)->getSessionId() == 0)
        links.DropAll();
    return links.Append(std::move(link));
}
