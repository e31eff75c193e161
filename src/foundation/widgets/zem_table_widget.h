#pragma once

#include "foundation/widgets/self_scaling_table.h"

#include <QTableWidget>

/// A table widget whose columns fill its width, with cells of text or pictures.
class ZemTableWidget : public SelfScalingTable<QTableWidget>
{
    Q_OBJECT

public:
    explicit ZemTableWidget(QWidget *parent = nullptr) : SelfScalingTable(parent) {}

    /// The tooltip is the text itself when none is given.
    void SetText(int row, int column, const QString &text, int alignment = Qt::AlignCenter,
                 const QString &tooltip = {});
    void SetText(int row, int column, const QString &text, const QColor &color,
                 int alignment = Qt::AlignCenter, const QString &tooltip = {});
    /// For a cell that shows a picture.
    void SetTooltip(int row, int column, const QString &text);
    /// Fits the picture into the column's width and the row's height times the scale.
    void SetPixmap(int row, int column, const QPixmap &pixmap, double scale);
};
