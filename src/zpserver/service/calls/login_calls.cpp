#include "foundation/app_version.h"
#include "zpserver/files/accounts.h"
#include "zpserver/service/call.h"

namespace
{

ZemRes LastError(Call &call, const pb::LastErrorRequest &, pb::LastErrorReply &reply)
{
    for (const ZemResErr &entry : std::exchange(call.connection.errors, {})) {
        pb::ErrorReply *error = reply.add_error();
        error->set_error(entry.getErr());
        error->set_errormessage(entry.getErrMsg().toStdString());
        error->set_severity(pb::ErrorSeverity(entry.getSeverity()));
    }
    return {};
}

ZemRes Version(Call &call, const pb::Empty &, pb::VersionReply &reply)
{
    reply.set_version(call.simulator.options.version.toStdString());
    reply.set_build(std::to_string(appBuildNumber));
    return {};
}

ZemRes GetInitState(Call &, const pb::Empty &, pb::GetInitStateReply &reply)
{
    reply.set_message("Up and running");
    reply.set_upandrunning(true);
    return {};
}

Accounts AccountsOf(const Call &call) { return Accounts(call.simulator.storage.getFolder()); }

ZemRes ConnectUser(Call &call, const pb::ConnectUserRequest &request, pb::ConnectUserReply &reply)
{
    const QString name = Text(request.username());
    if (const ZemRes known = AccountsOf(call).Check(name, QByteArray::fromStdString(request.password()));
        known.HasError())
        return known;
    call.simulator.EndLogin(call.connection, false);
    call.connection.login = Login{++call.simulator.lastId, name};
    call.simulator.log.Add(QString("User %1 logged in.").arg(name));
    reply.set_uuid(call.connection.login->id);
    return {};
}

ZemRes DisconnectUser(Call &call, const pb::DisconnectUserRequest &request, pb::DisconnectUserReply &)
{
    if (request.uuid() == 0) // what a client sends after a login that failed
        return {};
    if (!call.connection.login || call.connection.login->id != request.uuid())
        return Refusal(QString("This connection has no login %1.").arg(request.uuid()));
    call.simulator.EndLogin(call.connection, false);
    return {};
}

ZemRes KeepAlive(Call &call, const pb::KeepAliveRequest &request, pb::Empty &)
{
    Login &login = *call.connection.login;
    if (request.setmaxdelay() && request.maxdelay() <= 0)
        return Refusal("The delay between heartbeats must be above 0.");
    if (request.setmaxdelay())
        login.longestSilence = request.maxdelay();
    if (request.stop())
        login.nextHeartBeat = QDeadlineTimer::Forever;
    else if (request.start() || !login.nextHeartBeat.isForever())
        login.nextHeartBeat.setRemainingTime(login.longestSilence);
    return {};
}

ZemRes EnableIrq(Call &call, const pb::EnableIrqRequest &request, pb::EnableIrqReply &)
{
    if (request.enable() && (request.portnr() == 0 || request.portnr() > 0xFFFF))
        return Refusal(QString("There is no port %1.").arg(request.portnr()));
    const std::unique_ptr<EventLine> former = std::move(call.connection.callBack);
    if (request.enable())
        call.connection.callBack =
            EventLine::CallingBack(call.connection.socket->PeerAddress(), request.portnr());
    call.Unlock(); // the former line may have to wait for its client
    return {};
}

ZemRes MsgStream(Call &call, const pb::MsgStreamRequest &first, pb::MsgStreamReply &last)
{
    Connection &connection = call.connection;
    if (!first.start()) { // the client only asks whether there is such a stream
        last.set_pong(first.ping());
        return {};
    }
    if (connection.messageStream)
        return Refusal("This connection has a message stream already.");

    // The events follow the confirmation on the same line, so none is lost or early.
    EventLine line([&call](const EventLine::Events &events) { return call.WriteUnlocked(events); });
    EventLine::Events started;
    started.set_started(true);
    line.Add(started);
    connection.messageStream = &line;
    connection.breakMessageStream = [&call] { call.Break(); };

    pb::MsgStreamRequest next;
    while (call.Read(next) && !next.stop()) {
    }
    connection.messageStream = nullptr;
    call.withLastReply = next.stop();
    last.set_stopped(true);
    if (!next.stop())
        call.simulator.EndLogin(connection, true);
    call.Unlock(); // the line needs the mutex to end
    return {};
}

void Describe(const Call &call, const Account &account, pb::UserInfo &info)
{
    info.set_username(account.userName.toStdString());
    info.set_fullname(account.fullName.toStdString());
    info.set_emailaddress(account.emailAddress.toStdString());
    info.set_role(account.role);
    info.set_online(std::ranges::any_of(call.simulator.connections, [&](const auto &connection) {
        return connection->login && connection->login->userName == account.userName;
    }));
}

ZemRes NoAccount(const std::string &name)
{
    return Refusal(QString("There is no user account '%1'.").arg(Text(name)), ZemErrCodes::UnknownUserName);
}

ZemRes GetUserInfo(Call &call, const pb::GetUserInfoRequest &request, pb::GetUserInfoReply &reply)
{
    Accounts accounts = AccountsOf(call);
    const Account *account = accounts.Find(Text(request.username()));
    if (!account)
        return NoAccount(request.username());
    Describe(call, *account, *reply.mutable_userinfo());
    return {};
}

ZemRes GetUsersInfo(Call &call, const pb::GetUsersInfoRequest &, pb::GetUsersInfoReply &reply)
{
    for (const Account &account : AccountsOf(call).list)
        Describe(call, account, *reply.add_userinfolist());
    return {};
}

ZemRes StoreWith(const pb::UserInfo &info, Account &account, const Accounts &accounts)
{
    if (info.role() != 0 && info.role() != 1)
        return Refusal(QString("There is no role %1.").arg(info.role()));
    account.role = info.role();
    account.fullName = Text(info.fullname());
    account.emailAddress = Text(info.emailaddress());
    return accounts.Store();
}

ZemRes AddUser(Call &call, const pb::AddUserRequest &request, pb::AddUserReply &)
{
    Accounts accounts = AccountsOf(call);
    const QString name = Text(request.userinfo().username());
    if (!Storage::IsPlainName(name)) // it names the user's folder
        return Refusal(QString("'%1' can't be the name of a user.").arg(name));
    if (accounts.Find(name))
        return Refusal(QString("The user account '%1' exists already.").arg(name));
    if (request.password().empty())
        return Refusal("The account has no password.");
    Account &account = accounts.list.emplace_back();
    account.userName = name;
    account.password = QByteArray::fromStdString(request.password());
    return StoreWith(request.userinfo(), account, accounts);
}

ZemRes EditUser(Call &call, const pb::EditUserRequest &request, pb::EditUserReply &)
{
    Accounts accounts = AccountsOf(call);
    Account *account = accounts.Find(Text(request.userinfo().username()));
    return account ? StoreWith(request.userinfo(), *account, accounts)
                   : NoAccount(request.userinfo().username());
}

ZemRes DeleteUser(Call &call, const pb::DeleteUserRequest &request, pb::DeleteUserReply &)
{
    Accounts accounts = AccountsOf(call);
    const QString name = Text(request.userinfo().username());
    if (accounts.list.removeIf([&](const Account &account) { return account.userName == name; }) == 0)
        return NoAccount(request.userinfo().username());
    return accounts.Store();
}

ZemRes ChangePassword(Call &call, const pb::ChangePasswordRequest &request, pb::ChangePasswordReply &)
{
    Accounts accounts = AccountsOf(call);
    const QString name = Text(request.userinfo().username());
    ZemRes allowed = name == call.connection.login->userName ? ZemRes() : call.NeedAdministrator();
    if (!allowed.HasError())
        allowed = accounts.Check(name, QByteArray::fromStdString(request.password()));
    if (allowed.HasError())
        return allowed;
    if (request.newpassword().empty())
        return Refusal("The new password is missing.");
    accounts.Find(name)->password = QByteArray::fromStdString(request.newpassword());
    return accounts.Store();
}

} // namespace

Routes LoginRoutes()
{
    return {
        {"LastError", Access::Anybody, LastError},
        {"Version", Access::Anybody, Version},
        {"GetInitState", Access::Anybody, GetInitState},
        {"ConnectUser", Access::WithoutLogin, ConnectUser},
        {"DisconnectUser", Access::WithoutLogin, DisconnectUser},
        {"MsgStream", Access::WithoutLogin, MsgStream},
        {"KeepAlive", Access::User, KeepAlive},
        {"EnableIrq", Access::User, EnableIrq},
        {"GetUserInfo", Access::User, GetUserInfo},
        {"GetUsersInfo", Access::User, GetUsersInfo},
        {"ChangePassword", Access::User, ChangePassword},
        {"AddUser", Access::Administrator, AddUser},
        {"EditUser", Access::Administrator, EditUser},
        {"DeleteUser", Access::Administrator, DeleteUser},
    };
}
