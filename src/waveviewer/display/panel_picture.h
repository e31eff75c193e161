#pragma once

#include "waveviewer/display/sample_range.h"
#include "waveviewer/display/time_label.h"

#include <QColor>
#include <QImage>
#include <QList>

/// A row of the name or the value column.
struct LabelRow {
    enum Icon : quint8 { NoIcon, SingleBit, FoldedBus, UnfoldedBus, FoldedGroup, UnfoldedGroup };

    quint32 objectId = 0;
    int top = 0; // in the column
    int height = 0;
    int indent = 0; // in pixels
    Icon icon = NoIcon;
    bool separator = false; // a line on both sides of the text
    bool selected = false;
    QString text;
    QColor color;

    static constexpr int indentWidth = 20; // of one level, and of the place of the icon
    int TextStart() const { return icon == NoIcon ? indent : indent + indentWidth; }
};

/// A row of the wave area.
struct WaveRow {
    int top;
    QImage image;
};

/// What one refresh found out for the screen. The GUI thread shows the newest picture, and asks nothing else
/// when it paints.
struct PanelPicture {
    bool hasDatabase = false;
    QString failure; // why there is none
    quint64 samplesPerCapture = 0;
    quint64 triggerPosition = 0; // in each capture
    SampleRange samples;         // in view
    TimeLabel timeLabel;

    int nameWidth = 0; // of the widest text with what stands before it, in pixels
    int valueWidth = 0;
    QList<LabelRow> names;
    QList<LabelRow> values;
    QList<WaveRow> waves;
};
