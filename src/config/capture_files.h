#pragma once

#include "capturetypes/capture_name.h"
#include "config/insertion/cfg_db_core_insertion.h"

#include <memory>
#include <QDateTime>

class QFile;

// The captures of a project on the disk.
//
// When a capture ends, its files get a name of their own, with project, place and time in it:
// NAME_cu0_dg0_20261231235959999.sdf. They keep that for life, whatever the project is called later.
//
// People and scripts find the last capture of a place under the usual name, NAME_cu0_dg0.sdf. That is a link,
// without which the program works as well, and which is missing when the last capture has left no waves.
// Where another file has the name, it stays: somebody has exported or imported it.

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

    QString file; // the signal database or the reference
    Captor captor;
    QString time;        // in UTC, so that it also tells which is later
    QString lastFailure; // the time of a later capture that has left no waves; else empty
    QString project;     // that has made it, by its path then
    QString archived;    // not empty when later captures don't replace it
};
inline QString CaptureTime(const QDateTime &time) { return time.toUTC().toString("yyyyMMddhhmmsszzz"); }

/// Where the signal databases lie. Beside the project only when another file has the folder's name.
QString CaptureFolder(const QString &project);
/// What a capture with this place and time is called in the project.
QString NameInProject(const QString &capture, const QString &project);
/// The latest last. Those of other projects aren't among them, nor copies that somebody has made by hand.
QList<StoredCapture> CapturesIn(const QSet<QString> &folders, const QString &project);
/// Whether it is the project's to remove. What came from another project isn't, nor what is from before the
/// project file was renamed without its folder, or with one that is a link: copies may have that, too.
bool IsOwn(const StoredCapture &capture, const QString &project);
/// The signal database, or else the reference, and what belongs to it. They come in this order: what has no
/// samples yet isn't there, and what has no description is nobody's.
QStringList FilesOfCapture(const QString &file);
/// With the usual names that have led there, and the layouts that were set aside.
void RemoveCapture(const QString &file);
/// Copies no byte. False when another file has the name, or the disk can't do so.
bool GiveSecondName(const QString &file, const QString &name);
/// Where the viewer keeps names, order and radixes. An appliance has them beside the waves.
QString LayoutOf(const QString &capture);

/// Has the description tell all this. False when it can't be written.
bool Note(const StoredCapture &capture);

/// From now on the usual names lead to this capture of the project.
void LinkUsualNames(const QString &project, const QString &capture);
/// Removes them: the last capture of this place has left no waves.
void UnlinkUsualNames(const QString &project, const QString &place);
/// The capture to which a usual name leads. Any other path stays as it is.
QString BehindLink(const QString &path);
/// An own name that no file has yet, with this time or a later one.
QString FreeName(const QString &usual, const QString &time);
/// For one that has the usual name itself: former versions have left it there, and a copied folder may have
/// files for links. Gives the name that it has then.
QString GiveOwnName(const StoredCapture &capture, const QString &project);

/// While somebody has this, no other window removes the capture.
std::shared_ptr<QFile> HoldCapture(const QString &capture);
/// Also when the disk can't tell.
bool IsHeld(const QString &capture);
