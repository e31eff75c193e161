#pragma once

#include "config/debugging/cfg_db_capture_control_settings.h"

#include <QObject>

class NumberField;
class QCheckBox;
class QFormLayout;
class QLabel;

/// The two rows of the capture settings for one of the unit's counters: only every n-th event counts.
class CounterRows : public QObject
{
    Q_OBJECT

public:
    enum Kind { Trigger, Qualification };

    /// Appends the rows to the form.
    CounterRows(Kind kind, QFormLayout *form);

    /// A counter that was built may have no width, and a highest count of 0. Null lets go of the project.
    void SetCfg(CfgDBCaptureControlSettings *newSettings, int highestCount, bool built);
    void SetVisible(bool visible);

    void SetEnable(bool enable);
    bool Enable() const;
    /// Takes the nearest value that the counter can have.
    void SetValue(quint64 count);
    int Value() const;
    int Maximum() const { return maximum; }

private:
    struct Accessors;

    void Show();

    const Accessors &access;
    CfgDBCaptureControlSettings *settings = nullptr;
    int maximum = 0; // 0 for a counter that the unit doesn't have

    QFormLayout *form;
    QLabel *label;
    QCheckBox *box;
    NumberField *field;
    QLabel *range;
    QCheckBox *contiguous;
};
