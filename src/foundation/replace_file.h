#pragma once

class QByteArray;
class QString;

/// Gives a local file this content, whether it exists or not. When that fails, as on a full disk, the old content
/// stays whole, and the result is false.
bool ReplaceFile(const QString &fileName, const QByteArray &content);
