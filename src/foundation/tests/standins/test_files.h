#pragma once

#include <QDir>

/// The path of a file of the project, such as "tools/fpga_db", and of one that the build makes, wherever the
/// test is started. Link foundation_standins.
QString InProject(const QString &path);
QString InBuild(const QString &path);
inline QString ExampleProject() { return InProject("examples/first_capture/first_capture.vpf"); }

/// All bytes of a file. One that can't be read doesn't pass for an empty one.
inline QByteArray Content(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("no such file");
}

inline QString TextOf(const QString &path) { return QString::fromUtf8(Content(path)); }

/// Also makes the folders that lead to it. No test can go on without its input, so a failure ends it.
inline void WriteFile(const QString &path, const QByteArray &content)
{
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size() || !file.flush())
        qFatal("%s: %s", qPrintable(path), qPrintable(file.errorString()));
}

inline void WriteProgram(const QString &path, const QByteArray &content)
{
    WriteFile(path, content);
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}
