#include "waveviewer/exchange/ex_im_file_intf_csv.h"

#include <algorithm>

ExImFileIntfCsv::ExImFileIntfCsv(const ExImCfg &cfg)
    : ExImFileIntf(cfg), line(qsizetype(cfg.signalList.size()), ',')
{
    for (size_t signal = 0; signal < cfg.signalList.size(); ++signal)
        fieldEnds.push_back(qsizetype(signal) + 1);
    line.append('\n');
}

void ExImFileIntfCsv::WriteHeader()
{
    QStringList names;
    QStringList widths;
    QStringList radixes;
    for (const ExImSignal &signal : cfg.signalList) {
        names.append(signal.name);
        widths.append(QString::number(signal.width));
        radixes.append(exportRadixes[int(cfg.radix)].csvHead);
    }
    text += "# Sample Nr," + names.join(',').toUtf8() + '\n';
    text += "# -," + widths.join(',').toUtf8() + '\n';
    text += "# -," + radixes.join(',').toUtf8() + "\n\n";
}

bool ExImFileIntfCsv::Write(quint64 sample, const std::vector<ValueChange> &changes)
{
    if (!changes.empty())
        MakeLine(changes);
    AppendNumber(sample);
    text.append(line);
    return FlushWhenFull();
}

/// Copies the last line, with new values in their places.
void ExImFileIntfCsv::MakeLine(const std::vector<ValueChange> &changes)
{
    QByteArray &before = lineBefore;
    before.swap(line);
    line.resize(0);
    qsizetype copied = 0; // of the line before
    size_t signal = 0;    // the first whose end is still that in the line before
    const auto copyUntil = [&](qsizetype end, size_t endSignal) {
        line.append(before.constData() + copied, end - copied);
        const qsizetype shift = line.size() - end;
        for (; signal < endSignal; ++signal)
            fieldEnds[signal] += shift;
    };
    for (const ValueChange &change : changes) {
        const qsizetype comma = change.signal == signal ? copied : fieldEnds[change.signal - 1];
        copyUntil(comma + 1, change.signal);
        copied = fieldEnds[signal];
        AppendValue(cfg.signalList[signal], change.value);
        fieldEnds[signal++] = line.size();
    }
    copyUntil(before.size(), fieldEnds.size());
}

void ExImFileIntfCsv::AppendValue(const ExImSignal &signal, const uchar *value)
{
    const auto appendDigits = [&](quint32 count, quint32 bitsPerDigit, quint32 countOfUnknown) {
        if (value)
            AppendDigits(line, value, count, bitsPerDigit);
        else
            line.append(countOfUnknown, 'x');
    };
    const auto appendNumber = [&](auto convert) {
        if (!value)
            return;
        (numbers.*convert)(value, signal.width, number);
        const qsizetype length = line.size();
        line.resize(length + number.size());
        std::ranges::transform(number, line.data() + length, &QChar::toLatin1);
    };
    const quint32 bytes = (signal.width + 7) / 8;
    const bool isBit = signal.width == 1;
    switch (cfg.radix) {
    case ExportRadix::Binary:
        return appendDigits(signal.width, 1, signal.width);
    case ExportRadix::Hexadecimal:
        return isBit ? appendDigits(1, 1, 1) : appendDigits(2 * bytes, 4, bytes);
    case ExportRadix::Unsigned:
        return appendNumber(&NumberConversions::HextoUnsigned);
    case ExportRadix::TwosComplement:
        return appendNumber(&NumberConversions::HexToTwosComplement);
    case ExportRadix::SignBit: // of a single bit nothing would be left behind the sign
        return appendNumber(isBit ? &NumberConversions::HextoUnsigned : &NumberConversions::HexToSignBit);
    case ExportRadix::RadixCount:
        break;
    }
}
