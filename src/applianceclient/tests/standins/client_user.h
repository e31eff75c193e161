#pragma once

#include "applianceclient/commands/vt_cmd_connection.h"
#include "applianceclient/commands/vt_cmd_session.h"
#include "applianceclient/vantel_client.h"
#include "foundation/tests/standins/zp_server_process.h"

/// A client with somebody who gives it commands and reads its log, as the windows do.
class ClientUser : public QObject
{
public:
    ClientUser()
    {
        connect(client.get(), &VantelClient::Log, this, [this](const QString &text) { log.append(text); });
    }
    ~ClientUser() override { client.reset(); }

    /// Fills a new command and waits for it.
    template <typename Cmd>
    ZemRes Run(VtCfgLink *link, const std::function<void(Cmd &)> &fill)
    {
        ZemRes result;
        const HandOver done;
        Cmd *cmd = Make<Cmd>(link, fill);
        cmd->setIssuerRes(&result);
        cmd->setDone(done);
        cmd->setGuiThreadWaits(InGuiThread());
        client->VtCmdSlot(cmd);
        done.Wait();
        return result;
    }
    /// The same without waiting.
    template <typename Cmd>
    void Send(VtCfgLink *link, const std::function<void(Cmd &)> &fill)
    {
        client->VtCmdSlot(Make<Cmd>(link, fill));
    }

    /// Adds the appliance by its address, and discovers it.
    VtCfgLink *Add(const ZpServerProcess &server)
    {
        const QHostAddress address(server.getAddress());
        Run<VtCmdVantelAddRemove>(nullptr, [&](auto &cmd) {
            cmd.setAddVantel(true);
            cmd.setAddress(address);
        });
        Discover();
        return client->getVtCfg()->GetVantel(address)->GetLink(address);
    }
    void Discover()
    {
        Run<VtCmdDiscoverServers>(nullptr, [](auto &) {});
    }

    ZemRes LogIn(VtCfgLink *link, const QString &name, const QString &password, bool admin = false)
    {
        link->setUserName(name);
        link->setPassword(password.isEmpty() ? QByteArray() : VtCfgUser::GetHashedPassword(password));
        return Run<VtCmdVantelConnection>(link, [&](auto &cmd) {
            cmd.setConnectUser(true);
            cmd.setAdminConnection(admin);
        });
    }
    ZemRes LogOut(VtCfgLink *link)
    {
        return Run<VtCmdVantelConnection>(link, [](auto &cmd) { cmd.setDisconnectUser(true); });
    }
    ZemRes Take(VtCfgLink *link, quint32 session)
    {
        return Run<VtCmdSessionConnection>(link, [&](auto &cmd) {
            cmd.setConnect(true);
            cmd.setUuid(session);
        });
    }
    ZemRes Leave(VtCfgLink *link, quint32 session)
    {
        return Run<VtCmdSessionConnection>(link, [&](auto &cmd) {
            cmd.setDisconnect(true);
            cmd.setUuid(session);
        });
    }

    std::unique_ptr<VantelClient> client = std::make_unique<VantelClient>();
    QStringList log;

private:
    template <typename Cmd>
    static Cmd *Make(VtCfgLink *link, const std::function<void(Cmd &)> &fill)
    {
        Cmd *cmd = nullptr;
        if constexpr (std::is_default_constructible_v<Cmd>)
            cmd = new Cmd;
        else
            cmd = new Cmd(ZemCmd::QueueThread);
        if constexpr (std::is_base_of_v<VtCmdVantel, Cmd>)
            cmd->setCfgLink(link);
        fill(*cmd);
        return cmd;
    }
};
