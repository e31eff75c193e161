#include "config/archive_manager/archive_manager_dialog.h"

#include "config/current_project.h"
#include "foundation/widgets/ignoring_wheel.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QAction>
#include <QBoxLayout>
#include <QComboBox>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QStyledItemDelegate>
#include <QTreeWidget>

namespace
{

enum Column { Number, DateAndTime, Inserted, IpUuid, EcoId, Name, ColumnCount };

constexpr struct {
    const char *title;
    const char *toolTip;
} columns[] = {
    {"Nr", ""},
    {"Date & Time", "Creation Date & Time."},
    {"Inserted", "Inserted into target design."},
    {"IP Uuid", "Universal Unique Identifier."},
    {"ECO Id", ""},
    {"Name", "User defined name."},
};
static_assert(std::size(columns) == ColumnCount, "A column lacks its title.");

constexpr int columnGap = 16;

/// Puts the icon of a cell without text into the middle, and makes the row high enough to edit the name.
class CentredIcon : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void initStyleOption(QStyleOptionViewItem *option, const QModelIndex &index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        option->decorationSize.setWidth(option->rect.width());
        option->decorationAlignment = Qt::AlignCenter;
    }

    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        return {QStyledItemDelegate::sizeHint(option, index).width(), option.fontMetrics.height() + 12};
    }
};

QIcon InsertedIcon(bool inserted)
{
    const QString path = inserted ? ":/images/Status/Good.png" : ":/images/Status/NotGood.png";
    QIcon icon(path);
    icon.addFile(path, {}, QIcon::Selected); // in its own colours there too
    return icon;
}

QString DateText(const MainAppCfgArchive &archive)
{
    return archive.Date().toString(archive.dateFormat) + " - " + archive.Time().toString(archive.timeFormat);
}

} // namespace

ArchiveManagerDialog::ArchiveManagerDialog(CurrentProject &project, QWidget *parent, bool planIsShown)
    : KeySafeDialog(parent), project(project), planIsShown(planIsShown)
{
    setObjectName("ArchiveManagerDialog");
    setWindowTitle(tr("Project Archive Manager"));
    setWindowIcon(QIcon(":/images/ZembrelRuvir-PC-Icon.png"));
    resize(900, 500);

    hint = new QLabel(
        tr("<html><head/><body><p><span style=\" font-weight:600;\">The current configuration doesn't "
           "match the detected IP.</span></p><p>Following configurations found in the project archive "
           "match the current IP.</p><p>Restore one of the archives to revert to a previous "
           "configuration and run some captures.<br/>Click on 'Close' otherwise.</p></body></html>"),
        this);
    hint->setObjectName("useArchive_label");
    hint->setTextFormat(Qt::RichText);

    tree = new QTreeWidget(this);
    tree->setObjectName("treeWidget");
    tree->setColumnCount(ColumnCount);
    for (int column = 0; column < tree->columnCount(); ++column) {
        tree->headerItem()->setText(column, tr(columns[column].title));
        tree->headerItem()->setToolTip(column, tr(columns[column].toolTip));
        tree->headerItem()->setTextAlignment(column, Qt::AlignCenter);
    }
    tree->setItemDelegateForColumn(Inserted, new CentredIcon(tree));
    tree->setRootIsDecorated(false);
    tree->setAllColumnsShowFocus(true);
    tree->setSelectionMode(QAbstractItemView::ExtendedSelection);
    tree->setEditTriggers(QAbstractItemView::NoEditTriggers);
    tree->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
    tree->setHorizontalScrollMode(QAbstractItemView::ScrollPerPixel);

    editName = new QAction(tr("Edit Name"), tree);
    editName->setShortcut(Qt::Key_F2);
    editName->setShortcutContext(Qt::WidgetWithChildrenShortcut);
    tree->addAction(editName);
    tree->setContextMenuPolicy(Qt::ActionsContextMenu);

    maxArchives = new IgnoringWheel<QComboBox>(this); // a turn in passing mustn't cost archives
    maxArchives->setObjectName("maxArchives_comboBox");
    for (const quint32 maximum : MainAppCfgArchives::maximums)
        maxArchives->addItem(QString::number(maximum));

    auto *buttons = new QHBoxLayout;
    const auto addButton = [&](const char *name, const QString &text, const QString &toolTip, auto slot) {
        auto *button = new QPushButton(text, this);
        button->setObjectName(name);
        button->setToolTip(toolTip);
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, slot);
        buttons->addWidget(button);
        return button;
    };
    archiveCurrent =
        addButton("archiveCurrent_pushButton", tr("Archive Current"),
                  tr("Archive the current project configuration."), [this] { ArchiveCurrent(); });
    deleteArchive = addButton("deleteArchive_ushButton", tr("Delete Archive"),
                              tr("Delete the selected archives."), [this] { DeleteArchives(); });
    addButton("restoreArchive_pushButton", tr("Restore Archive"),
              tr("Restore the current configuration to the selected archive."), [this] { RestoreArchive(); });
    buttons->addSpacing(18);
    addButton("close_pushButton", tr("Close"), tr("Close this dialog."), [this] { close(); });

    auto *bottom = new QHBoxLayout;
    bottom->addWidget(new QLabel(tr("Max. archives"), this));
    bottom->addWidget(maxArchives);
    bottom->addStretch();
    bottom->addLayout(buttons);

    auto *rows = new QVBoxLayout(this);
    rows->addWidget(hint);
    rows->addWidget(tree);
    rows->addLayout(bottom);

    connect(&project, &CurrentProject::ArchivesChanged, this, &ArchiveManagerDialog::UpdateList);
    connect(&project, &CurrentProject::AboutToBeReplaced, this, [this](CurrentProject::Replacement by) {
        if (by == CurrentProject::Replacement::Project)
            RemoveRows(0, archives.size());
    });
    connect(&project, &CurrentProject::Replaced, this, [this](CurrentProject::Replacement by) {
        if (by != CurrentProject::Replacement::Project)
            return;
        for (QDialog *question : findChildren<QDialog *>())
            question->reject();
        close();
    });
    connect(maxArchives, &QComboBox::currentTextChanged, this,
            [this](const QString &text) { this->project.Cfg()->Archives()->SetMaxArchives(text.toUInt()); });
    connect(tree, &QTreeWidget::itemSelectionChanged, this, &ArchiveManagerDialog::UpdateActions);
    connect(editName, &QAction::triggered, this,
            [this] { tree->editItem(tree->selectedItems().constFirst(), Name); });
    connect(tree, &QTreeWidget::itemDoubleClicked, this, [this](QTreeWidgetItem *item, int column) {
        if (mode == ManageArchives && column == Name)
            tree->editItem(item, Name);
    });
    connect(tree, &QTreeWidget::itemChanged, this, [this](QTreeWidgetItem *item, int column) {
        if (column == Name)
            this->project.Cfg()->Archives()->Rename(*archives[tree->indexOfTopLevelItem(item)],
                                                    item->text(Name));
    });
    SetMode(ManageArchives);
}

void ArchiveManagerDialog::SetMode(Mode newMode, const QList<MainAppCfgArchive *> &matchingArchives)
{
    mode = newMode;
    choice = matchingArchives;
    hint->setVisible(mode == ChooseMatchingArchive);
    archiveCurrent->setEnabled(mode == ManageArchives);
    UpdateList();
}

/// A row stays with its archive, and so do the selection and a name that is being typed.
void ArchiveManagerDialog::UpdateList()
{
    const QSignalBlocker quiet[] = {QSignalBlocker(tree), QSignalBlocker(maxArchives)};
    MainAppCfgArchives &list = *project.Cfg()->Archives();
    maxArchives->setCurrentIndex(std::max(0, maxArchives->findText(QString::number(list.MaxArchives()))));

    int row = 0;
    for (int i = 0; i < list.NrOfArchives(); ++i) {
        MainAppCfgArchive *const archive = list.Archive(i);
        if (mode == ChooseMatchingArchive && !choice.contains(archive))
            continue;
        if (const qsizetype place = archives.indexOf(archive); place >= 0) {
            RemoveRows(row, place);
        } else {
            archives.insert(row, archive);
            auto *item = new QTreeWidgetItem;
            item->setFlags(item->flags() | Qt::ItemIsEditable);
            for (int column = Number; column < Name; ++column)
                item->setTextAlignment(column, Qt::AlignCenter);
            tree->insertTopLevelItem(row, item);
        }
        Show(*archive, row++);
    }
    RemoveRows(row, archives.size());

    for (int column = Number; column < Name; ++column) {
        tree->resizeColumnToContents(column);
        tree->setColumnWidth(column, tree->columnWidth(column) + columnGap);
    }
    tree->resizeColumnToContents(Name);
    UpdateActions();
}

void ArchiveManagerDialog::Show(const MainAppCfgArchive &archive, int row)
{
    const quint16 ecoId = archive.CoreInsertion()->EcoId();
    QTreeWidgetItem *const item = tree->topLevelItem(row);
    item->setText(Number, QString::number(row + 1));
    item->setText(DateAndTime, DateText(archive));
    item->setIcon(Inserted, InsertedIcon(archive.Implemented()));
    item->setText(IpUuid, archive.CoreInsertion()->Uuid().toString());
    item->setText(EcoId, ecoId == 0 ? "-" : QString::number(ecoId));
    item->setText(Name, archive.Name());
}

void ArchiveManagerDialog::RemoveRows(qsizetype first, qsizetype end)
{
    for (qsizetype row = end - 1; row >= first; --row)
        delete tree->takeTopLevelItem(int(row));
    archives.remove(first, end - first);
}

void ArchiveManagerDialog::UpdateActions()
{
    const qsizetype selected = tree->selectedItems().size();
    editName->setEnabled(mode == ManageArchives && selected == 1);
    deleteArchive->setEnabled(mode == ManageArchives && selected > 0);
}

void ArchiveManagerDialog::ArchiveCurrent()
{
    PlanAndCores &states = project.Cfg()->States();
    if (planIsShown)
        states.AddSnapshotOfPlan();
    else
        states.AddSnapshot(states.Debugged());
    tree->editItem(tree->topLevelItem(int(archives.size()) - 1), Name);
}

QList<const MainAppCfgArchive *> ArchiveManagerDialog::Selected() const
{
    QList<const MainAppCfgArchive *> selected;
    for (QTreeWidgetItem *item : tree->selectedItems())
        selected += archives[tree->indexOfTopLevelItem(item)];
    return selected;
}

void ArchiveManagerDialog::DeleteArchives()
{
    MainAppCfgArchives &list = *project.Cfg()->Archives();
    QString question = tr("Are you sure you want to delete the selected archives?.");
    if (Selected().contains(list.DebuggedRecord()))
        question += "\n\n" + tr("That of the core that is debugged stays.");
    if (ZemMsgBox::information(this, tr("Confirm Delete"), question, ZemMsgBox::Yes | ZemMsgBox::No) !=
        ZemMsgBox::Yes)
        return;
    for (const MainAppCfgArchive *archive : Selected()) // some may have gone meanwhile
        list.RemoveArchive(list.IndexOfArchive(archive));
}

void ArchiveManagerDialog::RestoreArchive()
{
    if (Selected().size() != 1) {
        ZemMsgBox::information(this, "", tr("Please select a single archive to restore."));
        return;
    }
    const MainAppCfgArchive &archive = *Selected().constFirst();
    const QString name = archive.Name().isEmpty() ? QString() : QString("\"%1\", ").arg(archive.Name());
    const QString text = tr("Successfully restored archive %1%2.").arg(name, archive.Description());
    project.RestoreArchive(&archive);
    emit Log(text, ZemLog::Info, true);
    close();
}

void ArchiveManagerDialog::keyPressEvent(QKeyEvent *event)
{
    // Only Escape does something here, and while a choice is due, not even that.
    if (mode == ManageArchives && event->key() == Qt::Key_Escape)
        QDialog::keyPressEvent(event);
    else
        event->ignore();
}
