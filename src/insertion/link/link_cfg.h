#pragma once

#include "config/link/cfg_db_link_settings.h"
#include "foundation/logging/log_message_type.h"
#include "foundation/widgets/own_question.h"
#include "insertion/link/clocking.h"
#include "insertion/link/link_offer.h"

#include <QTimer>
#include <QWidget>

#include <functional>
#include <memory>
#include <optional>

class FpgaFamily;
class MainAppCfgDB;
class QComboBox;
class VivadoIntf;
struct LinkForm;

/// The step "Link Configuration": the FPGA part, and the lanes, pins and clock of the link to the probe.
///
/// Every choice goes into the project at once; the link is then fitted to the part and shown anew. The
/// setters act as the user would, and return false for what the page doesn't offer.
class LinkCfg : public QWidget
{
    Q_OBJECT

public:
    explicit LinkCfg(QWidget *parent = nullptr);
    ~LinkCfg() override;

    void SetVivadoIntf(VivadoIntf *tool) { vivadoIntf = tool; }
    void SetCfg(MainAppCfgDB *project);
    void UpdateCfg();
    /// During a run the page asks the vendor tool nothing.
    void SetRunActive(bool active);
    void Select() { emit RequestSelect(); }

    // The part.
    QString GetFamily() const;
    QString GetPackage() const;
    QString GetSpeedGrade() const;
    QString GetPart() const;
    bool SetFamily(const QString &name);
    bool SetPackage(const QString &name);
    bool SetSpeedGrade(const QString &name);
    /// The first part whose name begins so, in whatever letter case; of all, when that is empty.
    bool SetPart(const QString &beginning);

    // Lanes and pins. A mask has lane 0 last: "0110" is lanes 1 and 2. The downstream one names one lane.
    /// 0 is HDMI with the I2C link, 1 is SFP with the transceiver link.
    int GetConnectorType() const;
    bool SetConnectorType(int type);
    QString GetUpTransceiverBank() const;
    bool SetUpTransceiverBank(const QString &bank);
    QString GetUpTransceiverLanes() const;
    /// Lanes that the quad lacks stay off.
    bool SetUpTransceiverLanes(const QString &mask);
    QString GetDnTransceiverLane() const;
    bool SetDnTransceiverLane(const QString &mask);
    /// Switches a downstream lane off that is no upstream lane, and returns it; else -1.
    int CheckMgtTxRxMatch(bool announce);
    void GetDnI2CPins(QString &scl, QString &sda) const;
    /// Takes both or none, like the next one.
    bool SetDnI2CPins(const QString &scl, const QString &sda);
    void GetDnI2CIoStandard(QString &scl, QString &sda) const;
    bool SetDnI2CIoStandard(const QString &scl, const QString &sda);
    /// 0 Auto, 1 LPM, 2 DFE.
    unsigned GetDnEqualization() const;
    void SetDnEqualization(unsigned mode);

    // The clock, in hertz and bits per second.
    QString GetClkTransceiverBank() const;
    bool SetClkTransceiverBank(const QString &bank);
    /// "01" is input 0, "10" is input 1.
    QString GetClkInput() const;
    bool SetClkInput(const QString &mask);
    double GetClkFrequency() const;
    bool SetClkFrequency(double hertz);
    quint64 GetLineRate() const;
    bool SetLineRate(quint64 rate);
    quint64 GetLinkRate() const;
    QString GetPllType() const { return offer.pllName; }

signals:
    /// The family is another one.
    void DeviceChanged();
    /// The upstream lanes are other ones.
    void LinkChanged();
    void LineRateChanged();
    void RequestSelect();
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

private:
    /// Edits the link, shows the outcome, and tells what has become of it.
    void Change(const std::function<void()> &edit);
    void Refresh();
    void LogComplaint();
    void TellChanges(const CfgDBLinkSettings &before);
    /// Makes the edit with the index of each item that the user or a setter chooses.
    void OnChoice(QComboBox *selector, const std::function<void(int)> &edit);

    // In link_cfg_part.cpp.
    void ConnectPart();
    void ShowPart();
    const FpgaFamily *Family() const;
    struct PartChoices;
    PartChoices &ChoicesInARow();
    void ChoosePart(const QString &family, const QString &part);
    void ChooseFamily();
    void ChoosePackageOrSpeedGrade();
    void Search(const QString &text);
    void EndSearch();

    // In link_cfg_lanes.cpp.
    void ConnectLanes();
    void ConnectI2c();
    void ShowLanes();
    void ShowI2c();
    void SetMGTRx(int lane);

    // In link_cfg_clock.cpp.
    void ConnectClock();
    void ShowClock();
    void AnalyseRefClockSource();

    std::unique_ptr<LinkForm> form;
    MainAppCfgDB *cfg = nullptr;
    CfgDBLinkSettings *link = nullptr;
    VivadoIntf *vivadoIntf = nullptr;
    Clocking clocking;
    ZemRes clockingLoaded;
    LinkOffer offer;
    const Fpga *i2cPinsOf = nullptr; // the part whose pins the two selectors list
    bool showing = false;            // what the widgets signal meanwhile is no choice

    /// Choices of a part in a row, with no other edit of the link between them.
    struct PartChoices {
        CfgDBLinkSettings before; // each fits it anew, so that the former part gets its own link back
        CfgDBLinkSettings after;
        const Fpga *wanted; // the last one that wasn't chosen by its package or speed grade
    };
    std::optional<PartChoices> choices;
    std::optional<CfgDBLinkSettings> beforeSearch; // while somebody types

    QTimer analysis; // starts it from the event loop
    std::optional<CfgDBLinkSettings> analysed;
    OwnQuestion designsClock;
    bool runActive = false;
};
