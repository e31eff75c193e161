#include "eco/flow/tool_calls.h"

#include "foundation/files/replace_file.h"
#include "foundation/results/return_messages.h"
#include "vendortool/links/vivado_intf.h"

#include <QDir>
#include <QTemporaryFile>

static ToolReply ReplyOf(int code, const QString &reply)
{
    const bool answered = code == 0 || code == LinkCode::errorReply || code == LinkCode::warningReply;
    return {code == 0, answered ? reply : ReturnMessages::GetInstance()->ShortMsg(code)};
}

ToolReply SendToTool(VivadoIntf &link, const QString &command)
{
    QString reply;
    const int code = link.SendCmd(command, &reply, VivadoIntf::noLimit);
    return ReplyOf(code, reply);
}

ToolReply SourceInTool(VivadoIntf &link, const QString &script, const TagValues &values)
{
    const QByteArray text = ReplaceTemplate(script.toUtf8(), values);
    QTemporaryFile file(QDir::temp().absoluteFilePath("eco_XXXXXX.tcl"));
    if (!file.open() || file.write(text) != text.size() || !file.flush())
        return {false, QObject::tr("Failed to write a temporary script: %1").arg(WriteError(file))};
    QString reply;
    const int code = link.SourceScript(file.fileName(), reply);
    return ReplyOf(code, reply);
}

QString EcoScript(const QString &name) { return FilledScript(":/eco_scripts/" + name); }

QString ResultValue(const QString &resultLine, const QString &key)
{
    for (const QString &pair : QString(resultLine).remove('"').split(',')) {
        if (pair.startsWith(key + '='))
            return pair.sliced(key.size() + 1);
    }
    return {};
}
