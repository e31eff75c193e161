#include "debugging/equations/equation_operation.h"

#include "debugging/equations/value_widget.h"
#include "foundation/post_work.h"
#include "foundation/results/message_code.h"
#include "foundation/widgets/ignoring_wheel.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QEvent>
#include <QLabel>

static void ShowRangeError(QWidget *parent)
{
    ZemMsgBox::critical(parent, EquationOperation::tr("Range Operation Error"),
                        EquationOperation::tr("Capture units do not support concurrent range operators."));
}

EquationOperation::EquationOperation(const MayUseRange &mayUseRange, QWidget *parent)
    : QWidget(parent), mayUseRange(mayUseRange), operation(new IgnoringWheel<QComboBox>(this)),
      labels{new QLabel(this), new QLabel(this), new QLabel(this)}, values{new ValueWidget(this),
                                                                           new ValueWidget(this)}
{
    operation->setFixedWidth(58);
    auto *row = new QHBoxLayout(this);
    row->setContentsMargins(2, 1, 2, 1);
    row->setSpacing(4);
    row->addWidget(operation);
    row->addWidget(labels[0]);
    row->addWidget(values[0], 1);
    row->addWidget(labels[1]);
    row->addWidget(labels[2]);
    row->addWidget(values[1], 1);

    connect(operation, &QComboBox::currentIndexChanged, this, [this] {
        // The box comes later: the cell may go while it is open, and the combo box is still at work.
        if (!TakeOperation())
            PostWork(window(), [parent = window()] { ShowRangeError(parent); });
    });
    // Keys move through the table in the order of its rows, see there.
    for (QWidget *part : findChildren<QWidget *>())
        part->setFocusPolicy(part->focusPolicy() == Qt::NoFocus ? Qt::NoFocus : Qt::ClickFocus);
    for (const int which : {0, 1})
        connect(values[which], &ValueWidget::ValueChanged, this,
                [this, which](const QString &value, TriggerRadix radix) { StoreValue(which, value, radix); });
}

bool EquationOperation::event(QEvent *event)
{
    if (event->type() == QEvent::LayoutRequest)
        emit LayoutChanged();
    return QWidget::event(event);
}

void EquationOperation::SetSignal(CfgDBEquationSignal *newCondition)
{
    condition = newCondition;
    if (!condition || (*condition == known && condition->AllowedOperation() == offered))
        return;
    known = *condition;
    offered = condition->AllowedOperation();

    const QSignalBlocker quiet(operation);
    operation->clear();
    for (const TriggerOperationRow &row : triggerOperations) {
        if (offered >> int(row.value) & 1)
            operation->addItem(row.symbol, int(row.value));
    }
    ShowOperation();
    const int width = condition->Ruvir()->Width();
    values[0]->Show(condition->Value1(), {width, condition->Value1Radix()});
    values[1]->Show(condition->Value2(), {width, condition->Value2Radix()});
}

void EquationOperation::ShowOperation()
{
    const QSignalBlocker quiet(operation);
    const TriggerOperationRow &row = RowOf(condition->Operation());
    // One that isn't offered can only come from a file or a script. It is sent as it is, so it has to show.
    operation->setPlaceholderText(row.symbol);
    operation->setCurrentIndex(operation->findData(int(row.value)));
    const bool inside = !row.opposite;
    labels[0]->setText(inside ? "≥" : "<");
    labels[1]->setText(inside ? "&&" : "||");
    labels[2]->setText(inside ? "≤" : ">");
    for (QLabel *label : labels)
        label->setVisible(row.IsRange());
    values[1]->setVisible(row.IsRange());
}

/// Stores the operation that the combo box shows. False when it is a range that had to be taken back.
bool EquationOperation::TakeOperation()
{
    if (!condition)
        return true;
    const TriggerOperation former = condition->Operation();
    condition->SetOperation(TriggerOperation(operation->currentData().toInt()));
    const bool taken = !condition->IsRange() || mayUseRange();
    if (!taken)
        condition->SetOperation(former);
    known = *condition;
    ShowOperation();
    return taken;
}

void EquationOperation::StoreValue(int which, const QString &value, TriggerRadix radix)
{
    if (!condition)
        return;
    const bool newRadix = which == 0 && radix != condition->Value1Radix();
    if (which == 0) {
        condition->SetValue1(value);
        condition->SetValue1Radix(radix);
    } else {
        condition->SetValue2(value);
        condition->SetValue2Radix(radix);
    }
    known = *condition;
    // The second value can't be seen, and a range that is chosen later begins with the same radix.
    if (newRadix && !condition->IsRange() && values[1]->SetRadix(radix) != 0) {
        values[1]->SetAll("X");
        values[1]->SetRadix(radix);
    }
}

int EquationOperation::SetOperation(const QString &text)
{
    for (int item = 0; item < operation->count(); ++item) {
        if (operation->itemText(item).trimmed() != text.trimmed())
            continue;
        if (item == operation->currentIndex())
            return 0;
        {
            const QSignalBlocker quiet(operation);
            operation->setCurrentIndex(item);
        }
        if (TakeOperation())
            return 0;
        ShowRangeError(window());
        return MessageCode::SecondRange;
    }
    return -1;
}

QString EquationOperation::Operation() const { return RowOf(known.Operation()).symbol; }

bool EquationOperation::IsRange() const { return known.IsRange(); }

int EquationOperation::SetValue(int which, const QString &text)
{
    const std::optional<QString> value = values.at(which)->Format().Checked(text);
    if (value)
        values[which]->SetText(*value);
    return value ? 0 : -1;
}

QString EquationOperation::Value(int which) const { return values.at(which)->Text(); }

int EquationOperation::SetRadix(int which, TriggerRadix radix) { return values.at(which)->SetRadix(radix); }

TriggerRadix EquationOperation::Radix(int which) const { return values.at(which)->Radix(); }

QList<QWidget *> EquationOperation::ValueFields() const
{
    QList<QWidget *> fields;
    for (ValueWidget *value : values) {
        if (isEnabled() && !value->isHidden())
            fields += value->findChild<QLineEdit *>();
    }
    return fields;
}
