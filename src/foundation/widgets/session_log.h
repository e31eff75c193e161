#pragma once

#include <QString>

/// The log of a session stands beside the project file, with "_CC" before the name's last dot or at its end.
/// ZemLog::LogToFile adds the ending of the log's format.
QString MakeLogFileName(const QString &projectFile);

/// The head of every session log: which program and version wrote it.
QString SessionLogGreeting();
