#include "appliance/connection/vantel_connection_ui_dialog.h"

#include <QPushButton>
#include <QScreen>
#include <QVBoxLayout>

VantelConnectionUiDialog::VantelConnectionUiDialog(QWidget &panel, QWidget *parent)
    : QDialog(parent), panel(panel)
{
    setWindowTitle(tr("Connect to Zembrel Vantel"));
    auto *close = new QPushButton(tr("Close"), this);
    close->setObjectName("close_pushButton");
    connect(close, &QPushButton::clicked, this, &QDialog::accept);

    auto *rows = new QVBoxLayout(this);
    rows->addWidget(&panel);
    rows->addWidget(close, 0, Qt::AlignRight);
    panel.show(); // with the dialog
    resize(QSize(1200, 800).boundedTo(screen()->availableSize() * 0.9));
}

VantelConnectionUiDialog::~VantelConnectionUiDialog() { panel.setParent(nullptr); }
