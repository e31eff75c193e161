#pragma once

#include <QString>

struct CoreCopy;

/// The ROM by which a debug core tells what it is.
///
/// Its 128 words: the format number, the UUID in four words, IP type, lanes and number of units; for each
/// unit its data groups, trigger width, data-only width and FIFO depth; then zeros.
class IPGenIdRom
{
public:
    void SetCfg(const CoreCopy *core) { cfg = core; }
    /// A word a line, in hexadecimal. Returns 0 or a message code.
    int WriteRomContentFile(const QString &path) const;

private:
    const CoreCopy *cfg = nullptr;
};
