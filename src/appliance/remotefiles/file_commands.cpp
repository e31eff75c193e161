#include "appliance/remotefiles/file_commands.h"

#include "appliance/connection/link_commands.h"
#include "appliance/issue_cmd.h"
#include "capturetypes/zem_err_codes.h"

FileCommands::FileCommands(const VtCmdEmit &send, VtCfgLink *link) : send(send), link(link)
{
    abortSent.MarkDone();
    abortAgain.setInterval(std::chrono::milliseconds(700));
    connect(&abortAgain, &QTimer::timeout, this, &FileCommands::SendAbort);
}

ZemRes FileCommands::List(const QString &folder, Entries &entries)
{
    QList<VtRfmFileItem *> items;
    auto *command = LinkCommand(link, ZemCmd::QueueThread, &VtCmdFileManagement::setGetFiles);
    command->setSrcFolder(folder);
    command->setFileList(&items);
    const ZemRes result = RunCmd(send, command);
    entries = Entries(items.begin(), items.end());
    return result;
}

ZemRes FileCommands::Delete(const QString &path)
{
    auto *command = LinkCommand(link, ZemCmd::QueueThread, &VtCmdFileManagement::setDeleteFile);
    command->setFileName(path);
    return RunCmd(send, command);
}

ZemRes FileCommands::Download(const QString &path, const QString &folder, bool keepHierarchy, bool &aborted)
{
    ZemRes result;
    const HandOver done;
    VtCmdProgressProxy proxy;
    connect(&proxy, &VtCmdProgressProxy::Progress, this, &FileCommands::Progress);
    auto *command = LinkCommand(link, ZemCmd::QueueThread, &VtCmdFileManagement::setDownloadFile);
    command->setFileName(path);
    command->setDstFolder(folder);
    command->setKeepHierarchy(keepHierarchy);
    command->setDownloadFileAborted(&aborted);
    command->setProgressProxy(&proxy);
    command->setIssuerRes(&result);
    command->setDone(done);
    command->setGuiThreadWaits(true);

    downloading = true;
    send(command);
    done.Wait(WaitEvents::All);
    downloading = false;
    const bool abortAsked = abortAgain.isActive();
    abortAgain.stop();
    WaitImpatiently(abortSent); // it would hit the next download
    if (aborted && !abortAsked) {
        // Somebody has aborted another one, and the appliance ends all downloads of a login.
        aborted = false;
        result += ZemErrCodes::Failure(ZemErrCodes::FileDownload);
    }
    return result;
}

void FileCommands::Abort()
{
    if (!downloading || abortAgain.isActive())
        return;
    abortAgain.start();
    SendAbort();
}

void FileCommands::SendAbort()
{
    if (!abortSent.IsDone())
        return;
    abortSent = HandOver();
    auto *command = LinkCommand(link, ZemCmd::QueueThread, &VtCmdFileManagement::setDownloadFileAbort);
    command->setDone(abortSent);
    send(command);
}
