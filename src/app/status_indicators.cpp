#include "app/status_indicators.h"

#include "foundation/widgets/icon_pixmap.h"

#include <QCoreApplication>
#include <QHBoxLayout>
#include <QIcon>
#include <QLabel>
#include <QPushButton>

static constexpr int iconSize = 16;

static void ShowPicture(QLabel *icon, const char *picture, const QString &toolTip)
{
    icon->setPixmap(IconPixmap(QString(":/images/Status/%1.png").arg(picture), iconSize));
    icon->setToolTip(toolTip);
}

static void ShowState(QLabel *icon, bool good, const QString &subject, const char *whenGood,
                      const char *otherwise)
{
    ShowPicture(icon, good ? "Good" : "NotGood", subject + (good ? whenGood : otherwise));
}

StatusIndicators::StatusIndicators(QWidget *parent) : QWidget(parent)
{
    setObjectName("StatusIndicators");
    auto *strip = new QHBoxLayout(this);
    strip->setContentsMargins(6, 0, 0, 0);

    const auto addLabel = [&](const char *name, const QString &text = {}) {
        auto *label = new QLabel(text, this);
        label->setObjectName(name);
        strip->addWidget(label);
        return label;
    };
    const auto addIcon = [&](const char *name) {
        QLabel *icon = addLabel(name);
        icon->setFixedSize(iconSize, iconSize);
        return icon;
    };
    const auto addSeparator = [&] {
        auto *line = new QFrame(this);
        line->setFrameStyle(QFrame::VLine | QFrame::Sunken);
        strip->addWidget(line);
    };

    // Kept up to date, but not shown: the strip is about the way to the debug core.
    platform_label = addLabel("platform_label");
    flow_label = addLabel("flow_label");
    vivado_label = addIcon("vivado_label");
    vantel_label = addIcon("vantel_label");
    for (QLabel *label : {platform_label, flow_label, vivado_label, vantel_label})
        label->hide();

    addLabel("", tr("Zembrel Ruvir detected"));
    ruvirDetected_label = addIcon("ruvirDetected_label");
    addSeparator();
    addLabel("", tr("Zembrel Ruvir used"));
    ruvirUsed_label = addIcon("ruvirUsed_label");
    addSeparator();
    addLabel("", tr("FPGA link"));
    fpgaLinkType_label = addLabel("fpgaLinkType_label");
    fpgaLink_label = addIcon("fpgaLink_label");
    reconnectFpga_pushButton = new QPushButton(tr("Reconnect FPGA"), this);
    reconnectFpga_pushButton->setObjectName("reconnectFpga_pushButton");
    connect(reconnectFpga_pushButton, &QPushButton::clicked, this, &StatusIndicators::ReconnectFpgaSlot);
    strip->addWidget(reconnectFpga_pushButton);
    addSeparator();
    addLabel("", tr("Valid IP"));
    validIp_label = addIcon("validIp_label");
    validIp_label->installEventFilter(this);

    SetTargetPlatform({});
    SetFlowType({});
    SetFpgaLink({});
    SetVivadoConnected(false, {}, false);
    SetVantelConnected(false);
    SetRuvirConnected(false);
    SetRuvirUsed(false);
    ShowFpgaReconnect(false);
}

void StatusIndicators::SetTargetPlatform(const QString &name)
{
    platform_label->setText(name.isEmpty() ? "Undefined" : name);
}

void StatusIndicators::SetFlowType(const QString &name)
{
    flow_label->setText(name.isEmpty() ? "Undefined" : name);
}

void StatusIndicators::SetVivadoConnected(bool connected, const QString &message, bool retrying)
{
    ShowPicture(vivado_label, connected ? "Good" : retrying ? "Error" : "NotGood", message);
}

void StatusIndicators::SetVantelConnected(bool connected)
{
    ShowState(vantel_label, connected, "Zembrel Vantel is ", "connected.", "disconnected.");
    if (!connected) {
        SetFpgaConnected(false);
        SetValidIp(false);
    }
}

void StatusIndicators::SetRuvirConnected(bool connected)
{
    ShowState(ruvirDetected_label, connected, "Zembrel Ruvir is ", "connected.", "disconnected.");
    if (!connected) {
        SetFpgaConnected(false);
        SetValidIp(false);
    }
}

void StatusIndicators::SetRuvirUsed(bool used)
{
    ShowState(ruvirUsed_label, used, "Zembrel Ruvir is ", "used.", "released.");
}

void StatusIndicators::SetFpgaConnected(bool connected)
{
    ShowState(fpgaLink_label, connected, "The link with Zembrel IP is ", "up.", "down.");
}

void StatusIndicators::SetFpgaLink(const QString &linkType)
{
    fpgaLinkType_label->setText(linkType.isEmpty() ? QString() : '(' + linkType + ')');
    fpgaLinkType_label->setVisible(!linkType.isEmpty());
}

void StatusIndicators::SetValidIp(bool valid)
{
    ipValid = valid;
    ShowState(validIp_label, valid, "The connected IP is ", "valid.", "not valid.");
}

bool StatusIndicators::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::ToolTip && ipRemark) {
        SetValidIp(ipValid);
        if (QString remark = ipRemark(); !remark.isEmpty()) // a line for each sentence: tips don't wrap them
            validIp_label->setToolTip(validIp_label->toolTip() + '\n' + remark.replace(". ", ".\n"));
    }
    return QWidget::eventFilter(watched, event);
}

void StatusIndicators::ShowFpgaReconnect(bool show)
{
    reconnectFpga_pushButton->setEnabled(show);
    reconnectFpga_pushButton->setVisible(show);
}

void StatusIndicators::ReconnectFpgaSlot()
{
    reconnectFpga_pushButton->setEnabled(false);
    emit ReconnectFpga();
}
