#include "signaldb/vcd/vcd_header.h"

#include <algorithm>
#include <memory>
#include <QHash>
#include <QIODevice>

namespace
{
// More than any design has; what goes beyond would only use up the memory.
constexpr int maxWidth = 1 << 20;
constexpr int maxDepth = 1000;

const QByteArray endOfStatement = QByteArrayLiteral("$end");

/// Where the word begins in the line, -1 when it doesn't.
qsizetype FindWord(const QByteArray &line, const QByteArray &word)
{
    const auto isBlank = [&line](qsizetype i) { return i < 0 || i >= line.size() || uchar(line[i]) <= ' '; };
    qsizetype found = line.indexOf(word);
    while (found >= 0 && !(isBlank(found - 1) && isBlank(found + word.size())))
        found = line.indexOf(word, found + 1);
    return found;
}
} // namespace

struct VcdHeader::Scope {
    QString name;
    std::vector<VcdSignalInfo> variables;
    QHash<QString, size_t> buses; // the places of the variables that were declared bit by bit
    std::vector<std::unique_ptr<Scope>> scopes;
};

bool VcdHeader::Read(QIODevice &file)
{
    Scope root;
    std::vector<Scope *> open = {&root};
    QByteArrayList words;
    while (ReadStatement(file, words)) {
        const QByteArray &keyword = words.first();
        if (keyword == "$enddefinitions") {
            ListSignals(root, QString());
            return true;
        }
        if (keyword == "$scope") {
            if (open.size() > maxDepth)
                return false;
            auto scope = std::make_unique<Scope>();
            scope->name = words.size() > 3 ? QString::fromUtf8(words[2]) : QString();
            open.push_back(open.back()->scopes.emplace_back(std::move(scope)).get());
        } else if (keyword == "$upscope" && open.size() > 1) {
            open.pop_back();
        } else if (keyword == "$var" && !DecodeVariable(words, *open.back())) {
            return false;
        }
    }
    return false;
}

/// A statement ends with a line whose last word is $end; other statements on its lines are not looked at. The
/// values may begin right behind the end of the last one.
bool VcdHeader::ReadStatement(QIODevice &file, QByteArrayList &words)
{
    words.clear();
    // A pipe can't tell whether it ends, nor go back.
    for (QByteArray line; !(line = file.readLine()).isEmpty();) {
        const QByteArray text = line.simplified();
        if (!text.isEmpty())
            words += text.split(' ');
        if (words.size() < 2)
            continue;
        if (words.first() == "$enddefinitions") {
            if (const qsizetype end = FindWord(line, endOfStatement); end >= 0) {
                for (qsizetype i = line.size(); i > end + endOfStatement.size(); --i)
                    file.ungetChar(line[i - 1]);
                return true;
            }
        } else if (words.last() == endOfStatement) {
            return true;
        }
    }
    return false;
}

/// The words are: $var, type, width, code, name, perhaps an index or a range, $end.
bool VcdHeader::DecodeVariable(const QByteArrayList &words, Scope &scope)
{
    if (words.size() < 6)
        return false;
    VcdSignalInfo variable;
    variable.width = std::max(words[2].toInt(), 1);
    variable.id = words[3];
    variable.name = QString::fromUtf8(words[4]);
    if (variable.width > maxWidth)
        return false;
    if (words.size() != 7 || variable.width != 1) {
        scope.variables.push_back(std::move(variable));
        return true;
    }

    // One bit of a bus. Of several indices all but the last belong to the name: memory [3][7] is bit 7 of
    // memory[3].
    const QByteArray &indices = words[5];
    const qsizetype last = indices.lastIndexOf('[');
    variable.name += QString::fromUtf8(last < 0 ? indices : indices.left(last));
    const int index = indices.mid(std::max(last, qsizetype(0))).replace('[', "").replace(']', "").toInt();

    const auto bus = scope.buses.constFind(variable.name);
    const size_t place = bus == scope.buses.constEnd() ? scope.variables.size() : *bus;
    if (place == scope.variables.size()) {
        scope.buses.insert(variable.name, place);
        scope.variables.push_back(variable);
    }
    VcdSignalInfo &target = scope.variables[place];
    QByteArray &id = target.ids[index];
    if (!id.isEmpty())
        replacedIds.append(id);
    id = variable.id;
    target.width = int(target.ids.size());
    return true;
}

void VcdHeader::ListSignals(Scope &scope, const QString &path)
{
    for (VcdSignalInfo &signal : scope.variables) {
        signal.name = path + '/' + signal.name;
        allSignals.push_back(std::move(signal));
    }
    for (const std::unique_ptr<Scope> &inner : scope.scopes)
        ListSignals(*inner, path + '/' + inner->name);
}
