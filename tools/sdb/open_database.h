#pragma once

#include "signaldb/sdf_file.h"
#include "signaldb/signal_data_base_decoder.h"

#include <cstdio>

/// False, with a line on standard error, when the file can't be opened.
inline bool OpenDatabase(SignalDataBaseDecoder &decoder, const QString &path)
{
    SdfFileLocal file;
    file.setFileName(path);
    QObject::connect(&decoder, &SignalDataBaseDecoder::Log,
                     [](const QString &text) { std::fprintf(stderr, "%s\n", qPrintable(text)); });
    const int result = decoder.Open(&file);
    if (result != 0)
        std::fprintf(stderr, "%s can't be opened (%d).\n", qPrintable(path), result);
    return result == 0;
}
