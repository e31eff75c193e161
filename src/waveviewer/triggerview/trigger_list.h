#pragma once

#include "foundation/widgets/zem_table_view.h"
#include "waveviewer/triggerview/trigger_record.h"

class TriggerListDelegate;

/// All triggers of a record as a table.
class TriggerList : public ZemTableView
{
    Q_OBJECT

public:
    /// The record is borrowed.
    TriggerList(const TriggerRecord &record, QWidget *parent);

    /// Brings the first of them into view.
    void HighlightRows(const TriggerRange &rows);

signals:
    /// The one under the mouse, if any.
    void HoverIndices(const TriggerRange &trigger);

protected:
    void mouseMoveEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *event) override;

private:
    void Hover(int row);

    TriggerListDelegate *rowColors;
};
