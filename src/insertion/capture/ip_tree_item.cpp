#include "insertion/capture/ip_tree_item.h"

#include "foundation/widgets/clickable_label.h"
#include "foundation/widgets/look.h"

#include <QBoxLayout>

static constexpr int iconSide = 14;
static constexpr int gap = 3;

IPTreeItem::IPTreeItem(Type type, bool newItem, QWidget *parent)
    : QWidget(parent), newItem(newItem), label(new QLabel(this)), removeIcon(new ClickableLabel(this))
{
    setObjectName("IPTreeItem");
    setMinimumHeight(qMax(22, fontMetrics().height() + 6));
    label->setTextFormat(Qt::PlainText);
    label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    label->setToolTip(type == CaptureUnitRow
                          ? tr("A capture unit implements the logic for capturing data from the target FPGA. "
                               "It is connected to up to 16 multiplexed data groups.")
                          : tr("Define a data group with a logical name. Then click on 'Edit Probes' to "
                               "select the target FPGA nodes included in this data group."));
    if (newItem) {
        label->setStyleSheet("QLabel { color : #ff7a50; }");
        SetText(tr("Double click to add %1").arg(TypeName(type)));
    }

    removeIcon->setPixmap(Picture(":/images/Minimal perception/gtk-close.png"));
    removeIcon->setScaledContents(true);
    removeIcon->setFixedSize(iconSide, iconSide);
    removeIcon->SetSunkenOnPressed(false);
    removeIcon->setToolTip(tr("Remove %1").arg(TypeName(type)));
    removeIcon->hide();
    connect(removeIcon, &ClickableLabel::Clicked, this, &IPTreeItem::Remove);

    auto *row = new QHBoxLayout(this);
    row->setSpacing(gap);
    row->setContentsMargins(gap, 0, gap, 0);
    row->addWidget(label, 1);
    row->addWidget(removeIcon);
}

QString IPTreeItem::TypeName(Type type)
{
    return type == CaptureUnitRow ? tr("Capture Unit") : tr("Data Group");
}

void IPTreeItem::SetText(const QString &value)
{
    text = value;
    label->setText(fontMetrics().elidedText(text, Qt::ElideMiddle, width() - iconSide - 3 * gap));
}

void IPTreeItem::resizeEvent(QResizeEvent *) { SetText(text); }

void IPTreeItem::mousePressEvent(QMouseEvent *event)
{
    removeIcon->setVisible(!newItem);
    QWidget::mousePressEvent(event); // on to the tree, which selects the row
}

void IPTreeItem::leaveEvent(QEvent *) { removeIcon->hide(); }
