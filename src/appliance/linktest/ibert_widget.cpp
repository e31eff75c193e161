#include "appliance/linktest/ibert_widget.h"

#include "appliance/issue_cmd.h"
#include "appliance/row_table.h"
#include "applianceclient/records/vt_cfg_session.h"
#include "foundation/widgets/start_stop_button.h"

#include <QCheckBox>
#include <QComboBox>
#include <QHBoxLayout>
#include <QScrollBar>

namespace
{

constexpr int linkRow = 0;
constexpr int leftAligned = Qt::AlignLeft | Qt::AlignVCenter;
enum SwapBit { SwapTx = 1, SwapRx = 2 }; // of the index of the selector

} // namespace

IbertWidget::IbertWidget(const VtCmdEmit &send, QWidget *parent) : QWidget(parent), requests(send)
{
    setObjectName("IbertWidget");
    table = RowTable(this, "tableWidget",
                     {{tr("Name"), 82},
                      {tr("Locked"), 50},
                      {tr("Bits"), 90},
                      {tr("Errors"), 90},
                      {tr("BER"), 90},
                      {tr("BER Reset"), 60},
                      {tr("PRBS Type"), 120},
                      {tr("Inject Error"), 60},
                      {tr("Eye Scan"), 60},
                      {tr("Resolution"), 60},
                      {tr("DFE"), 50, true},
                      {tr("Tx Reset"), 60},
                      {tr("Rx Reset"), 60},
                      {tr("TxDiffCtrl"), 88, true},
                      {tr("Swap Polarity"), 114, true}});
    table->setSelectionMode(QAbstractItemView::NoSelection);
    table->setFocusPolicy(Qt::NoFocus);
    table->setTabKeyNavigation(false); // or a button that gets disabled leaves a mark in the next cell
    table->setRowCount(1);
    table->SetText(linkRow, Name, tr("Link"), leftAligned);
    AddButtons(linkRow);
    auto *rows = new QVBoxLayout(this);
    rows->setContentsMargins({});
    rows->addWidget(table);

    connect(&pollTimer, &QTimer::timeout, this, &IbertWidget::PollIbert);
    connect(&eyeScans, &EyeScanControl::StartFailed, this,
            [this](const ZemRes &result) { Report(result, tr("Failed to start the eye scan.")); });
    connect(&eyeScans, &EyeScanControl::RunningChanged, this, &IbertWidget::ShowEyeScan);
    connect(&eyeScans, &EyeScanControl::SetEyeScanSize, this, &IbertWidget::SetEyeScanSize);
    connect(&eyeScans, &EyeScanControl::SetEyeScanValue, this, &IbertWidget::SetEyeScanValue);
}

IbertWidget::~IbertWidget() { Stop(); }

QSize IbertWidget::sizeHint() const
{
    return {table->horizontalHeader()->length(),
            table->horizontalHeader()->sizeHint().height() + table->verticalHeader()->length() +
                table->horizontalScrollBar()->sizeHint().height() + 2 * table->frameWidth()};
}

void IbertWidget::setUsedLanes(const QList<quint8> &lanes)
{
    for (const quint8 lane : lanes)
        AddChannelRow(lane);
    updateGeometry();
}

void IbertWidget::AddButtons(int row)
{
    for (const Column column : {BerReset, InjectError, EyeScan, TxReset, RxReset}) {
        const QString text = column == EyeScan       ? tr("Start")
                             : column == InjectError ? tr("Inject")
                                                     : tr("Reset");
        QPushButton *button =
            column == EyeScan ? new StartStopButton(text, table) : new QPushButton(text, table);
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this,
                [=, this] { column == EyeScan ? EyeScanClicked(row) : SendIbertConfig(row, column); });
        table->setCellWidget(row, column, button);
    }
}

void IbertWidget::AddChannelRow(quint8 lane)
{
    usedLanes += lane;
    const int row = table->rowCount();
    table->insertRow(row);
    table->SetText(row, Name, tr("   Channel %1").arg(lane + 1), leftAligned);
    SetLamp(*table, row, Locked, Lamp::Red);
    for (const Column column : {Bits, Errors, Ber})
        table->SetText(row, column, "-");
    AddButtons(row);

    AddSelector(row, PrbsType,
                {tr("PRBS 7-bit"), tr("PRBS 9-bit"), tr("PRBS 15-bit"), tr("PRBS 23-bit"), tr("PRBS 31-bit"),
                 tr("PRBS Square 2"), tr("PRBS Square N")});
    AddSelector(row, Resolution, {tr("Low"), tr("High")});
    AddSelector(row, SwapPolarity, {tr("No swap"), tr("Swap Tx"), tr("Swap Rx"), tr("Swap Tx & Rx")});
    QStringList swings;
    for (const quint32 millivolts : std::as_const(txDiffCtrlValues))
        swings += tr("%1 mV").arg(millivolts);
    AddSelector(row, TxDiffCtrl, swings, qMax(0, int(txDiffCtrlValues.indexOf(txDiffCtrlDefault))));

    auto *cell = new QWidget(table);
    cell->setObjectName("table_cell");
    auto *dfe = new QCheckBox(cell);
    dfe->setChecked(true);
    dfe->setEnabled(false);
    auto *centred = new QHBoxLayout(cell);
    centred->setContentsMargins({});
    centred->addWidget(dfe, 0, Qt::AlignCenter);
    table->setCellWidget(row, Dfe, cell);
}

void IbertWidget::AddSelector(int row, Column column, const QStringList &texts, int current)
{
    auto *selector = new QComboBox(table);
    selector->addItems(texts);
    selector->setCurrentIndex(current);
    if (column != Resolution) // that is read when a scan starts
        connect(selector, &QComboBox::currentIndexChanged, this, [=, this] { SendIbertConfig(row, column); });
    table->setCellWidget(row, column, selector);
}

int IbertWidget::Selection(int channel, Column column) const
{
    return static_cast<QComboBox *>(table->cellWidget(channel + 1, column))->currentIndex();
}

QList<int> IbertWidget::ChannelsOf(int row) const
{
    QList<int> channels;
    for (int channel = 0; channel < usedLanes.size(); ++channel)
        if (row == linkRow || row == channel + 1)
            channels += channel;
    return channels;
}

QList<VsIbertConfig> IbertWidget::MakeVsIbertConfigs(int row, Column pressed) const
{
    QList<VsIbertConfig> configs;
    for (const int channel : ChannelsOf(row)) {
        VsIbertConfig &config = configs.emplace_back();
        config.setChId(quint32(channel));
        config.setPrbsType(VsIbertConfig::PrbsType(Selection(channel, PrbsType)));
        config.setTxDiffCtrl(txDiffCtrlValues.value(Selection(channel, TxDiffCtrl)));
        config.setDfeEnable(true);
        config.setTxInvPolarity(Selection(channel, SwapPolarity) & SwapTx);
        config.setRxInvPolarity(Selection(channel, SwapPolarity) & SwapRx);
        config.setResetStats(pressed == BerReset);
        config.setTxReset(pressed == TxReset);
        config.setRxReset(pressed == RxReset);
        config.setTxInjectError(pressed == InjectError);
    }
    return configs;
}

void IbertWidget::SendIbertConfig(int row, Column pressed)
{
    requests.Start(
        [this, configs = MakeVsIbertConfigs(row, pressed)] { return requests.SendIbertConfig(configs); },
        [this](const ZemRes &result) {
            if (result.HasError())
                Report(result, tr("Failed to configure IBERT."));
            else if (pollTimer.isActive())
                PollIbert(); // the user waits for the effect
        });
}

void IbertWidget::Report(const ZemRes &failure, const QString &outcome)
{
    emit Log(outcome, ZemLog::Error, false);
    WarnIfFailed(this, failure, outcome);
}

void IbertWidget::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    if (!std::exchange(started, true))
        RunStartup();
}

void IbertWidget::RunStartup()
{
    const auto job = [this, plain = MakeVsIbertConfigs(linkRow),
                      reset = MakeVsIbertConfigs(linkRow, BerReset)] {
        ZemRes result = requests.SendIbertConfig(plain);
        if (!result.HasError())
            result += requests.StartStopIbert(true, int(plain.size()));
        if (!result.HasError())
            result += requests.SendIbertConfig(reset);
        return result;
    };
    requests.Start(job, [this](const ZemRes &result) {
        if (result.HasError())
            return Report(result, tr("Failed to start IBERT."));
        pollTimer.start(std::chrono::seconds(1));
        PollIbert();
    });
}

void IbertWidget::PollIbert()
{
    if (!requests.SessionHeld()) {
        pollTimer.stop();
        return ShowStandstill(tr("IBERT has stopped: the session is no longer connected."));
    }
    if (std::exchange(polling, true))
        return;
    const auto state = std::make_shared<VsIbertState>();
    requests.Start([this, state] { return requests.ReadIbertState(*state); },
                   [this, state](const ZemRes &result) {
                       polling = false;
                       for (int i = 0; i < state->StatesCount() && i < usedLanes.size(); ++i)
                           UpdateIbert(i, *state->StateAt(i));
                       failedPolls = result.HasError() ? failedPolls + 1 : 0;
                       standstillTold &= result.HasError();
                       if (failedPolls == 2 &&
                           requests.SessionHeld()) // the first may be that of a lost session
                           ShowStandstill(tr("The Vantel doesn't tell the state of IBERT."));
                   });
}

/// The figures would stand there as if the test went on.
void IbertWidget::ShowStandstill(const QString &why)
{
    for (int channel = 0; channel < usedLanes.size(); ++channel)
        SetLamp(*table, channel + 1, Locked, Lamp::Red);
    emit Log(why, ZemLog::Error, !std::exchange(standstillTold, true));
}

void IbertWidget::UpdateIbert(int channel, const VsIbertChannelState &state)
{
    SetLamp(*table, channel + 1, Locked, GreenIf(state.getLocked()));
    table->SetText(channel + 1, Bits, QString::number(state.getBits()));
    table->SetText(channel + 1, Errors, QString::number(state.getErrors()));
    table->SetText(channel + 1, Ber, QString::number(state.getBitErrorRate()));
}

void IbertWidget::EyeScanClicked(int row)
{
    const QList<int> channels = ChannelsOf(row);
    const bool start = channels.isEmpty() || !eyeScans.Running(usedLanes[channels.first()]);
    EyeScanControl::Lanes lanes;
    for (const int channel : channels)
        lanes.append({usedLanes[channel], start ? Selection(channel, Resolution) : 0});
    if (start)
        eyeScans.Start(lanes);
    else
        eyeScans.Stop(lanes);
}

void IbertWidget::ShowEyeScan(quint32 lane, bool running)
{
    const auto button = [this](int row) {
        return static_cast<QPushButton *>(table->cellWidget(row, EyeScan));
    };
    const QString text = running ? tr("Stop") : tr("Start");
    bool allAgree = true;
    for (int channel = 0; channel < usedLanes.size(); ++channel) {
        allAgree &= eyeScans.Running(usedLanes[channel]) == running;
        if (usedLanes[channel] == lane) {
            button(channel + 1)->setText(text);
            emit setRunning(channel, running);
        }
    }
    if (!allAgree && window()->focusWidget() == button(linkRow))
        setFocus(); // or the button behind it gets the next key, and resets the transceivers
    button(linkRow)->setEnabled(allAgree);
    if (allAgree)
        button(linkRow)->setText(text);
    emit EyeScanRunning(running || !allAgree);
}

void IbertWidget::Stop()
{
    pollTimer.stop();
    requests.Finish([this, scanning = eyeScans.Abandon()] {
        if (!scanning.isEmpty() && requests.SessionHeld())
            requests.SendStartStopEyeScan(false, scanning);
        if (requests.SessionHeld())
            requests.StartStopIbert(false, int(usedLanes.size()));
        return session && requests.SessionHeld() ? requests.DisconnectSession(session->getUuid()) : ZemRes();
    });
}
