#pragma once

#include "signaldb/sdf_file.h"
#include "signaldb/signal_data_base_decoder.h"

/// A value in binary, the highest bit first.
inline QByteArray ToBinary(const uchar *value, quint32 width)
{
    QByteArray digits;
    for (quint32 bit = width; bit-- > 0;)
        digits.append(char('0' + (value[bit / 8] >> bit % 8 & 1)));
    return digits;
}

/// All values of a database at one folding level: "name: 0=0 5=1 ..." for each signal; from level 1 on a
/// value is first/last/smallest/largest, for one bit first/last/changed. "open -20" for a file that no reader
/// opens.
inline QByteArrayList DatabaseText(const QString &path, quint8 level = 0)
{
    SignalDataBaseDecoder decoder;
    SdfFileLocal file;
    file.setFileName(path);
    if (const int result = decoder.Open(&file); result != 0)
        return {"open " + QByteArray::number(result)};

    QByteArrayList text;
    for (const SignalInfo *signal : decoder.GetSignalInfoList()) {
        const quint32 width = signal->getWidthInBits();
        QByteArray line = signal->getName().toUtf8() + ':';
        for (const ValueRun &run : decoder.GetValueRuns(signal->getId(), level, 0, ~0ULL)) {
            for (quint32 i = 0; i < run.Count(); ++i) {
                const uchar *value = run.Values() + size_t(i) * run.ValueLength();
                QByteArrayList parts;
                if (level > 0 && width == 1)
                    parts = {ToBinary(value, 3).right(1), ToBinary(value, 2).left(1),
                             ToBinary(value, 3).left(1)};
                else
                    for (quint32 part = 0; part < run.ValueLength(); part += signal->getWidthInBytes())
                        parts.append(ToBinary(value + part, width));
                line += ' ' + QByteArray::number(run.Times()[i]) + '=' + parts.join('/');
            }
        }
        text.append(line);
    }
    return text;
}
