#pragma once

#include <QProgressBar>

/// A progress bar for 64-bit values.
class QProgressBar64 : public QProgressBar
{
    Q_OBJECT

public:
    explicit QProgressBar64(QWidget *parent = nullptr);

    void setMinimum(qint64 newMinimum);
    void setMaximum(qint64 newMaximum);
    void setValue(qint64 newValue);
    qint64 maximum() const { return maximum64; }

private:
    void Rescale();

    qint64 minimum64;
    qint64 maximum64;
    qint64 value64;
};
