// The link page's lanes in both directions, and its I2C pins.
#include "foundation/widgets/look.h"
#include "insertion/link/link_cfg.h"

#include "config/link/cfg_db_link_settings.h"
#include "foundation/widgets/zem_msg_box.h"
#include "insertion/link/link_form.h"

namespace
{
constexpr int laneCount = CfgDBTransceiverLink::laneCount;
constexpr quint32 lowestStandardWithoutShifter = 3; // LVCMOS25

QString MaskOf(const CfgDBTransceiverLink &direction)
{
    QString mask;
    for (const bool on : direction.TransceiverEnable())
        mask.prepend(on ? '1' : '0');
    return mask;
}

void ShowDirection(const LinkForm::Direction &widgets, const CfgDBTransceiverLink &direction,
                   const AdvancedTransceiverSettings &swings, const QStringList &pins)
{
    const QList<int> values = swings.GetTxDiffCtrlValues();
    QStringList items;
    for (const int value : values)
        items += LinkCfg::tr(value == swings.TxDiffCtrlDefault() ? "%1 mV (default)" : "%1 mV").arg(value);
    widgets.mgtType->setText(direction.MgtType());
    widgets.swingTitle->setVisible(swings.Enabled());
    for (int lane = 0; lane < laneCount; ++lane) {
        const PinRow &row = widgets.lanes[lane];
        row.Show(pins[lane], direction.TransceiverEnable(lane));
        ShowItems(row.swing, items, values.indexOf(swings.GetTxDiffCtrl(lane)));
        row.swing->setVisible(swings.Enabled());
    }
}

void StoreSwing(AdvancedTransceiverSettings &swings, int lane, int index)
{
    swings.SetTxDiffCtrl(lane, swings.GetTxDiffCtrlValues().value(index));
}

/// Red when the text is none of the selector's pins. In a Versal design the wires don't go to package pins.
void MarkPin(QComboBox *selector, const CfgDBFpgaType &fpga)
{
    const bool isPin = FindItem(selector, selector->currentText()) >= 0;
    ShowAsWrong(selector, selector->isEnabled() && !isPin && !fpga.IsVersal());
}

/// So that the list opens where the typed text leads.
void FindFirstLeftMatching(QComboBox *selector, const QString &typed)
{
    for (qsizetype length = typed.size(); length > 0; --length) {
        const int index =
            selector->findText(typed.left(length), Qt::MatchStartsWith | Qt::MatchCaseSensitive);
        if (index < 0)
            continue;
        const QSignalBlocker quiet(selector);
        const int cursor = selector->lineEdit()->cursorPosition();
        selector->setCurrentIndex(index);
        selector->setEditText(typed);
        selector->lineEdit()->setCursorPosition(cursor);
        return;
    }
}
} // namespace

void LinkCfg::ConnectLanes()
{
    OnChoice(form->bank,
             [this](int) { link->UpstreamSettings()->SetTransceiverBank(GetUpTransceiverBank()); });
    OnChoice(form->vio,
             [this](int index) { link->UpstreamSettings()->AdvancedSettings()->setInsertVio(index == 0); });
    OnChoice(form->equalization, [this](int index) { link->DownstreamSettings()->SetEqualization(index); });
    for (int lane = 0; lane < laneCount; ++lane) {
        connect(form->up.lanes[lane].used, &QCheckBox::clicked, this, [this, lane](bool on) {
            Change([&] { link->UpstreamSettings()->SetTransceiverEnable(lane, on); });
            CheckMgtTxRxMatch(true);
        });
        connect(form->down.lanes[lane].used, &QCheckBox::clicked, this, [this, lane] {
            SetMGTRx(lane);
            CheckMgtTxRxMatch(false);
        });
        OnChoice(form->up.lanes[lane].swing, [this, lane](int index) {
            StoreSwing(*link->UpstreamSettings()->AdvancedSettings(), lane, index);
        });
        OnChoice(form->down.lanes[lane].swing, [this, lane](int index) {
            StoreSwing(*link->DownstreamSettings()->AdvancedSettings(), lane, index);
        });
    }
}

void LinkCfg::ConnectI2c()
{
    using Downstream = CfgDBLinkSettingsDownstream;
    const auto connectWire = [this](const LinkForm::I2cWire &wire, auto setPin, auto setStandard) {
        connect(wire.pin, &QComboBox::editTextChanged, this,
                [this, pin = wire.pin, setPin](const QString text) {
                    if (showing || !link)
                        return;
                    FindFirstLeftMatching(pin, text);
                    MarkPin(pin, *link->FpgaType());
                    (link->DownstreamSettings()->*setPin)(text); // a run refuses what is no pin
                });
        OnChoice(wire.standard,
                 [this, setStandard](int index) { (link->DownstreamSettings()->*setStandard)(index); });
    };
    connectWire(form->scl, &Downstream::SetSclPin, &Downstream::SetSclType);
    connectWire(form->sda, &Downstream::SetSdaPin, &Downstream::SetSdaType);
}

void LinkCfg::ShowLanes()
{
    const CfgDBLinkSettingsUpstream &up = *link->UpstreamSettings();
    const CfgDBLinkSettingsDownstream &down = *link->DownstreamSettings();
    ShowItems(form->bank, offer.banks, offer.banks.indexOf(up.TransceiverBank()));
    ShowDirection(form->up, up, *up.AdvancedSettings(), offer.transmitPins);
    form->vio->setCurrentIndex(up.AdvancedSettings()->getInsertVio() ? 0 : 1);
    form->vio->setVisible(up.AdvancedSettings()->Enabled());
    form->vioLabel->setVisible(up.AdvancedSettings()->Enabled());

    form->downstreamKind->setCurrentIndex(down.LinkType() == CfgDBLinkSettingsDownstream::I2CLink ? 0 : 1);
    form->downstreamBank->setText(down.TransceiverBank());
    ShowDirection(form->down, down, *down.AdvancedSettings(), offer.receivePins);
    form->equalization->setCurrentIndex(int(down.Equalization()));
    form->downstreamRateGroup->setEnabled(offer.HasTransceivers() && down.SymLink() &&
                                          GetConnectorType() == CfgDBConnector::Sfp);
}

void LinkCfg::ShowI2c()
{
    if (std::exchange(i2cPinsOf, offer.part) != offer.part) {
        const QStringList pins = offer.part ? OrdinaryPins(*offer.part) : QStringList();
        ShowItems(form->scl.pin, pins, 0);
        ShowItems(form->sda.pin, pins, 0);
    }
    const auto show = [this](const LinkForm::I2cWire &wire, const QString &pin, quint32 standard) {
        wire.pin->setCurrentIndex(std::max(0, wire.pin->findText(pin)));
        wire.pin->setEditText(pin);
        MarkPin(wire.pin, *link->FpgaType());
        wire.standard->setCurrentIndex(int(standard));
    };
    const CfgDBLinkSettingsDownstream &down = *link->DownstreamSettings();
    show(form->scl, down.SclPin(), down.SclType());
    show(form->sda, down.SdaPin(), down.SdaType());
    form->voltageWarning->setVisible(std::min(down.SclType(), down.SdaType()) < lowestStandardWithoutShifter);
}

int LinkCfg::GetConnectorType() const { return int(link->Connector()->Type()); }

bool LinkCfg::SetConnectorType(int type)
{
    if (!offer.part || type < 0 || type > int(CfgDBConnector::Sfp))
        return false;
    Change([&] {
        link->DownstreamSettings()->SetLinkType(type == CfgDBConnector::Sfp
                                                    ? CfgDBLinkSettingsDownstream::TransceiverLink
                                                    : CfgDBLinkSettingsDownstream::I2CLink);
    });
    return true;
}

QString LinkCfg::GetUpTransceiverBank() const { return form->bank->currentText(); }
bool LinkCfg::SetUpTransceiverBank(const QString &bank) { return ChooseItem(form->bank, bank); }

QString LinkCfg::GetUpTransceiverLanes() const { return MaskOf(*link->UpstreamSettings()); }

bool LinkCfg::SetUpTransceiverLanes(const QString &mask)
{
    const std::optional<quint32> lanes = MaskBits(mask);
    if (!lanes || *lanes >> laneCount != 0 || !offer.HasTransceivers())
        return false;
    Change([&] {
        for (int lane = 0; lane < laneCount; ++lane)
            link->UpstreamSettings()->SetTransceiverEnable(lane, *lanes >> lane & 1);
    });
    return true;
}

QString LinkCfg::GetDnTransceiverLane() const { return MaskOf(*link->DownstreamSettings()); }

bool LinkCfg::SetDnTransceiverLane(const QString &mask)
{
    const int lane = OnlyBit(mask);
    if (offer.receivePins.value(lane).isEmpty())
        return false;
    SetMGTRx(lane);
    return true;
}

/// The only downstream lane from now on; none for -1.
void LinkCfg::SetMGTRx(int lane)
{
    Change([&] {
        for (int other = 0; other < laneCount; ++other)
            link->DownstreamSettings()->SetTransceiverEnable(other, other == lane);
    });
}

int LinkCfg::CheckMgtTxRxMatch(bool announce)
{
    const CfgDBLinkSettingsDownstream &down = *link->DownstreamSettings();
    const int lane = int(down.TransceiverEnable().indexOf(true));
    if (!offer.part || lane < 0 || link->UpstreamSettings()->TransceiverEnable(lane))
        return -1;
    SetMGTRx(-1);
    if (down.LinkType() == CfgDBLinkSettingsDownstream::TransceiverLink)
        ZemMsgBox::critical(
            this, tr("Downstream MGT Pin Selection Error"),
            tr("A downstream MGT pin can not be selected when the corresponding upstream MGT "
               "pin is not selected.\n\n") +
                (announce ? tr("The selected downstream MGT pin will now be disabled.\n") : "") +
                tr("Please select a different downstream MGT pin."));
    return lane;
}

void LinkCfg::GetDnI2CPins(QString &scl, QString &sda) const
{
    scl = form->scl.pin->currentText();
    sda = form->sda.pin->currentText();
}

bool LinkCfg::SetDnI2CPins(const QString &scl, const QString &sda)
{
    const int sclItem = FindItem(form->scl.pin, scl);
    const int sdaItem = FindItem(form->sda.pin, sda);
    if (sclItem < 0 || sdaItem < 0)
        return false;
    Change([&] {
        link->DownstreamSettings()->SetSclPin(form->scl.pin->itemText(sclItem));
        link->DownstreamSettings()->SetSdaPin(form->sda.pin->itemText(sdaItem));
    });
    return true;
}

void LinkCfg::GetDnI2CIoStandard(QString &scl, QString &sda) const
{
    scl = form->scl.standard->currentText();
    sda = form->sda.standard->currentText();
}

bool LinkCfg::SetDnI2CIoStandard(const QString &scl, const QString &sda)
{
    const int sclItem = FindItem(form->scl.standard, scl);
    const int sdaItem = FindItem(form->sda.standard, sda);
    if (sclItem < 0 || sdaItem < 0)
        return false;
    Change([&] {
        link->DownstreamSettings()->SetSclType(quint32(sclItem));
        link->DownstreamSettings()->SetSdaType(quint32(sdaItem));
    });
    return true;
}

unsigned LinkCfg::GetDnEqualization() const { return link->DownstreamSettings()->Equalization(); }

void LinkCfg::SetDnEqualization(unsigned mode)
{
    if (mode < unsigned(form->equalization->count()))
        form->equalization->setCurrentIndex(int(mode));
}
