#include "insertion/script/ch_ci_link_cfg.h"

#include "fpga/catalogue/frequency_units.h"
#include "insertion/link/link_cfg.h"

#include <QLocale>

namespace
{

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
    {"family", &LinkCfg::GetFamily, &LinkCfg::SetFamilty, "Selected family \"%1\".",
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

/// Both sentences get the value for %1.
ScriptAnswer Choice(bool taken, const QString &value, const QString &confirmation, const QString &refusal)
{
    return taken ? ScriptAnswer(confirmation.arg(value)) : ScriptAnswer::Refusal(refusal.arg(value));
}

/// A digit for each lane.
bool IsMask(const QString &text)
{
    return !text.isEmpty() && text.count('0') + text.count('1') == text.size();
}

ScriptAnswer SetUpstreamLanes(LinkCfg &step, const QString &mask)
{
    ScriptAnswer answer = Choice(IsMask(mask) && step.SetUpTransceiverLanes(mask), mask,
                                 "Selected upstream lanes %1.", "Selected upstream lanes %1 is invalid!");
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
    const bool taken = IsMask(mask) && step.SetDnTransceiverLane(mask);
    if (taken && step.CheckMgtTxRxMatch(false) >= 0)
        return ScriptAnswer::Refusal(matchLanes);
    return Choice(taken, mask, "Selected downstream lane %1.", "Selected downstream lane %1 is invalid!");
}

} // namespace

chCiLinkCfg::chCiLinkCfg(LinkCfg *step) : PanelScriptHandler("link_configuration")
{
    Execute("select", [step](const QString &) {
        step->Select();
        return "Selected link configuration.";
    });
    for (const Selector &selector : selectors) {
        Get(selector.name, [=] { return (step->*selector.get)(); });
        Set(selector.name, [=](const QString &text) {
            return Choice((step->*selector.set)(text), text, selector.confirmation, selector.refusal);
        });
    }
    AddConnection(step);
    AddI2c(step);
    AddRates(step);
}

void chCiLinkCfg::AddConnection(LinkCfg *step)
{
    Get("connector_type", [step] { return step->GetConnectorType() == 0 ? "HDMI" : "SFP"; });
    Set("connector_type", [step](const QString &word) -> ScriptAnswer {
        const int type = word == "SFP" ? 1 : 0;
        if (!step->SetConnectorType(type))
            return ScriptAnswer::Refusal(QString("Connector type %1 is invalid!").arg(type));
        return type == 1 ? "Selected SFP connector." : "Selected HDMI connector.";
    });

    Get("up_transceiver_lanes", [step] { return step->GetUpTransceiverLanes(); });
    Set("up_transceiver_lanes", [step](const QString &mask) { return SetUpstreamLanes(*step, mask); });
    Get("down_transceiver_lane", [step] { return step->GetDnTransceiverLane(); });
    Set("down_transceiver_lane", [step](const QString &mask) { return SetDownstreamLane(*step, mask); });

    Get("down_equalization", [step] { return equalizations.value(step->GetDnEqualization()); });
    Set("down_equalization", [step](const QString &word) {
        const qsizetype mode = equalizations.indexOf(word);
        if (mode >= 0)
            step->SetDnEqualization(unsigned(mode));
        return Choice(mode >= 0, word, "Selected %1 equalization.", "Equalization type %1 is invalid!");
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
        Set(pair.name, [=](const QString &arguments) {
            const QStringList words = arguments.split(' ');
            if (words.size() != 2)
                return ScriptAnswer::Refusal(
                    QString(
                        "Missing parameters.\nCommand %1 requires two paramaters, SCL and SDA respectively.")
                        .arg(pair.name));
            const QString setting = QString("I2C %1 configuration to: SCL = %2, SDA = %3")
                                        .arg(QString(pair.what), words[0], words[1]);
            return Choice((step->*pair.set)(words[0], words[1]), setting, "Set %1", "Failed to set %1!");
        });
    }
}

void chCiLinkCfg::AddRates(LinkCfg *step)
{
    Get("clock_frequency", [step] { return HzReal2HzStr(step->GetClkFrequency()); });
    Set("clock_frequency", [step](const QString &word) {
        const double hertz = word.toDouble();
        return Choice(step->SetClkFrequency(hertz),
                      QString::number(hertz, 'g', QLocale::FloatingPointShortest),
                      "Selected frequency: %1 Hz.", "Selected clock frequency of %1 Hz is invalid!");
    });

    Get("up_line_rate", [step] { return QString::number(step->GetLineRate()); });
    Set("up_line_rate", [step](const QString &word) {
        const quint64 rate = word.toULongLong();
        return Choice(step->SetLineRate(rate), QString::number(rate), "Selected line rate: %1 bits/s.",
                      "Selected line rate of %1 bits/s is invalid!");
    });

    Get("up_link_rate", [step] { return QString::number(step->GetLinkRate()); });
    Get("clock_pll_type", [step] { return step->GetPllType(); });
}
