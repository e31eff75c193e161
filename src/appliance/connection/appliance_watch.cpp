#include "appliance/connection/appliance_watch.h"

#include "applianceclient/vantel_client.h"

ApplianceWatch::ApplianceWatch(VantelClient &client) : client(client)
{
    pool.setMaxThreadCount(256); // they only wait, and none shall wait for another
}

/// At the program's end the client cuts the questions short.
ApplianceWatch::~ApplianceWatch() { pool.waitForDone(); }

void ApplianceWatch::Ask(const std::function<std::function<void()>()> &question)
{
    pool.start([this, question] { QMetaObject::invokeMethod(this, question(), Qt::QueuedConnection); });
}

void ApplianceWatch::Scan()
{
    afterScan = scanning ? ScanAgain : AskForSessions;
    if (std::exchange(scanning, true))
        return;
    Ask([this] {
        client.DiscoverServers(false, true);
        return [this] {
            scanning = false;
            if (afterScan == ScanAgain)
                return Scan();
            if (afterScan == AskForSessions)
                ReadSessions(true);
            emit ScanDone();
        };
    });
}

void ApplianceWatch::ReadUse()
{
    if (!scanning)
        ReadSessions(false);
}

void ApplianceWatch::ReadSessions(bool whole)
{
    QList<VtCfgLink *> links;
    client.getVtCfg()->GetLinks(links);
    for (const VtCfgLink *link : links) {
        VtCfgVantel *const vantel = link->getCfgVantel();
        if (!link->getVantelConnected() || !link->getCfgNic()->getAccessible() || asked.contains(vantel))
            continue;
        asked.insert(vantel);
        Ask([this, vantel, whole] {
            for (VtCfgSession *session : vantel->getSessions()) {
                const QList<VtCfgSession *> held = vantel->ConnectedSessions();
                auto fresh = std::make_unique<VtCfgSession>();
                if (client.GetSessionInfoByUuid(vantel, session->getUuid(), *fresh).HasError())
                    continue; // the row's state tells, or somebody has removed it
                // When the user has taken or left a session meanwhile, the answer may be older than the
                // record.
                const VtCfgLock lock;
                if (vantel->ConnectedSessions() != held)
                    continue;
                if (whole)
                    vantel->UpdateSessionInfo(std::move(fresh));
                else
                    session->getState() = fresh->getState();
            }
            return [this, vantel] {
                asked.remove(vantel);
                emit SessionsRead();
            };
        });
    }
}

void ApplianceWatch::AskInitState(const VtCfgLink *link)
{
    if (asked.contains(link))
        return;
    asked.insert(link);
    Ask([this, link] {
        InitState state;
        state.text = client.GetInitState(*link->getCfgNic(), state.ok);
        return [this, link, state] {
            asked.remove(link);
            initStates[link] = state;
            emit InitStateRead(link);
        };
    });
}
