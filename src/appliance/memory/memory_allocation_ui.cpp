#include "appliance/memory/memory_allocation_ui.h"

#include "appliance/memory/distribute_evenly_dialog.h"
#include "appliance/memory/memory_allocation_graph.h"
#include "appliance/memory/memory_cfg_file.h"
#include "appliance/memory/resize_memory_dialog.h"
#include "appliance/memory/vt_memory_management.h"
#include "appliance/row_table.h"
#include "foundation/widgets/may_replace_file.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QFileDialog>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QPushButton>

static const char fileCaption[] = "Select Memory Configuration File";
static const char fileFilter[] = "Memory Configuration File (*.mcfg);;All files (*)";

MemoryAllocationUi::MemoryAllocationUi(QWidget *parent) : QWidget(parent)
{
    auto *rows = new QVBoxLayout(this);
    rows->setContentsMargins({});
    rows->addWidget(StatusBox());
    rows->addWidget(ActionsBox());

    connect(graph_widget, &MemoryAllocationGraph::ItemChanged, this, [this](int index) {
        if (index >= 0)
            tableWidget->selectRow(index);
    });
    connect(tableWidget, &QTableWidget::currentCellChanged, this, [this](int row, int, int previousRow) {
        if (row != previousRow)
            graph_widget->TableItemChanged(row);
    });
}

QGroupBox *MemoryAllocationUi::StatusBox()
{
    auto *box = new QGroupBox(tr("Status"), this);
    totalMemory_label = new QLabel("-", box);
    totalMemory_label->setObjectName("totalMemory_label");
    freeMemory_label = new QLabel("-", box);
    freeMemory_label->setObjectName("freeMemory_label");
    graph_widget = new MemoryAllocationGraph(box);
    graph_widget->setObjectName("graph_widget");
    tableWidget = RowTable(box, "tableWidget",
                           {{tr("Capture Unit"), 200},
                            {tr("Nr of Probes"), 100},
                            {tr("Size in MBytes"), 100},
                            {tr("Max. nr of Samples"), 100}});

    auto *figures = new QFormLayout;
    figures->addRow(tr("Total memory"), totalMemory_label);
    figures->addRow(tr("Free memory"), freeMemory_label);
    auto *rows = new QVBoxLayout(box);
    rows->addLayout(figures);
    rows->addWidget(graph_widget);
    rows->addWidget(tableWidget, 1);
    return box;
}

QGroupBox *MemoryAllocationUi::ActionsBox()
{
    auto *box = new QGroupBox(tr("Actions"), this);
    auto *row = new QHBoxLayout(box);
    const auto add = [&](const char *name, const QString &text, void (MemoryAllocationUi::*clicked)()) {
        auto *button = new QPushButton(text, box);
        button->setObjectName(name);
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, clicked);
        row->addWidget(button);
        return button;
    };
    add("distribute_pushButton", tr("Distribute"), &MemoryAllocationUi::on_distribute_pushButton_clicked);
    QPushButton *resize =
        add("resize_pushButton", tr("Resize"), &MemoryAllocationUi::on_resize_pushButton_clicked);
    resize->setEnabled(false);
    connect(tableWidget, &QTableWidget::currentCellChanged, resize,
            [resize](int row) { resize->setEnabled(row >= 0); });
    row->addStretch();
    add("save_pushButton", tr("Save Configuration"), &MemoryAllocationUi::on_save_pushButton_clicked);
    add("load_pushButton", tr("Load Configuration"), &MemoryAllocationUi::on_load_pushButton_clicked);
    return box;
}

void MemoryAllocationUi::setMemorySize(int size)
{
    memorySize = size;
    UpdateUi();
}

void MemoryAllocationUi::setItems(const QList<MemoryAllocationItem> &newItems)
{
    items = newItems;
    UpdateUi();
}

void MemoryAllocationUi::UpdateUi()
{
    totalMemory_label->setText(QString(": %1 MBytes").arg(memorySize));
    freeMemory_label->setText(
        QString(": %1 %2").arg(FreeMemory()).arg(FreeMemory() < 2 ? "MByte" : "MBytes"));
    graph_widget->Draw(quint32(memorySize), items);
    tableWidget->setRowCount(int(items.size()));
    for (int row = 0; row < items.size(); ++row) {
        const MemoryAllocationItem &item = items[row];
        SetTexts(*tableWidget, row,
                 {item.getName(), QString::number(item.getNrOfProbes()),
                  QString::number(item.getSizeInMBytes()), QString::number(item.getSizeInSamples())});
    }
}

void MemoryAllocationUi::ShowErrors(ZemRes result)
{
    if (result.HasError())
        ZemMsgBox::critical(this, result.getErrMsgs(true));
}

void MemoryAllocationUi::on_distribute_pushButton_clicked()
{
    DistributeEvenlyDialog dialog(this);
    dialog.exec();
    VtMemoryManagement memory(memorySize, &items);
    if (dialog.getBySize())
        memory.DistributeBySize();
    else if (dialog.getBySamples())
        memory.DistributeBySamples();
    UpdateUi();
}

void MemoryAllocationUi::on_resize_pushButton_clicked()
{
    const int row = tableWidget->currentRow();
    if (row < 0)
        return;
    ResizeMemoryDialog dialog(FreeMemory(), items[row].getSizeInMBytes(), this);
    dialog.exec();
    if (dialog.getApply())
        items[row].setSizeInMBytes(quint32(dialog.getNewSize()));
    UpdateUi();
}

void MemoryAllocationUi::on_save_pushButton_clicked()
{
    QString path = QFileDialog::getSaveFileName(this, fileCaption, {}, fileFilter);
    if (path.isEmpty())
        return;
    if (QFileInfo(path).suffix() != "mcfg") {
        path += ".mcfg";
        if (!MayReplaceFile(path, this)) // the dialog has asked about another name
            return;
    }
    ShowErrors(WriteMemoryCfg(path, memorySize, items));
}

void MemoryAllocationUi::on_load_pushButton_clicked()
{
    const QString path = QFileDialog::getOpenFileName(this, fileCaption, {}, fileFilter);
    if (path.isEmpty())
        return;
    ShowErrors(ReadMemoryCfg(path, memorySize, items));
    UpdateUi();
}
