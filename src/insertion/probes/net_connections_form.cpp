#include "foundation/widgets/circular_progress_indicator.h"
#include "foundation/widgets/look.h"
#include "insertion/form_parts.h"
#include "insertion/probes/design_hierarchy_tree.h"
#include "insertion/probes/found_signals_model.h"
#include "insertion/probes/net_connections_dialog.h"

#include <QGridLayout>
#include <QHelpEvent>
#include <QListWidget>
#include <QPushButton>
#include <QSplitter>
#include <QStyledItemDelegate>
#include <QToolTip>

// What the dialog shows.

namespace
{
enum Column { FoundColumn, ButtonColumn, PickedColumn };

/// For a list that shortens long names.
struct WholeNameAsToolTip : QStyledItemDelegate {
    using QStyledItemDelegate::QStyledItemDelegate;

    bool helpEvent(QHelpEvent *event, QAbstractItemView *list, const QStyleOptionViewItem &,
                   const QModelIndex &entry) override
    {
        QToolTip::showText(event->globalPos(), entry.data().toString(), list);
        return true;
    }
};
} // namespace

NetConnectionsDialog::NetConnectionsDialog(int maxNrOfProbes, QWidget *parent)
    : KeySafeDialog(parent, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint),
      maxNrOfProbes(maxNrOfProbes)
{
    setObjectName("NetConnectionsDialog");
    setWindowTitle(tr("Connect Probes"));
    resize(QSize(800, 600).expandedTo(parent->size() * 0.75)); // paths in a design are long

    auto *splitter = Named<QSplitter>("splitter", this, Qt::Vertical);
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(BuildHierarchy());
    splitter->addWidget(BuildSignals());
    splitter->setSizes({220, 330});
    auto *page = new QVBoxLayout(this);
    page->addWidget(splitter, 1);
    page->addLayout(BuildBottomRow());

    const QWidgetList tabOrder = {filterText, search,          foundList,    addSelection, addAll,
                                  removeAll,  removeSelection, cancelButton, doneButton,   filterSettings};
    for (int i = 1; i < tabOrder.size(); ++i)
        setTabOrder(tabOrder[i - 1], tabOrder[i]);
    for (QPushButton *button : findChildren<QPushButton *>())
        button->setAutoDefault(false); // Return in the filter must not close the dialog
    filterText->setFocus();

    filter.Save();
    filterMenu->Show(filter);
    ConnectWidgets();
    SetMode(ClockMode);
}

QWidget *NetConnectionsDialog::BuildHierarchy()
{
    auto *part = new QWidget(this);
    QLabel *const heading = Heading(tr("Design Hierarchy"), part, "label");
    heading->setToolTip(
        tr("Browse the hierarchy of the design that is loaded in Vivado, then select the data "
           "signals you wish to connect."));
    auto *column = new QVBoxLayout(part);
    column->setContentsMargins(0, 0, 0, 0);
    column->addWidget(heading);
    column->addWidget(hierarchy = Named<DesignHierarchyTree>("DesignHierarchy_treeWidget", part));
    return part;
}

QWidget *NetConnectionsDialog::BuildSignals()
{
    auto *part = new QWidget(this);
    foundList = Named<QTreeView>("FoundSignals_treeWidget", part);
    foundList->setModel(found = new FoundSignalsModel(this));
    foundList->setHeaderHidden(true);
    foundList->setUniformRowHeights(true);
    foundList->setExpandsOnDoubleClick(false); // that adds
    clockLabel = Heading(tr("Clock Signal"), part, "ClockSignal_label");
    clock = Named<QLineEdit>("ClockSignal_lineEdit", part);
    clock->setFocusPolicy(Qt::NoFocus);
    clock->setReadOnly(true);
    dataLabel = Heading(tr("Data Signals"), part, "DataSignals_label");
    dataList = Named<QListWidget>("DataSignals_listWidget", part);
    dataList->setFocusPolicy(Qt::NoFocus);
    dataList->setUniformItemSizes(true);
    dataList->setItemDelegate(new WholeNameAsToolTip(dataList));
    for (QAbstractItemView *list : QList<QAbstractItemView *>{foundList, dataList}) {
        list->setSelectionMode(QAbstractItemView::ExtendedSelection);
        list->setTextElideMode(Qt::ElideLeft); // the end of a name tells most
        list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    }

    auto *grid = new QGridLayout(part);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->addLayout(BuildFilter(), 0, FoundColumn, 1, 3);
    grid->addWidget(Heading(tr("Found Signals"), part, "label_4"), 1, FoundColumn);
    grid->addWidget(foundList, 2, FoundColumn);
    grid->addLayout(BuildMoveButtons(), 2, ButtonColumn);
    // Clock or data: the mode tells which are shown.
    grid->addWidget(clockLabel, 1, PickedColumn);
    grid->addWidget(clock, 2, PickedColumn, Qt::AlignTop);
    grid->addWidget(dataLabel, 1, PickedColumn);
    grid->addWidget(dataList, 2, PickedColumn);
    grid->setColumnStretch(FoundColumn, 1);
    grid->setColumnStretch(PickedColumn, 1);
    return part;
}

QLayout *NetConnectionsDialog::BuildFilter()
{
    filterMenu = new NetFilterMenu(this);
    filterText = Named<QLineEdit>("filterSignals_lineEdit", this);
    filterText->setPlaceholderText(tr("Signal filter"));
    filterSettings = Named<QPushButton>("filterSettings_pushButton", this);
    filterSettings->setIcon(QIcon(":/images/gear_grey_48x48.png"));
    filterSettings->setFixedWidth(32);
    search = Named<QPushButton>("hierarchyFilter_pushButton", this, tr("Search"));

    auto *row = new QHBoxLayout;
    row->addWidget(Named<QLabel>("filterSignals_label", this, tr("Filter Signals")));
    row->addWidget(filterSettings);
    row->addWidget(filterText);
    row->addWidget(search);
    return row;
}

QLayout *NetConnectionsDialog::BuildMoveButtons()
{
    auto *column = new QVBoxLayout;
    const auto add = [&](const char *name, const char *picture, const QString &toolTip) {
        auto *button = Named<QPushButton>(name, this);
        button->setIcon(QIcon(QString(":/images/%1.png").arg(picture)));
        button->setIconSize({12, 12});
        button->setFixedSize(32, 24);
        button->setToolTip(toolTip);
        column->addWidget(button);
        return button;
    };
    addSelection = add("AddSelection_pushButton", "rightarrow", tr("Add Selection"));
    addAll = add("AddAll_pushButton", "2rightarrow", tr("Add All"));
    removeAll = add("RemoveAll_pushButton", "2leftarrow", tr("Remove All"));
    removeSelection = add("RemoveSelection_pushButton", "leftarrow", tr("Remove Selection"));
    column->addStretch();
    return column;
}

QLayout *NetConnectionsDialog::BuildBottomRow()
{
    nrOfProbesLabel = Named<QLabel>("nrOfProbes_label", this, "-");
    nrOfProbesLabel->setTextFormat(Qt::RichText);
    progress = Named<CircularProgressIndicator>("progress_widget", this);
    progress->setColor(palette().color(QPalette::WindowText));
    status = Named<QLabel>("status_label", this);
    cancelButton = Named<QPushButton>("Cancel_pushButton", this, tr("Cancel"));
    doneButton = Named<QPushButton>("Done_pushButton", this, tr("Done"));
    cancelButton->setMinimumWidth(80);
    doneButton->setMinimumWidth(80);

    auto *row = new QHBoxLayout;
    row->addWidget(nrOfProbesLabel);
    row->addStretch();
    for (QWidget *widget : QWidgetList{progress, status, cancelButton, doneButton})
        row->addWidget(widget);
    return row;
}

void NetConnectionsDialog::SetMode(Mode newMode)
{
    mode = newMode;
    for (QWidget *widget : QWidgetList{clockLabel, clock})
        widget->setVisible(mode == ClockMode);
    for (QWidget *widget : QWidgetList{dataLabel, dataList, addAll, removeAll, nrOfProbesLabel})
        widget->setVisible(mode == DataMode);
    UpdateGui();
}

void NetConnectionsDialog::UpdateGui()
{
    for (QWidget *list : QWidgetList{hierarchy, foundList, dataList})
        list->setUpdatesEnabled(!busy); // or they would flash grey at every click
    for (QWidget *widget : QWidgetList{filterText, hierarchy, foundList, clock, dataList, cancelButton})
        widget->setEnabled(!busy);
    doneButton->setEnabled(!busy && (mode == ClockMode || nrOfProbes <= maxNrOfProbes));
    search->setEnabled(filter.subModules);
    addSelection->setEnabled(found->HasNets());
    addAll->setEnabled(found->HasNets());
    const bool anyPicked = mode == DataMode ? dataList->count() > 0 : !clock->text().isEmpty();
    removeSelection->setEnabled(anyPicked);
    removeAll->setEnabled(anyPicked);

    status->setVisible(busy);
    if (busy || updating)
        progress->startAnimation();
    else
        progress->stopAnimation();
}

void NetConnectionsDialog::SetStatus(const QString &text) { status->setText(text); }
