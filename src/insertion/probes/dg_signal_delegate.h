/*
 * Draws the cells of DgSignalList itself instead of leaving them to QItemDelegate. paint() fills
 * the background, then lets the model's answer to Qt::EditRole decide between a check mark and a
 * name. Hover and cut state are read from the list during painting, so a change of either shows
 * once the viewport is repainted.
 */
#pragma once

#include "insertion/probes/dg_signal_list.h"
#include "insertion/probes/dg_signal_list_model.h"

#include <QItemDelegate>
#include <QPainter>

/// Paints a cell of the signal list: a name, grey while it is cut, or a check mark.
class DgSignalDelegate : public QItemDelegate
{
public:
    explicit DgSignalDelegate(DgSignalList *list) : QItemDelegate(list), list(list) {}

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        // Selection wins over hover, which has the same orange at an alpha of 50 out of 255.
        painter->fillRect(option.rect, option.state & QStyle::State_Selected ? QColor(255, 83, 31)
                                       : index.row() == list->HoverRow()     ? QColor(255, 83, 31, 50)
                                                                             : QColor(46, 46, 46, 100));
        // DgSignalListModel answers this role for its two check columns alone, so an invalid value
        // means the name column.
        if (const QVariant checked = index.data(Qt::EditRole); checked.isValid())
            return PaintCheckMark(painter, option, checked.toBool(),
                                  index.column() == DgSignalListModel::Trigger);
        const QRect room = option.rect.adjusted(6, 0, -6, 0);
        painter->save();
        painter->setPen(QColor(list->IsCut(index.row()) ? "#888" : "#eee"));
        // The end of a name tells most.
        painter->drawText(
            room, Qt::AlignVCenter,
            option.fontMetrics.elidedText(index.data().toString(), Qt::ElideLeft, room.width()));
        painter->restore();
    }

private:
    void PaintCheckMark(QPainter *painter, QStyleOptionViewItem option, bool checked, bool clickable) const
    {
        // A data mark is drawn as disabled, because clicks toggle nothing but the trigger column.
        option.state = (checked ? QStyle::State_On : QStyle::State_Off) |
                       (clickable ? QStyle::State_Enabled : QStyle::State_None);
        option.rect = QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, {14, 14}, option.rect);
        list->style()->drawPrimitive(QStyle::PE_IndicatorItemViewItemCheck, &option, painter, list);
    }

    DgSignalList *list;
};
