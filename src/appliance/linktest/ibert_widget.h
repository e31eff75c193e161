#pragma once

#include "appliance/linktest/eye_scan_control.h"
#include "appliance/linktest/test_requests.h"
#include "foundation/logging/zem_log.h"

#include <QTimer>
#include <QWidget>

class VtCfgSession;
class ZemTableWidget;

/// The bit error test of a link: a table with a row for the link and one for each of its channels, from which
/// the eye scans are started too. The test starts when the table first shows.
class IbertWidget : public QWidget
{
    Q_OBJECT

public:
    enum Column {
        Name,
        Locked,
        Bits,
        Errors,
        Ber,
        BerReset,
        PrbsType,
        InjectError,
        EyeScan,
        Resolution,
        Dfe,
        TxReset,
        RxReset,
        TxDiffCtrl,
        SwapPolarity
    };

    explicit IbertWidget(const VtCmdEmit &send, QWidget *parent = nullptr);
    ~IbertWidget() override;

    void setCfgLink(VtCfgLink *link) { requests.setCfgLink(link); }
    void setCfgSession(const VtCfgSession *value) { session = value; }
    /// In millivolts. Both before the lanes.
    void setTxDiffCtrlValues(const QList<quint32> &values) { txDiffCtrlValues = values; }
    void setTxDiffCtrlDefault(quint32 value) { txDiffCtrlDefault = value; }
    void setUsedLanes(const QList<quint8> &lanes);

    /// Ends the scans and the test, and frees the session.
    void Stop();

    QSize sizeHint() const override;

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);

    /// The channel is the place of its lane in the list. Sizes and values name the lane.
    void setRunning(int channel, bool running);
    void SetEyeScanSize(const VsEyeScanReply::Config &size);
    void SetEyeScanValue(const VsEyeScanValue::Value &value, bool last);
    /// Whether any scan runs.
    void EyeScanRunning(bool running);

protected:
    void showEvent(QShowEvent *event) override;

private:
    void AddButtons(int row);
    void AddChannelRow(quint8 lane);
    void AddSelector(int row, Column column, const QStringList &texts, int current = 0);
    int Selection(int channel, Column column) const;
    /// All for the link's row.
    QList<int> ChannelsOf(int row) const;

    /// What the row's selectors show, and the event that the button in this column stands for.
    QList<VsIbertConfig> MakeVsIbertConfigs(int row, Column pressed = Name) const;
    void SendIbertConfig(int row, Column pressed);
    /// In a box, with the reason.
    void Report(const ZemRes &failure, const QString &outcome);
    void RunStartup();
    void PollIbert();
    void ShowStandstill(const QString &why);
    void UpdateIbert(int channel, const VsIbertChannelState &state);

    void EyeScanClicked(int row);
    void ShowEyeScan(quint32 lane, bool running);

    ZemTableWidget *table;
    const VtCfgSession *session = nullptr;
    QList<quint32> txDiffCtrlValues;
    quint32 txDiffCtrlDefault = 0;
    QList<quint8> usedLanes;
    bool started = false;
    int failedPolls = 0;         // in a row
    bool standstillTold = false; // in a box: a loss shows itself in more than one way
    bool polling = false;        // a read is under way
    QTimer pollTimer;
    TestRequests requests;
    EyeScanControl eyeScans{requests};
};
