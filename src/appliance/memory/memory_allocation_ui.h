#pragma once

#include "appliance/memory/memory_allocation_item.h"

#include <QWidget>

class MemoryAllocationGraph;
class QGroupBox;
class QLabel;
class ZemRes;
class ZemTableWidget;

/// The editor in which the user divides a logical unit's memory among the capture units. It edits a copy, and
/// never talks to the appliance.
class MemoryAllocationUi : public QWidget
{
    Q_OBJECT

public:
    explicit MemoryAllocationUi(QWidget *parent = nullptr);

    /// In MBytes.
    void setMemorySize(int size);
    void setItems(const QList<MemoryAllocationItem> &newItems);
    QList<MemoryAllocationItem> getItems() const { return items; }

private:
    QGroupBox *StatusBox();
    QGroupBox *ActionsBox();
    void UpdateUi();
    qint64 FreeMemory() const { return memorySize - UsedMBytes(items); }
    void ShowErrors(ZemRes result);

    void on_distribute_pushButton_clicked();
    void on_resize_pushButton_clicked();
    void on_save_pushButton_clicked();
    void on_load_pushButton_clicked();

    int memorySize = 0;
    QList<MemoryAllocationItem> items;

    QLabel *totalMemory_label;
    QLabel *freeMemory_label;
    MemoryAllocationGraph *graph_widget;
    ZemTableWidget *tableWidget;
};
