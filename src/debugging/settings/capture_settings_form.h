#pragma once

#include "debugging/settings/run_icons.h"

class CircularProgressIndicator;
class CounterRows;
class NumberField;
class QCheckBox;
class QComboBox;
class QFormLayout;
class QLabel;
class QProgressBar64;
class QSlider;

/// The widgets of the capture settings panel, which owns them.
struct CaptureSettingsForm {
    explicit CaptureSettingsForm(QWidget *panel);

    /// Each transfer mode has its own field for the samples.
    void ShowSamplesOfMode(bool stream) const;

    RunIcons run;
    ClickableLabel *download;
    QLabel *title;

    QLabel *status;
    CircularProgressIndicator *running;
    QLabel *capture;
    QLabel *captureSample;
    QProgressBar64 *progress;

    QComboBox *transferMode;
    NumberField *captures;
    QLabel *capturesRange;
    QComboBox *burstSamples;
    QLabel *burstRange;
    NumberField *streamSamples;
    QLabel *streamRange;
    QCheckBox *manualDownload;
    QCheckBox *disableEncoding;

    NumberField *triggerPosition;
    QLabel *triggerPositionRange;
    QSlider *triggerSlider;
    CounterRows *triggerCounter;
    CounterRows *qualificationCounter;

private:
    void AddStatusSection();
    void AddDataSection();
    void AddTriggerSection();

    void AddSection(const char *name, const QString &text);
    QLabel *MakeLabel(const QByteArray &name, const QString &text, const QString &toolTip = {});
    /// Gives the label for the range, which stands beside the field.
    QLabel *AddRangedRow(const QByteArray &name, const QString &text, const QString &toolTip, QWidget *field);

    QWidget *contents;
    QFormLayout *rows;
};
