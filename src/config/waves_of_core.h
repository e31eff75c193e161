#pragma once

#include "config/capture_files.h"
#include "config/plan_and_cores.h"

// Which captures the open project shows, and which it keeps.
//
// Each data group of a state, be it plan, core or archive, refers to one capture by its time. A capture is no
// edit, so the file may not know the last one when the project is closed. The rule is therefore: a data group
// shows the capture that it refers to, unless the same core has captured it again since.
//
// What is neither shown nor archived any more goes with the next capture.

/// A data group of a state, and what its captures say of themselves.
struct CapturingGroup {
    Captor captor;
    QString place;
    CfgDBWaveViewer *waves;
};
QList<CapturingGroup> GroupsOf(ProjectSections &state);
/// Of a state's data group; null when it has none with this identity.
CfgDBWaveViewer *WavesOf(ProjectSections &state, const Identity &dataGroup);

/// Whenever debugging comes to another state: by that rule.
void FindWaves(PlanAndCores &states);
/// What is debugged stays with the captures that it refers to, though there are later ones.
void StayWithWaves(PlanAndCores &states);
/// They get the usual names again: an archive was restored, or a capture has left no waves.
void BringBackWaves(PlanAndCores &states);
/// A later capture of the data group has left none.
void NoteOutdated(const CfgDBWaveViewer &waves);

// A capture comes into the project.
/// Whatever has the usual names gives way.
void MakeRoomForWaves(PlanAndCores &states, int captureUnit, int dataGroup);
/// These are the data group's waves now, in the layout that it had last.
void TakeWaves(PlanAndCores &states, CfgDBWaveViewer &waves, const QString &file);

/// Plan, archives and what is debugged.
QList<ProjectSections *> AllStates(PlanAndCores &states);
QList<const ProjectSections *> AllStates(const PlanAndCores &states);
