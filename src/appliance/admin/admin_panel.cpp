#include "appliance/admin/admin_panel.h"

#include "appliance/admin/admin_vantel_log_browser.h"
#include "appliance/admin/admin_vantel_sessions_widget.h"
#include "appliance/admin/disk_usage_widget.h"
#include "appliance/admin/network_interfaces.h"
#include "appliance/admin/system_update_widget.h"
#include "appliance/admin/user_accounts_ui.h"
#include "appliance/connection/link_commands.h"
#include "appliance/form_parts.h"
#include "appliance/remotefiles/remote_file_browser_ui.h"

#include <QKeyEvent>
#include <QListWidget>
#include <QStackedWidget>

namespace
{

class AdminRemoteFileBrowser : public AdminPage
{
public:
    AdminRemoteFileBrowser(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent)
        : AdminPage("AdminRemoteFileBrowser", tr("Remote File Browser"), send, link, parent)
    {
        auto *browser = Named(new RemoteFileBrowserUi(send, link, this), "widget");
        browser->HideCloseButton(true);
        AddBody(browser);
        connect(browser, &RemoteFileBrowserUi::Busy, this, &AdminPage::Busy);
    }
};

} // namespace

AdminPanel::AdminPanel(const VtCmdEmit &send, VtCfgLink *link, std::stop_token shutDown, QWidget *parent)
    : QDialog(parent, Qt::Window | Qt::WindowMaximizeButtonHint | Qt::WindowCloseButtonHint),
      listWidget(Named(new QListWidget(this), "listWidget")), pages(new QStackedWidget(this))
{
    setObjectName("AdminPanel");
    setWindowTitle(tr("Administration Panel"));
    MakePageList(send, link, shutDown);
    auto *body = new QHBoxLayout;
    body->setSpacing(12);
    body->addWidget(listWidget);
    body->addWidget(pages, 1);
    auto *buttons = new QHBoxLayout;
    buttons->addStretch();
    AddButton(buttons, this, "close_pushButton", tr("Close"), [this] { close(); });
    auto *rows = new QVBoxLayout(this);
    rows->addLayout(body, 1);
    rows->addLayout(buttons);
    ResizeWithinScreen(*this, {1192, 691});

    connect(listWidget, &QListWidget::currentRowChanged, pages, &QStackedWidget::setCurrentIndex);
    connect(this, &QDialog::finished, this, [send, link] {
        send(LinkCommand(link, ZemCmd::QueueThread, &VtCmdVantelConnection::setDisconnectUser));
    });
}

void AdminPanel::MakePageList(const VtCmdEmit &send, VtCfgLink *link, std::stop_token shutDown)
{
    systemUpdate = new SystemUpdateWidget(send, link, shutDown, this);
    AddPage(tr("Remote Files"), new AdminRemoteFileBrowser(send, link, this));
    AddPage(tr("Sessions"), new AdminVantelSessionsWidget(send, link, this));
    AddPage(tr("Users"), new UserAccountsUi(send, link, this));
    AddPage(tr("Disk Usage"), new DiskUsageWidget(send, link, this));
    AddPage(tr("Log Files"), new AdminVantelLogBrowser(send, link, this));
    AddPage(tr("Network Interfaces"), new NetworkInterfaces(send, link, this));
    AddPage(tr("System Update"), systemUpdate);
    // For good: the update logs the administrator out.
    connect(systemUpdate, &SystemUpdateWidget::PreSystemUpdate, this,
            [this] { listWidget->setEnabled(false); });

    listWidget->setFixedWidth(qMax(100, listWidget->sizeHintForColumn(0) + 25));
    listWidget->setCurrentRow(0);
}

void AdminPanel::AddPage(const QString &text, AdminPage *page)
{
    (new QListWidgetItem(text, listWidget))->setSizeHint(fontMetrics().size(0, text) + QSize(12, 14));
    pages->addWidget(page);
    connect(page, &AdminPage::Log, this, &AdminPanel::Log);
    connect(page, &AdminPage::Busy, listWidget, &QWidget::setDisabled);
}

void AdminPanel::reject()
{
    if (systemUpdate->MayClose())
        QDialog::reject();
}

void AdminPanel::keyPressEvent(QKeyEvent *event)
{
    if (event->key() != Qt::Key_Escape)
        QDialog::keyPressEvent(event);
}
