#include "foundation/system/process_lookup.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QProcess>
#include <QRegularExpression>
#include <QStandardPaths>

quint32 ProcessUtils::ProcessIdFromName(const QString &name)
{
    QProcess pgrep;
    pgrep.start("pgrep", {"--", name});
    pgrep.waitForFinished();
    return pgrep.readLine().trimmed().toUInt();
}

static QString BaseName(const QString &path) { return QFileInfo(path).completeBaseName(); }

static QByteArray ReadFile(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

/// Some processes have no executable that can be told, such as those of the kernel.
static QString NameFromStatus(const QByteArray &status)
{
    for (const QByteArray &line : status.split('\n')) {
        if (line.startsWith("Name:"))
            return QString("[%1]").arg(QString::fromUtf8(line.mid(5)).trimmed());
    }
    return {};
}

QList<QProcessInfo> QProcessInfo::enumerate(bool withWindowTitles, const QString &processTable)
{
    QList<QProcessInfo> processes;
    for (const QString &entry : QDir(processTable).entryList()) {
        QProcessInfo process;
        bool isNumber = false;
        process.id = entry.toUInt(&isNumber);
        if (!isNumber)
            continue;

        const QString folder = processTable + '/' + entry;
        process.programName = BaseName(QFile::symLinkTarget(folder + "/exe"));
        if (process.programName.isEmpty())
            process.programName = NameFromStatus(ReadFile(folder + "/status"));

        QByteArray arguments = ReadFile(folder + "/cmdline");
        // A script's interpreter may go by another name than the file it was started as.
        const QString program = QString::fromUtf8(arguments.constData());
        if (!program.isEmpty() && program.endsWith(process.programName) && QFileInfo::exists(program))
            process.programName = BaseName(program);
        if (!program.isEmpty() && process.programName.isEmpty())
            process.programName = QString("[%1]").arg(program);
        process.arguments = QString::fromUtf8(arguments.replace('\0', ' ')).trimmed();
        processes.append(process);
    }
    if (withWindowTitles && !processes.isEmpty())
        ReadWindowTitles(processes);
    return processes;
}

/// What the tool prints within 100 ms.
static QByteArray AskXdotool(const QStringList &arguments)
{
    QProcess xdotool;
    xdotool.start("xdotool", arguments);
    if (!xdotool.waitForFinished(100)) {
        xdotool.kill();
        xdotool.waitForFinished();
    }
    return xdotool.readAllStandardOutput();
}

/// Whether the window lies wholly to the left of and above the screen.
static bool IsOffScreen(const QString &window)
{
    static const QRegularExpression positionFormat("Position: (-?\\d+),(-?\\d+)");
    static const QRegularExpression sizeFormat("Geometry: (\\d+)x(\\d+)");
    const QStringList lines = QString::fromUtf8(AskXdotool({"getwindowgeometry", window})).split('\n');
    if (lines.size() <= 2)
        return false;
    const QRegularExpressionMatch position = positionFormat.match(lines[1]);
    const QRegularExpressionMatch size = sizeFormat.match(lines[2]);
    const auto edge = [&](int axis) {
        const qint64 extent = size.hasMatch() ? size.captured(axis).toInt() : 1000;
        return position.captured(axis).toInt() + extent;
    };
    return edge(1) < 0 && edge(2) < 0;
}

void QProcessInfo::ReadWindowTitles(QList<QProcessInfo> &processes)
{
    if (QStandardPaths::findExecutable("xdotool").isEmpty()) {
        processes.first().title = "Window titles not available - install `xdotool`";
        return;
    }
    for (const QByteArray &line : AskXdotool({"search", "--onlyvisible", ".*"}).split('\n')) {
        bool isNumber = false;
        line.toULongLong(&isNumber);
        if (!isNumber)
            continue;
        const QString window = line;
        const quint32 owner = AskXdotool({"getwindowpid", window}).trimmed().toUInt();
        if (owner == 0 || IsOffScreen(window))
            continue;
        const auto process =
            std::find_if(processes.begin(), processes.end(),
                         [owner](const QProcessInfo &process) { return process.id == owner; });
        if (process != processes.end())
            process->title = QString::fromUtf8(AskXdotool({"getwindowname", window}).split('\n').first());
    }
}
