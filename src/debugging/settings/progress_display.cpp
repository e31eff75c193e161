#include "debugging/settings/progress_display.h"

#include "foundation/widgets/look.h"
#include "foundation/widgets/q_progress_bar64.h"

#include <QLabel>

static void ShowStatusText(QLabel *label, const QString &text, bool error)
{
    label->setText(text);
    ShowAsWrong(label, error);
}

void ShowStatus(QLabel *label, const CaptureProgress &progress)
{
    ShowStatusText(label, progress.StatusText(), progress.EndedWithOverflow());
}

void ClearStatus(QLabel *label) { ShowStatusText(label, "-", false); }

bool AllSamplesTaken(const CaptureProgress &progress, const CaptureSize &size)
{
    return progress.getCaptureNr() == size.captures && progress.getSampleNr() == 0;
}

void ShowProgress(QProgressBar64 *bar, const CaptureProgress &progress, const CaptureSize &size)
{
    const CaptureProgress::Phase phase = progress.getPhase();
    if (phase == CaptureProgress::Transferring || phase == CaptureProgress::Encoding || progress.getDone()) {
        bar->setMaximum(100);
        bar->setValue(progress.getDone() && !progress.IsLost() ? 100 : progress.getProgress());
        return;
    }
    bar->setMaximum(std::max<qint64>(qint64(size.captures * size.samples), 1));
    bar->setValue(AllSamplesTaken(progress, size)
                      ? bar->maximum()
                      : qint64(progress.getCaptureNr() * (size.samples - 1) + progress.getSampleNr()));
}
