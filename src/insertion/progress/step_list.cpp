#include "insertion/progress/step_list.h"

#include "insertion/progress/insertion_progress_item.h"

StepList::StepList(QWidget *parent) : QListWidget(parent)
{
    setAlternatingRowColors(true);
    setFocusPolicy(Qt::NoFocus);
    setVerticalScrollMode(ScrollPerPixel);
}

void StepList::AddRow(quint32 step, InsertionProgressItem *row)
{
    auto *item = items[step] = new QListWidgetItem(this);
    item->setFlags(Qt::NoItemFlags);
    setItemWidget(item, row);
    item->setSizeHint(row->sizeHint() + QSize(0, 5));
}

QList<quint32> StepList::Steps() const
{
    QList<quint32> steps;
    for (const auto &[step, item] : items) {
        if (!item->isHidden())
            steps += step;
    }
    return steps;
}

InsertionProgressItem *StepList::Row(quint32 step) const
{
    const auto found = items.find(step);
    if (found == items.end() || found->second->isHidden())
        return nullptr;
    return static_cast<InsertionProgressItem *>(itemWidget(found->second));
}

QString StepList::GetStatus() const { return Row(currentStep) ? Row(currentStep)->Title() : "Idle"; }

void StepList::Reset()
{
    messages.clear();
    currentStep = 0;
    for (const auto &[step, item] : items)
        static_cast<InsertionProgressItem *>(itemWidget(item))->Reset();
}

void StepList::ProgressUpdate(quint32 step, qint32 mode, std::optional<quint32> first,
                              std::optional<quint32> second)
{
    if (InsertionProgressItem *row = Row(step))
        row->ProgressUpdate(mode, first, second);
}

void StepList::StatusUpdate(quint32 step, const QString &status)
{
    InsertionProgressItem *const row = Row(step);
    if (!row)
        return;
    if (std::exchange(currentStep, step) != step)
        scrollToItem(items.at(step));
    row->StatusUpdate(messages.contains(step) ? messages[step] + " - " + status : status);
}

void StepList::SetStatusMessage(quint32 step, const QString &message)
{
    StatusUpdate(step, message);
    messages[step] = message;
}
