#include "insertion/core_insertion.h"

#include "foundation/widgets/default_styles.h"
#include "insertion/capture/capture_units.h"
#include "insertion/capture/form_parts.h"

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
        arrow->setPixmap(QPixmap(":/images/CoreInsertion/FlowArrow"));
        arrow->setScaledContents(true);
        arrow->setFixedSize(16, 16);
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
      stackedWidget(Named<QStackedWidget>("stackedWidget", this)), captureUnits(new CaptureUnits(this))
{
    setObjectName("CoreInsertion_page");
    SetSplitterHandleStyle(this);
    auto *page = new QVBoxLayout(this);
    page->setContentsMargins(9, 6, 9, 2);
    page->addLayout(buttonRow);
    page->addWidget(stackedWidget, 1);

    buttonRow->addStretch(1);
    AddStep("captureUnits", tr("Capture\nConfiguration"), captureUnits,
            &CoreInsertion::on_captureUnits_pushButton_clicked);
    AddButton("designDebugging", tr("Debug\nDesign"), &CoreInsertion::on_designDebugging_pushButton_clicked,
              Arrows);
    buttonRow->addStretch(1);

    connect(captureUnits, &CaptureUnits::CfgUpdated, this, &CoreInsertion::CfgUpdated);
    connect(captureUnits, &CaptureUnits::Log, this, &CoreInsertion::Log);
    connect(captureUnits, &CaptureUnits::RequestSelect, this,
            &CoreInsertion::on_captureUnits_pushButton_clicked);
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
        step.button->setStyleSheet(step.page == page ? "QPushButton { color: rgb(255, 83, 34) }" : "");
        step.button->setChecked(step.page == page);
        step.button->clearFocus();
    }
}

void CoreInsertion::on_captureUnits_pushButton_clicked() { SelectStep(captureUnits); }

void CoreInsertion::SetVivadoIntf(VivadoIntf *link) { captureUnits->SetVivadoIntf(link); }

void CoreInsertion::ResetCfg() { captureUnits->ResetCfg(); }

void CoreInsertion::SetCfg(MainAppCfgDB *project, bool /*defaultLink*/)
{
    cfg = project;
    captureUnits->SetCfg(cfg);
    UpdateButtons(steps.first().page);
}

void CoreInsertion::UpdateCfg()
{
    captureUnits->ResetCfg(); // before any step can reach a unit that is gone
    captureUnits->UpdateCfg();
}

void CoreInsertion::AdvancedTransceiverSettings(bool) {} // no step shows the link's options
