#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "foundation/logging/zem_log.h"

#include <QDialog>
#include <stop_token>

class AdminPage;
class QListWidget;
class QStackedWidget;
class SystemUpdateWidget;

/// The window in which an administrator manages one appliance. Closing it logs the administrator out.
class AdminPanel : public QDialog
{
    Q_OBJECT

public:
    /// The token ends a system update when the program ends.
    AdminPanel(const VtCmdEmit &send, VtCfgLink *link, std::stop_token shutDown, QWidget *parent = nullptr);

    /// Every way to close the window leads here. It stays where a system update shall go on.
    void reject() override;

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    void MakePageList(const VtCmdEmit &send, VtCfgLink *link, std::stop_token shutDown);
    void AddPage(const QString &text, AdminPage *page);

    QListWidget *listWidget;
    QStackedWidget *pages;
    SystemUpdateWidget *systemUpdate;
};
