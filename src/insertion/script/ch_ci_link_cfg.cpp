#include "insertion/script/ch_ci_link_cfg.h"

#include "foundation/commands/script_setters.h"
#include "fpga/catalogue/frequency_units.h"
#include "insertion/link/link_cfg.h"
#include "insertion/link/link_form.h"

namespace
{

const QStringList connectors = {"HDMI", "SFP"};
const QStringList equalizations = {"Auto", "LPM", "DFE"};
constexpr const char *matchLanes = "Please select a downstream lane matching one of the upstream lanes.";

struct Selector {
    const char *name;
    QString (LinkCfg::*get)() const;
    bool (LinkCfg::*set)(const QString &);
    const char *confirmation;
    const char *refusal;
};
constexpr Selector selectors[] = {
    {"family", &LinkCfg::GetFamily, &LinkCfg::SetFamily, "Selected family \"%1\".",
     "\"%1\" is not a valid family!"},
    {"package", &LinkCfg::GetPackage, &LinkCfg::SetPackage, "Selected package \"%1\".",
     "\"%1\" is not a valid package!"},
    {"speed_grade", &LinkCfg::GetSpeedGrade, &LinkCfg::SetSpeedGrade, "Selected speed grade \"%1\".",
     "\"%1\" is not a valid speed grade!"},
    {"part", &LinkCfg::GetPart, &LinkCfg::SetPart, "Selected part \"%1\".", "\"%1\" is not a valid part!"},
    {"up_transceiver_bank", &LinkCfg::GetUpTransceiverBank, &LinkCfg::SetUpTransceiverBank,
     "Selected upstream transceiver bank %1.", "Selected upstream transceiver bank %1 is invalid!"},
    {"clock_transceiver_bank", &LinkCfg::GetClkTransceiverBank, &LinkCfg::SetClkTransceiverBank,
     "Selected clock transceiver bank %1.", "Selected clock transceiver bank %1 is invalid!"},
    {"clock_input", &LinkCfg::GetClkInput, &LinkCfg::SetClkInput, "Selected clock lane %1.",
     "Selected clock lane %1 is invalid!"},
};

/// What SCL and SDA have one each of.
struct I2cPair {
    const char *name;
    void (LinkCfg::*get)(QString &, QString &) const;
    bool (LinkCfg::*set)(const QString &, const QString &);
    const char *what;
};
constexpr I2cPair i2cPairs[] = {
    {"down_i2c_pins", &LinkCfg::GetDnI2CPins, &LinkCfg::SetDnI2CPins, "pin"},
    {"down_i2c_io_standard", &LinkCfg::GetDnI2CIoStandard, &LinkCfg::SetDnI2CIoStandard, "standard"},
};

ScriptAnswer SetUpstreamLanes(LinkCfg &step, const QString &mask)
{
    const bool taken = step.SetUpTransceiverLanes(mask);
    ScriptAnswer answer =
        ValueAnswer(taken, taken ? step.GetUpTransceiverLanes() : mask, "Selected upstream lanes %1.",
                    "Selected upstream lanes %1 is invalid!");
    if (answer.Failed())
        return answer;
    if (const int lane = step.CheckMgtTxRxMatch(true); lane >= 0)
        answer.text +=
            QString("\nDownstream lane %1 was disabled because no upstream lane is matching.\n").arg(lane) +
            matchLanes;
    return answer;
}

ScriptAnswer SetDownstreamLane(LinkCfg &step, const QString &mask)
{
    const int lane = OnlyBit(mask);
    if (lane >= 0 && (MaskBits(step.GetUpTransceiverLanes()).value_or(0) >> lane & 1) == 0)
        return ScriptAnswer::Refusal(matchLanes);
    const bool taken = step.SetDnTransceiverLane(mask);
    return ValueAnswer(taken, taken ? step.GetDnTransceiverLane() : mask, "Selected downstream lane %1.",
                       "Selected downstream lane %1 is invalid!");
}

} // namespace

chCiLinkCfg::chCiLinkCfg(LinkCfg *step) : PanelScriptHandler("link_configuration")
{
    Execute("select", [step](const ScriptCmd &) {
        step->Select();
        return "Selected link configuration.";
    });
    for (const Selector &selector : selectors) {
        Get(selector.name, [=] { return (step->*selector.get)(); });
        Set(selector.name, [=](const QString &text) {
            const bool taken = (step->*selector.set)(text);
            return ValueAnswer(taken, taken ? (step->*selector.get)() : text, selector.confirmation,
                               selector.refusal);
        });
    }
    AddConnection(step);
    AddI2c(step);
    AddRates(step);
}

void chCiLinkCfg::AddConnection(LinkCfg *step)
{
    Get("connector_type", [step] { return connectors.value(step->GetConnectorType()); });
    Set("connector_type", [step](const QString &word) {
        const int type = KnownWord(word, connectors);
        return ValueAnswer(step->SetConnectorType(type), connectors.value(type, word),
                           "Selected %1 connector.", "Connector type %1 is invalid!");
    });

    Get("up_transceiver_lanes", [step] { return step->GetUpTransceiverLanes(); });
    Set("up_transceiver_lanes", [step](const QString &mask) { return SetUpstreamLanes(*step, mask); });
    Get("down_transceiver_lane", [step] { return step->GetDnTransceiverLane(); });
    Set("down_transceiver_lane", [step](const QString &mask) { return SetDownstreamLane(*step, mask); });

    Get("down_equalization", [step] { return equalizations.value(step->GetDnEqualization()); });
    Set("down_equalization", [step](const QString &word) {
        const int mode = KnownWord(word, equalizations);
        if (mode >= 0)
            step->SetDnEqualization(unsigned(mode));
        return ValueAnswer(mode >= 0, equalizations.value(mode, word), "Selected %1 equalization.",
                           "Equalization type %1 is invalid!");
    });
}

void chCiLinkCfg::AddI2c(LinkCfg *step)
{
    for (const I2cPair &pair : i2cPairs) {
        Get(pair.name, [=] {
            QString scl;
            QString sda;
            (step->*pair.get)(scl, sda);
            return QString("%1 %2").arg(scl, sda);
        });
        Add("set_property", pair.name, [=](const ScriptCmd &cmd) {
            const QStringList words = cmd.Values();
            if (words.size() != 2)
                return ScriptAnswer::Refusal(
                    QString(
                        "Missing parameters.\nCommand %1 requires two paramaters, SCL and SDA respectively.")
                        .arg(pair.name));
            QString scl = words[0];
            QString sda = words[1];
            const bool taken = (step->*pair.set)(scl, sda);
            if (taken)
                (step->*pair.get)(scl, sda);
            const QString setting =
                QString("I2C %1 configuration to: SCL = %2, SDA = %3").arg(QString(pair.what), scl, sda);
            return ValueAnswer(taken, setting, "Set %1", "Failed to set %1!");
        });
    }
}

void chCiLinkCfg::AddRates(LinkCfg *step)
{
    Get("clock_frequency", [step] { return HzReal2HzStr(step->GetClkFrequency()); });
    Set("clock_frequency", [step](const QString &word) {
        const bool taken = step->SetClkFrequency(word.toDouble()); // it may have decimals
        return ValueAnswer(taken, taken ? HzReal2HzStr(step->GetClkFrequency()) : word,
                           "Selected frequency: %1 Hz.", "Selected clock frequency of %1 Hz is invalid!");
    });

    Get("up_line_rate", [step] { return QString::number(step->GetLineRate()); });
    Set("up_line_rate", [step](const QString &word) {
        const std::optional<qint64> rate = ScriptNumber(word, 0);
        const bool taken = rate && step->SetLineRate(quint64(*rate));
        return ValueAnswer(taken, taken ? QString::number(*rate) : word, "Selected line rate: %1 bits/s.",
                           "Selected line rate of %1 bits/s is invalid!");
    });

    Get("up_link_rate", [step] { return QString::number(step->GetLinkRate()); });
    Get("clock_pll_type", [step] { return step->GetPllType(); });
}
