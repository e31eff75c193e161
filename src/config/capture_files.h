#pragma once

#include "capturetypes/capture_name.h"
#include "config/insertion/cfg_db_core_insertion.h"

#include <QDateTime>
#include <QFile>

// The captures of a project on the disk.
//
// When a capture ends, its files get a name of their own, with place and time in it, and keep that for life:
// NAME_cu0_dg0_20261231235959999.sdf. The project refers to them by it.
//
// People and scripts find the last capture of a place under the usual name, NAME_cu0_dg0.sdf. That is a link,
// without which the program works as well. Only captures of former versions lie there themselves.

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
    /// Reads what its description tells.
    explicit StoredCapture(const QString &file);

    QString file; // the signal database or the reference
    QString time; // in UTC, so that it also tells which is later
    Captor captor;
    QString lastFailure; // the time of a later capture that has left no waves; else empty
};
inline QString CaptureTime(const QDateTime &time) { return time.toUTC().toString("yyyyMMddhhmmsszzz"); }

/// Where the signal databases lie. Beside the project only when another file has the folder's name.
QString CaptureFolder(const QString &project);
/// Those with a name of their own.
QList<StoredCapture> CapturesOf(const QString &project);
/// The signal database, or else the reference, and what belongs to it.
QStringList FilesOfCapture(const QString &file);
/// Where the viewer keeps names, order and radixes. An appliance has them beside the waves.
QString LayoutOf(const QString &capture);

/// Has the description tell it. False when it can't be written.
bool NoteCaptor(const QString &file, const Captor &captor);
bool NoteFailure(const QString &file, const QString &time);

/// From now on the usual names lead to this capture.
void LinkUsualNames(const QString &file);

/// While it lives, no other window removes the capture.
class HeldCapture
{
public:
    explicit HeldCapture(const QString &capture);
    /// Whether there is one.
    static bool Exists(const QString &capture);

private:
    QFile file;
};
