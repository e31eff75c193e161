#include "eco/flow/tool_calls.h"

#include "foundation/results/return_messages.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/links/vivado_intf.h"

#include <QDir>
#include <QRegularExpression>
#include <QTemporaryFile>

static ToolReply ReplyOf(int code, const QString &reply)
{
    const bool answered = code == 0 || code == LinkCode::errorReply || code == LinkCode::warningReply;
    return {code == 0, answered ? reply : ReturnMessages::GetInstance()->ShortMsg(code)};
}

static QString Filled(const QString &script, const Placeholders &values)
{
    static const QRegularExpression placeholder(R"(<(\w+)>)");
    QString filled;
    qsizetype done = 0;
    for (const QRegularExpressionMatch &match : placeholder.globalMatch(script)) {
        filled += script.sliced(done, match.capturedStart() - done);
        filled += values.value(match.captured(1), match.captured());
        done = match.capturedEnd();
    }
    return filled + script.sliced(done);
}

ToolReply SendToTool(VivadoIntf &link, const QString &command)
{
    QString reply;
    const int code = link.SendCmd(command, &reply, VivadoIntf::noLimit);
    return ReplyOf(code, reply);
}

ToolReply SourceInTool(VivadoIntf &link, const QString &script, const Placeholders &values)
{
    const QByteArray text = Filled(script, values).toUtf8();
    QTemporaryFile file(QDir::temp().absoluteFilePath("eco_XXXXXX.tcl"));
    if (!file.open() || file.write(text) != text.size() || !file.flush())
        return {false, QObject::tr("Failed to write a temporary script: %1").arg(file.errorString())};
    QString reply;
    const int code = link.SourceScript(file.fileName(), reply);
    return ReplyOf(code, reply);
}

QString EcoScript(const QString &name)
{
    QFile file(":/eco_scripts/" + name);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        return "error " + TclWord("The program lacks the script " + name);
    return QString::fromUtf8(file.readAll());
}

QString ResultValue(const QString &resultLine, const QString &key)
{
    for (const QString &pair : QString(resultLine).remove('"').split(',')) {
        if (pair.startsWith(key + '='))
            return pair.sliced(key.size() + 1);
    }
    return {};
}

QString TclListItems(const QStringList &names)
{
    QStringList items;
    for (const QString &name : names)
        items += TclListItem(name);
    return items.join(' ');
}
