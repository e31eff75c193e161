#include "foundation/widgets/zem_table_widget.h"

#include <QLabel>

void ZemTableWidget::SetText(int row, int column, const QString &text, int alignment, const QString &tooltip)
{
    auto *cell = new QTableWidgetItem(text);
    cell->setTextAlignment(Qt::Alignment::fromInt(alignment));
    cell->setToolTip(tooltip.isEmpty() ? text : tooltip);
    setItem(row, column, cell);
}

void ZemTableWidget::SetText(int row, int column, const QString &text, const QColor &color, int alignment,
                             const QString &tooltip)
{
    SetText(row, column, text, alignment, tooltip);
    if (QTableWidgetItem *cell = item(row, column))
        cell->setForeground(color);
}

void ZemTableWidget::SetTooltip(int row, int column, const QString &text)
{
    if (QWidget *cell = cellWidget(row, column))
        cell->setToolTip(text);
}

void ZemTableWidget::SetPixmap(int row, int column, const QPixmap &pixmap, double scale)
{
    auto *picture = qobject_cast<QLabel *>(cellWidget(row, column));
    if (!picture) {
        picture = new QLabel(this);
        picture->setAlignment(Qt::AlignCenter);
        setCellWidget(row, column, picture);
    }
    const QSize room(columnWidth(column), int(rowHeight(row) * scale));
    QPixmap fitted = pixmap.scaled(room * devicePixelRatio(), Qt::KeepAspectRatio, Qt::SmoothTransformation);
    fitted.setDevicePixelRatio(devicePixelRatio());
    picture->setPixmap(fitted);
}
