#pragma once

#include "applianceclient/links/vt_vantel_link.h"
#include "applianceclient/records/vt_cfg.h"
#include "foundation/tests/standins/zp_server_process.h"

/// A link with the records of one appliance and its first session, ready to start.
struct LinkWithRecords {
    LinkWithRecords(const QString &address, const QString &user, const QString &password)
    {
        nic->setName("eth0");
        nic->setAddress(QHostAddress(address));
        SetLogin(user, password);
        VtCfgSession *const session = vantel.AddSession(std::make_unique<VtCfgSession>());
        session->setUuid(1);
        session->AddLogicalUnit(std::make_unique<VtCfgLogicalUnit>())->setUuid(101);
    }

    void SetLogin(const QString &user, const QString &password)
    {
        cfg->setUserName(user);
        cfg->setPassword(password.isEmpty() ? QByteArray() : ZpServerProcess::Digest(password));
    }

    ZemRes TakeSession(unsigned uuid)
    {
        QString folder;
        return link.ConnectSession(cfg->getUserName(), uuid, "test", QUuid::createUuid(),
                                   cfg->getClientIrqPort(), folder);
    }

    VtCfgVantel vantel;
    VtCfgNic *const nic = vantel.AddNic(std::make_unique<VtCfgNic>(&vantel), true);
    VtCfgLink *const cfg = nic->AddLink(std::make_unique<VtCfgLink>(nic), true);
    VtVantelLink link{nullptr, cfg};
};
