#include "foundation/results/return_messages.h"

#include <algorithm>
#include <functional>

namespace
{
struct ReturnMessageText {
    quint32 code;
    const char *text;
};

constexpr ReturnMessageText returnMessageTexts[] = {
#define NAMED(name, code, text) {code, text},
#define MESSAGE(code, text) {code, text},
#include "foundation/results/messages.inc"
#undef NAMED
#undef MESSAGE
};
} // namespace

static_assert(std::ranges::adjacent_find(returnMessageTexts, std::ranges::greater_equal{},
                                         &ReturnMessageText::code) == std::end(returnMessageTexts),
              "The codes must ascend: the texts are found by a binary search.");

static const ReturnMessageText *Find(int code)
{
    const auto *found =
        std::ranges::lower_bound(returnMessageTexts, quint32(code), {}, &ReturnMessageText::code);
    return found != std::end(returnMessageTexts) && found->code == quint32(code) ? found : nullptr;
}

static QString CodeLine(int code)
{
    return QString("\nMessage id : 0x%1").arg(quint32(code), 8, 16, QChar('0'));
}

const ReturnMessages *ReturnMessages::GetInstance()
{
    static const ReturnMessages messages;
    return &messages;
}

QString ReturnMessages::ShortMsg(int code) const
{
    const ReturnMessageText *found = Find(code);
    return found ? found->text : InvalidMessageText(code);
}

QString ReturnMessages::LongMsg(int code) const
{
    const ReturnMessageText *found = Find(code);
    return found ? found->text + CodeLine(code) : InvalidMessageText(code);
}

QString ReturnMessages::MsgId(int code) const
{
    return Find(code) ? CodeLine(code) : InvalidMessageText(code);
}

QString ReturnMessages::InvalidMessageText(int code) const { return "Unexpected message." + CodeLine(code); }
