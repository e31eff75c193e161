#pragma once

#include "capturetypes/remote_path.h"

#include <QHash>

/// What scripts call the raw files of captures: the path alone, unless that still means another appliance's
/// file, which nobody has fetched yet.
class ScriptFileNames
{
public:
    QString Give(const QString &file)
    {
        const RemotePath given = RemotePath::FromName(file);
        const RemotePath former = RemotePath::FromName(files.value(given.path));
        const bool isTaken = !former.capture.isEmpty() && former.appliance != given.appliance;
        const QString name = isTaken ? given.PlainName() : given.path;
        files[name] = file;
        return name;
    }
    /// A capture of this program has taken the place of that one: the names go on to its files.
    void NoteCapture(const QString &database)
    {
        const RemotePath now = RemotePath::FromName(database);
        const auto place = [](const RemotePath &file) {
            return std::pair(file.appliance, file.path.section('.', 0, -2));
        };
        for (QString &file : files)
            if (const RemotePath named = RemotePath::FromName(file);
                !named.capture.isEmpty() && place(named) == place(now))
                file = RemotePath{named.appliance, named.path, now.capture}.Name();
    }
    /// Empty for a name that wasn't given.
    QString FileOf(const QString &name) const { return files.value(name); }

    /// From now on the name also means the file of the appliance's next capture.
    void NoteFetched(const QString &name)
    {
        if (const auto file = files.find(name); file != files.end())
            *file = RemotePath::FromName(*file).PlainName();
    }
    void NoteRemoved(const QString &name) { files.remove(name); }

private:
    QHash<QString, QString> files; // by these names
};
