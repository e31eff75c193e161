#pragma once

#include "appliance/admin/admin_page.h"

#include <stop_token>

class CircularProgressIndicator;
class QLineEdit;
class ZemLogWidget;

/// The page that sends a system update to the appliance, and shows what the appliance says to it.
class SystemUpdateWidget : public AdminPage
{
    Q_OBJECT

public:
    /// A running update is given up when the token asks for it, and when the page is closed.
    SystemUpdateWidget(const VtCmdEmit &send, VtCfgLink *link, std::stop_token shutDown,
                       QWidget *parent = nullptr);

    /// Asks the administrator while an update is under way.
    bool MayClose();

signals:
    /// The administrator is about to be logged out.
    void PreSystemUpdate();

private:
    void Leave() override { giveUp.request_stop(); }
    void SelectFile();
    /// Whether the file is an update package.
    bool ReadFileInfo(const QString &fileName);
    void StartRunUpdate();
    void RunUpdate(const QString &fileName);
    void Feedback(const QString &text, ZemLog::MessageType type);
    void SaveLog();

    enum class Phase { Idle, Sending, Installing };

    const std::stop_token shutDown;
    std::stop_source giveUp;
    Phase phase = Phase::Idle;
    QLineEdit *updateFile_lineEdit;
    CircularProgressIndicator *circularProgress_widget;
    ZemLogWidget *zemLog_plainTextEdit;
    QList<QWidget *> fileControls;
    QList<QWidget *> packageButtons; // they need a valid package
};
