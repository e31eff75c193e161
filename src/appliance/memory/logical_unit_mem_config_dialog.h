#pragma once

#include "appliance/memory/unit_link_memory_management.h"

#include <QDialog>

class MemoryAllocationUi;

/// The memory editor with "Cancel" and "Apply".
class LogicalUnitMemConfigDialog : public QDialog
{
    Q_OBJECT

public:
    explicit LogicalUnitMemConfigDialog(QWidget *parent = nullptr);

    MemoryAllocationUi *getMemoryAllocationUi() const { return memoryAllocationUi; }
    bool getApply() const { return result() == Accepted; }
    MemConfig getMemConfig() const;

private:
    MemoryAllocationUi *memoryAllocationUi;
};
