#pragma once

#include "foundation/results/zem_res.h"

#include <QByteArray>

/// The largest piece of data that the appliance sends compressed.
constexpr quint64 inflateLimit = 1'000'000'000;

/// Inflates a piece of data that is a whole zlib or gzip stream. An error tells that the data is no such
/// stream or would take more than the limit; what stands in the output then is no content.
ZemRes InflateBuffer(QByteArrayView compressed, QByteArray &output, quint64 limit = inflateLimit);
