#pragma once

#include <map>
#include <QByteArrayList>
#include <QString>
#include <vector>

class QIODevice;

/// A signal as a value change dump declares it.
struct VcdSignalInfo {
    QString name;
    int width = 1;
    QByteArray id; // the code that its value changes carry

    /// The codes by bit index, when the signal was declared bit by bit; it then has no code of its own.
    std::map<int, QByteArray> ids;
};

/// The declarations at the start of a value change dump.
class VcdHeader
{
public:
    /// Reads them and leaves the file where the values begin. False when a declaration lacks words or the
    /// file ends too early.
    bool Read(QIODevice &file);

    /// The signals of a scope come before those of the scopes inside it. Names hold the way to the signal:
    /// /top/cpu/clk.
    const std::vector<VcdSignalInfo> &AllSignals() const { return allSignals; }
    /// Codes whose bit was declared once more with another one. Their values count for nothing.
    const QByteArrayList &ReplacedIds() const { return replacedIds; }

private:
    struct Scope;

    static bool ReadStatement(QIODevice &file, QByteArrayList &words);
    bool DecodeVariable(const QByteArrayList &words, Scope &scope);
    void ListSignals(Scope &scope, const QString &path);

    std::vector<VcdSignalInfo> allSignals;
    QByteArrayList replacedIds;
};
