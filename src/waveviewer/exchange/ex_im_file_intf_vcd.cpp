#include "waveviewer/exchange/ex_im_file_intf_vcd.h"

#include <QDateTime>

/// A number in letters, as short as can be.
static QByteArray MakeCode(size_t number)
{
    QByteArray code;
    do {
        code.prepend(char('a' + number % 26));
        number /= 26;
    } while (number > 0);
    return code;
}

QString ExImFileIntfVcd::FreqToTimescale(quint64 hertz)
{
    if (hertz == 0)
        return QStringLiteral("1ps");
    // The sample period in the largest unit that takes it whole, or in one that keeps it below seven digits.
    constexpr quint64 femtoseconds = 1'000'000'000'000'000;
    constexpr quint64 sevenDigits = 1'000'000;
    quint64 period = femtoseconds / hertz;
    for (const char *unit : {"fs", "ps", "ns"}) {
        if (period % 1000 != 0 && period < sevenDigits)
            return QString::number(period) + unit;
        period /= 1000;
    }
    return QString::number(period) + "us";
}

void ExImFileIntfVcd::WriteHeader()
{
    text += "$date " + QDateTime::currentDateTime().toString("yyyy/M/d HH:mm:ss").toLatin1() + " $end\n";
    text += versionOfExports + QByteArray(" Analyzer $end\n");
    text += "$timescale " + FreqToTimescale(cfg.samplingFrequency).toLatin1() + " $end\n";
    text += "$scope module DUT $end\n";
    for (const ExImSignal &signal : cfg.signalList) {
        codes.push_back(MakeCode(codes.size()));
        const QString name = signal.name.simplified().replace(' ', '_'); // readers take one word
        text += "$var wire " + QByteArray::number(signal.width) + ' ' + codes.back() + ' ' + name.toUtf8();
        // Else readers take an index at the end of the name for the range. A single bit with a range would
        // come back as a bus.
        if (signal.width > 1)
            text += " [" + QByteArray::number(signal.width - 1) + ":0]";
        text += " $end\n";
    }
    text += "$upscope $end\n$enddefinitions $end\n\n";
}

bool ExImFileIntfVcd::Write(quint64 sample, const std::vector<ValueChange> &changes)
{
    nextSample = sample + 1;
    const bool first = sample == 0;
    if (first)
        text.append("$dumpvars\n");
    else
        WriteTime(sample);
    for (const ValueChange &change : changes)
        if (first || change.value)
            WriteValue(change);
    if (first)
        text.append("$end\n\n");
    return FlushWhenFull();
}

void ExImFileIntfVcd::WriteValue(const ValueChange &change)
{
    const quint32 width = cfg.signalList[change.signal].width;
    if (width > 1)
        text.append('b');
    if (change.value)
        AppendDigits(text, change.value, width, 1);
    else
        text.append(width, 'x');
    if (width > 1)
        text.append(' ');
    text.append(codes[change.signal]).append('\n');
}

/// So that a reader sees the whole time, also when nothing changes in the end.
void ExImFileIntfVcd::WriteEnd(quint64 nrOfSamples)
{
    if (nextSample < nrOfSamples)
        WriteTime(nrOfSamples - 1);
}

void ExImFileIntfVcd::WriteTime(quint64 sample)
{
    text.append('#');
    AppendNumber(sample);
    text.append('\n');
}
