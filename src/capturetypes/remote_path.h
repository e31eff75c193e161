#pragma once

#include <QString>

/// A file of an appliance, which is the same for all who log in there. Its name begins with the appliance, as
/// in "SERIAL:HOME/ann/1/101/cu0_dg0.sdf", so that whoever keeps the name reaches the same file later. A path
/// alone means the appliance used last.
struct RemotePath {
    QString appliance; // its serial number, or empty
    QString path;

    QString Name() const { return appliance.isEmpty() ? path : appliance + ':' + path; }

    /// A path alone can be given an appliance.
    static RemotePath FromName(const QString &name, const QString &otherwise = {})
    {
        const qsizetype colon = name.section('/', 0, 0).lastIndexOf(':');
        return {colon < 0 ? otherwise : name.first(colon), name.sliced(colon + 1)};
    }
};
