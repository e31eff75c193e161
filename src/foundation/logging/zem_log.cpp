#include "foundation/logging/zem_log.h"

#include "foundation/logging/log_file.h"

#include <QColor>
#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>
#include <QTextDocumentFragment>

struct LineKind {
    const char *name;
    const char *colour;
};

// In the order of ZemLog::MessageType.
constexpr LineKind lineKinds[] = {
    {"Info", "darkGreen"},     //
    {"Warning", "blue"},       //
    {"Error", "darkRed"},      //
    {"Critical error", "red"}, //
    {"Debug", "darkMagenta"},  //
    {"Broadcast", "gold"},
};
static_assert(std::size(lineKinds) == ZemLog::TypeCount, "A type of log line lacks its name.");

ZemLog::ZemLog(QObject *owner) : owner(owner)
{
    qRegisterMetaType<MessageType>("ZemLog::MessageType");
    for (const LineKind &kind : lineKinds)
        colours.append(kind.colour);
}

ZemLog::~ZemLog() = default;

void ZemLog::Log(const QString &text, MessageType type, bool)
{
    const bool known = type >= 0 && type < colours.size();
    const QString name = known ? lineKinds[type].name : "";
    const QString colour = known ? colours[type] : "";
    static const QRegularExpression entityBegin("&(?=[#\\w])");
    QString escaped = text;
    escaped.replace(entityBegin, "&amp;")
        .replace('<', "&lt;")
        .replace('>', "&gt;")
        .replace('\t', "&nbsp;&nbsp;&nbsp;");
    for (const QString &line : escaped.split('\n')) {
        const QString time = QDateTime::currentDateTime().toString("MMMM d hh:mm:ss - ");
        AppendHtmlText(QString("<font color=\"%1\">%2%3 : %4</font>").arg(colour, time, name, line));
    }
}

void ZemLog::AppendHtmlText(const QString &html)
{
    if (!file)
        return;
    if (fileFormat == Html)
        file->Append(html + "<br>");
    else
        file->Append(QTextDocumentFragment::fromHtml(html).toPlainText() + '\n');
}

void ZemLog::LogToFile(bool start, const QString &name, FileFormat format)
{
    file.reset(); // the last lines are written by now
    const QStringList suffixes = format == Html ? QStringList{"html", "htm"} : QStringList{"log", "txt"};
    QString newName = name;
    if (!suffixes.contains(QFileInfo(name).suffix()))
        newName += '.' + suffixes.first();
    const bool nameChanged = newName != fileName;
    fileName = newName;
    fileFormat = format;
    if (!start)
        return;

    QDir().mkpath(QFileInfo(fileName).path());
    if (nameChanged && !LogFile::IsInUse(fileName))
        QFile::remove(fileName);
    file = std::make_unique<LogFile>(fileName);
}

void ZemLog::WaitForFile()
{
    if (file)
        file->Wait();
}

void ZemLog::SetColor(MessageType type, const QColor &colour) { colours[type] = colour.name(); }
