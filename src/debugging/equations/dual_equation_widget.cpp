#include "debugging/equations/dual_equation_widget.h"

#include "config/main_app_cfg_db.h"
#include "debugging/equations/all_trigger_signals.h"
#include "debugging/outputlogic/tu_logic.h"
#include "debugging/outputlogic/tu_logic_widget.h"
#include "debugging/panel_parts.h"
#include "foundation/post_work.h"
#include "foundation/widgets/floating_widget_host.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QBoxLayout>
#include <QEvent>
#include <QSplitter>

DualEquationWidget::DualEquationWidget(bool trigger, QWidget *parent)
    : QWidget(parent), columns(Named<QSplitter>("horizontal_splitter", this, Qt::Horizontal))
{
    auto *editors = Named<QSplitter>("splitter", columns, Qt::Vertical);
    // The unit has one comparator for ranges, and a comparison in the other equation needs it too.
    const auto mayUseRange = [this] {
        return !equation->AndEquation()->ComparesSizes() || !equation->OrEquation()->ComparesSizes();
    };
    andEditor = Named<EquationWidget>("andEquation_widget", editors, EquationWidget::And, mayUseRange);
    orEditor = Named<EquationWidget>("orEquation_widget", editors, EquationWidget::Or, mayUseRange);
    editors->setChildrenCollapsible(false);
    editors->setSizes({6000, 4000}); // shares: most conditions go into the AND equation
    diagramHost = Named<FloatingWidgetHost>("tuTriggerLogicHost_widget", columns);
    diagram = new TULogicWidget(diagramHost);
    diagramHost->SetGuest(diagram);
    diagramHost->SetTitle(diagram->Title());
    columns->setChildrenCollapsible(false);
    columns->setStretchFactor(0, 1);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(3, 0, 0, 0);
    layout->addWidget(columns);

    OutputLogic()->UseQualification(trigger);
    OutputLogic()->SetOutputLabel(trigger ? "TRIG" : "QUAL");
    connect(diagram, &TULogicWidget::WidthChanged, this, &DualEquationWidget::TuLogicWidthChanged);
    for (EquationWidget *editor : {andEditor, orEditor}) {
        connect(editor, &EquationWidget::AddSignalsClicked, this, [this, editor] { PickSignals(editor); });
        connect(editor, &EquationWidget::SignalsChanged, this, [this, editor] {
            OutputLogic()->EquationSignalsChanged(editor == andEditor, editor->NrOfInputs());
        });
    }

    alignment.setSingleShot(true);
    connect(&alignment, &QTimer::timeout, this, &DualEquationWidget::AlignWires);
    for (QWidget *part : QList<QWidget *>{andEditor, orEditor, OutputLogic()})
        part->installEventFilter(this);
}

TULogic *DualEquationWidget::OutputLogic() const { return diagram->GetTULogic(); }

void DualEquationWidget::SetCfg(MainAppCfgDB *cfg, int captureUnitIndex, int dataGroupIndex,
                                CfgDBTriggerEquation *newEquation)
{
    const bool another = std::exchange(equation, newEquation) != newEquation;
    OutputLogic()->SetCfg(
        equation, equation
                      ? cfg->Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(captureUnitIndex)
                      : nullptr);
    andEditor->SetCfg(cfg, captureUnitIndex, dataGroupIndex, equation ? equation->AndEquation() : nullptr);
    orEditor->SetCfg(cfg, captureUnitIndex, dataGroupIndex, equation ? equation->OrEquation() : nullptr);
    if (picker && another)
        picker->reject();
}

void DualEquationWidget::Close() { diagramHost->Close(0); }

void DualEquationWidget::PickSignals(EquationWidget *editor)
{
    if (!equation)
        return;
    QList<RuvirPtr> unused = editor->TriggerProbes();
    unused.removeIf(
        [&](const RuvirPtr &probe) { return andEditor->Contains(*probe) || orEditor->Contains(*probe); });
    const auto add = [this, editor](const QList<RuvirPtr> &probes) {
        const auto isBus = [](const RuvirPtr &probe) { return probe->Width() > 1; };
        const bool possible = editor == andEditor || std::ranges::none_of(probes, isBus);
        if (possible) {
            editor->AddSignals(probes);
        } else { // the box comes later: the picker may go while it is open
            PostWork(this, [this] {
                ZemMsgBox::warning(this, tr("Unsupported Configuration"),
                                   tr("Busses can not be used in the OR equation."));
            });
        }
        return possible;
    };
    auto *dialog = new AllTriggerSignals(unused, add, this);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    picker = dialog;
    picker->open();
}

bool DualEquationWidget::eventFilter(QObject *, QEvent *event)
{
    const auto moves = {QEvent::Move, QEvent::Resize, QEvent::Show, QEvent::LayoutRequest};
    if (std::ranges::count(moves, event->type()))
        alignment.start(0);
    return false;
}

void DualEquationWidget::AlignWires()
{
    TULogic *const logic = OutputLogic();
    // In a window of its own the diagram has no editors beside it, and keeps the look that it has here.
    const QPoint shift =
        logic->window() == window() ? QPoint() : diagram->mapToGlobal(QPoint()) - mapToGlobal(QPoint());
    const auto [andTable, andOthers] = andEditor->ConnectorPositions();
    const auto [orTable, orOthers] = orEditor->ConnectorPositions();
    logic->SetAndInputPos(andTable + shift, andOthers + shift);
    logic->SetOrInputPos(orTable + shift, orOthers + shift);
}

/// The diagram is docked, since a folded one would leave its window empty.
void DualEquationWidget::TuLogicWidthChanged()
{
    Close();
    diagramHost->layout()->activate(); // the splitter goes by the host's limits
    const int wanted = diagram->sizeHint().width();
    columns->setSizes({columns->width() - columns->handleWidth() - wanted, wanted});
}
