#include "insertion/wrapper/generate_wrapper.h"

#include "config/core_copy.h"
#include "config/main_app_cfg_db.h"
#include "foundation/settings/app_volatile_settings.h"
#include "insertion/progress/job_reports.h"
#include "insertion/progress/wrapper_progress.h"
#include "insertion/scrolling_content.h"
#include "insertion/wrapper/generate_wrapper_worker.h"
#include "insertion/wrapper/output_checks.h"

#include <QFileDialog>
#include <QFormLayout>
#include <QGroupBox>
#include <QPushButton>

GenerateWrapper::GenerateWrapper(QWidget *parent)
    : QWidget(parent),
      button(JobButton("generateIpWrapper_pushButton", this, tr("Generate ZEMBREL IP wrapper     "))),
      instanceName(Named<QLineEdit>("ipWrapperInstanceName_lineEdit", this)),
      outputFolder("outputFolder", this), progress(Named<WrapperProgress>("wrapperProgress_widget", this))
{
    auto *output = Named<QGroupBox>("output_groupBox", this, tr("Output"));
    auto *fields = new QFormLayout(output);
    fields->addRow(tr("IP wrapper instance name"), instanceName);
    fields->addRow(tr("Output folder"), outputFolder.row);

    auto *page = new QVBoxLayout(ScrollingContent(this));
    page->setContentsMargins({});
    page->addWidget(button, 0, Qt::AlignLeft);
    page->addWidget(output);
    page->addWidget(ProgressGroup(progress), 1);

    connect(button, &QPushButton::clicked, this, [this] { StartGeneration(false); });
    connect(instanceName, &QLineEdit::textEdited, this, &GenerateWrapper::setInstanceName);
    connect(outputFolder.text, &QLineEdit::textEdited, this, &GenerateWrapper::setOutputFolder);
    connect(outputFolder.button, &QPushButton::clicked, this, &GenerateWrapper::ChooseOutputFolder);
}

GenerateWrapper::~GenerateWrapper() { EndGeneration(); }

void GenerateWrapper::EndGeneration()
{
    if (worker)
        worker->Cancel();
    job.End();
}

void GenerateWrapper::SetCfg(MainAppCfgDB *project)
{
    cfg = project;
    options = cfg->Plan().coreInsertion.RunInsertion();
    if (!job.IsRunning())
        progress->Reset();
}

void GenerateWrapper::UpdateCfg()
{
    if (!options)
        return;
    // Setting the same text would move the cursor of whoever types it.
    if (instanceName->text() != getInstanceName())
        instanceName->setText(getInstanceName());
    if (outputFolder.text->text() != getOutputFolder())
        outputFolder.text->setText(getOutputFolder());
}

QString GenerateWrapper::getInstanceName() const { return options->IpInstanceName(); }

void GenerateWrapper::setInstanceName(const QString &name)
{
    options->SetIpInstanceName(name);
    UpdateCfg();
    emit InstanceNameChanged(name);
}

QString GenerateWrapper::getOutputFolder() const { return options->OutputFolder(); }

void GenerateWrapper::setOutputFolder(const QString &folder)
{
    options->SetOutputFolder(folder);
    UpdateCfg();
    emit OutputFolderChanged(folder);
}

void GenerateWrapper::ChooseOutputFolder()
{
    const QString chosen =
        QFileDialog::getExistingDirectory(this, tr("Select Output Folder"), options->OutputFolderAbsolute());
    const QDir project(AppVolatileSettings::GetInstance()->Value(VolatileKeys::ProjectFolder));
    if (!chosen.isEmpty())
        setOutputFolder(project.relativeFilePath(chosen));
}

int GenerateWrapper::StartGeneration(bool wait)
{
    if (!job.IsRunning()) {
        progress->Reset();
        lastError.clear();
        snapshot = std::make_unique<CoreCopy>(*cfg);
        worker = std::make_unique<GenerateWrapperWorker>(snapshot.get(), false);
        ConnectJobReports(worker.get(), progress, this);
        job.Start(
            "GenerateWrapperWorker", [this] { result = worker->Run(false); },
            [this] {
                lastError = worker->LastError();
                worker.reset();
                snapshot.reset();
            });
    }
    if (!wait)
        return 0;
    const auto cancel = [this] {
        if (worker)
            worker->Cancel();
    };
    return job.Wait(tr("the IP wrapper"), cancel) ? result.load() : -1;
}
