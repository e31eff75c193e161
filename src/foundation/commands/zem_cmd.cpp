#include "foundation/commands/zem_cmd.h"

ZemCmd::~ZemCmd()
{
    if (done)
        done->MarkDone();
}

ZemRes &ZemCmd::Res()
{
    if (!res) {
        ownRes = std::make_unique<ZemRes>();
        res = ownRes.get();
    }
    return *res;
}

void ZemCmd::setRes(const ZemRes &added)
{
    if (added.ErrCount() == 0)
        return;
    Res().AddIfError(added);
    Res().setShowDialog(added.getShowDialog());
}

void ZemCmd::setRes(int code) { Res().AddErr(code); }

void ZemCmd::Dump(QString &text) const
{
    text += QString("type : 0x%1\nthreadType : %2\nhandled : %3\n\n")
                .arg(quint32(type), 8, 16, QChar('0'))
                .arg(int(threadType))
                .arg(int(handled));
}
