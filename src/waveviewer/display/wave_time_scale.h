#pragma once

#include "waveviewer/display/panel_picture.h"

#include <QWidget>

class QLabel;
class UserAction;

/// A cell of the strip below the rows, in the colour of the background. It is plain in the value column.
class WaveTimeScaleLabel : public QWidget
{
    Q_OBJECT

public:
    static constexpr int height = 20;

    explicit WaveTimeScaleLabel(QWidget *parent = nullptr);

protected:
    void paintEvent(QPaintEvent *event) override;
};

/// The cell below the names. Its button toggles between long and short names.
class WaveTimeScaleButtons : public WaveTimeScaleLabel
{
    Q_OBJECT

public:
    explicit WaveTimeScaleButtons(QWidget *parent = nullptr);

    void EnableButtons(bool enable);

signals:
    void UserActionEvent(UserAction *action);

protected:
    void mousePressEvent(QMouseEvent *event) override;

private:
    QLabel *toggle;
};

/// The cell below the waves: where the samples in view lie in time.
class WaveTimeScaleRuler : public WaveTimeScaleLabel
{
    Q_OBJECT

public:
    using WaveTimeScaleLabel::WaveTimeScaleLabel;

    void Show(const PanelPicture &picture);

    /// How many samples lie between two labelled ticks, so that about half of the place is taken by labels.
    /// 0 when there is no place for ticks.
    static quint64 LabelStep(quint64 span, int width, int labelWidth);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    SampleRange samples;
    TimeLabel timeLabel;
};
