#include "foundation/widgets/zem_progress_dialog.h"

#include <QApplication>
#include <QBoxLayout>
#include <QLabel>
#include <QMessageBox>
#include <QProgressBar>
#include <QPushButton>

ZemProgressDialog::ZemProgressDialog(QWidget *parent, Qt::WindowFlags flags)
    : QDialog(parent, flags), label(new QLabel("-", this)), bar(new QProgressBar(this)),
      cancelButton(new QPushButton(tr("Cancel"), this))
{
    setObjectName("ZemProgressDialog");
    setWindowFlag(Qt::WindowContextHelpButtonHint, false);
    setWindowTitle(QCoreApplication::applicationName());
    setMinimumWidth(400);

    label->setObjectName("label");
    label->setAlignment(Qt::AlignCenter);
    bar->setObjectName("progressBar");
    bar->setValue(0);
    cancelButton->setObjectName("cancel_pushButton");
    connect(cancelButton, &QPushButton::clicked, this, &ZemProgressDialog::on_cancel_pushButton_clicked);

    auto *rows = new QVBoxLayout(this);
    rows->addWidget(label);
    rows->addWidget(bar);
    rows->addWidget(cancelButton, 0, Qt::AlignRight);
    resize(400, 102);

    showTimer.setSingleShot(true);
    connect(&showTimer, &QTimer::timeout, this, &ZemProgressDialog::ShowDialog);
}

ZemProgressDialog::ZemProgressDialog(const QString &labelText, const QString &cancelButtonText, int minimum,
                                     int maximum, QWidget *parent, Qt::WindowFlags flags)
    : ZemProgressDialog(parent, flags)
{
    cancelButton->setText(cancelButtonText);
    label->setText(labelText);
    bar->setRange(minimum, maximum);
}

void ZemProgressDialog::setBusy(const bool &enable) { bar->setRange(0, enable ? 0 : 100); }

void ZemProgressDialog::setMaximum(const int &maximum) { bar->setMaximum(maximum); }

void ZemProgressDialog::setMinimum(const int &minimum) { bar->setMinimum(minimum); }

void ZemProgressDialog::setValue(const int &progress)
{
    if (!isVisible() && !showTimer.isActive())
        showTimer.start(showDelay);
    bar->setValue(progress);
}

void ZemProgressDialog::setLabelText(const QString &text) { label->setText(text); }

void ZemProgressDialog::setCancelVisible(const bool &value) { cancelButton->setVisible(value); }

void ZemProgressDialog::show() { ShowDialog(); }

void ZemProgressDialog::setVisible(bool visible)
{
    if (!visible)
        showTimer.stop(); // the operation ended before the dialog was needed
    QDialog::setVisible(visible);
}

void ZemProgressDialog::reject()
{
    if (cancelButton->isVisible())
        cancelButton->click();
}

void ZemProgressDialog::on_cancel_pushButton_clicked()
{
    cancelButton->setEnabled(false);
    emit canceled();
}

void ZemProgressDialog::ShowDialog()
{
    if (qobject_cast<QMessageBox *>(QApplication::activeModalWidget()))
        return showTimer.start(showDelay); // it would cover the message
    const QMargins margins = layout()->contentsMargins();
    resize(margins.left() + label->sizeHint().width() + margins.right(), height());
    QDialog::show();
}
