#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "foundation/logging/zem_log.h"

#include <QWidget>

class QHBoxLayout;
class QVBoxLayout;

/// A page of the administration panel, under its title. The link is the administrator's login.
class AdminPage : public QWidget
{
    Q_OBJECT

public:
    AdminPage(const char *name, const QString &title, const VtCmdEmit &send, VtCfgLink *link,
              QWidget *parent);

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);
    /// The page takes user input while it waits for the appliance: no other page may be chosen meanwhile.
    void Busy(bool busy);

protected:
    /// Each time the page has come into view.
    virtual void Refresh() {}
    /// The page leaves the view, or the panel is closed.
    virtual void Leave() {}

    QHBoxLayout *AddRow();
    /// Takes the rest of the page.
    void AddBody(QWidget *body);

    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;

    const VtCmdEmit send;
    VtCfgLink *const link;

private:
    QVBoxLayout *rows;
};
