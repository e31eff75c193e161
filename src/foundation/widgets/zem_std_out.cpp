#include "foundation/widgets/zem_std_out.h"

#include "foundation/widgets/zem_msg_box.h"

#include <cstdio>

ZemStdOut *ZemStdOut::GetInstance()
{
    static ZemStdOut instance;
    return &instance;
}

void ZemStdOut::Message(const QString &text, const Type &type, const bool &msgBox)
{
    if (text.isEmpty())
        return;
    const char *prefix = type == Info      ? "Info : "
                         : type == Warning ? "Warning : "
                         : type == Error   ? "Error : "
                                           : "";
    QByteArray line = prefix + text.toUtf8();
    if (!line.endsWith('\n'))
        line += '\n';
    fwrite(line.constData(), 1, size_t(line.size()), stdout);
    fflush(stdout);

    if (!msgBox)
        return;
    const QString boxText = text.endsWith('\n') ? text.chopped(1) : text;
    if (type == Info)
        ZemMsgBox::information(nullptr, boxText);
    else if (type == Warning)
        ZemMsgBox::warning(nullptr, boxText);
    else if (type == Error)
        ZemMsgBox::critical(nullptr, boxText);
}
