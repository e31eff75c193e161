/*
 * Walks the design hierarchy, lists the nets of the current cell and collects the picked ones.
 * Selecting a cell empties the found nets and starts an update; picked names then go to the clock
 * field or the data list, depending on the mode. Work that needs the vendor tool passes through
 * AskDesign, which checks the link and keeps the dialog disabled meanwhile. Such work can be
 * nested, because opening or selecting a row from code fires the same signals as a click.
 */
#include "insertion/probes/net_connections_dialog.h"

#include "foundation/logging/zem_log.h"
#include "foundation/post_work.h"
#include "insertion/netlist/netlist_explorer.h"
#include "insertion/probes/design_hierarchy_tree.h"
#include "insertion/probes/found_signals_model.h"
#include "vendortool/links/vivado_intf.h"

#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QTimer>

void NetConnectionsDialog::ConnectWidgets()
{
    connect(hierarchy, &QTreeWidget::itemExpanded, this, [this](QTreeWidgetItem *row) {
        // The work has run by the time AskDesign returns, so it may capture by reference here and
        // in the other calls.
        AskDesign([&] {
            SetStatus(tr("Finding hierarchy..."));
            ReportHierarchyError(hierarchy->LoadBelow(*explorer, row));
        });
    });
    connect(hierarchy, &QTreeWidget::itemSelectionChanged, this, [this] {
        found->ShowNets({}, {}); // without a link, those of the former cell would stay
        UpdateGui();
        AskDesign([&] { Update(false); });
    });

    connect(filterSettings, &QPushButton::clicked, this,
            [this] { filterMenu->popup(filterSettings->mapToGlobal(filterSettings->rect().bottomLeft())); });
    connect(filterMenu, &NetFilterMenu::Chosen, this, &NetConnectionsDialog::FilterMenuEvent);
    connect(filterText, &QLineEdit::textChanged, this, &NetConnectionsDialog::FilterTextChanged);
    connect(filterText, &QLineEdit::returnPressed, search, &QPushButton::click);
    connect(search, &QPushButton::clicked, this, [this] { AskDesign([&] { Update(true); }); });

    connect(foundList, &QTreeView::doubleClicked, this, &NetConnectionsDialog::AddSelection);
    connect(addSelection, &QPushButton::clicked, this, &NetConnectionsDialog::AddSelection);
    connect(addAll, &QPushButton::clicked, this, [this] { AddSignals(found->FullNames()); });
    connect(removeSelection, &QPushButton::clicked, this, [this] { RemoveSignals(false); });
    connect(removeAll, &QPushButton::clicked, this, [this] { RemoveSignals(true); });
    connect(dataList, &QListWidget::currentItemChanged, this, [this](const QListWidgetItem *entry) {
        // The entry is null when the list has no current row left.
        if (entry)
            DataOrClockChanged(entry->text());
    });

    connect(cancelButton, &QPushButton::clicked, this, &QDialog::reject);
    connect(doneButton, &QPushButton::clicked, this, &QDialog::accept);
}

void NetConnectionsDialog::SetNetlistExplorer(NetlistExplorer *value)
{
    explorer = value;
    const auto passOn = [this](const QString &text) {
        // The connection is direct, so passOn runs in whichever thread emits the signal. The text
        // is captured by value, and updating is read when the posted work runs.
        PostWork(this, [=, this] {
            if (updating) // the last news of a search may come after its end
                SetStatus(text);
        });
    };
    connect(explorer, &NetlistExplorer::Status, this, passOn, Qt::DirectConnection);
    connect(explorer, &NetlistExplorer::Log, this, &NetConnectionsDialog::Log);
}

int NetConnectionsDialog::exec()
{
    // Fires once the event loop of exec() is running, so the dialog is already open while the
    // design is read.
    QTimer::singleShot(0, this, &NetConnectionsDialog::InitDesignHierarchy);
    return QDialog::exec();
}

void NetConnectionsDialog::done(int result)
{
    // Set before the base class ends the dialog. From here on AskDesign starts no more work, and
    // hierarchy errors are no longer reported.
    returnCode = result == Accepted ? Done : Cancelled;
    QDialog::done(result);
}

/// Escape would throw a long selection away.
void NetConnectionsDialog::keyPressEvent(QKeyEvent *event)
{
    if (event->key() != Qt::Key_Escape)
        QDialog::keyPressEvent(event);
}

/// Does work that needs the vendor tool, with the dialog disabled. Nothing happens without a link, which says
/// so itself, nor after the dialog was ended from outside.
void NetConnectionsDialog::AskDesign(const std::function<void()> &work)
{
    if (returnCode != Open || !link->LinkIsUp(true))
        return;
    // Disabling a widget takes its focus away, so it is remembered here and given back at the end.
    QWidget *const focused = focusWidget();
    // A nested call finds true and puts true back, so the dialog stays disabled until the
    // outermost call ends.
    const bool wasBusy = std::exchange(busy, true);
    UpdateGui();
    work();
    busy = wasBusy;
    UpdateGui();
    if (focused && !busy)
        focused->setFocus();
}

void NetConnectionsDialog::ReportHierarchyError(int result)
{
    // Giving up, or ending the dialog while the design is being read, isn't reported as a failure.
    if (result != 0 && result != LinkCode::givenUp && returnCode == Open)
        emit Log(tr("Failed to read the design hierarchy.\n%1").arg(link->GetLastErrorMessage()),
                 ZemLog::Error, true);
}

void NetConnectionsDialog::InitDesignHierarchy()
{
    AskDesign([&] {
        SetStatus(tr("Initializing design hierarchy"));
        const int result = hierarchy->LoadTop(*explorer);
        ReportHierarchyError(result);
        // After a failure there may be no top row to open.
        if (result != 0)
            return;
        // Opening the row fires itemExpanded, which loads the level below through a nested
        // AskDesign. Making it current then starts the update of the found nets.
        hierarchy->topLevelItem(0)->setExpanded(true);
        hierarchy->setCurrentItem(hierarchy->topLevelItem(0));
    });
    // Clock mode has no list to select in, so it calls DataOrClockChanged directly. In data mode
    // the change of the current row leads there.
    if (mode == ClockMode && !clock->text().isEmpty())
        DataOrClockChanged(clock->text());
    else if (mode == DataMode)
        dataList->setCurrentRow(0);
}

/// Shows where a picked signal comes from.
void NetConnectionsDialog::DataOrClockChanged(const QString &name)
{
    // The last part is the net and the rest is the path of its cell: parts a, b and c give the
    // path a, b and the net c. Empty parts, as from a leading separator, are dropped.
    QStringList path = name.split(NetlistItem::Separator(), Qt::SkipEmptyParts);
    if (path.isEmpty())
        return;
    const QString net = path.takeLast();
    // Find has to come second, since selecting another cell empties the found nets and fetches new
    // ones. When the net isn't among them, the cell stays selected all the same.
    if (hierarchy->SelectPath(path) && found->Find(net).isValid())
        foundList->selectionModel()->setCurrentIndex(found->Find(net), QItemSelectionModel::ClearAndSelect);
}

void NetConnectionsDialog::AddSelection()
{
    QStringList names;
    for (const QModelIndex &row : foundList->selectionModel()->selectedIndexes())
        names += found->FullName(row);
    AddSignals(names);
}

void NetConnectionsDialog::AddSignals(const QStringList &names)
{
    // Without this check the button that adds everything could pick the lines of a hint as if they
    // were nets.
    if (names.isEmpty() || !found->HasNets())
        return;
    // There is one clock, so the last of several names wins.
    if (mode == ClockMode)
        return SetClock(names.last());
    const QStringList picked = GetConnections();
    // A set, because looking through the list for each new name would take long with thousands on
    // both sides.
    const QSet<QString> known(picked.begin(), picked.end());
    QStringList added = names;
    added.removeIf([&](const QString &name) { return known.contains(name); });
    dataList->addItems(added);
    UpdateNrOfProbes();
}

void NetConnectionsDialog::RemoveSignals(bool all)
{
    if (mode == ClockMode)
        return SetClock({});
    // Removing the current row makes another one current, and each such change would otherwise
    // navigate the hierarchy through DataOrClockChanged.
    const QSignalBlocker noNavigation(dataList);
    const QModelIndexList selected = dataList->selectionModel()->selectedIndexes();
    // One flag for each row, noted before the selection is cleared and while the numbers still
    // fit.
    std::vector<bool> goes(dataList->count(), all);
    for (const QModelIndex &entry : selected)
        goes[entry.row()] = true;
    dataList->selectionModel()->clear();
    // Run by run from the end: entry by entry takes seconds for thousands.
    for (int end = dataList->count(); end > 0; --end) {
        // With rows 1, 3 and 4 of five to go, end 5 finds first 3 and removes two rows. The loop
        // goes on at 2, finds first 1 and removes one row. Rows 0 and 2 stay. Where no row goes,
        // first equals end and the run is empty.
        int first = end;
        while (first > 0 && goes[first - 1])
            --first;
        dataList->model()->removeRows(first, end - first);
        end = first;
    }
    UpdateNrOfProbes();
}

void NetConnectionsDialog::SetClock(const QString &name)
{
    clock->setText(name);
    UpdateGui();
}

QString NetConnectionsDialog::GetClock() const { return clock->text(); }

void NetConnectionsDialog::SetConnections(const QStringList &names)
{
    // Nothing is compared with the names already there, unlike in AddSignals.
    dataList->insertItems(0, names);
    UpdateNrOfProbes();
}

QStringList NetConnectionsDialog::GetConnections() const
{
    QStringList names;
    for (int row = 0; row < dataList->count(); ++row)
        names += dataList->item(row)->text();
    return names;
}

void NetConnectionsDialog::UpdateNrOfProbes()
{
    nrOfProbes = 0;
    // Bits are counted, not entries: a bus of 8 bits adds 8.
    for (const QString &name : GetConnections())
        nrOfProbes += Bus::NrOfBits(name);
    // Too many probes change the label, but the names stay in the list so that the user can choose
    // which ones to remove.
    if (nrOfProbes > maxNrOfProbes)
        nrOfProbesLabel->setText(tr("<font color='%1'>Number of probes : %2. Maximum allowed is %3!</font>")
                                     .arg("#FF5555")
                                     .arg(nrOfProbes)
                                     .arg(maxNrOfProbes));
    else
        nrOfProbesLabel->setText(tr("Number of probes : %1").arg(nrOfProbes));
    UpdateGui();
}
