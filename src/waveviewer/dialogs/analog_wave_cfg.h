#pragma once

#include "waveviewer/model/cfg_row.h"

#include <QDialog>

class QCheckBox;
class QGroupBox;
class QLabel;
class QLineEdit;

/// What a wave needs to be drawn as a curve.
struct AnalogWave {
    quint32 widthInBits; // at most 64
    quint32 radix;
    quint32 height; // of its row
    CfgAnalogWave range;
};

/// Sets how waves are drawn as curves: how their values are read, which of them fill the height of the row,
/// and this height. Closing it in whatever way applies that.
///
/// One radix and one range count for all waves, so they should have the same width. While their radices
/// differ, nothing can be said about their values.
class AnalogWaveCfg : public QDialog
{
    Q_OBJECT

public:
    /// At least one wave.
    explicit AnalogWaveCfg(const QList<AnalogWave> &waves, QWidget *parent = nullptr);

    /// With what the user chose.
    const QList<AnalogWave> &Waves() const { return waves; }

public slots:
    /// Refuses while the range isn't valid.
    void done(int result) override;

private:
    QWidget *MakeInformation();
    QWidget *MakeRadix();
    QWidget *MakeRange();
    QWidget *MakeHeight();

    bool IsSigned() const;
    /// Numbers are kept as the stored range has them, and shown as the radix reads them.
    QString ShownText(quint64 number) const;
    std::optional<quint64> FromText(const QString &text) const;
    void ShowLimits();
    void ShowRange();
    void ChooseRadix(quint32 value);
    bool TakeRange();

    QList<AnalogWave> waves;
    const quint64 highest; // value of the width
    quint32 radix;         // 0 while there are several
    quint64 rangeMinimum;
    quint64 rangeMaximum;

    QGroupBox *information;
    QLabel *widthLabel;
    QLabel *lowestLabel;
    QLabel *highestLabel;
    QCheckBox *automatic;
    QLineEdit *minimum;
    QLineEdit *maximum;
    QLineEdit *height;
};
