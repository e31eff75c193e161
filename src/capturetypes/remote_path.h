#pragma once

#include <QString>

/// A file of an appliance, which is the same for all who log in there. Its name begins with the appliance, as
/// in "SERIAL:HOME/ann/1/101/cu0_dg0.sdf", so that whoever keeps the name reaches the same file later. A path
/// alone means the appliance used last.
///
/// The next capture takes the place of a capture's files. So their names may tell the capture, too, as in
/// "SERIAL#MARK:HOME/ann/1/101/cu0_dg0.sdf": calls with such a name fail when another one is there.
struct RemotePath {
    QString appliance; // its serial number, or empty
    QString path;
    QString capture = {}; // its CaptureMark, or empty

    QString Name() const
    {
        const QString owner = capture.isEmpty() ? appliance : appliance + '#' + capture;
        return owner.isEmpty() ? path : owner + ':' + path;
    }
    /// For people, and for files that stay when the next capture comes.
    QString PlainName() const { return RemotePath{appliance, path}.Name(); }

    static RemotePath FromName(const QString &name)
    {
        const qsizetype colon = name.section('/', 0, 0).lastIndexOf(':');
        const QString owner = name.first(qMax(0, colon));
        return {owner.section('#', 0, 0), name.sliced(colon + 1), owner.section('#', 1)};
    }
};
