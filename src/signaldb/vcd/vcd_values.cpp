#include "signaldb/vcd/vcd_values.h"

#include <algorithm>
#include <bit>
#include <QtEndian>
#include <utility>

using Error = VcdProgress::Error;

namespace
{
constexpr size_t maxShortCode = 3;
constexpr size_t codeCharacters = '~' - ' ' + 1;
constexpr quint64 everyByte = 0x0101010101010101;

bool IsBlank(char c) { return uchar(c) <= ' '; }

/// The word is followed by a blank and, from its end on, by at least 8 bytes.
const char *FindWordEnd(const char *from)
{
    while (true) {
        const auto eight = qFromLittleEndian<quint64>(from);
        // The highest bit of each byte up to ' ', and perhaps of some behind the first of them.
        const quint64 blanks = (eight - (' ' + 1) * everyByte) & ~eight & 0x80 * everyByte;
        if (blanks != 0)
            return from + std::countr_zero(blanks) / 8;
        from += sizeof eight;
    }
}

/// A number of its own for each code of up to 3 printable characters, and 0 for the others.
size_t ShortCode(const char *code, size_t length)
{
    if (length > maxShortCode)
        return 0;
    size_t number = 0;
    while (length > 0) { // most simulators count with the first character
        const char c = code[--length];
        if (c <= ' ' || c > '~')
            return 0;
        number = number * codeCharacters + size_t(c - ' ');
    }
    return number;
}

/// The whole part of the number at the start of the text, 0 when another character follows it. Too large a
/// number becomes the limit.
quint64 ToTime(std::string_view text)
{
    quint64 time = 0;
    for (const char c : text) {
        if (c == '.' || IsBlank(c))
            break;
        if (c < '0' || c > '9')
            return 0;
        time = std::min(10 * time + quint64(c - '0'), SignalList::timeLimit);
    }
    return time;
}

/// The value of 8 binary digits; whatever isn't a 1 counts as a 0.
quint64 EightDigits(const char *from)
{
    const quint64 differences = qFromLittleEndian<quint64>(from) ^ '1' * everyByte;
    const quint64 others = ((differences & 0x7F * everyByte) + 0x7F * everyByte) | differences;
    const quint64 ones = ~others >> 7 & everyByte;
    return ones * 0x8040201008040201 >> 56; // gathers bit 0 of each byte, that of the first digit highest
}

/// The value of up to 64 binary digits.
quint64 ToNumber(const char *from, const char *end)
{
    quint64 number = 0;
    for (; (end - from) % 8 != 0; ++from)
        number = number << 1 | quint64(*from == '1');
    for (; from != end; from += 8)
        number = number << 8 | EightDigits(from);
    return number;
}
} // namespace

void VcdCodes::Add(const QByteArray &code)
{
    int &first = First(code);
    first = std::max(first, none);
}

void VcdCodes::Add(const QByteArray &code, quint32 signal, int width, int bit)
{
    Add(code);
    int &first = First(code);
    const qint64 weight = 8 * (2 + (width + 63) / 64) + (first == none ? 0 : At(first).weight);
    heaviestChange = std::max(heaviestChange, weight);
    targets.push_back({signal, width, bit, first, weight});
    first = int(targets.size()) - 1;
}

int &VcdCodes::First(const QByteArray &code)
{
    if (const size_t number = ShortCode(code.constData(), size_t(code.size()))) {
        if (number >= shortCodes.size())
            shortCodes.resize(number + 1, unknown);
        return shortCodes[number];
    }
    const auto known = longCodes.find(code);
    return known == longCodes.end() ? *longCodes.insert(code, unknown) : *known;
}

int VcdCodes::Find(const char *code, size_t length) const
{
    if (const size_t number = ShortCode(code, length))
        return number < shortCodes.size() ? shortCodes[number] : unknown;
    return longCodes.value(QByteArray::fromRawData(code, qsizetype(length)), unknown);
}

int VcdCodes::FindSignal(const QByteArray &code, int width) const
{
    int target = Find(code.constData(), size_t(code.size()));
    while (target >= 0 && (At(target).width != width || At(target).bit != none))
        target = At(target).next;
    return target >= 0 ? int(At(target).signal) : none;
}

VcdText::VcdText(EncoderBuffer<char> text, size_t length, size_t certainLength, qint64 position,
                 const VcdProgress &guessedStart, const VcdCodes &codes, VcdProgress &progress)
    : text(std::move(text)), end(this->text.get() + length), certainEnd(this->text.get() + certainLength),
      position(position), guessedStart(guessedStart), codes(codes), progress(progress)
{
    std::fill_n(this->text.get() + length, padding, '\n');
}

VcdProgress VcdText::Guess(std::string_view text, const VcdProgress &start)
{
    VcdProgress result;
    result.hasBegun = true;
    result.time = start.time;
    if (const size_t line = text.rfind("\n#"); line != text.npos)
        result.time = ToTime(text.substr(line + 2));
    else if (text.starts_with('#'))
        result.time = ToTime(text.substr(1));
    return result;
}

void VcdText::FindChanges(AllSignalsList &changes) { Read(changes, guessedStart); }

bool VcdText::Settle(AllSignalsList &changes)
{
    if (progress != guessedStart) {
        changes.Clear();
        Read(changes, progress);
    }
    progress = here;
    return progress.error == Error::None;
}

void VcdText::Read(AllSignalsList &changes, const VcdProgress &start)
{
    here = start;
    weight = 0;
    here.value.clear();
    digits = start.value.isEmpty() ? nullptr : start.value.constData();
    digitsEnd = digits + start.value.size();
    for (const char *word = text.get();; word = FindWordEnd(word)) {
        while (word != end && IsBlank(*word))
            ++word;
        if (word == end)
            break;
        here.error = ReadWord(word, FindWordEnd(word), changes);
        if (here.error == Error::None)
            continue;
        if ((here.hasBegun && word < certainEnd) || here.error == Error::Memory) {
            here.errorPosition = position + (word - text.get());
            return;
        }
        here.error = Error::None;
        if (word >= certainEnd)
            return;
    }
    if (digits)
        here.value = QByteArray(digits, digitsEnd - digits);
}

Error VcdText::ReadWord(const char *word, const char *wordEnd, AllSignalsList &changes)
{
    const auto is = [=](std::string_view keyword) {
        return std::string_view(word, size_t(wordEnd - word)) == keyword;
    };
    if (here.inComment) {
        here.inComment = !is("$end");
        return Error::None;
    }
    if (digits)
        return AddChange(word, wordEnd, changes);

    switch (*word) {
    case '#':
        // What stands behind a smaller time belongs to the largest one so far.
        here.hasBegun = true;
        here.time = std::max(here.time, ToTime({word + 1, size_t(wordEnd - word - 1)}));
        return here.time < SignalList::timeLimit ? Error::None : Error::Time;
    case '$':
        here.hasBegun = true;
        here.inComment = is("$comment");
        return Error::None;
    case 'b':
    case 'B':
        digits = word + 1;
        digitsEnd = wordEnd;
        return Error::None;
    case 'r':
    case 'R':
        return Error::Real;
    case 's':
    case 'S':
        return Error::String;
    default: // a single digit, mostly with its code behind it
        digits = word;
        digitsEnd = word + 1;
        return digitsEnd == wordEnd ? Error::None : AddChange(digitsEnd, wordEnd, changes);
    }
}

/// The change of the signals behind the code to the digits read before.
Error VcdText::AddChange(const char *code, const char *codeEnd, AllSignalsList &changes)
{
    const char *const first = std::exchange(digits, nullptr);
    int number = codes.Find(code, size_t(codeEnd - code));
    if (number == VcdCodes::unknown)
        return Error::Syntax;
    if (number != VcdCodes::none && (weight += codes.At(number).weight) > mostWeight)
        return Error::Memory;
    while (number != VcdCodes::none) {
        const VcdCodes::Target &target = codes.At(number);
        const auto valueWords = quint32((target.width + 63) / 64);
        if (target.bit != VcdCodes::none) {
            changes.AddBit(target.signal, valueWords, here.time, quint32(target.bit),
                           first != digitsEnd && digitsEnd[-1] == '1');
        } else {
            quint64 *value = changes.Add(target.signal, valueWords, here.time);
            const char *wordEnd = digitsEnd; // the last digit is the lowest bit
            for (int bits = target.width; bits > 0; bits -= 64) {
                const char *word = wordEnd - std::min(wordEnd - first, ptrdiff_t(std::min(bits, 64)));
                *value++ = ToNumber(word, wordEnd);
                wordEnd = word;
            }
        }
        number = target.next;
    }
    return Error::None;
}
