#pragma once

#include <memory>
#include <mutex>
#include <QFile>
#include <QStringList>
#include <QThreadPool>

/// The file behind a log. Lines are written in the background, so a slow folder doesn't hold up the window.
///
/// Others may read or move the file at any time. Past 10 MiB it becomes the first of five older copies. A
/// line that can't be written is lost.
class LogFile
{
public:
    explicit LogFile(const QString &name) : name(name) { writer.setMaxThreadCount(1); }

    void Append(const QString &line);

    /// Returns when all lines are written. So does the destructor.
    void Wait() { writer.waitForDone(); }

    /// Whether a log, of this or another program, goes to the file.
    static bool IsInUse(const QString &name);

private:
    void WritePending();
    /// Makes the file its own first older copy: run.vpf.html becomes run_1.vpf.html, and so on up to 5.
    void KeepAsOldCopy() const;

    const QString name;
    std::mutex mutex;
    QStringList pending;
    std::unique_ptr<QFile> locked; // the file after a write: tells other programs that it is in use
    QThreadPool writer;
};
