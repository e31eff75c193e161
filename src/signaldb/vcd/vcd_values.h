#pragma once

#include "signaldb/encoder/encoder_pipeline.h"

#include <QByteArray>
#include <QHash>
#include <string_view>

/// Which signals a code of a value change dump stands for.
class VcdCodes
{
public:
    struct Target {
        quint32 signal; // its place among the definitions
        int width;
        int bit;       // the only bit that the code drives, or none
        int next;      // another target of the same code, or none
        qint64 weight; // the bytes that a change takes in a list of changes, with those of the next targets
    };
    static constexpr int none = -1;
    static constexpr int unknown = -2;

    /// Makes the code known, though without a target.
    void Add(const QByteArray &code);
    void Add(const QByteArray &code, quint32 signal, int width, int bit = none);

    /// The first target of the code, none or unknown.
    int Find(const char *code, size_t length) const;
    const Target &At(int target) const { return targets[size_t(target)]; }
    /// The signal of this width that has the whole values of the code, or none.
    int FindSignal(const QByteArray &code, int width) const;
    /// The most bytes that one change takes in a list of changes.
    qint64 HeaviestChange() const { return heaviestChange; }

private:
    int &First(const QByteArray &code);

    std::vector<Target> targets;
    qint64 heaviestChange = 1;
    // The first target of each code. Nearly all codes are short, and those of neighbours stand side by side.
    std::vector<int> shortCodes;
    QHash<QByteArray, int> longCodes;
};

/// How far the value section of a dump has been understood.
struct VcdProgress {
    enum class Error { None, Syntax, Real, String, Time, Memory };

    quint64 time = 0;      // the largest so far
    bool hasBegun = false; // before the first time or keyword anything may stand
    bool inComment = false;
    QByteArray value; // one whose code has yet to come

    Error error = Error::None;
    qint64 errorPosition = 0; // in the file

    bool operator==(const VcdProgress &other) const = default;
};

/// A piece of the value section, which ends with a line.
///
/// Pieces are read at the same time, each from what the ones before it most likely come to. Settle() finds
/// out whether that was right, and else reads the piece again.
class VcdText : public EncoderInput
{
public:
    static constexpr size_t padding = sizeof(quint64); // that the text has room for behind its end
    /// The most bytes that the changes of one piece may take.
    static constexpr qint64 mostWeight = 64 << 20;

    /// Codes and progress are those of the whole import. Behind certainLength errors only end the text: the
    /// file may have been cut off there.
    VcdText(EncoderBuffer<char> text, size_t length, size_t certainLength, qint64 position,
            const VcdProgress &guessedStart, const VcdCodes &codes, VcdProgress &progress);

    /// What a text most likely comes to, told from its last time alone.
    static VcdProgress Guess(std::string_view text, const VcdProgress &start);

    void FindChanges(AllSignalsList &changes) override;
    bool Settle(AllSignalsList &changes) override;

private:
    void Read(AllSignalsList &changes, const VcdProgress &start);
    VcdProgress::Error ReadWord(const char *word, const char *wordEnd, AllSignalsList &changes);
    VcdProgress::Error AddChange(const char *code, const char *codeEnd, AllSignalsList &changes);

    const EncoderBuffer<char> text;
    const char *const end;
    const char *const certainEnd;
    const qint64 position;
    const VcdProgress guessedStart;
    const VcdCodes &codes;
    VcdProgress &progress;

    VcdProgress here;
    qint64 weight = 0;
    const char *digits = nullptr; // of a value whose code comes next
    const char *digitsEnd = nullptr;
};
