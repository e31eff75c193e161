#pragma once

#include <QPointer>
#include <QWidget>

class CfgDBOtherCaptureUnits;
class CfgDBCaptureControlSettings;
class ClickableLabel;
class MainAppCfgDB;
class QCheckBox;
class QDialog;
class QGridLayout;
class QLabel;
class QToolButton;

/// The last row of an equation editor: the triggers of other capture units as further conditions.
class OtherCaptureUnitsRow : public QWidget
{
    Q_OBJECT

public:
    explicit OtherCaptureUnitsRow(QWidget *parent = nullptr);

    /// Shows the record of an equation of this capture unit. Null lets go of it.
    void SetCfg(MainAppCfgDB *project, int captureUnitIndex, CfgDBOtherCaptureUnits *record);

signals:
    /// The other units were switched on or off.
    void SignalsChanged();

protected:
    void resizeEvent(QResizeEvent *) override { PlaceUnits(); }

private:
    void UpdateOtherCaptureUnits();
    void PlaceUnits();
    QString MakeOtherCaptureUnitsString() const;
    void EditOtherEquation();
    CfgDBCaptureControlSettings &ControlSettings() const;

    MainAppCfgDB *cfg = nullptr;
    int unitIndex = 0;
    CfgDBOtherCaptureUnits *others = nullptr;

    QCheckBox *use;
    ClickableLabel *edit;
    QToolButton *longNames;
    QLabel *units;
    QGridLayout *parts;
    QPointer<QDialog> dialog;
};
