#include "appliance/ch_vantel_connection.h"

#include "appliance/connection/link_commands.h"
#include "appliance/issue_cmd.h"
#include "appliance/sce_vantel_files.h"
#include "appliance/vantel_client_intf.h"
#include "applianceclient/commands/vt_cmd_session.h"
#include "capturetypes/remote_path.h"
#include "config/main_app_cfg_db.h"
#include "foundation/results/message_code.h"
#include "foundation/settings/app_volatile_settings.h"

static auto Status(auto key) { return AppVolatileSettings::GetInstance()->Value(key); }

/// With its first code, which tells why.
static ScriptAnswer SessionFailure(const ZemRes &result)
{
    ScriptAnswer answer = ScriptAnswer::Of(result);
    for (qsizetype i = result.ErrCount() - 1; i >= 0; --i) {
        if (const int code = result.ErrAt(i).getErr(); code != 0)
            answer.code = code;
    }
    return answer;
}

chVantelConnection::chVantelConnection(MainAppCfgDB *project, VantelClientIntf *vantelIntf)
    : PanelScriptHandler("vantel"), project(project), vantelIntf(vantelIntf), sender(project, vantelIntf),
      send(vantelIntf->getVantelClient()->Emitter())
{
    using Self = chVantelConnection;
    Execute("connect", std::bind_front(&Self::HandleVantelConnect, this));
    Execute("disconnect", std::bind_front(&Self::HandleVantelDisconnect, this));
    Execute("get_file", std::bind_front(&Self::HandleVantelGetFile, this));
    Execute("get_dir_info", std::bind_front(&Self::HandleGetDirInfo, this));
    Execute("session.connect", std::bind_front(&Self::HandleSession, this, Connect));
    Execute("session.reconnect", std::bind_front(&Self::HandleSession, this, Reconnect));
    Execute("session.disconnect", std::bind_front(&Self::HandleSession, this, Disconnect));
    Execute("session.ip.connect", std::bind_front(&Self::HandleIpConnect, this));
    // The core stays with the project, which the session keeps.
    Execute("session.ip.disconnect", [](const ScriptCmd &) { return ScriptAnswer(); });
    Execute("session.ip.up",
            [](const ScriptCmd &) { return Status(VolatileKeys::IpConnected) ? "up" : "down"; });
    Execute("session.ip.valid",
            [](const ScriptCmd &) { return ScriptAnswer::Flag(Status(VolatileKeys::IpValidId)); });
}

/// Not in the table, which would take it also without a path: that is answered as an unknown command.
void chVantelConnection::PassOn(ScriptCmd *cmd, ScriptCmdReply *reply)
{
    if (cmd->getName() == "execute" && cmd->LocalContext() == "remove_files" && !cmd->Words().isEmpty())
        HandleVantelRemoveFile(cmd->Words()).Give(cmd, reply);
}

/// Adds an appliance that isn't known yet. Null when that fails. Of several logins there, the user's own one:
/// another user would lose theirs.
VtCfgLink *chVantelConnection::FindLink(const QHostAddress &address, const QString &userName)
{
    const auto discover = [&]() -> VtCfgLink * {
        RunCmd(send, new VtCmdDiscoverServers);
        const VtCfgVantel *vantel = vantelIntf->getVantelClient()->getVtCfg()->GetVantel(address);
        if (!vantel)
            return nullptr;
        for (VtCfgLink *known : vantel->getLinks())
            if (known->getCfgNic()->getAddress() == address && known->getUserName() == userName)
                return known;
        return vantel->GetLink(address);
    };
    if (VtCfgLink *known = discover())
        return known;
    auto *add = LinkCommand(nullptr, ZemCmd::QueueThread, &VtCmdVantelAddRemove::setAddVantel);
    add->setAddress(address);
    return RunCmd(send, add).HasError() ? nullptr : discover();
}

ScriptAnswer chVantelConnection::HandleVantelConnect(const ScriptCmd &cmd)
{
    const QStringList &words = cmd.Words();
    if (words.size() < 2 || words.size() > 3 || words[0].isEmpty() || words[1].isEmpty())
        return ScriptAnswer::CatalogueError(MessageCode::WrongArgumentCount);
    const QHostAddress address(words[0]);
    VtCfgLink *const found = address.isNull() ? nullptr : FindLink(address, words[1]);
    if (!found)
        return ScriptAnswer::Refusal(QString("No link found matching IP address %1.").arg(words[0]),
                                     MessageCode::NoLinkWithAddress);
    link = found;
    // Without a password the login store is asked for that of the user.
    if (!words.value(2).isEmpty())
        link->setPassword(VtCfgUser::GetHashedPassword(words[2]));
    else if (link->getUserName() != words[1])
        link->setPassword({});
    link->setUserName(words[1]);

    const ZemRes result =
        RunCmd(send, LinkCommand(link, ZemCmd::QueueThread, &VtCmdVantelConnection::setConnectUser));
    if (!result.HasError())
        sender.UpdateFromSessionInfo(link);
    else if (!link->getVantelConnected())
        link->setPassword({}); // it may be the wrong one
    return ScriptAnswer::Of(result, QString("Successfully connected to %1.").arg(address.toString()));
}

ScriptAnswer chVantelConnection::HandleVantelDisconnect(const ScriptCmd &cmd)
{
    if (!cmd.Values().isEmpty())
        return ScriptAnswer::CatalogueError(MessageCode::WrongArgumentCount);
    if (!link)
        return ScriptAnswer::CatalogueError(MessageCode::VantelNotConnected);
    const QString address = link->getCfgNic()->getAddress().toString();
    const ZemRes result =
        RunCmd(send, LinkCommand(link, ZemCmd::QueueThread, &VtCmdVantelConnection::setDisconnectUser));
    if (!result.HasError()) {
        link = nullptr;
        project->setVantelTargetFolder({});
    }
    return ScriptAnswer::Of(result, QString("Successfully disconnected from %1.").arg(address));
}

ScriptAnswer chVantelConnection::HandleSession(SessionStep step, const ScriptCmd &cmd)
{
    const QStringList &words = cmd.Words();
    if (words.isEmpty() || words.size() > 2)
        return ScriptAnswer::CatalogueError(MessageCode::WrongArgumentCount);
    if (!link)
        return ScriptAnswer::CatalogueError(MessageCode::VantelNotConnected);
    const std::optional<qint64> given = ScriptNumber(words[0], 0, std::numeric_limits<quint32>::max());
    if (!given)
        return ScriptAnswer::InvalidParameter(words[0]);
    // To leave or retake session 0 means the own one: clients needn't know its number.
    const bool meansOwn = step != Connect && *given == 0;
    const quint32 session = meansOwn ? link->getSessionId() : quint32(*given);
    if (meansOwn && session == 0)
        return ScriptAnswer::Refusal("No session is connected.");
    if (const ScriptAnswer refusal = step == Disconnect ? RequireUsed(session) : ScriptAnswer();
        refusal.Failed())
        return refusal;

    QString targetFolder;
    auto *command = new VtCmdSessionConnection;
    command->setCfgLink(link);
    command->setUuid(session);
    command->setConnect(step == Connect);
    command->setDisconnect(step == Disconnect);
    command->setReconnect(step == Reconnect);
    command->setCloseClient(words.value(1) == "closeClient");
    command->setVantelTargetFolder(&targetFolder);
    if (const ZemRes result = RunCmd(send, command); result.HasError())
        return SessionFailure(result);

    if (step != Disconnect || session == sessionOfFolder) {
        project->setVantelTargetFolder(targetFolder);
        sessionOfFolder = session;
        reconnected = step == Reconnect;
    }
    constexpr const char *done[] = {"connected to", "reconnected to", "disconnected from"};
    return QString("Successfully %1 session %2.").arg(done[step]).arg(session);
}

/// For a session that is to be left. Others may have taken or left it since the appliance was last asked.
ScriptAnswer chVantelConnection::RequireUsed(quint32 session)
{
    if (link->getSessionConnected() && link->getSessionId() == session)
        return {};
    VtCfgVantel *const vantel = link->getCfgVantel();
    auto found = std::make_unique<VtCfgSession>();
    const ZemRes asked = AskAppliance(PeerName(link), [&] {
        return vantelIntf->getVantelClient()->GetSessionInfoByUuid(vantel, session, *found);
    });
    if (asked.HasError())
        return SessionFailure(asked);
    if (!found->getState().getInUse())
        return ScriptAnswer::Refusal(QString("Session %1 is not in use.").arg(session));
    vantel->UpdateSessionInfo(std::move(found));
    return {};
}

ScriptAnswer chVantelConnection::HandleIpConnect(const ScriptCmd &cmd)
{
    if (!cmd.Words().isEmpty())
        return ScriptAnswer::CatalogueError(MessageCode::WrongArgumentCount);
    if (!link)
        return ScriptAnswer::CatalogueError(MessageCode::VantelNotConnected);
    const int code = sender.BringProject(link, reconnected);
    if (code == 0)
        reconnected = false; // its captures are taken up
    return ScriptAnswer::CatalogueError(code);
}

/// Whose files a script means: those of the appliance to which it connected last. Without one, see
/// RemotePath.
QString chVantelConnection::Appliance() const
{
    if (!link)
        return {};
    // One that has never answered has no serial number, and mustn't pass for none.
    const QString serialNr = link->getCfgVantel()->getSerialNr();
    return serialNr.isEmpty() ? link->getCfgNic()->getAddress().toString() : serialNr;
}

/// But a capture's raw file is the one that was given this name.
QString chVantelConnection::FileOf(const QString &name) const
{
    if (const QString given = vantelIntf->getScriptFiles().FileOf(name); !given.isEmpty())
        return given;
    const RemotePath file = RemotePath::FromName(name);
    return RemotePath{file.appliance.isEmpty() ? Appliance() : file.appliance, file.path}.Name();
}

ScriptAnswer chVantelConnection::HandleVantelGetFile(const ScriptCmd &cmd)
{
    const QStringList &words = cmd.Words();
    if (words.isEmpty() || words.size() > 2 || words[0].isEmpty())
        return ScriptAnswer::CatalogueError(MessageCode::WrongArgumentCount);
    auto *const download = dynamic_cast<SceGetVantelFile *>(cmd.getScriptCmdExtension());
    if (!download)
        return ScriptAnswer::MissingExtension();

    const QString file = FileOf(words[0]);
    bool exists = false;
    ZemRes result = vantelIntf->FileExists(file, exists);
    if (!result.HasError() && !exists)
        return ScriptAnswer::Refusal(QString("File %1 not found.").arg(words[0]), MessageCode::PathNotFound);
    if (!result.HasError())
        result = download->Run(vantelIntf, file);
    if (!result.HasError() && words.value(1) == "RemoveFile")
        return HandleVantelRemoveFile({words[0]});
    if (!result.HasError())
        vantelIntf->getScriptFiles().NoteFetched(words[0]);
    return ScriptAnswer::Of(result);
}

ScriptAnswer chVantelConnection::HandleVantelRemoveFile(const QStringList &paths)
{
    if (paths.contains(""))
        return ScriptAnswer::CatalogueError(MessageCode::WrongArgumentCount);
    for (const QString &path : paths) {
        if (const ZemRes result = vantelIntf->FileRemove(FileOf(path)); result.HasError())
            return ScriptAnswer::Of(result);
        vantelIntf->getScriptFiles().NoteRemoved(path);
    }
    return {};
}

ScriptAnswer chVantelConnection::HandleGetDirInfo(const ScriptCmd &cmd)
{
    auto *const listing = dynamic_cast<SceGetDirInfo *>(cmd.getScriptCmdExtension());
    return listing ? ScriptAnswer::Of(listing->Run(vantelIntf, Appliance()))
                   : ScriptAnswer::MissingExtension();
}
