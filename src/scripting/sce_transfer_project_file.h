#pragma once

#include "foundation/commands/script_cmd.h"

/// A project file that a client has sent, for the command "transfer". That replaces the name by the whole
/// path.
class SceTransferProjectFile : public ScriptCmdExtension
{
public:
    void Add(QByteArrayView piece) { fileContent.append(piece); }
    QByteArray getFileContent() const { return fileContent; }

    QString getFileName() const { return fileName; }
    void setFileName(const QString &name) { fileName = name; }

private:
    QString fileName;
    QByteArray fileContent;
};
