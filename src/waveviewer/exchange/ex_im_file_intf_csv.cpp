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
    // Of a single bit nothing would be left behind the sign.
    const ExportRadix radix =
        cfg.radix == ExportRadix::SignBit && signal.width == 1 ? ExportRadix::Unsigned : cfg.radix;
    if (radix <= ExportRadix::Hexadecimal) {
        const bool hex = radix == ExportRadix::Hexadecimal && signal.width > 1;
        const quint32 bytes = (signal.width + 7) / 8;
        if (!value)
            line.append(hex ? bytes : signal.width, 'x');
        else
            AppendDigits(line, value, hex ? 2 * bytes : signal.width, hex ? 4 : 1);
        return;
    }
    if (!value)
        return;
    if (radix == ExportRadix::Unsigned)
        numbers.HextoUnsigned(value, signal.width, number);
    else if (radix == ExportRadix::TwosComplement)
        numbers.HexToTwosComplement(value, signal.width, number);
    else
        numbers.HexToSignBit(value, signal.width, number);
    const qsizetype length = line.size();
    line.resize(length + number.size());
    std::ranges::transform(number, line.data() + length, &QChar::toLatin1);
}
