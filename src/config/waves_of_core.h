#pragma once

#include "config/capture_files.h"
#include "config/plan_and_cores.h"

// Which captures the open project shows, and when one goes.
//
// A data group shows the capture that it refers to, unless the same core has captured it again since: the
// project may have been closed without saving, and a capture is no edit.
//
// A capture goes with the next one of its data group, unless a project file beside it names it, or any window
// refers to it.

/// By that rule, of the plan and all cores, when the project is opened.
void FindWaves(PlanAndCores &states);
/// The same for data groups without any, when debugging comes to a core. What another window captures
/// meanwhile replaces none.
void FindMissingWaves(PlanAndCores &states);
/// From now on all show the captures that they refer to, though there are later ones.
void StayWithWaves(PlanAndCores &states);

/// No other window removes those to which this one refers now. The functions here see to that themselves.
void HoldCaptures(PlanAndCores &states);

/// Later than all that the project knows: the clock may have been set back.
QString NextCaptureTime(PlanAndCores &states);
/// A capture has come. The usual names lead to it, and the data group shows it in the layout that it had
/// last. Null when that has gone.
void TakeWaves(PlanAndCores &states, CfgDBWaveViewer *waves, const QString &file);
/// A capture has left none. Those before it are marked as earlier ones, also when the project is opened
/// again.
void MissWaves(PlanAndCores &states, const CfgDBWaveViewer &waves);

/// Of a state's data group; null when it has none with this identity.
CfgDBWaveViewer *WavesOf(ProjectSections &state, const Identity &dataGroup);
/// Plan, archives and what is debugged.
QList<ProjectSections *> AllStates(PlanAndCores &states);
QList<CfgDBWaveViewer *> AllWaves(PlanAndCores &states);
