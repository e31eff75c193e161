#pragma once

#include <optional>
#include <QByteArray>

class QIODevice;

/// What a file may take that was packed into an archive: enough for the layout of half a million waves.
constexpr quint32 zipEntryLimit = 256 << 20;

/// The content of a file in a zip archive, however the archive lies about its length. Nothing when there is
/// no such file, when it is damaged, or when it would take more than the limit.
std::optional<QByteArray> ReadZipEntry(QIODevice &archive, const QByteArray &name,
                                       quint32 limit = zipEntryLimit);
