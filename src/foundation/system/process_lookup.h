#pragma once

#include <QList>
#include <QString>

/// Finds a running program by its name.
class ProcessUtils
{
public:
    /// 0 when no such program runs.
    static quint32 ProcessIdFromName(const QString &name);
};

/// One running process.
class QProcessInfo
{
public:
    /// All running processes. Titles of windows cost up to 100 ms a question, three for each window.
    static QList<QProcessInfo> enumerate(bool withWindowTitles, const QString &processTable = "/proc");

    quint32 pid() const { return id; }
    QString name() const { return programName; }
    QString windowTitle() const { return title; }
    QString commandLine() const { return arguments; }

private:
    static void ReadWindowTitles(QList<QProcessInfo> &processes);

    quint32 id = 0;
    QString programName;
    QString title;
    QString arguments;
};
