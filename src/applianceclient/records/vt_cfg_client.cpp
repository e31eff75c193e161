#include "applianceclient/records/vt_cfg_client.h"

#include <QHostInfo>

VtCfgClient::VtCfgClient() : name(QHostInfo::localHostName()), uuid(QUuid::createUuid()) {}

VtCfgClient *VtCfgClient::getInstance()
{
    static VtCfgClient client;
    return &client;
}
