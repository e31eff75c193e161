#include "foundation/widgets/q_progress_bar64.h"

constexpr qint64 largestBarMaximum = 1'000'000'000;

QProgressBar64::QProgressBar64(QWidget *parent)
    : QProgressBar(parent), minimum64(QProgressBar::minimum()), maximum64(QProgressBar::maximum()),
      value64(QProgressBar::value())
{
}

void QProgressBar64::setMinimum(qint64 newMinimum)
{
    minimum64 = newMinimum;
    Rescale();
}

void QProgressBar64::setMaximum(qint64 newMaximum)
{
    maximum64 = newMaximum;
    Rescale();
}

void QProgressBar64::setValue(qint64 newValue)
{
    value64 = newValue;
    Rescale();
}

void QProgressBar64::Rescale()
{
    qint64 divisor = 1;
    while (maximum64 / divisor > largestBarMaximum)
        divisor *= 10;
    QProgressBar::setMinimum(int(minimum64 / divisor));
    QProgressBar::setMaximum(int(maximum64 / divisor));
    QProgressBar::setValue(int(value64 / divisor));
}
