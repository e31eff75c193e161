#pragma once

#include "config/capture_files.h"
#include "config/plan_and_cores.h"

// Which captures the open project shows, and when one goes.
//
// A data group shows the capture that it refers to, unless the same core has captured it again since: the
// project may have been closed without saving, and a capture is no edit.
//
// When a capture comes, those before it go that the same data group has made with the same core, unless they
// were archived. What an archive had goes when the project is saved without that. Nothing else goes, nor does
// a capture to which a window or a project file beside this one refers.

/// By that rule, when the project is opened.
void FindWaves(PlanAndCores &states);
/// When debugging comes to a core, for data groups that refer to none. What another window captures meanwhile
/// replaces none.
void FindMissingWaves(PlanAndCores &states);
/// An archive was restored: what is debugged refers to its captures from now on, though there are later ones.
void StayWithWaves(PlanAndCores &states);
/// Somebody may have moved the open project's folder, and all in it, or renamed a capture folder. Whoever
/// refers to files there finds them where they lie now.
void FollowFiles(PlanAndCores &states, const QString &project);

/// The project's own, the latest last. They are looked for where it has such files, and beside those to which
/// the states refer: somebody may have renamed the project file alone.
QList<StoredCapture> CapturesOf(PlanAndCores &states, const QString &project);
/// Of all captures that these states know or that lie with the project. What is to count from now on refers
/// to this and not to the clock, which may have been set back since, or be that of another machine.
QString LastCaptureTime(PlanAndCores &states, const QString &project);
/// Later than that one. It counts on from there, so not each can be read as a date.
QString NextCaptureTime(PlanAndCores &states);
/// A capture has come, and the data group shows it in the layout that it had last. Null when that has gone.
void TakeWaves(PlanAndCores &states, CfgDBWaveViewer *waves, const QString &file);
/// A capture at this place has left none. Those before it are marked as earlier ones, also when the project
/// is opened again. Null when the data group has gone.
void MissWaves(PlanAndCores &states, const CfgDBWaveViewer *waves, const QString &place);
/// The project file has these archives from now on, and not those that were removed.
void ArchivesAreSaved(PlanAndCores &states);

/// Of a state's data group; null when it has none with this identity.
CfgDBWaveViewer *WavesOf(ProjectSections &state, const Identity &dataGroup);
/// The plan and all archives, one of which may be debugged.
QList<ProjectSections *> AllStates(PlanAndCores &states);
/// All that refer to a capture.
QList<CfgDBWaveViewer *> AllWaves(PlanAndCores &states);
/// What they show, and what they will show when debugging comes to its core.
QStringList CapturesOfStates(PlanAndCores &states);
