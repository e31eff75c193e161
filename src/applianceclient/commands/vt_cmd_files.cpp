/*
 * Fills the four disk usage values together or not at all: if one target is missing, it returns
 * false with the others untouched.
 */
#include "applianceclient/commands/vt_cmd_files.h"

bool VtCmdFileManagement::setDiskUsageValues(const qint64 &size, const qint64 &used, const qint64 &free,
                                             const qint8 &usage)
{
    if (!disk.size || !disk.used || !disk.free || !disk.usage)
        return false;
    *disk.size = size;
    *disk.used = used;
    *disk.free = free;
    *disk.usage = usage;
    return true;
}
