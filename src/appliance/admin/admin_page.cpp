#include "appliance/admin/admin_page.h"

#include "foundation/widgets/look.h"

#include <QLabel>
#include <QShowEvent>
#include <QVBoxLayout>

AdminPage::AdminPage(const char *name, const QString &title, const VtCmdEmit &send, VtCfgLink *link,
                     QWidget *parent)
    : QWidget(parent), send(send), link(link), rows(new QVBoxLayout(this))
{
    setObjectName(name);
    auto *label = PageTitle(title, this);
    label->setAlignment(Qt::AlignCenter);
    rows->setContentsMargins({});
    rows->addWidget(label);
}

QHBoxLayout *AdminPage::AddRow()
{
    auto *row = new QHBoxLayout;
    rows->addLayout(row);
    return row;
}

void AdminPage::AddBody(QWidget *body) { rows->addWidget(body, 1); }

void AdminPage::showEvent(QShowEvent *event)
{
    // Later, so that the page is there while it waits for the appliance.
    if (!event->spontaneous())
        QMetaObject::invokeMethod(this, &AdminPage::Refresh, Qt::QueuedConnection);
}

void AdminPage::hideEvent(QHideEvent *event)
{
    if (!event->spontaneous())
        Leave();
}
