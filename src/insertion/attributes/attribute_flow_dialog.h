#pragma once

#include "insertion/attributes/attribute_tree.h"

#include <QDialog>

class QTreeWidget;
class ZemLogWidget;
class ZemTableWidget;

/// Shows the probes that the design's attributes ask for, and what is wrong with them. It is a review: its
/// menu and its boxes change nothing.
class AttributeFlowDialog : public QDialog
{
    Q_OBJECT

public:
    explicit AttributeFlowDialog(QWidget *parent = nullptr);

    /// Returns when the user has closed the dialog.
    void Run(const AttributeTree &tree);

private:
    void AddTableItem(int row, const AttributeRuvir &probe);
    void CheckErrors(const AttributeTree &tree);
    void TableContextMenu(const QPoint &position);

    ZemTableWidget *table;
    ZemLogWidget *log;
    QTreeWidget *messageTree;
};
