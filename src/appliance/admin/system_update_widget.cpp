#include "appliance/admin/system_update_widget.h"

#include "appliance/connection/link_commands.h"
#include "appliance/form_parts.h"
#include "appliance/issue_cmd.h"
#include "applianceclient/director/vt_su.h"
#include "applianceclient/director/vt_su_zip_file.h"
#include "applianceclient/records/vt_cfg_vantel.h"
#include "foundation/files/replace_file.h"
#include "foundation/widgets/circular_progress_indicator.h"
#include "foundation/widgets/may_replace_file.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QCoreApplication>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

/// Packages and appliances write a line end as these two characters.
static QStringList Lines(const QString &text) { return text.split("\\n"); }

static void Enable(const QList<QWidget *> &widgets, bool enabled)
{
    for (QWidget *widget : widgets)
        widget->setEnabled(enabled);
}

SystemUpdateWidget::SystemUpdateWidget(const VtCmdEmit &send, VtCfgLink *link, std::stop_token shutDown,
                                       QWidget *parent)
    : AdminPage("SystemUpdateWidget", tr("System Update"), send, link, parent), shutDown(shutDown),
      updateFile_lineEdit(Named(new QLineEdit(this), "updateFile_lineEdit")),
      circularProgress_widget(BusySpinner(this, "circularProgress_widget")),
      zemLog_plainTextEdit(ReportView(this, "zemLog_plainTextEdit"))
{
    QHBoxLayout *row = AddRow();
    fileControls = {PlainLabel(this, "updateFile_label", tr("Update File")), updateFile_lineEdit};
    row->addWidget(fileControls.first());
    row->addWidget(updateFile_lineEdit, 8);
    fileControls += AddButton(row, this, "selectFile_pushButton", "...", [this] { SelectFile(); });
    fileControls.last()->setFixedWidth(40);
    row->addStretch(1);
    row->addWidget(circularProgress_widget);
    row->addStretch(1);
    packageButtons = {
        AddButton(row, this, "update_pushButton", tr("Update"), [this] { StartRunUpdate(); }),
        AddButton(row, this, "downloadLogFile_pushButton", tr("Download Log File"), [this] { SaveLog(); })};
    Enable(packageButtons, false);
    AddBody(zemLog_plainTextEdit);
    connect(updateFile_lineEdit, &QLineEdit::returnPressed, this,
            [this] { ReadFileInfo(updateFile_lineEdit->text()); });
}

void SystemUpdateWidget::SelectFile()
{
    const QString fileName = QFileDialog::getOpenFileName(this, tr("Select Vantel Update File"), {},
                                                          tr("Vantel Update File (*.vuf);;All files (*)"));
    if (fileName.isEmpty())
        return;
    updateFile_lineEdit->setText(fileName);
    ReadFileInfo(fileName);
}

bool SystemUpdateWidget::ReadFileInfo(const QString &fileName)
{
    zemLog_plainTextEdit->clear();
    zemLog_plainTextEdit->setCurrentCharFormat({}); // not the colour of the last line
    VtSuZipFile package;
    ZemRes result = package.Decode(fileName);
    Enable(packageButtons, !result.HasError());
    if (result.HasError()) {
        const QString errors = result.getErrMsgs(true);
        emit Log(errors, ZemLog::CriticalError, false);
        Feedback(errors, ZemLog::CriticalError); // the program's log is behind the panel
        return false;
    }
    zemLog_plainTextEdit->appendPlainText(
        tr("Version : %1\nType : %2\nInformation :\n   %3\n")
            .arg(package.getVersion(), package.getType(), Lines(package.getInfo()).join("\n   ")));
    return true;
}

bool SystemUpdateWidget::MayClose()
{
    if (phase == Phase::Idle)
        return true;
    const Phase asked = phase;
    const QString question = asked == Phase::Sending
                                 ? tr("The update file is still being sent. Break the update off?")
                                 : tr("The Vantel has the update file and is installing it.\n"
                                      "If you close this window now, you won't see how that ends. Close it?");
    const bool agreed = ZemMsgBox::question(this, tr("System Update"), question,
                                            ZemMsgBox::Yes | ZemMsgBox::No, ZemMsgBox::No) == ZemMsgBox::Yes;
    return agreed && phase == asked; // else the window shows what has happened meanwhile
}

void SystemUpdateWidget::StartRunUpdate()
{
    const QString fileName = updateFile_lineEdit->text(); // it may have been typed since the check
    if (!ReadFileInfo(fileName))
        return;
    giveUp = {};
    const ParkedFocus parked(this);
    Enable(fileControls + packageButtons, false);
    ShowBusy(*circularProgress_widget, true);
    emit PreSystemUpdate();
    const ZemRes loggedOut =
        RunCmd(send, LinkCommand(link, ZemCmd::QueueThread, &VtCmdVantelConnection::setDisconnectUser));
    if (loggedOut.HasError())
        Feedback(tr("The update was not started, since the logout failed."), ZemLog::Error);
    else
        RunUpdate(fileName);
    ShowBusy(*circularProgress_widget, false);
    Enable(fileControls + packageButtons, true);
}

void SystemUpdateWidget::RunUpdate(const QString &fileName)
{
    VtSu update;
    connect(&update, &VtSu::Log, this, &AdminPage::Log);
    connect(&update, &VtSu::Feedback, this, &SystemUpdateWidget::Feedback);
    connect(&update, &VtSu::FileSent, this, [this] { phase = Phase::Installing; });
    const std::stop_callback onShutDown(shutDown, [this] { giveUp.request_stop(); });
    phase = Phase::Sending;
    bool brokenOff = false; // and not closed only after it had failed
    RunBesideGuiThread(
        [&] {
            const ZemRes result =
                update.Run(link->getCfgNic()->getAddress(), fileName, false, giveUp.get_token());
            brokenOff = result.HasError() && giveUp.stop_requested();
        },
        WaitEvents::All);
    QCoreApplication::sendPostedEvents(this, QEvent::MetaCall); // the last lines
    const Phase ended = std::exchange(phase, Phase::Idle);
    if (!brokenOff)
        return;
    const QString text =
        ended == Phase::Sending
            ? tr("The system update of Vantel '%1' was broken off before the Vantel had its file.")
            : tr("Vantel '%1' was installing a system update when the window was closed. How that ended is "
                 "unknown.");
    emit Log(text.arg(link->getCfgVantel()->getName()), ZemLog::Warning, false);
}

void SystemUpdateWidget::Feedback(const QString &text, ZemLog::MessageType type)
{
    for (const QString &line : Lines(text))
        zemLog_plainTextEdit->Log(line, type);
}

void SystemUpdateWidget::SaveLog()
{
    QString fileName = QFileDialog::getSaveFileName(this, tr("Select FileName"));
    if (fileName.isEmpty())
        return;
    if (QFileInfo(fileName).suffix() != "html") {
        fileName += ".html";
        if (!MayReplaceFile(fileName, this)) // the file dialog has asked about another name
            return;
    }
    if (!ReplaceFile(fileName, zemLog_plainTextEdit->document()->toHtml().toUtf8()))
        ZemMsgBox::warning(this, QString(), tr("Failed to open file '%1'.").arg(fileName));
}
