#pragma once

#include <QDialog>
#include <QTimer>

class QProgressBar;

/// The progress of an export or a download. It appears by itself when the work takes a moment.
class SdfExportProgressDialog : public QDialog
{
    Q_OBJECT

public:
    explicit SdfExportProgressDialog(QWidget *parent = nullptr);

    void setPos(double percent);
    /// The work is over: the dialog hides, or doesn't appear any more.
    void End();
    /// Closing the dialog means to abort; its owner ends it.
    void reject() override { emit Abort(); }

signals:
    void Abort();

private:
    QProgressBar *bar;
    QTimer appearance;
};
