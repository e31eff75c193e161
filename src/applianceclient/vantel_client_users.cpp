// Logging in and out, and the accounts of an appliance.

#include "applianceclient/discovery/discovery_probes.h"
#include "applianceclient/engine/vt_cmd_handler_vantel.h"
#include "applianceclient/engine/vt_engine_main.h"
#include "applianceclient/explained.h"
#include "applianceclient/links/vt_link_choice.h"
#include "applianceclient/vantel_client.h"
#include "foundation/work_for.h"

static bool HasCode(const ZemRes &result, qint32 code)
{
    for (qsizetype i = 0; i < result.ErrCount(); ++i)
        if (result.ErrAt(i).getErr() == code)
            return true;
    return false;
}

bool VantelClient::Connected() const { return pool->Count() > 0; }

VtCfgLink *VantelClient::CurrentLink() const { return links->Current()->getCfg(); }

void VantelClient::NoteUsed(const VtCfgLink *record) { links->NoteUsed(links->Of(record)); }

ZemRes VantelClient::ConnectUser(VtCfgLink *record)
{
    if (ZemRes result = CheckReachable(record); result.HasError())
        return result;
    if (const Link link = pool->GetVantelLink(record)) {
        const ZemResV<bool> changed = link->CheckChangedLogin();
        if (changed.HasError())
            return LoginFailure(record, changed);
        if (!changed.getValue())
            return {};
        Reported(DisconnectUser(record));
    }
    const ZemRes other = CheckIdentity(record);
    return other.HasError() ? LoginFailure(record, other) : LogIn(record);
}

/// Its address may have gone to another one since the Vantels were detected.
ZemRes VantelClient::CheckIdentity(const VtCfgLink *record)
{
    const QHostAddress address = record->getCfgNic()->getAddress();
    const QString known = record->getCfgVantel()->getSerialNr();
    const QString found =
        VtTcpDiscovery::Run(address, ending.get_token()).value_or(DiscoveryAnswer()).serialNr;
    if (known.isEmpty() || found.isEmpty() || found == known)
        return {};
    return ZemErrCodes::PlainFailure(
        ZemErrCodes::VantelConnect,
        tr("Another Vantel has the address %1 now. Please detect the Vantels again.").arg(address.toString()),
        true);
}

ZemRes VantelClient::LoginFailure(const VtCfgLink *record, const ZemRes &why)
{
    return Explained(why, ZemErrCodes::VantelConnect,
                     tr("Failed to connect to the Vantel '%1'.").arg(NameOf(record->getCfgVantel())),
                     Shown::InBox);
}

ZemRes VantelClient::LogIn(VtCfgLink *record)
{
    const Link link = pool->NewLink(this, record);
    connect(link.get(), &VtVantelLink::Log, this, &VantelClient::Log, Qt::DirectConnection);
    connect(link.get(), &VtVantelLink::VtCmdSignal, engine.get(), &VtEngineMain::VtCmdSlot,
            Qt::DirectConnection);
    connect(link.get(), &VtVantelLink::Progress, this, &VantelClient::Progress, Qt::DirectConnection);
    connect(link.get(), &VtVantelLink::SdfExportProgress, this, &VantelClient::SdfExportProgress,
            Qt::DirectConnection);

    ZemRes result = link->Start();
    if (!HasCode(result, ZemErrCodes::Network)) // who doesn't answer won't tell its version either
        result += CheckVersion(record);
    if (result.HasError()) {
        link->Stop();
        return LoginFailure(record, result);
    }

    pool->AddVantel(link);
    record->setUsedByScript(WorkFor::Now() == WorkFor::Script);
    engine->AddHandler(link->getCmdHandler());
    emit Log(tr("User %1 connected to Vantel with serial number %2.")
                 .arg(link->getUserName(), link->VantelSerialNr()));
    Reported(SessionsInfoForVantel(record->getCfgVantel())); // the user is logged in also without them
    Reported(SaveCfg());
    emit VantelConnected(true);
    return result;
}

ZemRes VantelClient::DisconnectUser(VtCfgLink *record)
{
    const Link link = pool->GetVantelLink(record);
    if (!link)
        return {};
    const QString userName = link->getUserName();
    ZemRes result = GiveUpSessions(link);
    result += link->Stop();
    Forget(link);
    if (!result.HasError())
        emit Log(tr("User %1 successfully disconnected from Vantel with serial number %2.")
                     .arg(userName, link->VantelSerialNr()));
    return Explained(
        result, ZemErrCodes::VantelDisconnect,
        tr("Failed to cleanly disconnect from Vantel '%1'.").arg(NameOf(record->getCfgVantel())));
}

ZemRes VantelClient::DisconnectLostUser(VtCfgLink *record)
{
    const Link link = pool->GetVantelLink(record);
    if (!link)
        return {};
    link->BeginShutDown(QDeadlineTimer(std::chrono::seconds(2)));
    DisconnectUser(record); // that this fails is no news
    emit VantelLost(record);
    return ZemErrCodes::Failure(
        ZemErrCodes::Network, tr("Lost the connection to Vantel '%1'.").arg(NameOf(record->getCfgVantel())));
}

void VantelClient::Forget(const Link &link)
{
    engine->RemoveHandler(link->getCmdHandler());
    pool->RemoveVantel(link);
    emit VantelConnected(Connected());
}

ZemRes VantelClient::SetNicAddress(VtCfgLink *record, VtCfgNic *nic, const QHostAddress &address,
                                   const QHostAddress &subnet, const QHostAddress &gateway)
{
    const Link link = links->Of(record);
    if (!link->getCfg())
        return ZemErrCodes::Failure(ZemErrCodes::NotConnected);
    const ZemRes result = link->SetNicAddress(nic, address, subnet, gateway);
    Reported(SaveCfg());

    // The sessions ended with the login at the former address.
    const bool moved = nic == link->getCfg()->getCfgNic() && (!result.HasError() || !link->IsStarted());
    if (moved)
        GiveUpSessions(link);
    if (!link->IsStarted())
        Forget(link);
    return result;
}

ZemRes VantelClient::GetUsersInfo(VtCfgVantel *vantel)
{
    const Link link = links->Of(vantel);
    return Explained(link->getCfg() ? link->GetUsersInfo(vantel)
                                    : ZemErrCodes::Failure(ZemErrCodes::NotConnected),
                     ZemErrCodes::UsersRead,
                     tr("Failed to read the users information from Vantel '%1'.").arg(NameOf(vantel)));
}

/// Fails for the last one, since nobody could appoint the next. Others may have changed the accounts
/// meanwhile.
ZemRes VantelClient::MayLoseAdministrator(VtCfgVantel *vantel, const VtCfgUser &lost)
{
    const ZemRes read = GetUsersInfo(vantel);
    const bool othersStay = std::ranges::any_of(vantel->getUsers(), [&](const VtCfgUser *account) {
        return account->getRole() == VtCfgUser::Administrator && account->getUserName() != lost.getUserName();
    });
    return read.HasError() || othersStay
               ? read
               : ZemErrCodes::Failure(ZemErrCodes::AdministratorRequired,
                                      tr("User '%1' is the last administrator.").arg(lost.getUserName()));
}

ZemRes VantelClient::AccountChanged(const ZemRes &result, const VtCfgVantel *vantel, const VtCfgUser *user,
                                    const QString &success, qint32 code, const QString &failure)
{
    if (!result.HasError())
        emit Log(success.arg(user->getUserName(), NameOf(vantel)));
    return Explained(result, code, failure.arg(user->getUserName(), NameOf(vantel)), Shown::InBox);
}

ZemRes VantelClient::AddUser(VtCfgVantel *vantel, const VtCfgUser *user)
{
    return AccountChanged(links->Of(vantel)->AddUser(vantel, user), vantel, user,
                          tr("Successfully added user '%1' to Vantel '%2'."), ZemErrCodes::UserAdd,
                          tr("Failed to add user account '%1' to Vantel '%2'."));
}

ZemRes VantelClient::EditUser(VtCfgVantel *vantel, const VtCfgUser *user)
{
    ZemRes result;
    if (user->getRole() != VtCfgUser::Administrator)
        result += MayLoseAdministrator(vantel, *user);
    if (!result.HasError())
        result += links->Of(vantel)->EditUser(vantel, user);
    return AccountChanged(result, vantel, user, tr("Successfully edited user '%1' on Vantel '%2'."),
                          ZemErrCodes::UserEdit, tr("Failed to edit user account '%1' on Vantel '%2'."));
}

ZemRes VantelClient::DeleteUser(VtCfgVantel *vantel, const VtCfgUser *user)
{
    ZemRes result = MayLoseAdministrator(vantel, *user);
    if (!result.HasError())
        result += links->Of(vantel)->DeleteUser(vantel, user);
    return AccountChanged(result, vantel, user, tr("Successfully deleted user '%1' from Vantel '%2'."),
                          ZemErrCodes::UserDelete,
                          tr("Failed to delete user account '%1' from Vantel '%2'."));
}

ZemRes VantelClient::ChangePassword(VtCfgVantel *vantel, const VtCfgUser *user, const QByteArray &password)
{
    return AccountChanged(links->Of(vantel)->ChangePassword(vantel, user, password), vantel, user,
                          tr("Successfully changed the password of user '%1' on Vantel '%2'."),
                          ZemErrCodes::PasswordChange,
                          tr("Failed to change the password of user account '%1' on Vantel '%2'."));
}
