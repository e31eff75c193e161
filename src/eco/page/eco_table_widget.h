#pragma once

#include "eco/page/source_table_widget.h"
#include "eco/state/eco_operation.h"

class EcoDesignBrowserModel;

/// "Eco Result": the edited probes. Rows can be checked, and free bits take nets from the design browser.
/// It changes no probe itself, but asks for operations.
class EcoTableWidget : public SourceTableWidget
{
    Q_OBJECT

public:
    struct State {
        QList<int> selected;
        bool disconnect = false;  // all of them are connected
        bool consolidate = false; // all of them are free, and of one type
    };

    explicit EcoTableWidget(QWidget *parent);

    /// The only place from which drops are taken.
    void SetDragSource(const EcoDesignBrowserModel *browser) { dragSource = browser; }
    /// With no row checked.
    void ShowProbes(const QList<EcoItemRuvir> &shown) override;
    bool IsChecked(int row) const { return checked.value(row); }
    State GetState() const;
    void SelectAllNets();

signals:
    void StateChanged();
    /// Without capture unit and data group.
    void EcoEvent(const EcoOperation &operation);

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override { mousePressEvent(event); }
    void mouseReleaseEvent(QMouseEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dropEvent(QDropEvent *event) override;

private:
    void LineClicked(const QModelIndex &index, Qt::KeyboardModifiers modifiers);
    void ShowMenu(const QPoint &position);
    EcoSelectedNetlistNets NetsOf(const QDropEvent &event) const;
    int FreeRowAt(const QDropEvent &event) const;

    const EcoDesignBrowserModel *dragSource = nullptr;
    QList<bool> checked;
    int anchorRow = -1; // from where a click with Shift checks
};
