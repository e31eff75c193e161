#pragma once

#include <functional>
#include <QWidget>

class QLabel;
class QPushButton;

/// The strip in the status bar that shows, piece by piece, whether the way to the debug core is open.
class StatusIndicators : public QWidget
{
    Q_OBJECT

public:
    explicit StatusIndicators(QWidget *parent = nullptr);

    /// Gives what the tool tip of "Valid IP" goes on with. It is asked whenever the tip is about to show.
    void SetIpRemark(const std::function<QString()> &remark) { ipRemark = remark; }

public slots:
    void SetTargetPlatform(const QString &name);
    void SetFlowType(const QString &name);
    void SetVivadoConnected(bool connected, const QString &message, bool retrying);
    /// Without an appliance, or without a probe, there is no link to the debug core either.
    void SetVantelConnected(bool connected);
    void SetRuvirConnected(bool connected);
    void SetRuvirUsed(bool used);
    void SetFpgaConnected(bool connected);
    /// Describes the link of the open project.
    void SetFpgaLink(const QString &linkType);
    void SetValidIp(bool valid);
    /// Offers to take up a link that stays down.
    void ShowFpgaReconnect(bool show);

signals:
    void ReconnectFpga();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void ReconnectFpgaSlot();

    QLabel *platform_label;
    QLabel *flow_label;
    QLabel *vivado_label;
    QLabel *vantel_label;
    QLabel *ruvirDetected_label;
    QLabel *ruvirUsed_label;
    QLabel *fpgaLinkType_label;
    QLabel *fpgaLink_label;
    QPushButton *reconnectFpga_pushButton;
    QLabel *validIp_label;
    bool ipValid = false;
    std::function<QString()> ipRemark;
};
