#pragma once

#include "appliance/remotefiles/file_commands.h"
#include "applianceclient/files/vt_rfm_file_item_model.h"

#include <QDialog>

class CircularProgressIndicator;
class QHBoxLayout;
class QPushButton;
class QTreeView;

/// The files that an appliance keeps under HOME, as a tree from which they are copied, moved and deleted.
/// Folders are listed a little ahead of what the user opens.
class RemoteFileBrowserUi : public QWidget
{
    Q_OBJECT

public:
    RemoteFileBrowserUi(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent = nullptr);

    void HideCloseButton(bool hide);
    void PopulateRoot();

    /// With the progress window. A file that fails doesn't stop the others; aborted tells of a cancel.
    ZemRes DownloadFiles(const QStringList &remotePaths, const QString &dstFolder, bool keepHierarchy,
                         bool &aborted);
    ZemRes DownloadFile(const QString &remotePath, const QString &dstFolder, bool keepHierarchy,
                        bool &aborted)
    {
        return DownloadFiles({remotePath}, dstFolder, keepHierarchy, aborted);
    }
    void AbortDownload();
    /// Stops at the first failure.
    ZemRes DeleteFiles(const QStringList &remotePaths);

signals:
    void CloseRequest();
    /// While a transfer runs, other commands would have to wait behind it.
    void Busy(bool busy);

protected:
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    QHBoxLayout *ButtonRow();
    void setBusy(bool busy);
    /// With the spinner. Nothing while another listing waits, which holds on to items of the tree.
    void WhileListing(const std::function<void()> &list);
    /// Lists the folder unless it has children, and so the levels below it.
    void GetFiles(VtRfmFileItem *folder, int levelsBelow = 0);
    void WarnOfListing(const QString &folder, const ZemRes &result);
    /// Lists the ticked folders that look empty once more: their listing may have failed. Whether all are
    /// known now.
    bool ListTicked();
    void ListTickedBelow(VtRfmFileItem *folder);

    QStringList Selection(bool filesOnly) const;
    bool Confirmed(const QString &title, const QString &description, const QStringList &paths);
    /// Whether every selected file is here now.
    bool CopySelection();
    void Move();
    void DeleteTicked();
    bool SurelyHoldsNoFile(const QString &folder);
    void RemoveFromTree(const QString &path);

    FileCommands files;
    VtRfmFileItem root{VtRfmFileItem::Folder, "ROOT"};
    VtRfmFileItemModel model{&root,
                             [this](VtRfmFileItem *folder) { WhileListing([&] { GetFiles(folder); }); }};
    QTreeView *treeView;
    CircularProgressIndicator *progress_widget;
    QPushButton *close_pushButton = nullptr;
    QList<QWidget *> controls; // disabled during a transfer
    bool listing = false;
    bool listingFailed = false; // until the user is told, no other folder is asked for
    bool cancelled = false;
};

/// The browser in a window of its own, whose title names the appliance.
class RemoteFileBrowserDialog : public QDialog
{
    Q_OBJECT

public:
    RemoteFileBrowserDialog(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent = nullptr);
};
