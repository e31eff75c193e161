#pragma once

#include <QDialog>

class QLabel;
class QTreeWidget;

/// Lists the cores in the cache, and deletes those that the engineer has no more use for.
class IPCacheManagerDialog : public QDialog
{
    Q_OBJECT

public:
    explicit IPCacheManagerDialog(QWidget *parent = nullptr);

private:
    void MakeList();
    void DeleteSelected();

    QTreeWidget *cores;
    QLabel *summary;
};
