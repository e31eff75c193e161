#pragma once

#include "config/insertion/cfg_db_core_insertion.h"

#include <QDateTime>

// The captures of a project on the disk. Each tells what it is, whatever its files are called.

/// What the files of a capture are called on the appliance, without their extensions.
inline QString CaptureBaseName(int captureUnit, int dataGroup)
{
    return QString("cu%1_dg%2").arg(captureUnit).arg(dataGroup);
}

struct CaptureNotes {
    /// Of a capture that ends now.
    static CaptureNotes Of(const CoreId &core, const Identity &dataGroup);
    static QString TextOf(const CoreId &core);
    static QString TextOf(const QDateTime &time) { return time.toUTC().toString("yyyyMMddhhmmsszzz"); }

    QString core;      // empty in those of before
    QString dataGroup; // in those of before the place, as in the name
    QString time;      // tells the captures of a data group apart, and sorts them
};

struct StoredCapture {
    /// The signal database, or the reference to one on an appliance.
    explicit StoredCapture(const QString &file);
    QString UsualName() const;
    bool HasUsualName() const { return UsualName() == file; }
    /// Where the viewer keeps names, order and radixes.
    QString Layout() const;

    QString file;
    CaptureNotes notes;
    bool isOutdated; // a later capture has left no waves
};

/// Of all captures.
QStringList CaptureFiles(const QString &project);
QList<StoredCapture> CapturesOf(const QString &project);
/// Of the project whose capture this is; empty when it is none.
QString ProjectOfCapture(const QString &file);

/// The description is the .rawi file of a capture, or the reference to one on an appliance.
void NoteCapture(const QString &description, const CaptureNotes &notes);
void NoteOutdated(const StoredCapture &capture);

/// With all its files.
void RenameCapture(const QString &file, const QString &newName);
void RemoveCapture(const QString &file);
/// What has this usual name gets its time into it.
void GiveWay(const QString &file);
