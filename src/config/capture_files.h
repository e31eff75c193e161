#pragma once

#include "capturetypes/capture_name.h"
#include "config/insertion/cfg_db_core_insertion.h"

#include <memory>
#include <QDateTime>

class QFile;

// The captures of a project on the disk.
//
// When a capture ends, its files get a name of their own, with place and time in it:
// NAME_cu0_dg0_20261231235959999.sdf. The project refers to them by it. They keep that for life, unless
// somebody renames the project together with its capture folder: then they get the new NAME when it is
// opened.
//
// People and scripts find the last capture of a place under the usual name, NAME_cu0_dg0.sdf. That is a link,
// without which the program works as well, and which is missing when the last capture has left no waves.
// Where another file has the name, it stays: somebody has exported or imported it. Former versions have left
// the last capture itself there, which gets its own name when the project is opened.

/// The data group that has made a capture, of which core, whatever became of names and places since.
struct Captor {
    Captor() = default;
    Captor(const CoreId &core, const Identity &captureUnit, const Identity &dataGroup);
    bool operator==(const Captor &other) const = default;

    QString core;
    QString captureUnit;
    QString dataGroup;
};

/// A signal database with its raw files and the viewer's layout, or the reference to one on an appliance.
struct StoredCapture {
    /// Reads what its description tells.
    explicit StoredCapture(const QString &file);
    /// Former versions haven't noted whose it is.
    bool IsOfFormerVersion() const { return captor.dataGroup.isEmpty(); }
    /// Whether the program has called it so.
    bool HasNotedName() const;

    QString file; // the signal database or the reference
    Captor captor;
    QString time;        // in UTC, so that it also tells which is later
    QString lastFailure; // the time of a later capture that has left no waves; else empty
    QString name;        // without extension, as the program gave it: a copy made by hand has another one
};
inline QString CaptureTime(const QDateTime &time) { return time.toUTC().toString("yyyyMMddhhmmsszzz"); }

/// Where the signal databases lie. Beside the project only when another file has the folder's name.
QString CaptureFolder(const QString &project);
/// What a capture with this place and time is called in the project.
QString NameInProject(const QString &capture, const QString &project);
/// Also what was left of one when the program was killed. That has no captor. Copies that somebody has made
/// by hand, and those of other projects, aren't among them.
QList<StoredCapture> CapturesOf(const QString &project);
/// What the program has called by the name of another project and lies in the capture folder: this one was
/// renamed together with that, or somebody has brought them.
QList<StoredCapture> CapturesOfFormerName(const QString &project);
/// The signal database, or else the reference, and what belongs to it. They come in this order: what has no
/// samples yet isn't there, and what has no description is nobody's.
QStringList FilesOfCapture(const QString &file);
void RemoveCapture(const QString &file);
/// Copies no byte. False when another file has the name, or the disk can't do so.
bool GiveSecondName(const QString &file, const QString &name);
/// Where the viewer keeps names, order and radixes. An appliance has them beside the waves.
QString LayoutOf(const QString &capture);

/// Has the description tell all this, with the present name. False when it can't be written.
bool Note(StoredCapture capture);

/// From now on the usual names lead to this capture of the project.
void LinkUsualNames(const QString &project, const QString &capture);
/// Removes them: the last capture of this place has left no waves.
void UnlinkUsualNames(const QString &project, const QString &place);
/// The capture to which a usual name leads. Any other path stays as it is.
QString BehindLink(const QString &path);
/// For one that a former version has left under the usual name, or whose project was renamed. Gives the name
/// that it has then: the former one where the disk can't be written, or knows no links.
QString GiveOwnName(const QString &capture, const QString &project);

/// While somebody has this, no other window removes the capture.
std::shared_ptr<QFile> HoldCapture(const QString &capture);
/// Also when the disk can't tell.
bool IsHeld(const QString &capture);
