#include "vendortool/cache/ip_cache_manager_dialog.h"

#include "foundation/results/return_messages.h"
#include "foundation/widgets/zem_msg_box.h"
#include "vendortool/cache/cached_core.h"
#include "vendortool/cache/ip_cache.h"
#include "vendortool/cache/ip_cache_file_info.h"

#include <QBoxLayout>
#include <QDir>
#include <QHeaderView>
#include <QLabel>
#include <QPushButton>
#include <QTreeWidget>

namespace
{

enum Column { ToolVersion, Part, InstanceName, Created, LastUsed, Project, Size };

QStringList SubFolders(const QStringList &folders)
{
    QStringList below;
    for (const QString &folder : folders) {
        for (const QFileInfo &entry :
             QDir(folder).entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot | QDir::NoSymLinks))
            below += entry.filePath();
    }
    return below;
}

QString SizeText(qint64 bytes) { return QLocale().formattedDataSize(bytes, 1, QLocale::DataSizeSIFormat); }

class CoreRow : public QTreeWidgetItem
{
public:
    CoreRow(QTreeWidget *tree, const QString &folder) : QTreeWidgetItem(tree), folder(folder)
    {
        for (const QFileInfo &file : QDir(folder).entryInfoList(QDir::Files))
            bytes += file.size();
        const std::unique_ptr<CachedCore> cached = CachedCore::InFolder(folder);
        const IPCacheFileInfo info = IPCacheFileInfo::Of(folder + '/' + CachedCore::baseName);
        setText(ToolVersion, QFileInfo(folder).dir().dirName());
        setText(Part,
                cached ? cached->core.LinkSettings()->FpgaType()->GivenPart() : QObject::tr("(incomplete)"));
        setText(InstanceName, cached ? cached->core.RunInsertion()->IpInstanceName() : QString());
        setText(Created, info.created.toString("yyyy.MM.dd - hh:mm"));
        setText(LastUsed, info.lastUsed.toString("yyyy.MM.dd - hh:mm"));
        setText(Project, QFileInfo(info.project).fileName());
        setText(Size, SizeText(bytes));
        setToolTip(InstanceName, QFileInfo(folder).fileName());
        setToolTip(Project, info.project);
        setTextAlignment(Size, Qt::AlignRight | Qt::AlignVCenter);
    }

    bool operator<(const QTreeWidgetItem &other) const override
    {
        return treeWidget()->sortColumn() == Size ? bytes < static_cast<const CoreRow &>(other).bytes
                                                  : QTreeWidgetItem::operator<(other);
    }

    const QString folder;
    qint64 bytes = 0;
};

} // namespace

IPCacheManagerDialog::IPCacheManagerDialog(QWidget *parent)
    : QDialog(parent), cores(new QTreeWidget(this)), summary(new QLabel(this))
{
    setWindowTitle(tr("IP Cache Manager"));
    resize(940, 420);

    cores->setHeaderLabels({tr("Tool Version"), tr("Part"), tr("Instance Name"), tr("Created"),
                            tr("Last Used"), tr("Project"), tr("Size")});
    cores->headerItem()->setTextAlignment(Size, Qt::AlignRight | Qt::AlignVCenter);
    cores->setRootIsDecorated(false);
    cores->setAllColumnsShowFocus(true);
    cores->setSelectionMode(QAbstractItemView::ExtendedSelection);
    cores->setSortingEnabled(true);
    cores->sortByColumn(LastUsed, Qt::DescendingOrder);
    cores->header()->setStretchLastSection(false);
    cores->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    cores->header()->setSectionResizeMode(Project, QHeaderView::Stretch);

    auto *deleteButton = new QPushButton(tr("Delete"), this);
    deleteButton->setObjectName("delete_pushButton");
    deleteButton->setToolTip(tr("Delete the selected cores from the cache."));
    deleteButton->setAutoDefault(false);
    deleteButton->setEnabled(false);
    auto *closeButton = new QPushButton(tr("Close"), this);
    closeButton->setDefault(true);

    auto *bottom = new QHBoxLayout;
    bottom->addWidget(summary, 1);
    bottom->addWidget(deleteButton);
    bottom->addWidget(closeButton);
    auto *rows = new QVBoxLayout(this);
    rows->addWidget(cores);
    rows->addLayout(bottom);

    connect(cores, &QTreeWidget::itemSelectionChanged, deleteButton,
            [this, deleteButton] { deleteButton->setEnabled(!cores->selectedItems().isEmpty()); });
    connect(deleteButton, &QPushButton::clicked, this, &IPCacheManagerDialog::DeleteSelected);
    connect(closeButton, &QPushButton::clicked, this, &QDialog::accept);
    MakeList();
}

void IPCacheManagerDialog::MakeList()
{
    cores->clear();
    const QStringList toolVersions = SubFolders(SubFolders({IPCache::Folder()}));
    qint64 bytes = 0;
    for (const QString &folder : SubFolders(toolVersions))
        bytes += (new CoreRow(cores, folder))->bytes;
    const int count = cores->topLevelItemCount();
    summary->setText(count == 0   ? tr("The cache is empty.")
                     : count == 1 ? tr("1 core, %1").arg(SizeText(bytes))
                                  : tr("%1 cores, %2").arg(count).arg(SizeText(bytes)));
    summary->setToolTip(IPCache::Folder());
}

void IPCacheManagerDialog::DeleteSelected()
{
    if (ZemMsgBox::question(this, tr("Confirm Delete"),
                            tr("Delete the selected cores from the cache?\n"
                               "A project that needs one of them will synthesise it again.")) !=
        ZemMsgBox::Yes)
        return;
    QStringList left;
    for (const QTreeWidgetItem *item : cores->selectedItems()) {
        QDir folder(static_cast<const CoreRow *>(item)->folder);
        // The description goes first, so that what may be left is no hit.
        folder.remove(QString(CachedCore::baseName) + ".xml");
        if (!folder.removeRecursively())
            left += folder.path();
    }
    MakeList();
    if (!left.isEmpty())
        ZemMsgBox::critical(this, ReturnMessages::GetInstance()->LongMsg(MessageCode::CacheFolderNotDeleted) +
                                      "\n\n" + left.join('\n'));
}
