#pragma once

#include "foundation/logging/log_message_type.h"
#include "insertion/netlist/netlist_explorer.h"

#include <QWidget>

class CfgDBCaptureUnit;
class CfgDBDataGroup;
class CfgDBProbesDictionary;
class DgSignalList;
class ProbePicker;
class QLabel;
class QPushButton;

/// The form of one data group: its signals, and the way to the design's nets.
class DataGroup : public QWidget
{
    Q_OBJECT

public:
    explicit DataGroup(QWidget *parent = nullptr);

    void SetVivadoIntf(VivadoIntf *link);
    void SetNetlistExplorer(NetlistExplorer *explorer);

    void SetCfg(CfgDBProbesDictionary *dictionary, CfgDBCaptureUnit *unit, CfgDBDataGroup *group,
                int flowType);
    /// Lets go of the group without looking at it. An open dialog is cancelled.
    void ResetCfg() { SetCfg(nullptr, nullptr, nullptr, flowType); }
    void UpdateCfg();
    CfgDBDataGroup *GetCfg() const { return group; }
    CfgDBCaptureUnit *GetCaptureUnit() const { return unit; }

    /// Makes these the group's signals. Those that it holds keep their places and flags; new ones follow, as
    /// far as the unit has room. False when that wasn't enough.
    bool UpdateSignals(const QStringList &names);

    // For scripts: 0, or when the group isn't as asked afterwards -1 or the message code of the reason.
    int GetAllProbes(QStringList &names) const;
    int RuvirAdd(const QString &name);
    int RuvirRemove(const QString &name);
    /// Empty while none is selected.
    int RuvirGetSelect(QString &name) const;
    int RuvirSetSelect(const QString &name);
    int RuvirGetTrigger(bool &trigger) const;
    int RuvirSetTrigger(bool trigger);
    // See NetlistExplorer; -1 without one.
    int GetTop(QString &top) const { return explorer ? explorer->GetTop(top) : -1; }
    int GetCells(const QString &path, QStringList &cells)
    {
        return explorer ? explorer->GetCells(path, cells) : -1;
    }
    int GetNets(const QString &path, const NetlistExplorer::FilterCfg &filter,
                const NetlistExplorer::SearchCfg &search, NetList &nets, QString *error)
    {
        return explorer ? explorer->GetNets(path, filter, search, nets, error) : -1;
    }
    int GetClocks(const QString &path, const NetlistExplorer::FilterCfg &filter,
                  const NetlistExplorer::SearchCfg &search, NetList &nets, QString *error)
    {
        return explorer ? explorer->GetClocks(path, filter, search, nets, error) : -1;
    }

    /// Why the last of these failed, as far as the vendor tool tells.
    QString QueryFailure() const { return explorer ? explorer->LastFailure() : QString(); }

signals:
    void CfgUpdated();
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

private:
    int MaxNrOfProbes() const;
    void on_EditProbes_pushButton_clicked();
    bool AddSignals(const QStringList &names);
    void SignalsChanged();

    CfgDBProbesDictionary *dictionary = nullptr;
    CfgDBCaptureUnit *unit = nullptr;
    CfgDBDataGroup *group = nullptr;
    int flowType = 0;
    NetlistExplorer *explorer = nullptr;

    // Children of the form.
    ProbePicker *picker;
    QLabel *title;
    QPushButton *editProbes;
    DgSignalList *signalList;
    QLabel *manualFlow;
};
