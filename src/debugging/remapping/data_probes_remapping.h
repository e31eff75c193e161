#pragma once

#include "debugging/remapping/edited_probes.h"
#include "foundation/results/zem_res.h"
#include "foundation/widgets/key_safe_dialog.h"

class MainAppCfgDB;
class QLabel;
class QPushButton;
class QTabWidget;
class RemapCaptureUnit;
class RemapDataGroupTable;

/// The dialog in which probes are grouped and named. It works on a copy; "Done" gives that to the project.
/// Scripts use it too, without showing it.
class DataProbesRemapping : public KeySafeDialog
{
    Q_OBJECT

public:
    explicit DataProbesRemapping(MainAppCfgDB *project, QWidget *parent = nullptr);
    ~DataProbesRemapping() override;

    // An index that doesn't exist changes nothing.
    void SetCaptureUnit(int index);
    void SetdataGroup(int index);
    /// Those of the copy.
    const CfgDBCaptureUnits &CaptureUnits() { return *copy.coreInsertion.CaptureUnits(); }
    // Null or empty where there is none.
    const CfgDBCaptureUnit *CurrentCaptureUnit();
    QString CurrentDataGroupName() const;
    RemapDataGroupTable *CurrentDataGroupTable() const;

    /// Runs an edit on the current table, and gives its result or the RemapError that says why there is none.
    int Edit(const std::function<int(RemapDataGroupTable &)> &edit) const;
    /// Runs a remapping file. What it did before it failed stays in the copy.
    ZemRes ReadCfgFile(const QString &path);
    /// Gives the copy's probes to the project.
    void UpdateCfgDB();

signals:
    /// The project has the new probes, and has dropped the conditions on those that are gone.
    void ProbesChanged();
    void ZemLog(const QString &text, LogMessage::Type type, bool msgBox);

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    QLayout *MakeButtons();
    RemapCaptureUnit *CurrentTab() const;
    void ShowSelection();
    void AskForCfgFile();

    MainAppCfgDB *project;
    EditedProbes copy;
    QTabWidget *tabs;
    QLabel *feedback;
    bool hasSelected = false; // until then a hint is shown
    QMap<int, QPushButton *> actionButtons;
};
