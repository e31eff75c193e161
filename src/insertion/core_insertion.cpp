#include "insertion/core_insertion.h"

#include "config/main_app_cfg_db.h"
#include "eco/page/eco_ui.h"
#include "foundation/post_work.h"
#include "foundation/widgets/look.h"
#include "insertion/capture/capture_units.h"
#include "insertion/form_parts.h"
#include "insertion/link/link_cfg.h"
#include "insertion/run/run_insertion.h"
#include "insertion/script/ch_core_insertion.h"
#include "insertion/wrapper/generate_wrapper.h"

#include <QBoxLayout>
#include <QPushButton>
#include <QStackedWidget>

namespace
{
QWidget *MakeArrows(QWidget *parent)
{
    auto *arrows = new QWidget(parent);
    arrows->setMaximumWidth(150);
    auto *row = new QHBoxLayout(arrows);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(0);
    row->addStretch();
    for (int i = 0; i < 3; ++i) {
        auto *arrow = new QLabel(arrows);
        arrow->setPixmap(Picture(":/images/CoreInsertion/FlowArrow"));
        row->addWidget(arrow);
    }
    row->addStretch();
    return arrows;
}

QWidget *MakeLine(QWidget *parent)
{
    auto *line = Named<QFrame>("line", parent);
    line->setFrameShape(QFrame::VLine);
    return line;
}
} // namespace

CoreInsertion::CoreInsertion(QWidget *parent)
    : QWidget(parent), buttonRow(new QHBoxLayout),
      stackedWidget(Named<QStackedWidget>("stackedWidget", this)), captureUnits(new CaptureUnits(this)),
      linkCfg(new LinkCfg(this)), generateWrapper(new GenerateWrapper(this)),
      runInsertion(new RunInsertion(this)), eco(new EcoUi(this))
{
    setObjectName("CoreInsertion_page");
    auto *page = new QVBoxLayout(this);
    page->setContentsMargins(6, 6, 6, 0);
    page->setSpacing(8);
    page->addLayout(buttonRow);
    page->addWidget(stackedWidget, 1);

    buttonRow->addStretch(1);
    AddStep("linkCfg", tr("Link\nConfiguration"), linkCfg, &CoreInsertion::on_linkCfg_pushButton_clicked);
    AddStep("generateWrapper", tr("Generate\nWrapper"), generateWrapper,
            &CoreInsertion::on_generateWrapper_pushButton_clicked);
    AddStep("captureUnits", tr("Capture\nConfiguration"), captureUnits,
            &CoreInsertion::on_captureUnits_pushButton_clicked);
    AddStep("runInsertion", tr("Run\nInsertion"), runInsertion,
            &CoreInsertion::on_runInsertion_pushButton_clicked);
    AddStep("eco", tr("ECO"), eco, &CoreInsertion::on_eco_pushButton_clicked, Line);
    AddButton("designDebugging", tr("Debug\nDesign"), &CoreInsertion::on_designDebugging_pushButton_clicked,
              Arrows);
    buttonRow->addStretch(1);

    scriptHandler = std::make_unique<chCoreInsertion>(linkCfg, generateWrapper, captureUnits, runInsertion);
    ConnectLinkAndRun();
    ConnectEco();
    connect(captureUnits, &CaptureUnits::CfgUpdated, this, &CoreInsertion::CfgUpdated);
    connect(captureUnits, &CaptureUnits::Log, this, &CoreInsertion::Log);
    connect(captureUnits, &CaptureUnits::RequestSelect, this,
            &CoreInsertion::on_captureUnits_pushButton_clicked);
}

/// While all pages are whole: events are delivered until the jobs have ended.
CoreInsertion::~CoreInsertion()
{
    runInsertion->EndRun();
    generateWrapper->EndGeneration();
}

void CoreInsertion::ConnectLinkAndRun()
{
    connect(linkCfg, &LinkCfg::DeviceChanged, runInsertion, &RunInsertion::UpdateCfg);
    connect(linkCfg, &LinkCfg::DeviceChanged, this, &CoreInsertion::UpdateGenerateWrapper);
    connect(linkCfg, &LinkCfg::LinkChanged, captureUnits, &CaptureUnits::LinkChanged);
    connect(linkCfg, &LinkCfg::LineRateChanged, captureUnits, &CaptureUnits::LineRateChanged);
    connect(linkCfg, &LinkCfg::RequestSelect, this, &CoreInsertion::on_linkCfg_pushButton_clicked);
    connect(linkCfg, &LinkCfg::Log, this, &CoreInsertion::Log);

    connect(generateWrapper, &GenerateWrapper::InstanceNameChanged, runInsertion, &RunInsertion::UpdateCfg);
    connect(generateWrapper, &GenerateWrapper::OutputFolderChanged, runInsertion, &RunInsertion::UpdateCfg);
    connect(generateWrapper, &GenerateWrapper::RequestSelect, this,
            &CoreInsertion::on_generateWrapper_pushButton_clicked);
    connect(generateWrapper, &GenerateWrapper::Log, this, &CoreInsertion::Log);

    connect(runInsertion, &RunInsertion::RunningChanged, linkCfg, &LinkCfg::SetRunActive);
    connect(runInsertion, &RunInsertion::RequestSelect, this,
            &CoreInsertion::on_runInsertion_pushButton_clicked);
    ConnectPosted(runInsertion, &RunInsertion::Log, this, &CoreInsertion::Log);
}

bool CoreInsertion::HasPreparedEco() const { return eco->HasEdits(); }

void CoreInsertion::ConnectEco()
{
    connect(runInsertion, &RunInsertion::RunningChanged, eco,
            &QWidget::setDisabled); // both change the design
    connect(eco, &EcoUi::Log, this, &CoreInsertion::Log);
    connect(eco, &EcoUi::CfgUpdated, captureUnits, &CaptureUnits::NetsChanged);
    connect(eco, &EcoUi::CfgUpdated, this, &CoreInsertion::CfgUpdated);
    connect(eco, &EcoUi::Busy, this, [this](bool running) {
        busy = running;
        setEnabled(!busy);
        emit BusyChanged();
    });
}

/// Only a Versal design holds the wrapper before the insertion. In the RTL flow the run makes it.
void CoreInsertion::UpdateGenerateWrapper()
{
    if (!cfg)
        return;
    const bool netlistFlow = cfg->FlowType() == MainAppCfgDB::Netlist;
    const bool shown = netlistFlow && cfg->Plan().coreInsertion.LinkSettings()->FpgaType()->IsVersal();
    generateWrapper->UpdateCfg();
    for (const Step &step : std::as_const(steps)) {
        if (step.page == generateWrapper) {
            step.lead->setVisible(shown);
            step.button->setVisible(shown);
        } else if (step.page == runInsertion) {
            step.button->setText((netlistFlow ? tr("Insert\n%1") : tr("Generate\n%1")).arg("Zembrel IP"));
        }
    }
}

CoreInsertion::Step CoreInsertion::AddButton(const QString &name, const QString &text, Slot clicked,
                                             Lead lead)
{
    Step step{nullptr, new QPushButton(text, this), nullptr};
    if (!steps.isEmpty()) {
        step.lead = lead == Arrows ? MakeArrows(this) : MakeLine(this);
        buttonRow->addWidget(step.lead, lead == Arrows ? 2 : 0);
    }
    step.button->setObjectName(name + "_pushButton");
    step.button->setMinimumWidth(120);
    step.button->setSizePolicy(QSizePolicy::Minimum, QSizePolicy::Minimum);
    connect(step.button, &QPushButton::clicked, this, clicked);
    buttonRow->addWidget(step.button);
    return step;
}

CoreInsertion::Step CoreInsertion::AddStep(const QString &name, const QString &text, QWidget *page,
                                           Slot clicked, Lead lead)
{
    Step step = AddButton(name, text, clicked, lead);
    step.button->setCheckable(true);
    step.page = page;
    page->setObjectName(name + "_page");
    stackedWidget->addWidget(page);
    return steps.emplaceBack(step);
}

void CoreInsertion::SelectStep(QWidget *page)
{
    emit SelectCoreInsertion();
    stackedWidget->setCurrentWidget(page);
    UpdateButtons(page);
}

/// Marks the step of this page.
void CoreInsertion::UpdateButtons(const QWidget *page)
{
    if (!cfg)
        return;
    for (const Step &step : std::as_const(steps)) {
        step.button->setChecked(step.page == page);
        step.button->clearFocus();
    }
}

void CoreInsertion::on_linkCfg_pushButton_clicked() { SelectStep(linkCfg); }

void CoreInsertion::on_generateWrapper_pushButton_clicked()
{
    generateWrapper->UpdateCfg();
    SelectStep(generateWrapper);
}

void CoreInsertion::on_captureUnits_pushButton_clicked() { SelectStep(captureUnits); }

void CoreInsertion::on_runInsertion_pushButton_clicked() { SelectStep(runInsertion); }

void CoreInsertion::on_eco_pushButton_clicked()
{
    eco->Init();
    SelectStep(eco);
}

void CoreInsertion::SetVivadoIntf(VivadoIntf *link)
{
    linkCfg->SetVivadoIntf(link);
    captureUnits->SetVivadoIntf(link);
    runInsertion->SetVivadoIntf(link);
    eco->SetVivadoIntf(link);
}

void CoreInsertion::ResetCfg()
{
    captureUnits->ResetCfg();
    runInsertion->ResetCfg();
    eco->Reset();
}

void CoreInsertion::SetCfg(MainAppCfgDB *project, const std::function<bool()> &saveProjectFile)
{
    cfg = project;
    linkCfg->SetCfg(cfg);
    captureUnits->SetCfg(cfg);
    generateWrapper->SetCfg(cfg);
    runInsertion->SetCfg(cfg, saveProjectFile);
    eco->SetCfg(cfg);
    UpdateButtons(steps.first().page);
}

void CoreInsertion::UpdateCfg()
{
    captureUnits->ResetCfg(); // before any step can reach a unit that is gone
    linkCfg->UpdateCfg();
    captureUnits->UpdateCfg();
    runInsertion->UpdateCfg();
    eco->UpdateCfg();
    UpdateGenerateWrapper();
}

void CoreInsertion::ShowPaths()
{
    if (!cfg)
        return;
    generateWrapper->UpdateCfg();
    runInsertion->UpdateCfg();
    eco->ShowOptions();
}

void CoreInsertion::AdvancedTransceiverSettings(bool) { linkCfg->UpdateCfg(); }
