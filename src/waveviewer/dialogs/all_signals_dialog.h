#pragma once

#include <QDialog>

class AllSignalsTreeModel;
class QTreeView;

/// Lists all signals of a database, so that the user can drag those that aren't shown into the panel.
class AllSignalsDialog : public QDialog
{
    Q_OBJECT

public:
    explicit AllSignalsDialog(const QStringList &signalNames, QWidget *parent = nullptr);

private:
    void SetFilter(const QString &text);

    AllSignalsTreeModel *model;
    QTreeView *treeView;
};
