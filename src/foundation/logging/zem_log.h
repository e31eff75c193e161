#pragma once

#include "foundation/logging/log_message_type.h"
#include "foundation/results/zem_res.h"

#include <memory>
#include <QObject>
#include <QStringList>

class LogFile;
class QColor;

/// Turns log texts into coloured lines with a time stamp, and copies them into a file when one is wanted.
///
/// Belongs to the GUI thread; other threads reach it through Log signals.
class ZemLog
{
public:
    using MessageType = LogMessage::Type;
    using enum LogMessage::Type;

    enum FileFormat { Html = 0, PlainText = 1 };

    /// The owner is the parent of the message boxes that a view with this log shows.
    explicit ZemLog(QObject *owner = nullptr);
    virtual ~ZemLog();

    /// One line for each line of the text. Message boxes are up to the views.
    virtual void Log(const QString &text, MessageType type, bool msgBox);

    /// From now on copies every line into the file, or no longer. The name gets the format's ending when it
    /// has none. The file of a former log is replaced, unless another log still goes there.
    void LogToFile(bool start, const QString &name, FileFormat format);

    /// Returns when the lines logged so far are in the file.
    void WaitForFile();

    void SetColor(MessageType type, const QColor &colour);

    static MessageType FromZemResErrSeverity(ZemResErr::Severity severity) { return LogTypeOf(severity); }

protected:
    /// Takes one finished line; a view shows it too.
    virtual void AppendHtmlText(const QString &html);

    QObject *owner;

private:
    QStringList colours; // in the order of the types
    FileFormat fileFormat = Html;
    QString fileName;
    std::unique_ptr<LogFile> file; // while the log goes to a file
};

/// Passes log lines on to its owner, up to the object that shows them.
class LoggingQObject : public QObject
{
    Q_OBJECT

public:
    explicit LoggingQObject(std::nullptr_t) {}
    /// The owner has such a signal too, and may be null.
    template <class Owner>
    explicit LoggingQObject(Owner *owner) : QObject(owner)
    {
        if (owner)
            connect(this, &LoggingQObject::Log, owner, &Owner::Log);
    }

signals:
    void Log(const QString &text, ZemLog::MessageType type = ZemLog::Info, bool msgBox = false);
};
