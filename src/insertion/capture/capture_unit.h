#pragma once

#include "config/insertion/cfg_db_core_insertion.h"
#include "foundation/logging/log_message_type.h"

#include <QWidget>

class CaptureUnitStatus;
class GeneratedProbes;
class NetlistExplorer;
class NrOfItemsLineEdit;
class ProbePicker;
class QCheckBox;
class QComboBox;
class QGridLayout;
class QLabel;
class QLineEdit;
class QPushButton;
class VivadoIntf;

/// The form of one capture unit. Every change goes into the project at once, and the fields then show what
/// the project holds.
///
/// capture_unit_form.cpp has what it shows, capture_unit.cpp what the user's changes do, and
/// capture_unit_script.cpp what scripts do.
class CaptureUnit : public QWidget
{
    Q_OBJECT

public:
    explicit CaptureUnit(QWidget *parent = nullptr);

    void SetVivadoIntf(VivadoIntf *link);
    void SetNetlistExplorer(NetlistExplorer *design);

    void SetCfg(CfgDBProbesDictionary *dictionary, CfgDBCoreInsertion *coreInsertion, CfgDBCaptureUnit *unit,
                int flowType);
    /// Lets go of the unit without looking at it. What is half typed or half picked is dropped.
    void ResetCfg();
    /// Shows the unit anew, for the present core and link. In the RTL flow its probes are fitted to those.
    void UpdateCfg();
    CfgDBCaptureUnit *GetCfg() const { return unit; }

    // For scripts. Getters return 0. Setters return -1 or the message code of the reason for a value that the
    // unit hasn't taken, else 0.
    int GetTriggerUnitType(int &type) const;
    int SetTriggerUnitType(int type);
    int GetStorageQualification(bool &on) const;
    int SetStorageQualification(bool on);
    int GetEventCounterWidth(int &width) const;
    int SetEventCounterWidth(int width);
    int GetNrOfPipes(int &count) const;
    int SetNrOfPipes(int count);
    int GetFifoDepth(int &depth) const;
    int SetFifoDepth(int depth);
    int GetDataInputResync(bool &on) const;
    int SetDataInputResync(bool on);
    int GetSamplingClock(QString &net) const;
    int SetSamplingClock(const QString &net);
    int GetSamplingClockFrequency(quint64 &hertz) const;
    int SetSamplingClockFrequency(quint64 hertz);
    int GetExtendedSamplingFrequency(bool &on) const;
    int SetExtendedSamplingFrequency(bool on);
    int GetLinkBandwithOptimization(bool &on) const;
    int SetLinkBandwithOptimization(bool on);
    // Counts can be set only in the RTL flow. The getter of one that this kind of core lacks leaves its
    // argument alone.
    int GetNrOfDataGroups(int &count) const;
    int SetNrOfDataGroups(int count);
    /// The data inputs of the extended-width core.
    int GetNrOfDataProbes(int &count) const;
    int SetNrOfDataProbes(int count);
    int GetNrOfDataOnlyProbes(int &count) const;
    int SetNrOfDataOnlyProbes(int count);
    int GetNrOfTriggerProbes(int &count) const;
    int SetNrOfTriggerProbes(int count);

public slots:
    void NrOfDataGroupsChanged(int count);
    void NrOfDataProbesChanged(int count);
    void NrOfDataOnlyProbesChanged(int count);
    void NrOfTriggerProbesEditingFinishedExtWidthIp();
    void NrOfDataProbesEditingFinishedExtWidthIp();

signals:
    void CfgUpdated();
    /// Asks for the unit to get so many data groups.
    void NewNrOfDataGroups(qint32 count);
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

protected:
    void showEvent(QShowEvent *event) override;

private:
    QWidget *BuildTriggering();
    QWidget *BuildData();
    QWidget *BuildSamplingClock();
    void AddRow(QGridLayout *grid, int row, QWidget *label, QWidget *field);
    void ShowRow(QWidget *field, bool visible);
    void SwitchVariant(bool extended);
    void ShowVariant();
    void ShowSettings();
    void ShowCounts();
    void ShowExtendedWidthCounts();
    void ShowUnit();

    bool IsRtl() const;
    bool IsExtendedWidth() const;
    void ConnectFields();
    int Edit(const std::function<void()> &write);
    void EditProbes(const std::function<bool(GeneratedProbes &)> &change);
    void SetDataOnlyProbesEnable(bool on);
    int SetStreamingConfig(CfgDBStreaming::Config config);
    void VsEsfrChange();
    void on_SamplingClock_pushButton_clicked();

    NetlistExplorer *explorer = nullptr;
    CfgDBProbesDictionary *dictionary = nullptr;
    CfgDBCoreInsertion *coreInsertion = nullptr;
    CfgDBCaptureUnit *unit = nullptr;
    int flowType = 0;

    // Children of the form.
    ProbePicker *picker;
    QLabel *title;
    QGridLayout *triggeringRows;
    QGridLayout *dataRows;
    QHash<QWidget *, QWidget *> labels; // of the fields
    QComboBox *triggerUnitType;
    QLabel *busOperations;
    QComboBox *counterWidth;
    QCheckBox *storageQualification;
    QComboBox *nrOfPipes;
    QCheckBox *timeStamping;
    QCheckBox *lostTriggers;
    QComboBox *fifoDepth;
    NrOfItemsLineEdit *nrOfDataGroups;
    NrOfItemsLineEdit *nrOfDataProbes;
    QCheckBox *dataOnlyProbes;
    NrOfItemsLineEdit *nrOfDataOnlyProbes;
    NrOfItemsLineEdit *nrOfTriggerInputs;
    NrOfItemsLineEdit *nrOfDataInputs;
    QCheckBox *inputResync;
    QCheckBox *extendedSampling;
    QCheckBox *bandwidthOptimization;
    QLineEdit *samplingClock;
    QPushButton *pickClock;
    QLineEdit *samplingFrequency;
    CaptureUnitStatus *status;
};
