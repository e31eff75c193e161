#pragma once

#include "foundation/results/zem_res.h"

/// What a system update package says about itself.
class VtSuZipFile
{
public:
    /// After a failure the three texts are empty.
    ZemRes Decode(const QString &fileName);

    QString getVersion() const { return version; }
    QString getType() const { return type; }
    QString getInfo() const { return info; }

private:
    QString version;
    QString type;
    QString info;
};
