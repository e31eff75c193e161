#include "appliance/linktest/eye_scan_widget.h"

#include "appliance/form_parts.h"
#include "appliance/linktest/eye_scan_eye.h"
#include "appliance/linktest/eye_scan_scale.h"
#include "foundation/widgets/circular_progress_indicator.h"
#include "foundation/widgets/look.h"

#include <QComboBox>
#include <QLabel>

EyeScanWidget::EyeScanWidget(QWidget *parent)
    : QWidget(parent), eye_widget(Named(new EyeScanEye(this), "eye_widget")),
      progress_widget(BusySpinner(this, "progress_widget"))
{
    setObjectName("EyeScanWidget");
    auto *type = Named(new QComboBox(this), "type_comboBox");
    type->addItems({tr("Bicubic Interpolation"), tr("Raw Data")});
    eye_widget->setBicubicInterpolation(true);
    connect(type, &QComboBox::currentIndexChanged, this,
            [this](int index) { eye_widget->setBicubicInterpolation(index == 0); });

    auto *head = new QHBoxLayout;
    head->addWidget(type);
    head->addStretch();
    head->addWidget(progress_widget);
    auto *body = new QHBoxLayout;
    body->addWidget(eye_widget, 1);
    body->addWidget(Named(new EyeScanScale(this), "scale_widget"));
    auto *rows = new QVBoxLayout(this);
    rows->addLayout(head);
    rows->addLayout(body, 1);
}

void EyeScanWidget::setRunning(bool running)
{
    ShowBusy(*progress_widget, running);
    eye_widget->setRunning(running);
}

EyeScanOverviewWidget::EyeScanOverviewWidget(const QList<quint8> &channels, QWidget *parent)
    : QWidget(parent), grid(new QGridLayout)
{
    auto *columns = Named(new QComboBox(this), "columns_comboBox");
    columns->addItems({"2", "4", "8"});
    columns->setMinimumWidth(50);
    connect(columns, &QComboBox::currentTextChanged, this,
            [this](const QString &text) { UpdateGrid(text.toInt()); });
    auto *head = new QHBoxLayout;
    head->setSpacing(20);
    head->addStretch();
    head->addWidget(new QLabel(tr("Number of columns"), this));
    head->addWidget(columns);
    auto *rows = new QVBoxLayout(this);
    rows->addLayout(head);
    rows->addLayout(grid, 1);
    grid->setHorizontalSpacing(20);

    for (const quint8 lane : channels) {
        auto *box = new QWidget(this);
        views += new EyeScanWidget(box);
        views.last()->layout()->setContentsMargins({});
        auto *captioned = new QVBoxLayout(box);
        captioned->setContentsMargins({});
        captioned->addWidget(Heading(tr("Channel %1").arg(lane + 1), box));
        captioned->addWidget(views.last(), 1);
    }
    UpdateGrid(columns->currentText().toInt());
}

void EyeScanOverviewWidget::UpdateGrid(int columns)
{
    for (int i = 0; i < views.size(); ++i) {
        grid->removeWidget(views[i]->parentWidget());
        grid->addWidget(views[i]->parentWidget(), i / columns, i % columns);
    }
}
