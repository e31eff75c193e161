#pragma once

#include "config/insertion/cfg_db_core_insertion.h"

#include <QDateTime>

// The captures of a project on the disk.
//
// The last one at a place has the usual names, such as NAME_cu0_dg0.sdf, since scripts may read it. What
// gives way to it gets its time behind that. So a name tells where a capture was made, and only its
// description whose it is: units and data groups move, and each debug core captures at the same places.

/// What the files of a capture are called on the appliance, without their extensions.
inline QString CaptureBaseName(int captureUnit, int dataGroup)
{
    return QString("cu%1_dg%2").arg(captureUnit).arg(dataGroup);
}

/// Who has made a capture, whatever became of names and places since.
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
    explicit StoredCapture(const QString &file);
    /// As in the name: "cu0_dg0".
    QString Place() const;
    QString UsualName() const;
    bool HasUsualName() const { return UsualName() == file; }
    bool IsReference() const { return file.endsWith(".rsdf"); }
    /// Where the viewer keeps names, order and radixes. An appliance has them beside the waves.
    QString Layout() const;

    QString file;        // the signal database or the reference
    Captor captor;       // of before: empty, or the core alone
    QString time;        // tells the captures of a data group apart, and sorts them
    QString lastFailure; // the time at which a later capture has left no waves; else empty
};
/// As the captures have it.
inline QString CaptureTime(const QDateTime &time) { return time.toUTC().toString("yyyyMMddhhmmsszzz"); }
/// The present time, but later than all captures there are: the clock may have been set back.
QString TimeAfterCaptures(const QString &project);

/// Of all captures.
QStringList CaptureFiles(const QString &project);
QList<StoredCapture> CapturesOf(const QString &project);
/// Of the project whose capture this is; empty when it is none.
QString ProjectOfCapture(const QString &file);

/// Has the description tell all this. False when it can't be written.
bool Note(const StoredCapture &capture);
/// The same for a capture that has just ended, and comes to the open project.
bool NoteCaptor(const QString &file, const Captor &captor);

// With all files of a capture.
/// The name is free, or another copy of the same capture has it.
void RenameCapture(const QString &file, const QString &newName);
/// Those that were cut short, since the program was killed.
void FinishRenames(const QString &project);
void RemoveCapture(const QString &file);
/// What has the usual name gets its time into it.
void GiveWay(const StoredCapture &capture);
