#include "waveviewer/settings/keyboard_actions_sets.h"

#include "foundation/files/replace_file.h"
#include "waveviewer/model/korvan_persistent_settings.h"

#include <algorithm>
#include <optional>
#include <QDir>
#include <QStandardPaths>

// One block for each set: the name, in braces when the set is read-only, then a line for each action, then an
// empty line.
//
//     [My keys]
//     "SC_ZOOM_IN","Zoom in","I, Z, +"

namespace
{

QString TextBetween(const QString &line, QChar opening, QChar closing)
{
    const qsizetype first = line.indexOf(opening) + 1;
    const qsizetype last = line.lastIndexOf(closing);
    return last > first ? line.sliced(first, last - first) : QString();
}

QString WithoutQuotes(QString text) { return text.remove('"'); }

/// Nothing for a line that is no action.
std::optional<KeyboardAction> ParseShortcut(const QString &line)
{
    const QStringList fields = line.trimmed().split("\",\"", Qt::SkipEmptyParts);
    if (fields.size() != 3)
        return {};
    KeyboardAction action{WithoutQuotes(fields[0]), WithoutQuotes(fields[1]), {}};
    QString keys = fields[2];
    if (keys.endsWith('"')) // the end of the field; others stand for the key
        keys.chop(1);
    for (const QString &text : keys.split(", "))
        if (const QKeySequence shortcut(text.trimmed()); !shortcut.isEmpty())
            action.shortcuts.append(shortcut);
    return action;
}

/// Nothing when there is no such file, or when it begins otherwise.
QList<KeyboardActions> ReadSets(const QString &fileName)
{
    QList<KeyboardActions> sets;
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly))
        return sets;
    bool inSet = false;
    while (!file.atEnd()) {
        const QString line = QString::fromUtf8(file.readLine());
        const QString text = line.trimmed();
        if (text.startsWith('[')) {
            sets.append({TextBetween(line, '[', ']'), false, {}});
            inSet = true;
        } else if (text.startsWith('{')) {
            sets.append({TextBetween(line, '{', '}'), true, {}});
            inSet = true;
        } else if (sets.isEmpty()) {
            break; // another kind of file
        } else if (text.isEmpty()) {
            inSet = false;
        } else if (const std::optional<KeyboardAction> action = ParseShortcut(line); action && inSet) {
            sets.last().actions.append(*action);
        }
    }
    return sets;
}

QString Block(const KeyboardActions &set)
{
    QString block = (set.readOnly ? "{%1}\n" : "[%1]\n");
    block.replace("%1", set.name);
    for (const KeyboardAction &action : set.actions)
        block +=
            '"' + action.id + "\",\"" + action.description + "\",\"" + action.getShortCutsString() + "\"\n";
    return block;
}

} // namespace

void KeyboardActionsSets::ReadCfg()
{
    sets = ReadSets(":/resources/DefaultShortcuts.txt") + ReadSets(CfgFile());
}

int KeyboardActionsSets::Store() const
{
    const auto standard = std::ranges::find(sets, true, &KeyboardActions::readOnly);
    QStringList blocks;
    for (auto set = sets.begin(); set != sets.end(); ++set)
        if (set != standard)
            blocks.append(Block(*set));

    return ReplaceFile(CfgFile(), blocks.join('\n').toUtf8()) ? 0 : -1;
}

const KeyboardActions *KeyboardActionsSets::getKeyboardActionsSet(const QString &name) const
{
    const auto set = std::ranges::find(sets, name, &KeyboardActions::name);
    return set == sets.end() ? nullptr : &*set;
}

const KeyboardActions &KeyboardActionsSets::Selected() const
{
    const QString name = KorvanPersistentSettings::GetInstance()->getKeyMap();
    const KeyboardActions *chosen = name.isEmpty() ? nullptr : getKeyboardActionsSet(name);
    return chosen ? *chosen : sets.first();
}

QString KeyboardActionsSets::CfgFile()
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation);
    QDir().mkpath(folder);
    return folder + "/KeyMap.cfg";
}
