#pragma once

#include <QList>
#include <QString>

/// Sample numbers from start to stop, both included, or a single one.
class ExRange
{
public:
    explicit ExRange(qint64 start, qint64 stop = -1) : start(start), stop(stop) {}

    qint64 getStart() const { return start; }
    /// -1 for a single sample.
    qint64 getStop() const { return stop; }
    bool SingleValue() const { return stop == -1; }

    qint64 Last() const { return SingleValue() ? start : stop; }
    qint64 Count() const { return Last() - start + 1; }

    bool operator==(const ExRange &) const = default;

private:
    qint64 start;
    qint64 stop;
};

/// Reads ranges as the user types them: "5", "3-7", "1-3,8". What isn't a number counts as 0.
class ExRangeParser
{
public:
    /// From now on the text numbers captures of so many samples. The first capture is 1, so the samples of
    /// capture 0 are negative: the caller has to refuse them.
    void setCaptureWidth(qint64 samples) { captureWidth = samples; }

    void setRange(const QString &text);
    /// In the order of time; no sample lies in two of them.
    const QList<ExRange> &getRanges() const { return ranges; }

private:
    qint64 captureWidth = -1; // the text numbers samples
    QList<ExRange> ranges;
};
