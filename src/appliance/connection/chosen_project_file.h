#pragma once

#include "applianceclient/records/vt_cfg_session.h"

#include <QDir>

/// The project file that the user chose for a unit; empty when the unit gets the open project.
///
/// A choice is a whole path. A bare name only tells what the unit got last, which may be long closed.
inline QString ChosenProjectFile(const VtCfgSession &session, const VtCfgLogicalUnit &unit)
{
    const QString name = unit.getProjectFileName();
    return session.LogicalUnitCount() > 1 && QDir::isAbsolutePath(name) ? name : QString();
}
