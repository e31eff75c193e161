#pragma once

#include "config/plan_and_cores.h"

// Which core has captured the waves that the open project has on the disk.
//
// The last capture of a data group has the usual file names, whichever core has captured it. Before another
// core captures there, these files get the id of their own core into their names. They also tell that core
// themselves: so a core finds its waves when the project was closed without saving.

/// What the files of a capture are called on the appliance, without their extensions.
inline QString CaptureBaseName(int captureUnit, int dataGroup)
{
    return QString("cu%1_dg%2").arg(captureUnit).arg(dataGroup);
}

/// Whenever debugging comes to another state: it shows the last captures of its own core, and what the
/// engineer has opened in their place.
void FindWaves(PlanAndCores &states);
/// Whether these waves are outdated, as their files tell.
void ReadAge(CfgDBWaveViewer &waves);
/// Has the files tell it, if they are of a capture of this core in this project.
void NoteAge(const CfgDBWaveViewer &waves, const CoreId &core, int captureUnit, int dataGroup);

// A capture of this core comes into the project.
/// What has the usual names but belongs to another core makes room.
void MakeRoomForWaves(const PlanAndCores &states, const CoreId &core, int captureUnit, int dataGroup);
/// The description is the .rawi file of a capture, or the reference to one on an appliance.
void NoteCore(const QString &description, const CoreId &core);
/// The capture has this name now. What the core had captured before goes, but for the viewer's layout.
void DropFormerWaves(const QString &file, const CoreId &core, int captureUnit, int dataGroup);

/// All that the captures of a project have on this disk.
QStringList CaptureFiles(const QString &project);
/// Plan, archives and what is debugged.
QList<const ProjectSections *> AllStates(const PlanAndCores &states);
