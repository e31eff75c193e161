#include "insertion/attributes/attribute_flow_dialog.h"

#include "foundation/complete_table.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/widgets/zem_table_widget.h"
#include "insertion/form_parts.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QMenu>
#include <QSplitter>
#include <QTreeWidget>
#include <QWidgetAction>

namespace
{
enum Column { Net, Width, Clock, CaptureUnit, DataGroup, RuvirType, ColumnCount };

constexpr struct {
    Column value;
    const char *header;
    ZemTableWidget::ColumnProperty width;
} columns[] = {
    {Net, "Net", {200, false}},
    {Width, "Width", {75, true}},
    {Clock, "Clock", {100, false}},
    {CaptureUnit, "Capture Unit", {100, true}},
    {DataGroup, "Data Group", {100, true}},
    {RuvirType, "Ruvir Type", {150, true}},
};
static_assert(IsComplete(columns, ColumnCount), "A column lacks its header.");

QStringList RuvirTypeNames() { return {QObject::tr("Data and Trigger"), QObject::tr("Data only")}; }

QComboBox *MakeComboBox(const QStringList &items, QWidget *parent)
{
    auto *box = new QComboBox(parent);
    box->addItems(items);
    return box;
}

class AttributeFlowContextMenu : public QMenu
{
public:
    enum Id { SelectClock, RemoveNets, SelectDataType, MoveToCaptureUnit, MoveToDataGroup };

    explicit AttributeFlowContextMenu(QWidget *parent) : QMenu(parent)
    {
        QStringList numbers;
        for (int number = 1; number <= 16; ++number)
            numbers += QString::number(number);
        MakeComboBoxMenu(tr("Select clock"), {tr("Clock 1"), tr("Clock 2")}, SelectClock);
        addSeparator();
        addAction(tr("Remove nets"))->setData(RemoveNets);
        MakeComboBoxMenu(tr("Select data type"), RuvirTypeNames(), SelectDataType);
        addSeparator();
        MakeComboBoxMenu(tr("Move to capture unit"), numbers, MoveToCaptureUnit);
        MakeComboBoxMenu(tr("Move to data group"), numbers, MoveToDataGroup);
    }

private:
    void MakeComboBoxMenu(const QString &title, const QStringList &items, Id id)
    {
        auto *action = new QWidgetAction(this);
        action->setDefaultWidget(MakeComboBox(items, this));
        action->setData(id);
        addMenu(title)->addAction(action);
    }
};

void AddMessages(QTreeWidgetItem *parent, const AttributeFlowMessageItem &node)
{
    static const char *const typeNames[] = {"Root", "CaptureUnit", "DataGroup", "Ruvir"};
    auto *row = new QTreeWidgetItem(parent, {typeNames[node.type]});
    for (const AttributeFlowMessage &finding : node.messages)
        new QTreeWidgetItem(row, {finding.message});
    for (const AttributeFlowMessageItem &child : node.children)
        AddMessages(row, child);
}
} // namespace

AttributeFlowDialog::AttributeFlowDialog(QWidget *parent)
    : QDialog(parent), table(Named<ZemTableWidget>("tableWidget", this)),
      log(Named<ZemLogWidget>("logWidget", this)), messageTree(Named<QTreeWidget>("treeWidget", this))
{
    setObjectName("AttributeFlowDialog");
    setWindowTitle(tr("Dialog"));
    resize(1100, 600);

    table->setColumnCount(ColumnCount);
    for (const auto &column : columns) {
        table->setHorizontalHeaderItem(column.value, new QTableWidgetItem(tr(column.header)));
        table->SetColumnProperty(column.value, column.width);
    }
    table->setSelectionBehavior(QAbstractItemView::SelectRows);
    table->setEditTriggers(QAbstractItemView::NoEditTriggers);
    table->setFocusPolicy(Qt::NoFocus);
    table->verticalHeader()->hide();
    table->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(table, &QWidget::customContextMenuRequested, this, &AttributeFlowDialog::TableContextMenu);

    log->SetColor(ZemLog::Info, QColor(12, 219, 12));
    log->SetColor(ZemLog::Warning, QColor(135, 205, 222));
    log->SetColor(ZemLog::Error, QColor(255, 85, 85));
    log->SetColor(ZemLog::CriticalError, QColor(255, 85, 85));
    messageTree->setSelectionMode(QAbstractItemView::NoSelection);
    messageTree->setHeaderLabel(tr("Messages"));

    auto *splitter = Named<QSplitter>("splitter", this, Qt::Vertical);
    splitter->addWidget(table);
    splitter->addWidget(log);
    splitter->setSizes({300, 100});
    auto *page = new QVBoxLayout(this);
    page->addWidget(splitter, 2);
    page->addWidget(messageTree, 1);
}

void AttributeFlowDialog::Run(const AttributeTree &tree)
{
    const AttributeRuvirList probes = tree.MakeList();
    table->setRowCount(int(probes.size()));
    for (int row = 0; row < probes.size(); ++row)
        AddTableItem(row, probes[row]);
    CheckErrors(tree);
    exec();
}

void AttributeFlowDialog::AddTableItem(int row, const AttributeRuvir &probe)
{
    const int left = Qt::AlignLeft | Qt::AlignVCenter;
    table->SetText(row, Net, probe.net, left);
    table->SetText(row, Width, QString::number(probe.width));
    table->SetText(row, Clock, probe.clock, left);
    table->SetText(row, CaptureUnit, QString::number(probe.captureUnit));
    table->SetText(row, DataGroup, QString::number(probe.dataGroup));
    QComboBox *const type = MakeComboBox(RuvirTypeNames(), table);
    type->setCurrentIndex(probe.ruvirType);
    table->setCellWidget(row, RuvirType, type);
}

void AttributeFlowDialog::CheckErrors(const AttributeTree &tree)
{
    log->ClearAll();
    messageTree->clear();
    AttributeFlowMessages messages;
    ZemRes result;
    tree.CheckErrors(messages, result);
    if (!result.HasError())
        return;
    for (qsizetype i = 0; i < result.ErrCount(); ++i)
        log->Log(result.ErrAt(i).getErrMsg(), ZemLog::FromZemResErrSeverity(result.ErrAt(i).getSeverity()));
    AddMessages(messageTree->invisibleRootItem(), messages.root);
    messageTree->expandAll();
}

void AttributeFlowDialog::TableContextMenu(const QPoint &position)
{
    if (table->selectionModel()->hasSelection())
        AttributeFlowContextMenu(this).exec(table->viewport()->mapToGlobal(position));
}
