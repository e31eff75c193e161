// The link page's reference clock, line rate and PLL.
#include "insertion/link/link_cfg.h"

#include "config/insertion/core_cell_name.h"
#include "config/main_app_cfg_db.h"
#include "fpga/catalogue/fpga_db.h"
#include "fpga/catalogue/frequency_units.h"
#include "insertion/link/link_form.h"
#include "vendortool/links/vivado_intf.h"
#include "vendortool/steps/ref_clock_sharing.h"

namespace
{
qsizetype IndexOfRate(const QList<double> &gigabits, quint64 rate)
{
    for (qsizetype index = 0; index < gigabits.size(); ++index) {
        if (Clocking::WholeBits(gigabits[index]) == rate)
            return index;
    }
    return -1;
}

/// The port that an insertion has made for this project's core, or the one of its Versal wrapper.
bool IsOwnPort(const QString &port, const CfgDBRunInsertion &run)
{
    const QString ownPort = run.IpInstanceName() + "_gt_RefClk_p";
    return port == ownPort || WithoutCoreIndex(port) == ownPort;
}

struct LogLine {
    QString text;
    LogMessage::Type type;
    bool msgBox;
};

QList<LogLine> CompareWithDesign(VivadoIntf &tool, const CfgDBLinkSettings &link,
                                 const CfgDBRunInsertion &run)
{
    QList<LogLine> lines;
    RefClockSharing sharing(&link, &run, FpgaDb::GetInstance(), &tool);
    QObject::connect(&sharing, &RefClockSharing::Log,
                     [&](const QString &text, LogMessage::Type type, bool msgBox) {
                         lines += {text, type, msgBox};
                     });
    const double hertz = link.RefClockSettings()->Frequency();
    const QString pin = sharing.RefClockPin();
    if (pin.isEmpty() || !(hertz > 0) || !tool.IsSynthesisOpen(true))
        return lines;

    QString port, clock, period;
    if (sharing.RefClockPortFromRefClockPin(pin, port) != 0 || port == "-")
        return lines;
    if (!IsOwnPort(port, run))
        lines += {LinkCfg::tr("\nReference clock pin %1 (%2) already used in target design.").arg(pin, port),
                  LogMessage::Info, false};
    if (sharing.RefClockBufFromRefClockPin(pin, clock) != 0 || clock.isEmpty() || clock == "-" ||
        sharing.RefClockPeriodFromRefClockBuf(clock, period) != 0)
        return lines;

    const double constrained = period.toDouble(); // in nanoseconds
    const double chosen = 1e9 / hertz;
    const auto withPeriods = [&](const char *text) {
        return LinkCfg::tr(text).arg(constrained, 0, 'f', 3).arg(chosen, 0, 'f', 3);
    };
    lines += {withPeriods("Detected clock period in timing constraint is %1ns, user defined reference "
                          "clock period is %2ns."),
              LogMessage::Info, false};
    if (std::abs(constrained * 1000 - chosen * 1000) > 1)
        lines += {withPeriods("Detected clock period in timing constraint is %1ns does not match the user "
                              "defined reference clock period of %2ns."),
                  LogMessage::Error, true};
    return lines;
}
} // namespace

void LinkCfg::ConnectClock()
{
    analysis.setSingleShot(true);
    connect(&analysis, &QTimer::timeout, this, &LinkCfg::AnalyseRefClockSource);

    OnChoice(form->clockBank, [this](int) {
        link->RefClockSettings()->SetTransceiverBank(GetClkTransceiverBank());
        analysis.start();
    });
    for (const quint32 input : {0, 1}) {
        connect(form->clockInputs[input].used, &QCheckBox::clicked, this, [this, input] {
            Change([&] { link->RefClockSettings()->SetRefClock(input); });
            analysis.start();
        });
    }
    const auto storeFrequency = [this](int index) {
        link->RefClockSettings()->SetFrequency(MHzStr2HzReal(form->frequency->itemText(index)));
    };
    OnChoice(form->frequency, storeFrequency);
    // The first item also shows for a frequency that isn't in the table; choosing it changes no index.
    connect(form->frequency, &QComboBox::activated, this,
            [this, storeFrequency](int index) { Change([&] { storeFrequency(index); }); });
    OnChoice(form->lineRate, [this](int index) {
        link->RefClockSettings()->SetLineRate(Clocking::WholeBits(offer.lineRates.value(index)));
    });
    OnChoice(form->pllType, [this](int index) { link->RefClockSettings()->SetXilPllType(index); });
}

void LinkCfg::ShowClock()
{
    const CfgDBLinkSettingsRefClock &clock = *link->RefClockSettings();
    ShowItems(form->clockBank, offer.clockBanks, offer.clockBanks.indexOf(clock.TransceiverBank()));
    for (const quint32 input : {0, 1})
        form->clockInputs[input].Show(offer.clockPins[input], clock.RefClock() == input);

    QStringList frequencies, rates;
    for (const double megahertz : clocking.refClocks())
        frequencies += MHzReal2MHzStr(megahertz);
    ShowItems(form->frequency, frequencies,
              std::max<qsizetype>(0, frequencies.indexOf(HzReal2MHzStr(clock.Frequency()))));
    for (const double gigabits : std::as_const(offer.lineRates))
        rates += GHzReal2GHzStr(gigabits);
    ShowItems(form->lineRate, rates, IndexOfRate(offer.lineRates, clock.LineRate()));
    form->linkRate->setText(HzUInt2GHzStr(GetLinkRate()));
    const quint32 division = link->DownstreamSettings()->LinkRateDivision();
    form->downstreamRate->setText(HzUInt2GHzStr(division ? clock.LineRate() / division : 0));

    const bool versal = link->FpgaType()->IsVersal();
    ShowItems(form->pllType, {tr("Automatic"), versal ? "RPLL" : "CPLL", versal ? "LCPLL" : "QPLL"},
              clock.XilPllType());
    form->pllType->setEnabled(offer.choiceOfPll);
    form->pllUsed->setText(offer.pllName.isEmpty() ? "-" : offer.pllName);
}

void LinkCfg::AnalyseRefClockSource()
{
    if (runActive || !vivadoIntf || !vivadoIntf->IsLinked())
        return;
    analysed = *link;
    designsClock.Ask(
        [this, tool = vivadoIntf, link = *link, run = *cfg->Plan().coreInsertion.RunInsertion()] {
            return [this, lines = CompareWithDesign(*tool, link, run)] {
                for (const LogLine &line : lines)
                    emit Log(line.text, line.type, line.msgBox);
            };
        });
}

void LinkCfg::SetRunActive(bool active)
{
    runActive = active;
    if (active)
        designsClock.LetGo();
}

QString LinkCfg::GetClkTransceiverBank() const { return form->clockBank->currentText(); }
bool LinkCfg::SetClkTransceiverBank(const QString &bank) { return ChooseItem(form->clockBank, bank); }

QString LinkCfg::GetClkInput() const { return link->RefClockSettings()->RefClock() == 1 ? "10" : "01"; }

bool LinkCfg::SetClkInput(const QString &mask)
{
    const int input = OnlyBit(mask);
    if (offer.clockPins.value(input).isEmpty())
        return false;
    Change([&] { link->RefClockSettings()->SetRefClock(quint32(input)); });
    return true;
}

double LinkCfg::GetClkFrequency() const { return link->RefClockSettings()->Frequency(); }

bool LinkCfg::SetClkFrequency(double hertz)
{
    const QString megahertz = HzReal2MHzStr(hertz);
    if (!offer.part || form->frequency->findText(megahertz) < 0)
        return false;
    Change([&] { link->RefClockSettings()->SetFrequency(MHzStr2HzReal(megahertz)); });
    return true;
}

quint64 LinkCfg::GetLineRate() const { return link->RefClockSettings()->LineRate(); }

bool LinkCfg::SetLineRate(quint64 rate)
{
    const qsizetype index = IndexOfRate(offer.lineRates, rate);
    if (index >= 0)
        form->lineRate->setCurrentIndex(int(index));
    return index >= 0;
}

quint64 LinkCfg::GetLinkRate() const
{
    return GetLineRate() * link->UpstreamSettings()->NrTransceiverLinks();
}
