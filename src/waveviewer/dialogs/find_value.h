#pragma once

#include "foundation/hand_over.h"

#include <atomic>
#include <optional>
#include <QDialog>
#include <QTimer>

class QCheckBox;
class QGroupBox;
class QLabel;
class QLineEdit;
class QProgressBar;
class WavePanel;

/// Searches a value of the first selected wave, from the current marker on. One search runs at a time; it
/// ends with the dialog.
class FindValue : public QDialog
{
    Q_OBJECT

public:
    /// The panel is borrowed.
    explicit FindValue(WavePanel *panel);
    ~FindValue() override;

signals:
    void Found(quint64 sample);

private:
    QGroupBox *MakeProgress();
    void ShowSelectedSignal();
    void StoreCfg();
    void Search(bool forward);
    void Ended(std::optional<quint64> found, const QString &readError);

    WavePanel *panel;
    QLabel *selectedSignal;
    QLineEdit *value;
    QCheckBox *matchWholeWord;
    QLabel *message;
    QTimer selectionTimer;
    QTimer progressTimer;
    QProgressBar *progressBar;
    QGroupBox *progressGroup;

    HandOver ended; // the search that was begun last
    std::atomic<bool> cancelled = false;
    std::atomic<quint64> progress = 0; // in samples
    quint64 distance = 1;              // to the end of the search
};
