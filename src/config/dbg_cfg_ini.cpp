#include "config/dbg_cfg_ini.h"

#include <QFile>

namespace
{

enum Place {
    Anywhere,   // in the line, even within a longer word
    FirstField, // in a line of exactly three fields
};
enum Repeats {
    Sticky,   // one line is enough to switch it on
    LastLine, // the last line decides
};
enum Case { ExactTrue, AnyCaseTrue };

constexpr struct {
    const char *name;
    Place place;
    Repeats repeats;
    Case trueCase = ExactTrue;
    const char *textWhenAbsent = "";
} rules[] = {
    // in the order of the keys
    {"IgnorePlatformLimits", Anywhere, Sticky},
    {"DisableKeepAlive", Anywhere, LastLine},
    {"IgnoreEcoCompatible", FirstField, Sticky, AnyCaseTrue},
    {"KeepTempDir", FirstField, Sticky, AnyCaseTrue},
    {"InsertVioErrGen", Anywhere, LastLine},
    {"ZipFileName", FirstField, LastLine},
    {"StartGui", Anywhere, Sticky, AnyCaseTrue},
    {"DiagnosticMode", Anywhere, LastLine},
    {"KeepMarkDebug", Anywhere, LastLine},
    {"LinkWidth", Anywhere, Sticky},
    {"KeepVivadoLog", FirstField, Sticky, AnyCaseTrue},
    {"VivadoLogPath", FirstField, LastLine, ExactTrue, "."},
};
static_assert(std::size(rules) == DbgCfgIni::VivadoLogPath + 1);

} // namespace

void DbgCfgIni::ForEachEntry(Key key, auto function) const
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return;
    const QString name = rules[key].name;
    while (!file.atEnd()) {
        const QString line = QString::fromUtf8(file.readLine());
        const QStringList fields = line.split(' ');
        bool carriesKey = fields.size() >= 3 && line.contains(name);
        if (rules[key].place == FirstField)
            carriesKey = fields.size() == 3 && fields[0].trimmed() == name;
        else if (key == StartGui)
            carriesKey = carriesKey && fields[0] == name;
        else if (key == KeepMarkDebug)
            carriesKey = carriesKey && !line.contains(rules[DiagnosticMode].name);
        if (carriesKey)
            function(fields);
    }
}

bool DbgCfgIni::IsOn(Key key) const
{
    bool on = false;
    ForEachEntry(key, [&](const QStringList &fields) {
        const QString value = rules[key].trueCase == AnyCaseTrue ? fields[2].toLower() : fields[2];
        on = value.trimmed() == "true" || (on && rules[key].repeats == Sticky);
    });
    return on;
}

QString DbgCfgIni::Text(Key key) const
{
    QString text = rules[key].textWhenAbsent;
    ForEachEntry(key, [&](const QStringList &fields) {
        if (const QString value = fields[2].trimmed(); !value.isEmpty())
            text = value;
    });
    return text;
}

int DbgCfgIni::Number(Key key) const
{
    int number = 0;
    ForEachEntry(key, [&](const QStringList &fields) {
        if (number != 64) // the only link width that switches something on, so it sticks
            number = fields[2].trimmed().toInt();
    });
    return number;
}

QList<int> DbgCfgIni::StartGuiWaits() const
{
    QList<int> seconds;
    ForEachEntry(StartGui, [&](const QStringList &fields) {
        if (fields[2].toLower().trimmed() == "true")
            seconds.append(fields.size() > 3 ? fields[3].trimmed().toInt() : 30);
    });
    return seconds;
}
