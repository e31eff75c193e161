#include "vendortool/links/synth_log_parser.h"

#include "foundation/results/message_code.h"

#include <QFile>

int SynthLogParser::SetLogfile(const QString &path)
{
    QFile file(path);
    const bool opened = file.open(QIODevice::ReadOnly);
    log = opened ? QString::fromUtf8(file.readAll()) : QString();
    return opened ? 0 : MessageCode::SynthesisLogNotOpened;
}

bool SynthLogParser::HasErrors(QString &errors, QString &ignored) const
{
    errors.clear();
    ignored.clear();
    for (const QStringView rawLine : QStringView(log).tokenize(u'\n')) {
        if (!rawLine.contains(u"ERROR:", Qt::CaseInsensitive))
            continue;
        QString line = rawLine.toString().simplified();
        if (line.contains("Common 17-354") || line.contains("Common 17-356"))
            ignored += line.remove("ERROR:", Qt::CaseInsensitive).simplified() + '\n';
        else
            errors += line + '\n';
    }
    return !errors.isEmpty();
}
