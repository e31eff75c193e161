#include "insertion/probes/net_filter.h"

#include "foundation/settings/app_persistent_settings.h"

#include <QRegularExpression>

static QString Key(const char *name) { return QString("CoreInsertion/NetFilter/") + name; }

NetFilter NetFilter::Load()
{
    const AppPersistentSettings settings;
    if (!settings.contains(Key("SignalType")))
        return {};
    return {settings.value(Key("SignalType")).toInt(), settings.value(Key("FilterType")).toInt(),
            settings.value(Key("CaseSensitive")).toBool(), settings.value(Key("SubModules")).toBool(),
            settings.value(Key("FlipFlopsOnly")).toBool()};
}

void NetFilter::Save() const
{
    AppPersistentSettings settings;
    settings.setValue(Key("SignalType"), signalType);
    settings.setValue(Key("FilterType"), filterType);
    settings.setValue(Key("CaseSensitive"), caseSensitive);
    settings.setValue(Key("SubModules"), subModules);
    settings.setValue(Key("FlipFlopsOnly"), flipFlopsOnly);
}

/// Only "*" is translated: all else keeps the meaning that it has in an expression.
static QString WildcardExpression(QString text)
{
    if (!text.startsWith('*'))
        text.prepend('^');
    if (!text.endsWith('*'))
        text.append('$');
    return text.replace("*", ".*");
}

void NetFilter::Narrow(QStringList &names, const QString &text) const
{
    if (text.isEmpty())
        return;
    if (filterType != Wildcards && filterType != RegularExpression) {
        names = names.filter(text, caseSensitive ? Qt::CaseSensitive : Qt::CaseInsensitive);
        return;
    }
    const QRegularExpression expression(filterType == Wildcards ? WildcardExpression(text) : text,
                                        caseSensitive ? QRegularExpression::NoPatternOption
                                                      : QRegularExpression::CaseInsensitiveOption);
    names = expression.isValid() ? names.filter(expression) : QStringList();
}

NetFilterMenu::NetFilterMenu(QWidget *parent) : QMenu(parent)
{
    AddChoice(tr("All signals"), &NetFilter::signalType, NetFilter::AllSignals);
    AddChoice(tr("MARK_DEBUG signals"), &NetFilter::signalType, NetFilter::MarkDebugSignals);
    addSeparator();
    AddChoice(tr("Plain text"), &NetFilter::filterType, NetFilter::PlainText);
    AddChoice(tr("Plain text with wildcards"), &NetFilter::filterType, NetFilter::Wildcards);
    AddChoice(tr("Regular expression"), &NetFilter::filterType, NetFilter::RegularExpression);
    addSeparator();
    AddSwitch(tr("Case sensitive"), &NetFilter::caseSensitive);
    addSeparator();
    AddSwitch(tr("Flip-Flops only"), &NetFilter::flipFlopsOnly);
    addSeparator();
    AddSwitch(tr("Search submodules"), &NetFilter::subModules);
}

void NetFilterMenu::AddChoice(const QString &text, int NetFilter::*setting, int value)
{
    QAction *const entry = addAction(text, this, [=, this] {
        shown.*setting = value;
        emit Chosen(shown);
    });
    entry->setCheckable(true);
    tickSetters += [=, this] { entry->setChecked(shown.*setting == value); };
}

void NetFilterMenu::AddSwitch(const QString &text, bool NetFilter::*setting)
{
    QAction *const entry = addAction(text, this, [=, this](bool on) {
        shown.*setting = on;
        emit Chosen(shown);
    });
    entry->setCheckable(true);
    tickSetters += [=, this] { entry->setChecked(shown.*setting); };
}

void NetFilterMenu::Show(const NetFilter &filter)
{
    shown = filter;
    for (const auto &setTick : std::as_const(tickSetters))
        setTick();
}
