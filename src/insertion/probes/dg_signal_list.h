#pragma once

#include "foundation/widgets/zem_table_view.h"

class CfgDBCaptureUnit;
class CfgDBCaptureUnitSignal;
class CfgDBDataGroup;
class DgSignalListModel;

/// The signals of a data group, to be ordered, deleted and made triggers. It edits the group itself.
class DgSignalList : public ZemTableView
{
    Q_OBJECT

public:
    enum MenuAction { NoAction, EnableTriggers, DisableTriggers, Cut, Paste, Delete };

    explicit DgSignalList(QWidget *parent = nullptr);

    /// Shows this group, or none. Call it after every change of the group's signals.
    void UpdateSignals(CfgDBCaptureUnit *unit, CfgDBDataGroup *group);
    QStringList SignalsNames() const;

    /// Moves the rows behind the target, in their order; with -1 to the top.
    void CutAndPaste(QList<int> rows, int target);

    // The signal that a script has selected. Clicks don't change it.
    int SelectSignal(const QString &name);
    CfgDBCaptureUnitSignal *SelectedSignal() const;
    /// False when none is selected, or there is no room for it among the triggers.
    bool SetTrigger(bool trigger);
    bool GetTrigger() const;

    // For painting.
    int HoverRow() const { return hoverRow; }
    bool IsCut(int row) const { return std::ranges::binary_search(cutRows, row); }

signals:
    /// The flag of one signal or of several has changed.
    void TriggerToggled();
    void SignalsRemoved();

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dropEvent(QDropEvent *event) override;

private:
    QList<int> GetSelectedRows() const;
    void Perform(MenuAction action, int rowUnderPointer);
    void SetTriggers(const QList<int> &rows, bool trigger);
    void Hover(int row);
    void Drag();
    QPixmap DragImage(const QList<int> &rows) const;

    CfgDBCaptureUnit *unit = nullptr;
    CfgDBDataGroup *group = nullptr;
    DgSignalListModel *signalModel;
    QStringList shownNames; // to tell which rows an update has taken away or moved
    QString selectedName;
    QList<int> cutRows; // ascending
    bool dragging = false;
    int hoverRow = -1;
    QPoint pressPosition;
};
