#include "insertion/script/net_query.h"

using Search = NetlistExplorer::SearchCfg;

NetQuery::NetQuery(QStringList words)
{
    while (!words.isEmpty()) {
        const QString word = words.takeFirst();
        if (word == "-clock") {
            clocks = true;
        } else if (word == "-cell") {
            cell = TakeValue(words, word);
        } else if (word == "-mark_debug") {
            filter.markDebugOnly = true;
        } else if (word == "-regs_only") {
            filter.flipFlopsOnly = true;
        } else if (word == "-hierarchical") {
            search.hierarchical = true;
        } else if (word == "-filter" || word == "-regexp") {
            search.filterEnabled = true;
            search.filter = TakeValue(words, "-filter");
            search.mode = word == "-filter" ? Search::Wildcards : Search::RegularExpression;
        } else if (word == "-nocase") {
            IgnoreCase();
        } else {
            search.pattern = word;
        }
    }
}

QString NetQuery::TakeValue(QStringList &words, const QString &option)
{
    const QString value = words.isEmpty() ? QString() : words.takeFirst();
    if (value.isEmpty() || value.startsWith('-'))
        errors += QString("Missing value for option '%1'\n").arg(option);
    return value;
}

void NetQuery::IgnoreCase()
{
    if (search.mode == Search::RegularExpression)
        search.mode = Search::RegularExpressionNoCase;
    else
        errors += "Option '-nocase' can only be used in combination with option '-regexp'\n";
}
