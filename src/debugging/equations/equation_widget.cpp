#include "debugging/equations/equation_widget.h"

#include "config/main_app_cfg_db.h"
#include "debugging/equations/other_capture_units_row.h"
#include "debugging/panel_parts.h"
#include "foundation/widgets/clickable_label.h"
#include "foundation/widgets/draggable_label.h"

#include <bit>
#include <QBoxLayout>

EquationWidget::EquationWidget(Kind kind, const EquationOperation::MayUseRange &mayUseRange, QWidget *parent)
    : QWidget(parent), kind(kind), table(Named<EquationTableView>("equation_tableView", this, mayUseRange)),
      otherUnits(new OtherCaptureUnitsRow(this))
{
    const QString text = kind == And ? tr("AND Equation") : tr("OR Equation");
    ClickableLabel *add = MakeIcon("addSignals_label", ":/images/Analyzer/Add.png", 16,
                                   tr("Add a condition to the %1.").arg(text), this);
    ClickableLabel *remove = MakeIcon("removeSignals_label", ":/images/Analyzer/RemoveNotGood.png", 16,
                                      tr("Remove the selected condition."), this);
    const PanelFrame frame(this, text, {add, remove});
    title = frame.title;
    frame.contents->addWidget(table, 1);
    frame.contents->addWidget(otherUnits);

    connect(add, &ClickableLabel::Clicked, this, &EquationWidget::AddSignalsClicked);
    connect(remove, &ClickableLabel::Clicked, this, &EquationWidget::RemoveSignals);
    connect(table, &EquationTableView::SignalsChanged, this, &EquationWidget::SignalsChanged);
    connect(otherUnits, &OtherCaptureUnitsRow::SignalsChanged, this, &EquationWidget::SignalsChanged);
}

void EquationWidget::SetCfg(MainAppCfgDB *project, int captureUnitIndex, int dataGroupIndex,
                            CfgDBAndOrEquation *newEquation)
{
    cfg = project;
    unitIndex = captureUnitIndex;
    groupIndex = dataGroupIndex;
    equation = newEquation;
    ShowConditions();
    otherUnits->SetCfg(cfg, unitIndex, equation ? equation->OtherCaptureUnits() : nullptr);
}

static TriggerOperation FirstOf(int allowedOperations)
{
    return TriggerOperation(std::countr_zero(unsigned(allowedOperations)));
}

void EquationWidget::ShowConditions()
{
    const QList conditions = equation ? equation->EquationSignals() : QList<CfgDBEquationSignal *>();
    const bool isBuilt = equation && cfg->States().Core();
    for (CfgDBEquationSignal *condition : conditions) {
        const int allowed = AllowedOperations(*condition);
        condition->SetAllowedOperation(allowed);
        if (isBuilt && condition->ComparesSizes() && !(allowed >> int(condition->Operation()) & 1))
            condition->SetOperation(FirstOf(allowed)); // the unit was built without comparisons
    }
    table->SetConditions(conditions);
}

const CfgDBCaptureUnit &EquationWidget::Unit() const
{
    return *cfg->Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(unitIndex);
}

/// The hardware compares bit by bit and joins the results with the equation's gate. So a bus can only be
/// equal in an AND equation, and only differ in an OR equation.
int EquationWidget::AllowedOperations(const CfgDBEquationSignal &condition) const
{
    const bool compares = Unit().TriggerUnitType() == CfgDBCaptureUnit::WithComparisons;
    const bool isBit = condition.Ruvir()->Width() == 1;
    int allowed = 0;
    for (const TriggerOperationRow &row : triggerOperations) {
        const bool offered = row.ComparesSizes() ? compares : isBit || row.opposite == (kind == Or);
        allowed |= offered << int(row.value);
    }
    return allowed;
}

int EquationWidget::NrOfInputs() const { return equation ? equation->NrOfInputs() : 0; }

std::pair<QPoint, QPoint> EquationWidget::ConnectorPositions() const
{
    const auto rightMiddle = [](const QWidget *part) {
        return part->mapToGlobal(QPoint(part->width(), part->height() / 2));
    };
    return {rightMiddle(table), rightMiddle(otherUnits)};
}

QList<RuvirPtr> EquationWidget::TriggerProbes() const
{
    QList<RuvirPtr> probes;
    if (equation) {
        for (const CfgDBCaptureUnitSignal *signal : Unit().DataGroupByIndex(groupIndex)->TriggerProbes())
            probes += signal->Ruvir();
    }
    return probes;
}

bool EquationWidget::Contains(const CfgDBRuvir &probe) const { return equation && equation->Signal(probe); }

void EquationWidget::AddSignals(const QList<RuvirPtr> &probes)
{
    const QList<RuvirPtr> available = TriggerProbes();
    const int before = NrOfInputs();
    for (const RuvirPtr &probe : probes) {
        if (!available.contains(probe)) // remapped since it was offered
            continue;
        auto condition = std::make_unique<CfgDBEquationSignal>();
        condition->SetRuvir(probe);
        condition->SetOperation(FirstOf(AllowedOperations(*condition)));
        equation->AddSignal(std::move(condition));
    }
    ShowConditions();
    table->scrollToBottom();
    if (NrOfInputs() != before)
        emit SignalsChanged();
}

void EquationWidget::AddSignals(const QStringList &names)
{
    QList<RuvirPtr> probes = TriggerProbes();
    probes.removeIf([&](const RuvirPtr &probe) { return !names.contains(probe->Name()); });
    AddSignals(probes);
}

void EquationWidget::RemoveSignals()
{
    const QList<int> rows = table->SelectedRows();
    if (rows.isEmpty())
        return;
    for (auto row = rows.rbegin(); row != rows.rend(); ++row)
        equation->RemoveSignal(*row);
    ShowConditions();
    emit SignalsChanged();
}

void EquationWidget::RemoveAllSignals()
{
    if (!equation)
        return;
    equation->RemoveAllSignals();
    ShowConditions();
    emit SignalsChanged();
}

bool EquationWidget::ValidDataGroupSignals(const QStringList &names, QStringList &invalid) const
{
    invalid = names;
    for (const RuvirPtr &probe : TriggerProbes())
        invalid.removeAll(probe->Name());
    return invalid.isEmpty();
}
