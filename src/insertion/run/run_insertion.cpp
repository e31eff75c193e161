#include "insertion/run/run_insertion.h"

#include "config/main_app_cfg_db.h"
#include "foundation/widgets/look.h"
#include "insertion/progress/insertion_progress.h"
#include "insertion/progress/job_reports.h"
#include "insertion/run/ip_insertion_summary_dialog.h"
#include "insertion/run/run_insertion_thread.h"
#include "insertion/scrolling_content.h"
#include "insertion/wrapper/output_checks.h"
#include "vendortool/cache/ip_cache_manager_dialog.h"
#include "vendortool/links/shell_intf.h"
#include "vendortool/links/vivado_intf.h"

#include <QCheckBox>
#include <QFileDialog>
#include <QFormLayout>
#include <QGroupBox>
#include <QProgressDialog>
#include <QPushButton>
#include <QScopedValueRollback>

RunInsertion::RunInsertion(QWidget *parent)
    : QWidget(parent), button(JobButton("insert_pushButton", this, {})),
      toolFolder("vivadoInstallationFolder", this),
      useCache(Named<QCheckBox>("useIpCache_checkBox", this, tr("Use IP cache"))),
      instanceName(Named<QLineEdit>("zembrelIpInstanceName_lineEdit", this)),
      outputFolderLabel(Named<QLabel>("outputFolder_label", this, tr("Output folder"))),
      outputFolder("outputFolder", this), progress(Named<InsertionProgress>("insertionProgress_widget", this))
{
    auto *groups = new QHBoxLayout;
    groups->addWidget(MakeConfigurationGroup(), 1);
    groups->addWidget(MakeOutputGroup(), 1);

    auto *page = new QVBoxLayout(ScrollingContent(this));
    page->setContentsMargins({});
    page->addWidget(button, 0, Qt::AlignLeft);
    page->addLayout(groups);
    page->addWidget(ProgressGroup(progress), 1);

    ConnectFields();
    connect(button, &QPushButton::clicked, this, [this] { GetRunning() ? Stop() : Start(); });
    connect(progress, &InsertionProgress::Log, this, &RunInsertion::Log);
    connect(this, &RunInsertion::RunningChanged, progress, &InsertionProgress::SetRunActive);
}

RunInsertion::~RunInsertion() { EndRun(); }

QWidget *RunInsertion::MakeConfigurationGroup()
{
    auto *group = Named<QGroupBox>("configuration_groupBox", this, tr("Configuration"));
    auto *manageCache = Named<QPushButton>("manageCache_pushButton", group, tr("Manage Cache"));
    connect(manageCache, &QPushButton::clicked, this, [this] { IPCacheManagerDialog(this).exec(); });
    auto *fields = new QFormLayout(group);
    fields->addRow(tr("Vivado installation folder"), toolFolder.row);
    fields->addRow(useCache, manageCache);
    fields->setRowVisible(useCache, false); // only scripts switch the cache on
    return group;
}

QWidget *RunInsertion::MakeOutputGroup()
{
    auto *group = Named<QGroupBox>("output_groupBox", this, tr("Output"));
    auto *fields = new QFormLayout(group);
    fields->addRow(tr("ZEMBREL IP instance name"), instanceName);
    fields->addRow(outputFolderLabel, outputFolder.row);
    return group;
}

void RunInsertion::ConnectFields()
{
    connect(toolFolder.text, &QLineEdit::textChanged, this, [this](const QString &folder) {
        if (MarkToolFolder())
            options->SetEdaToolPath(folder);
    });
    connect(instanceName, &QLineEdit::textChanged, this,
            [this](const QString &name) { options->SetIpInstanceName(name); });
    connect(outputFolder.text, &QLineEdit::textChanged, this,
            [this](const QString &folder) { options->SetOutputFolder(folder); });
    connect(useCache, &QCheckBox::toggled, this, [this](bool use) { options->SetUseCache(use); });
    connect(toolFolder.button, &QPushButton::clicked, this,
            [this] { ChooseFolder(toolFolder.text, tr("Select %1 Installation Folder").arg("Vivado")); });
    connect(outputFolder.button, &QPushButton::clicked, this,
            [this] { ChooseFolder(outputFolder.text, tr("Select Output Folder")); });
}

void RunInsertion::ChooseFolder(QLineEdit *field, const QString &caption)
{
    if (const QString chosen = QFileDialog::getExistingDirectory(this, caption, field->text());
        !chosen.isEmpty())
        field->setText(chosen);
}

/// Returns whether the field names a folder with the tool; it is red when not.
bool RunInsertion::MarkToolFolder()
{
    const bool valid = !ShellIntf::ExecutableIn(toolFolder.text->text()).isEmpty();
    ShowAsWrong(toolFolder.text, !valid);
    return valid;
}

bool RunInsertion::IsNetlistFlow() const { return cfg->FlowType() == MainAppCfgDB::Netlist; }

bool RunInsertion::IsVersal() const
{
    return cfg->Plan().coreInsertion.LinkSettings()->FpgaType()->IsVersal();
}

void RunInsertion::SetVivadoIntf(VivadoIntf *link)
{
    vivadoIntf = link;
    progress->SetVivadoIntf(link);
}

void RunInsertion::SetCfg(MainAppCfgDB *project, const std::function<bool()> &save)
{
    cfg = project;
    saveProjectFile = save;
    options = cfg->Plan().coreInsertion.RunInsertion();
    progress->SetCfg(cfg);
    UpdateCfg();
}

void RunInsertion::UpdateCfg()
{
    if (!cfg)
        return;
    const QSignalBlocker quiet[] = {QSignalBlocker(toolFolder.text), QSignalBlocker(instanceName),
                                    QSignalBlocker(outputFolder.text), QSignalBlocker(useCache)};
    toolFolder.text->setText(options->EdaToolPath());
    MarkToolFolder();
    instanceName->setText(options->IpInstanceName());
    outputFolder.text->setText(options->OutputFolder());
    useCache->setChecked(options->UseCache());

    const bool setByWrapperPage = IsVersal() && IsNetlistFlow();
    instanceName->setReadOnly(setByWrapperPage);
    outputFolder.text->setReadOnly(setByWrapperPage);
    outputFolder.button->setVisible(!IsNetlistFlow());
    outputFolder.row->setVisible(IsVersal() || !IsNetlistFlow());
    outputFolderLabel->setVisible(IsVersal() || !IsNetlistFlow());

    progress->UpdateCfg();
    if (!GetRunning())
        ShowIdle();
}

void RunInsertion::ShowIdle()
{
    progress->UpdateRows();
    button->setText((IsNetlistFlow() ? tr("Insert %1    ") : tr("Generate %1    ")).arg("Zembrel IP"));
    button->setIcon(QIcon(startJobIcon));
    button->setEnabled(true);
}

void RunInsertion::ResetCfg()
{
    ++projectsClosed;
    if (!worker)
        return progress->Reset();
    if (worker->IsAbandoned())
        return;
    worker->Abandon();
    button->setEnabled(false);
    emit Log(tr("The run is cancelled, since its project was closed."), LogMessage::Info, false);
}

void RunInsertion::EndRun()
{
    if (worker)
        worker->Abandon();
    job.End();
}

int RunInsertion::Check()
{
    if (checking)
        return -1;
    const QScopedValueRollback guard(checking, true);
    const int before = projectsClosed; // nobody asked for a run of the next one
    refusal.clear();
    if (IsNetlistFlow() &&
        !(vivadoIntf && vivadoIntf->LinkIsUp(true, &refusal) && vivadoIntf->IsSynthesisOpen(true, &refusal)))
        return -1;
    if (projectsClosed != before)
        return -1;
    const QString folder = toolFolder.text->text();
    if (!MarkToolFolder()) {
        emit Log(tr("Could not find %1 executable.").arg("Vivado") +
                     (folder.isEmpty() ? "" : '\n' + folder + "/vivado"),
                 LogMessage::Error, true);
        return LinkCode::noExecutable;
    }
    if (options->EdaToolPath() != folder) // the tool has come there since
        options->SetEdaToolPath(folder);
    const CfgDBImplementation &implementation = *options->Implementation();
    IpInsertionSummaryDialog summary({IsNetlistFlow(), implementation.Enable(), implementation.RunBitGen()},
                                     this);
    if (summary.exec() != QDialog::Accepted || projectsClosed != before)
        return -1;
    if (const int code = CheckInstanceNameFor(Product::Core, *options))
        return code;
    if (const int code = CheckProjectFileForCore())
        return code;
    const int code = IsNetlistFlow() && !IsVersal() ? 0 : CheckOutputFolderFor(Product::Core, *options);
    return projectsClosed != before ? -1 : code;
}

int RunInsertion::Start()
{
    if (GetRunning())
        return 0;
    if (const int code = Check())
        return code;

    progress->Reset();
    button->setText(IsNetlistFlow() ? tr("Cancel Insertion    ") : tr("Cancel Generation     "));
    button->setIcon(QIcon(":/images/CoreInsertion/Stop.png"));
    worker = std::make_unique<RunInsertionThread>(*cfg, vivadoIntf, saveProjectFile);
    ConnectJobReports(worker.get(), progress, this);
    job.Start(
        "RunInsertionThread", [run = worker.get()] { run->Start(); }, [this] { ThreadDone(); });
    emit RunningChanged(true);
    return 0;
}

int RunInsertion::Stop()
{
    if (!GetRunning() || cancelDialog)
        return 0;
    const QString text =
        tr("Cancelling %1 %2...").arg("Zembrel IP", IsNetlistFlow() ? "insertion" : "generation");
    emit Log(text, LogMessage::Info, false);
    worker->Cancel();
    button->clearFocus(); // or it would go to a field, and select its text
    button->setEnabled(false);
    cancelDialog = ShowBusyDialog(text, this);
    return 0;
}

void RunInsertion::ThreadDone()
{
    if (worker->IsAbandoned())
        progress->Reset();
    worker.reset();
    cancelDialog.reset();
    ShowIdle();
    emit RunningChanged(false);
}

QString RunInsertion::GetEdaInstallationFolder() const { return toolFolder.text->text(); }

bool RunInsertion::SetEdaInstallationFolder(const QString &folder)
{
    const bool valid = !ShellIntf::ExecutableIn(folder).isEmpty();
    if (valid)
        toolFolder.text->setText(folder);
    return valid;
}

QString RunInsertion::GetInstanceName() const { return instanceName->text(); }
void RunInsertion::SetInstanceName(const QString &name) { instanceName->setText(name); }
QString RunInsertion::GetOutputFolder() const { return outputFolder.text->text(); }
void RunInsertion::SetOutputFolder(const QString &folder) { outputFolder.text->setText(folder); }
bool RunInsertion::GetUseCache() const { return useCache->isChecked(); }
void RunInsertion::SetUseCache(bool use) { useCache->setChecked(use); }

InsertionProgressImpl *RunInsertion::GetInsertionProgressImpl() const
{
    return progress->GetInsertionProgressImpl();
}

QString RunInsertion::GetStatus() const { return progress->GetStatus(); }
