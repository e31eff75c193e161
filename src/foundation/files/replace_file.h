#pragma once

class QByteArray;
class QString;

/// Gives a local file this content, whether it exists or not. When that fails, as on a full disk, the old
/// content stays whole, and the result is false.
bool ReplaceFile(const QString &fileName, const QByteArray &content);

/// Renames a local file to the first free of the names with .old, .old2 and so on behind its own. False when
/// that fails, or when there is no such file.
bool SetFileAside(const QString &fileName, QString *newName = nullptr);
