#pragma once

#include "appliance/connection/appliance_watch.h"
#include "applianceclient/commands/vt_cmd.h"
#include "capturetypes/capture_target.h"

#include <QTimer>
#include <QWidget>

class CircularProgressIndicator;
class QCheckBox;
class QHBoxLayout;
class QLabel;
class QPushButton;
class SessionTables;
class VtCfgSession;
class ZemTableWidget;

/// The panel in which the user finds an appliance, logs in and takes a session.
///
/// It draws the client's records and changes them by commands. While it is hidden it asks nothing of the
/// network.
class VantelConnectionUi : public QWidget
{
    Q_OBJECT

public:
    explicit VantelConnectionUi(VantelClient &client, QWidget *parent = nullptr);

    /// Begins a run, for this project.
    void setDefaultZpfFile(const QString &path);
    /// See VantelConnection. Without it nobody is asked.
    void setMayLeaveSession(const std::function<bool(const CaptureFilter &captures)> &value)
    {
        mayLeaveSession = value;
    }
    /// Whether in this run a session was taken up again, with the captures that it holds.
    bool getSessionReconnected() const { return sessionReconnected; }

    /// Takes the commands that ask for a redraw.
    void Handle(ZemCmd *cmd);
    /// Hands the command over to the engine, unless it would end what nobody wants to end.
    void SendFromMenu(VtCmd *command);

protected:
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    void BuildForm();
    QHBoxLayout *DetectionRow();

    void FollowVantels();
    void UpdateVantelState();
    void Detect();
    void ShowScanState();
    void Redraw();
    void SetVantelTableItem(int row, const VtCfgLink &link);
    void ShowInitState(const VtCfgLink *link);
    void SelectLink(VtCfgLink *link);
    void SelectConnectedVantel();
    void ShowVantelMenu(VtCfgLink *link);
    bool MayClose(const VtCfgSession &session);
    bool MaySend(const VtCmd &command);

    VantelClient &client;
    std::function<bool(const CaptureFilter &captures)> mayLeaveSession;
    ApplianceWatch watch;
    QTimer updateStateTimer;
    QList<VtCfgLink *> displayedLinks; // by row
    VtCfgLink *selectedLink = nullptr;
    bool requestScanForVantels = false;
    bool sessionReconnected = false;

    CircularProgressIndicator *circularProgress_widget;
    QLabel *scanNetworkState_label;
    QCheckBox *autoDetectVantels_checkBox;
    QCheckBox *onlyShowAccessibleVantels_checkBox;
    QPushButton *detectVantels_pushButton;
    ZemTableWidget *vantels_tableWidget;
    SessionTables *sessionTables;
};
