#pragma once

#include "capturetypes/remote_path.h"

#include <optional>

class VantelIntf;

/// What tells a capture that is kept on an appliance from the next one, which takes its place there.
struct RemoteCapture {
    QString appliance; // its serial number
    QString time;      // as the appliance writes it, to the second
    qint64 size = 0;
    QString samples; // a digest of the first ones, for captures in the same second

    bool operator==(const RemoteCapture &other) const = default;

    /// That of this signal database; none when the appliance doesn't tell.
    static std::optional<RemoteCapture> Find(const RemotePath &database, VantelIntf &vantelIntf);
};
