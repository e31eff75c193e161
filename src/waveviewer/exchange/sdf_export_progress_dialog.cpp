#include "waveviewer/exchange/sdf_export_progress_dialog.h"

#include <QHBoxLayout>
#include <QProgressBar>
#include <QPushButton>

SdfExportProgressDialog::SdfExportProgressDialog(QWidget *parent)
    : QDialog(parent), bar(new QProgressBar(this))
{
    setObjectName("SdfExportProgressDialog");
    setWindowTitle(tr("Exporting Waves..."));
    setWindowModality(Qt::ApplicationModal); // what is exported must stay open
    resize(509, 45);

    bar->setObjectName("progressBar");
    bar->setMinimumWidth(400);
    bar->setValue(0);
    auto *abort = new QPushButton(tr("Abort"), this);
    abort->setObjectName("abort_pushButton");
    abort->setAutoDefault(false); // the dialog may appear under somebody's typing
    connect(abort, &QPushButton::clicked, this, &SdfExportProgressDialog::reject);

    auto *row = new QHBoxLayout(this);
    row->addWidget(bar);
    row->addWidget(abort);
    appearance.setSingleShot(true);
    appearance.callOnTimeout(this, &QWidget::show);
    appearance.start(100);
}

void SdfExportProgressDialog::setPos(double percent) { bar->setValue(int(percent)); }

void SdfExportProgressDialog::End()
{
    appearance.stop();
    hide();
}
