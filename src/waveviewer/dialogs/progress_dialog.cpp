#include "waveviewer/dialogs/progress_dialog.h"

#include <QTimer>

ProgressDialog::ProgressDialog(const QString &text, QWidget *parent) : QProgressDialog(text, {}, 0, 0, parent)
{
    setWindowTitle(tr("Progress"));
    setAutoReset(false);
    setAutoClose(false);
    setMinimumDuration(std::numeric_limits<int>::max()); // the timer below shows it
    QTimer::singleShot(std::chrono::milliseconds(250), this, &QWidget::show);
}

void ProgressDialog::SetProgress(int percent)
{
    setMaximum(percent < 0 ? 0 : 100);
    setValue(std::max(0, percent));
}
