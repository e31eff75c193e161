#pragma once

#include <functional>
#include <QString>

class QByteArray;
class QFile;
class QFileDevice;

/// What the system says of a failed write. Nothing more can be written to the file then.
QString WriteError(QFileDevice &file);

/// Whether new files can be written to a local folder. When not, the reason is what the system says.
bool TakesFiles(const QString &folder, QString &reason);

/// Gives a local file this content, whether it exists or not. When that fails, as on a full disk, the old
/// content stays whole, and the result is false. The reason is what the system says then.
bool ReplaceFile(const QString &fileName, const QByteArray &content, QString *reason = nullptr);

/// Copies a local file over another one. When that fails, a part may be there, and the reason is what the
/// system says. Whoever is told of each piece may end it, without a reason.
bool CopyFile(const QString &source, const QString &destination, QString &reason,
              const std::function<bool(qint64 bytes)> &mayGoOn = {});

/// A name beside the file, for what is to take its place. Nobody else writes under it.
QString TemporaryName(const QString &fileName);

/// Opens a new file for reading and writing that has no name yet, so that it isn't left behind when the
/// program is killed. False where the disk can't have one.
bool OpenWithoutName(QFile &file, const QString &folder);
/// Gives it one that no other file has. When that fails, the reason is what the system says.
bool GiveName(const QFile &file, const QString &fileName, QString &reason);

/// Renames a local file to the first free one of the names START + END, START2 + END, START3 + END and so on.
/// No other program that looks for one at this moment gets the same. The file stays where that fails.
void GiveFreeName(QString &fileName, const QString &start, const QString &end = {});

/// The same with .old, .old2 and so on behind its own name. False when that fails, or when there is no such
/// file.
bool SetFileAside(const QString &fileName, QString *newName = nullptr);

/// Keeps a file whose place another one takes soon under such a name, without copying it. Until then it stays
/// in its place, too, where the disk can do so. Empty when that fails.
QString KeepReplacedFile(const QString &fileName);

/// ReplaceFile() for a file that another program may write at this moment. What it replaces is then in the
/// former file beside it, which the caller keeps or removes. Where there was nothing, that has the new
/// content or doesn't exist. Write-protected files are replaced, too.
bool ExchangeFile(const QString &fileName, const QByteArray &content, QString &former, QString &reason);
