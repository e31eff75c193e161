#include "app/dialogs/recent_cfg_file_dialog.h"

#include "foundation/widgets/dialog_buttons.h"

#include <QListWidget>
#include <QVBoxLayout>

RecentCfgFileDialog::RecentCfgFileDialog(QWidget *parent)
    : QDialog(parent), recentFiles(new QListWidget(this))
{
    setWindowTitle(tr("Recent Projects"));
    resize(600, 300);
    recentFiles->setObjectName("recentFiles_listWidget");
    connect(recentFiles, &QListWidget::itemDoubleClicked, this, &RecentCfgFileDialog::accept);

    auto *page = new QVBoxLayout(this);
    page->addWidget(recentFiles);
    page->addLayout(DialogButtons(this, "select_pushButton", tr("Select")));
    recentFiles->setFocus();
}

void RecentCfgFileDialog::SetFiles(const QStringList &paths)
{
    recentFiles->addItems(paths);
    recentFiles->setCurrentRow(0);
}

void RecentCfgFileDialog::accept()
{
    const QList<QListWidgetItem *> selected = recentFiles->selectedItems();
    if (!selected.isEmpty())
        selectedFile = selected.first()->text();
    QDialog::accept();
}
