#include "appliance/memory/logical_unit_mem_config_dialog.h"

#include "appliance/memory/memory_allocation_ui.h"
#include "foundation/widgets/dialog_buttons.h"

#include <QVBoxLayout>

LogicalUnitMemConfigDialog::LogicalUnitMemConfigDialog(QWidget *parent)
    : QDialog(parent), memoryAllocationUi(new MemoryAllocationUi(this))
{
    setWindowTitle(tr("Memory Allocation"));
    auto *rows = new QVBoxLayout(this);
    rows->addWidget(memoryAllocationUi);
    rows->addLayout(DialogButtons(this, "apply_pushButton", tr("Apply")));
    resize(1000, 600);
}

MemConfig LogicalUnitMemConfigDialog::getMemConfig() const
{
    return MemConfigOf(memoryAllocationUi->getItems());
}
