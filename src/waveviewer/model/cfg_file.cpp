#include "waveviewer/model/cfg_file.h"

#include "capturetypes/vantel_intf.h"
#include "foundation/files/replace_file.h"
#include "foundation/files/zem_file_local.h"
#include "foundation/files/zem_file_remote.h"

QString CfgFile::NameFor(const QString &databaseName)
{
    const qsizetype ending = databaseName.lastIndexOf(".sdf");
    return (ending < 0 ? databaseName : databaseName.first(ending + 1)) + "cfg";
}

bool CfgFile::HasOtherWaves() const { return !IsLocal() && vantelIntf->IsReplaced(capture); }

std::unique_ptr<ZemFile> CfgFile::MakeZemFile(const Log &log) const
{
    std::unique_ptr<ZemFile> file;
    if (IsLocal()) {
        file = std::make_unique<ZemFileLocal>();
    } else {
        auto remote = std::make_unique<ZemFileRemote>(vantelIntf);
        QObject::connect(remote.get(), &ZemFileRemote::Log, log);
        file = std::move(remote);
    }
    file->setFileName(fileName);
    return file;
}

QByteArray CfgFile::Read(const Log &log) const
{
    const std::unique_ptr<ZemFile> file = MakeZemFile(log);
    return file->exists() && file->open(QIODevice::ReadOnly) ? file->readAll() : QByteArray();
}

bool CfgFile::Write(const QByteArray &content, const Log &log, QString *reason) const
{
    if (IsLocal())
        return ReplaceFile(fileName, content, reason);
    const std::unique_ptr<ZemFile> file = MakeZemFile(log);
    if (!file->open(QIODevice::WriteOnly))
        return false;
    const bool written = file->write(content.constData(), content.size()) == content.size();
    file->close();
    return written;
}

bool CfgFile::SetAside(const Log &log, QString &newName) const
{
    const std::unique_ptr<ZemFile> file = MakeZemFile(log);
    if (!file->exists())
        return true;
    if (IsLocal())
        return SetFileAside(fileName, &newName);

    // An appliance doesn't rename files.
    CfgFile copy(fileName + ".old", vantelIntf);
    for (int i = 2; copy.MakeZemFile(log)->exists(); ++i)
        copy.fileName = fileName + ".old" + QString::number(i);
    if (!file->open(QIODevice::ReadOnly))
        return false;
    const QByteArray content = file->readAll();
    const bool whole = content.size() == file->size();
    file->close();
    if (!whole || !copy.Write(content, log))
        return false;
    newName = copy.fileName;
    return file->remove();
}
