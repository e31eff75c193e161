#pragma once

#include "config/capture_files.h"
#include "config/plan_and_cores.h"

// Which captures belong to the states of the open project.
//
// A state refers to the capture of a data group by its time, wherever that lies. The last capture of a place
// has the usual file names. What gives way to it gets its time into them, and goes if no state refers to it.
// A capture is no edit: so when the project is closed without saving, the usual names tell which was the
// last.

/// Of a state's data group; null when it has none with this identity.
CfgDBWaveViewer *WavesOf(ProjectSections &state, const Identity &dataGroup);
/// Whenever debugging comes to another state: it shows the captures that belong to that.
void FindWaves(PlanAndCores &states);
/// The same for a state that was restored: they get the usual names again.
void BringBackWaves(PlanAndCores &states);
/// A later capture of the data group has left none.
void NoteOutdated(const CfgDBWaveViewer &waves);

// A capture comes into the project.
/// Whatever has the usual names gives way.
void MakeRoomForWaves(int captureUnit, int dataGroup);
/// These are the data group's waves now, in the layout that it had last.
void TakeWaves(const PlanAndCores &states, CfgDBWaveViewer &waves, const StoredCapture &capture);

/// Plan, archives and what is debugged.
QList<ProjectSections *> AllStates(PlanAndCores &states);
QList<const ProjectSections *> AllStates(const PlanAndCores &states);
