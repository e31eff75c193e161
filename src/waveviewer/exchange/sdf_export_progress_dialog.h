#pragma once

#include <QDialog>

class QProgressBar;

/// The progress of an export or a download. It appears by itself when the work takes a moment.
class SdfExportProgressDialog : public QDialog
{
    Q_OBJECT

public:
    explicit SdfExportProgressDialog(QWidget *parent = nullptr);

    void setPos(double percent);
    /// Closing the dialog means to abort; its owner ends it.
    void reject() override { emit Abort(); }

signals:
    void Abort();

private:
    QProgressBar *bar;
};
