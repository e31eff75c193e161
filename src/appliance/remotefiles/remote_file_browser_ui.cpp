#include "appliance/remotefiles/remote_file_browser_ui.h"

#include "appliance/form_parts.h"
#include "appliance/issue_cmd.h"
#include "appliance/remotefiles/remote_file_dialogs.h"
#include "applianceclient/transport/downloaded_file.h"
#include "foundation/post_work.h"
#include "foundation/widgets/circular_progress_indicator.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QFileDialog>
#include <QHeaderView>
#include <QPushButton>
#include <QShowEvent>
#include <QTreeView>

RemoteFileBrowserUi::RemoteFileBrowserUi(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent)
    : QWidget(parent), files(send, link), treeView(Named(new QTreeView(this), "treeView")),
      progress_widget(BusySpinner(this, "progress_widget"))
{
    setObjectName("RemoteFileBrowserUi");
    treeView->setModel(&model);
    treeView->setSelectionMode(QAbstractItemView::NoSelection);
    treeView->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
    treeView->setUniformRowHeights(true);
    treeView->header()->setStretchLastSection(false);
    treeView->header()->setSectionResizeMode(VtRfmFileItemModel::NameColumn, QHeaderView::Stretch);
    treeView->setColumnWidth(VtRfmFileItemModel::SizeColumn, 150);
    treeView->setColumnWidth(VtRfmFileItemModel::ModifiedColumn, 250);
    controls += treeView;
    auto *rows = new QVBoxLayout(this);
    rows->setContentsMargins({});
    rows->addWidget(treeView);
    rows->addLayout(ButtonRow());

    connect(treeView, &QTreeView::expanded, this,
            [this](const QModelIndex &index) { WhileListing([&] { GetFiles(model.ItemAt(index), 2); }); });
}

QHBoxLayout *RemoteFileBrowserUi::ButtonRow()
{
    auto *row = new QHBoxLayout;
    const auto add = [&](const char *name, const QString &text, const QString &toolTip, auto clicked) {
        controls += AddButton(row, this, name, text, clicked);
        controls.last()->setToolTip(toolTip);
    };
    const QString copies = tr("Copy the selected files and folders from the Vantel to the local system.");
    add("refresh_pushButton", tr("Refresh"), {}, [this] { PopulateRoot(); });
    row->addSpacing(20);
    add("copy_pushButton", tr("Copy"), copies, [this] {
        if (ListTicked() &&
            Confirmed(tr("Copy Files"),
                      tr("Following files will be copied from the Vantel to the local system:"),
                      Selection(false)))
            CopySelection();
    });
    add("move_pushButton", tr("Move"),
        copies +
            tr("\nThe selected files and folders will be deleted on the Vantel after the copy is completed."),
        [this] { Move(); });
    add("delete_pushButton", tr("Delete"), tr("Delete the selected files and folders on the Vantel."),
        [this] {
            if (ListTicked() && Confirmed(tr("Delete Files"),
                                          tr("Following files will be permanently deleted on the Vantel :"),
                                          Selection(false)))
                DeleteTicked();
        });
    row->addStretch();
    row->addWidget(progress_widget);
    row->addStretch();
    close_pushButton = AddButton(row, this, "close_pushButton", tr("Close"), [this] { emit CloseRequest(); });
    return row;
}

void RemoteFileBrowserUi::HideCloseButton(bool hide) { close_pushButton->setHidden(hide); }

void RemoteFileBrowserUi::showEvent(QShowEvent *event)
{
    if (!event->spontaneous()) // later, so that the window is painted first
        QMetaObject::invokeMethod(this, &RemoteFileBrowserUi::PopulateRoot, Qt::QueuedConnection);
}

void RemoteFileBrowserUi::hideEvent(QHideEvent *event)
{
    if (!event->spontaneous())
        AbortDownload();
}

void RemoteFileBrowserUi::setBusy(bool busy)
{
    for (QWidget *control : std::as_const(controls))
        control->setDisabled(busy);
    emit Busy(busy);
}

void RemoteFileBrowserUi::WhileListing(const std::function<void()> &list)
{
    if (std::exchange(listing, true))
        return;
    ShowBusy(*progress_widget, true);
    list();
    ShowBusy(*progress_widget, false);
    listing = false;
}

void RemoteFileBrowserUi::PopulateRoot()
{
    WhileListing([this] {
        model.beginResetModel();
        root.Clear();
        root.addChild(new VtRfmFileItem(VtRfmFileItem::Folder, "HOME"));
        model.endResetModel();
        GetFiles(root.child(0), 1);
    });
}

void RemoteFileBrowserUi::GetFiles(VtRfmFileItem *folder, int levelsBelow)
{
    FileCommands::Entries entries;
    if (folder->getFileType() == VtRfmFileItem::Folder && folder->childCount() == 0 && !listingFailed &&
        isVisible()) {
        if (const ZemRes result = files.List(folder->getFilePath(), entries); result.HasError())
            WarnOfListing(folder->getFilePath(), result);
    }
    if (!entries.empty()) {
        std::ranges::sort(entries, {}, &VtRfmFileItem::getFileName);
        model.beginInsertRows(model.IndexOf(folder), 0, int(entries.size()) - 1);
        for (std::unique_ptr<VtRfmFileItem> &entry : entries)
            folder->addChild(entry.release());
        model.endInsertRows();
    }
    for (int row = 0; levelsBelow > 0 && row < folder->childCount(); ++row)
        GetFiles(folder->child(row), levelsBelow - 1);
}

/// One click may list many folders. It gets one box, when it is over.
void RemoteFileBrowserUi::WarnOfListing(const QString &folder, const ZemRes &result)
{
    listingFailed = true;
    const auto warn = [=, this] {
        listingFailed = false;
        WarnIfFailed(this, result, tr("Failed to list the folder '%1'.").arg(folder));
    };
    PostWork(this, warn);
}

bool RemoteFileBrowserUi::ListTicked()
{
    WhileListing([this] { ListTickedBelow(&root); });
    return !listingFailed && isVisible();
}

void RemoteFileBrowserUi::ListTickedBelow(VtRfmFileItem *folder)
{
    if (folder->getCheckState() == Qt::Checked && folder->childCount() == 0) {
        GetFiles(folder);
        for (int row = 0; row < folder->childCount(); ++row)
            folder->child(row)->setCheckState(Qt::Checked);
    }
    for (int row = 0; row < folder->childCount(); ++row)
        ListTickedBelow(folder->child(row));
}

QStringList RemoteFileBrowserUi::Selection(bool filesOnly) const
{
    QStringList paths;
    root.getSelectedFilePaths(paths, filesOnly);
    return paths;
}

bool RemoteFileBrowserUi::Confirmed(const QString &title, const QString &description,
                                    const QStringList &paths)
{
    RemoteFileSelectionDialog dialog(this);
    dialog.setTitle(title);
    dialog.setDescription(description);
    dialog.setFileList(paths);
    dialog.exec();
    return dialog.getConfirm();
}

static void FindEmptyFolders(const VtRfmFileItem &folder, QStringList &paths)
{
    for (int row = 0; row < folder.childCount(); ++row) {
        const VtRfmFileItem &item = *folder.child(row);
        if (item.getFileType() == VtRfmFileItem::Folder && item.getCheckState() == Qt::Checked &&
            item.childCount() == 0)
            paths += item.getFilePath();
        FindEmptyFolders(item, paths);
    }
}

bool RemoteFileBrowserUi::CopySelection()
{
    const QString folder = QFileDialog::getExistingDirectory(this, tr("Select Destination Folder"));
    if (folder.isEmpty())
        return false;
    if (!QFileInfo(folder).isDir()) {
        ZemMsgBox::warning(this, tr("Folder Error"),
                           tr("Destination folder '%1' does not exist.").arg(folder));
        return false;
    }
    const QStringList wanted = Selection(true);
    QStringList replaced;
    for (const QString &path : wanted)
        replaced += DownloadedFile::Present(path, folder);
    if (!replaced.isEmpty() &&
        !Confirmed(tr("Replace Files"), tr("Following local files will be replaced:"), replaced))
        return false;
    QStringList emptyFolders;
    FindEmptyFolders(root, emptyFolders);
    bool aborted = false;
    ZemRes result = DownloadFiles(wanted, folder, true, aborted);
    for (const QString &path : std::as_const(emptyFolders)) {
        if (!aborted)
            result += DownloadedFile::MakeFolder(path, folder);
    }
    if (!aborted)
        WarnIfFailed(this, result, tr("Not all files were copied. Nothing was deleted on the Vantel."));
    return !result.HasError() && !aborted;
}

void RemoteFileBrowserUi::Move()
{
    if (ListTicked() &&
        Confirmed(tr("Move Files"), tr("Following files will be moved from the Vantel to the local system:"),
                  Selection(false)) &&
        CopySelection())
        DeleteTicked();
}

/// A folder may hold more than the tree shows: a file may have come since it was listed.
void RemoteFileBrowserUi::DeleteTicked()
{
    const QStringList ticked = Selection(true);
    const QSet<QString> isFile(ticked.begin(), ticked.end());
    QStringList folders = Selection(false);
    folders.removeIf([&](const QString &path) { return isFile.contains(path); });
    if (DeleteFiles(ticked).HasError())
        return;
    QStringList kept;
    for (const QString &folder : std::as_const(folders)) {
        if (isVisible() && SurelyHoldsNoFile(folder) && !files.Delete(folder).HasError())
            RemoveFromTree(folder);
        else
            kept += folder;
    }
    if (!kept.isEmpty() && isVisible())
        ZemMsgBox::warning(this, tr("These folders stay on the Vantel, and may hold files that were not "
                                    "ticked:\n\n%1")
                                     .arg(kept.join('\n')));
}

bool RemoteFileBrowserUi::SurelyHoldsNoFile(const QString &folder)
{
    FileCommands::Entries entries;
    return !files.List(folder, entries).HasError() && std::ranges::all_of(entries, [&](const auto &entry) {
        return entry->getFileType() == VtRfmFileItem::Folder &&
               SurelyHoldsNoFile(folder + '/' + entry->getFileName());
    });
}

ZemRes RemoteFileBrowserUi::DownloadFiles(const QStringList &remotePaths, const QString &dstFolder,
                                          bool keepHierarchy, bool &aborted)
{
    RemoteFileDownloadProgressDialog progress(this);
    connect(&progress, &RemoteFileDownloadProgressDialog::CancelDownload, this,
            &RemoteFileBrowserUi::AbortDownload);
    connect(&files, &FileCommands::Progress, &progress, &RemoteFileDownloadProgressDialog::FileProgress);
    progress.setOverallProgressRange(0, int(remotePaths.size()));
    progress.setModal(
        !isVisible()); // another window's download: nothing here keeps the user from that window
    progress.show();
    const ParkedFocus parked(this);
    setBusy(true);

    ZemRes result;
    cancelled = false;
    for (int i = 0; i < remotePaths.size() && !cancelled; ++i) {
        progress.setOverallProgress(i);
        progress.setFileProgress(0);
        progress.setStatus(QString("%1...").arg(remotePaths[i]));
        bool cutShort = false;
        result += files.Download(remotePaths[i], dstFolder, keepHierarchy, cutShort);
        cancelled |= cutShort;
    }
    aborted = cancelled;
    setBusy(false);
    return result;
}

void RemoteFileBrowserUi::AbortDownload()
{
    cancelled = true;
    files.Abort();
}

ZemRes RemoteFileBrowserUi::DeleteFiles(const QStringList &remotePaths)
{
    RemoteFileDeleteProgressDialog progress(this);
    progress.setProgressRange(0, int(remotePaths.size()));
    progress.open();
    const ParkedFocus parked(this);
    setBusy(true);

    ZemRes result;
    for (int i = 0; i < remotePaths.size() && !result.HasError(); ++i) {
        progress.setProgress(i);
        progress.setStatus(tr("Deleting %1...").arg(remotePaths[i]));
        result = files.Delete(remotePaths[i]);
        if (!result.HasError())
            RemoveFromTree(remotePaths[i]);
    }
    setBusy(false);
    progress.hide();
    WarnIfFailed(this, result, tr("Not all files were deleted on the Vantel."));
    return result;
}

void RemoteFileBrowserUi::RemoveFromTree(const QString &path)
{
    VtRfmFileItem *item = &root;
    for (const QString &name : path.split('/')) {
        int row = 0;
        while (item->child(row) && item->child(row)->getFileName() != name)
            ++row;
        if (!(item = item->child(row)))
            return;
    }
    const QModelIndex folder = model.IndexOf(item->getParent());
    model.beginRemoveRows(folder, item->row(), item->row());
    item->getParent()->takeChild(item);
    model.endRemoveRows();
    delete item;
    model.UpdateCheckState(folder);
}

RemoteFileBrowserDialog::RemoteFileBrowserDialog(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent)
    : QDialog(parent)
{
    setObjectName("RemoteFileBrowserDialog");
    setWindowTitle(tr("Remote File Browser"));
    auto *browser = Named(new RemoteFileBrowserUi(send, link, this), "widget");
    (new QVBoxLayout(this))->addWidget(browser);
    ResizeWithinScreen(*this, {950, 600});
    connect(browser, &RemoteFileBrowserUi::CloseRequest, this, &QDialog::close);
}
