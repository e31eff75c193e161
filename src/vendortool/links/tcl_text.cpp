#include "vendortool/links/tcl_text.h"

#include <algorithm>

namespace
{

bool IsPlain(QChar c) { return c.isLetterOrNumber() || QStringView(u"_./:-*?").contains(c); }
bool IsControl(QChar c) { return c.unicode() < 0x20 || c.unicode() == 0x7f; }
bool IsBlank(QChar c) { return c == ' ' || (c.unicode() >= '\t' && c.unicode() <= '\r'); }

/// Control characters go by their numbers: a line end would end the command, and some end a script file.
QString Escaped(const QString &text, QStringView special)
{
    QString escaped;
    for (const QChar c : text) {
        if (IsControl(c)) {
            escaped += QString("\\u%1").arg(uint(c.unicode()), 4, 16, QChar('0'));
            continue;
        }
        if (special.contains(c))
            escaped += '\\';
        escaped += c;
    }
    return escaped;
}

/// Reads what follows a backslash, and moves on behind it.
QChar Unescaped(QStringView list, qsizetype &at)
{
    if (at == list.size())
        return '\\';
    const QChar c = list[at++];
    if (const qsizetype letter = QStringView(u"abfnrtv").indexOf(c); letter >= 0)
        return "\a\b\f\n\r\t\v"[letter];
    for (int digits = c == 'u' ? 4 : c == 'x' ? 2 : 0; digits > 0; --digits) {
        const QStringView number = list.mid(at, digits);
        if (number.size() == digits && std::ranges::all_of(number, [](QChar d) {
                return QStringView(u"0123456789abcdefABCDEF").contains(d);
            })) {
            at += digits;
            return QChar(number.toUShort(nullptr, 16));
        }
    }
    return c;
}

QString BracedItem(QStringView list, qsizetype &at)
{
    const qsizetype first = ++at;
    for (int depth = 1; at < list.size(); ++at) {
        if (list[at] == '\\')
            ++at;
        else if (list[at] == '{')
            ++depth;
        else if (list[at] == '}' && --depth == 0)
            return list.sliced(first, at++ - first).toString();
    }
    return list.sliced(first).toString();
}

QString BareOrQuotedItem(QStringView list, qsizetype &at)
{
    const bool quoted = list[at] == '"';
    at += quoted;
    QString item;
    qsizetype first = at;
    while (at < list.size() && !(quoted ? list[at] == '"' : IsBlank(list[at]))) {
        if (list[at++] != '\\')
            continue;
        item += list.sliced(first, at - 1 - first);
        item += Unescaped(list, at);
        first = at;
    }
    const QStringView rest = list.sliced(first, at - first);
    at += quoted;
    return item.isEmpty() ? rest.toString() : item.append(rest);
}

} // namespace

QString TclWord(const QString &text)
{
    if (!text.isEmpty() && std::ranges::all_of(text, IsPlain))
        return text;
    if (std::ranges::none_of(text, [](QChar c) { return c == '{' || c == '}' || c == '\\' || IsControl(c); }))
        return '{' + text + '}';
    return Escaped(text, u" \"#$;[\\]{}");
}

QString TclListItem(const QString &text)
{
    const auto stays = [](QChar c) { return IsPlain(c) || c == '[' || c == ']'; };
    return !text.isEmpty() && std::ranges::all_of(text, stays) ? text : TclWord(text);
}

QString TclListItems(const QStringList &texts)
{
    QStringList items;
    for (const QString &text : texts)
        items += TclListItem(text);
    return items.join(' ');
}

QString TclQuoted(const QString &text) { return '"' + Escaped(text, u"\"$[\\]{}") + '"'; }

QStringList SplitTclList(QStringView list)
{
    QStringList items;
    for (qsizetype at = 0; at < list.size();) {
        if (IsBlank(list[at]))
            ++at;
        else
            items += list[at] == '{' ? BracedItem(list, at) : BareOrQuotedItem(list, at);
    }
    return items;
}
