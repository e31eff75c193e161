#include "vendortool/links/vivado_intf.h"

#include "config/main_app_cfg_db.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/post_work.h"
#include "foundation/results/return_messages.h"
#include "foundation/settings/app_persistent_settings.h"
#include "foundation/widgets/job_wait.h"
#include "foundation/widgets/zem_msg_box.h"
#include "foundation/work_for.h"
#include "foundation/work_stop.h"
#include "vendortool/links/link_dialogs.h"
#include "vendortool/links/live_connection.h"
#include "vendortool/links/tcl_text.h"

#include <future>
#include <QApplication>
#include <QNetworkInterface>
#include <QTimer>

using namespace std::chrono_literals;

namespace
{

constexpr char peer[] = "Vivado";
constexpr char noDesign[] = "NO_DESIGN";
constexpr char firstClockBufferStatus[] = R"(apply {{} {
    if {[catch {current_design -quiet} design] || $design eq ""} { return NO_DESIGN }
    current_instance -quiet
    set buffers [get_cells -hierarchical -quiet -filter {REF_NAME =~ BUFG*}]
    if {[llength $buffers] > 0} { get_property STATUS [lindex $buffers 0] }
}})";

bool IsThisMachine(const QString &name)
{
    const QHostAddress address(name);
    return name == "localhost" || address.isLoopback() || QNetworkInterface::allAddresses().contains(address);
}

bool CanShowDialogs()
{
    return WorkFor::CanAsk() && qobject_cast<QApplication *>(QCoreApplication::instance());
}

/// Delivers no events meanwhile: the link's thread never waits, so it comes at once.
void CallInLinkThread(LiveConnection *connection, void (LiveConnection::*operation)())
{
    const auto done = std::make_shared<std::promise<void>>();
    const std::future<void> over = done->get_future();
    PostWork(connection, [=] {
        std::invoke(operation, connection);
        done->set_value();
    });
    over.wait();
}

} // namespace

VivadoIntf::VivadoIntf(const MainAppCfgDB *project, QObject *parent)
    : QObject(parent), project(project),
      defaultTimeout(AppPersistentSettings().value("VivadoInt/DefaultTimeout", 900'000).toInt()),
      connection(new LiveConnection)
{
    connection->moveToThread(&linkThread);
    connect(&linkThread, &QThread::finished, connection, &QObject::deleteLater);
    ConnectPosted(connection, &LiveConnection::StateChanged, this, &VivadoIntf::VivadoConnected);
    linkThread.setObjectName("Vivado link");
    linkThread.start();
}

VivadoIntf::~VivadoIntf()
{
    VivadoIntf::Close();
    linkThread.quit();
    linkThread.wait();
}

int VivadoIntf::Connect(const QStringList &addresses, qint32 port)
{
    const auto refuse = [](const QString &reason, LogMessage::Type type) {
        emit UserFeedback::GetInstance()->ShowLogMessage(reason, type);
        return LinkCode::notConnected;
    };
    if (std::ranges::none_of(addresses, IsThisMachine))
        return refuse(
            tr("Failed to connect to Vivado. It must run on this machine, which %1 is not.%2")
                .arg(addresses.join(", "), ReturnMessages::GetInstance()->MsgId(LinkCode::notConnected)),
            LogMessage::Error);
    if (IsLinked() && connection->Port() != port)
        return refuse(tr("Another Vivado asked for a link. This window stays linked to the first."),
                      LogMessage::Info);

    const HandOver settled;
    PostWork(connection, [connection = connection, port, settled] {
        if (connection->CurrentState() != LiveConnection::Up)
            connection->Open(port);
        connection->TellWhenSettled(settled);
    });
    if (!settled.WaitFor(1s))
        emit UserFeedback::GetInstance()->ShowLogMessage(
            tr("Vivado is busy. The link comes up when it answers."));
    return connection->CurrentState() != LiveConnection::Down ? 0 : LinkCode::notConnected;
}

void VivadoIntf::Close() { CallInLinkThread(connection, &LiveConnection::Close); }

bool VivadoIntf::DoJob(const std::function<void()> &work)
{
    if (!InGuiThread())
        return ::DoJob(peer, work);
    if (givenUp)
        return false;
    givenUp = !::DoJob(peer, work);
    if (!givenUp)
        return true;
    QTimer::singleShot(0, this, [this] { givenUp = false; });
    return false;
}

int VivadoIntf::SendCmd(const QString &command, QString *reply, int timeout)
{
    const auto sent = std::make_shared<LiveCommand>();
    sent->text = command;
    sent->awaited = reply;
    const auto send = [&] {
        PostWork(connection, [connection = connection, sent] { connection->Send(sent); });
    };
    int code = !IsLinked() ? LinkCode::disconnected : WorkStop().stop_requested() ? LinkCode::givenUp : 0;
    QString answer;
    if (code == 0 && !reply) {
        send();
    } else if (code == 0) {
        const bool waited = DoJob([&] {
            send();
            if (!WaitForReply(*sent, timeout == defaultLimit ? defaultTimeout.load() : timeout))
                code = LinkCode::timedOut;
        });
        if (!waited)
            code = LinkCode::givenUp;
        sent->givenUp = code != 0;
        if (code == 0 && !sent->reply)
            code = LinkCode::disconnected;
        else if (code == 0)
            answer = *sent->reply;
    }

    QString error;
    if (code != 0 && code != LinkCode::givenUp) {
        error = ReturnMessages::GetInstance()->LongMsg(code);
        emit Log(error, LogMessage::Error, false);
    } else if (answer.startsWith("ERROR:") || answer.startsWith("WARNING:")) {
        error = answer;
        code = answer.startsWith('E') ? LinkCode::errorReply : LinkCode::warningReply;
    }
    if (reply)
        *reply = answer;
    if (!WorkFor::IsAwaited())
        return code;
    const std::lock_guard lock(lastMutex);
    lastCommand = command;
    lastError = error;
    return code;
}

bool VivadoIntf::WaitForReply(LiveCommand &sent, int timeout)
{
    using std::chrono::milliseconds;
    const std::stop_callback giveUp(WorkStop(), [&] {
        sent.givenUp = true;
        sent.ended.MarkDone();
    });
    if (!WorkFor::IsAwaited())
        timeout = noLimit;
    while (!sent.ended.WaitFor(timeout > 0 ? milliseconds(timeout) : milliseconds::max())) {
        if (!AskToWaitOn(sent.ended))
            return sent.ended.IsDone();
        timeout = defaultTimeout;
    }
    return true;
}

/// The question goes away by itself when the reply comes after all.
bool VivadoIntf::AskToWaitOn(const HandOver &answered)
{
    bool waitOn = false;
    if (!CanShowDialogs())
        return waitOn;
    RunInGuiThread([&] {
        VivadoTimeoutDialog dialog(QApplication::activeWindow());
        dialog.SetTimeoutValue(defaultTimeout);
        connect(connection, &LiveConnection::CommandEnded, &dialog, [&] {
            if (answered.IsDone())
                dialog.reject();
        });
        waitOn = !answered.IsDone() && dialog.exec() == QDialog::Accepted;
        if (waitOn)
            defaultTimeout = VivadoTimeoutDialog::StringToTimeout(dialog.GetTimeoutName());
    });
    return waitOn;
}

int VivadoIntf::SourceScript(const QString &path, QString &reply)
{
    return SendCmd("source -notrace " + TclQuoted(path), &reply, noLimit);
}

int VivadoIntf::SourceScript(const QString &path)
{
    QString reply;
    return SourceScript(path, reply);
}

int VivadoIntf::GetSeparator(QString &separator) { return SendCmd("get_hierarchy_separator", &separator); }

QString VivadoIntf::GetLastCommand() const
{
    const std::lock_guard lock(lastMutex);
    return lastCommand;
}

QString VivadoIntf::GetLastErrorMessage() const
{
    const std::lock_guard lock(lastMutex);
    return lastError;
}

bool VivadoIntf::IsLinked() const { return connection->CurrentState() == LiveConnection::Up; }

bool VivadoIntf::LinkIsUp(bool warn, QString *reason)
{
    if (connection->CurrentState() == LiveConnection::Linking && !WaitWhileLinking())
        return false;
    if (IsLinked())
        return true;
    const QString text = tr("%1 is not connected to Vivado.\n"
                            "Please open Vivado and click on the \"%1\" button.")
                             .arg(appName);
    if (reason)
        *reason = text;
    if (warn)
        ZemMsgBox::warning(nullptr, tr("Not Linked to Vivado"), text);
    return false;
}

bool VivadoIntf::WaitWhileLinking()
{
    const HandOver settled;
    PostWork(connection, [connection = connection, settled] { connection->TellWhenSettled(settled); });
    const bool waited = DoJob([&] {
        const std::stop_callback giveUp(WorkStop(), [&] { settled.MarkDone(); });
        settled.WaitFor(CanShowDialogs() ? std::chrono::milliseconds::max() : 10s);
    });
    if (!waited)
        PostWork(connection, [connection = connection] { connection->GiveUpLinking(); });
    return waited;
}

int VivadoIntf::ClockBufferStatus(QString &status)
{
    const int code = SendCmd(firstClockBufferStatus, &status);
    if (code != 0 && code != LinkCode::givenUp)
        emit Log(tr("Failed to read cell property from Vivado."), LogMessage::Error, true);
    return code;
}

bool VivadoIntf::IsSynthesisOpen(bool warn, QString *reason)
{
    bool netlistFlow = !project;
    if (project)
        RunInGuiThread([&] { netlistFlow = project->FlowType() == MainAppCfgDB::Netlist; });
    if (!netlistFlow)
        return false;
    QString status;
    if (ClockBufferStatus(status) != 0) {
        if (reason)
            *reason = GetLastErrorMessage();
        return false;
    }
    if (status == "PLACED")
        emit Log(tr("It seems the design has already been placed.\nContinuing anyways."), LogMessage::Warning,
                 false);
    if (status == "PLACED" || status == "UNPLACED")
        return true;
    const QString text = tr("No synthesis runs found in Vivado.\nPlease open a synthesised design.");
    if (reason)
        *reason = text;
    if (warn)
        ZemMsgBox::warning(nullptr, text);
    return false;
}

bool VivadoIntf::IsImplementationOpen(bool showMessage)
{
    QString status;
    if (ClockBufferStatus(status) != 0 || status == noDesign)
        return false;
    if (status != "PLACED" && showMessage)
        ZemMsgBox::critical(nullptr, tr("No implementation run found in Vivado.\n"
                                        "Please open a implemented design or a design checkpoint."));
    return status == "PLACED";
}
