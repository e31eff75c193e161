#pragma once

#include "eco/state/eco_items.h"
#include "foundation/widgets/zem_table_widget.h"

/// The probes of a data group, a row each: "Current Probes", and what "Eco Result" has in common with it.
class SourceTableWidget : public ZemTableWidget
{
    Q_OBJECT

public:
    /// The leading columns stand before the name, and keep their width.
    explicit SourceTableWidget(QWidget *parent, const QStringList &leadingColumns = {});

    virtual void ShowProbes(const QList<EcoItemRuvir> &shown);
    /// The row under the pointer, or -1.
    int HoverRow() const { return hoverRow; }

protected:
    void mouseMoveEvent(QMouseEvent *event) override;
    void leaveEvent(QEvent *event) override;

    const int nameColumn;
    QList<EcoItemRuvir> probes;

private:
    void ShowProbe(int row);
    void Hover(int row);

    int hoverRow = -1;
};
