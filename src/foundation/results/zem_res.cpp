#include "foundation/results/zem_res.h"

#include "foundation/results/zem_err_codes_base.h"

#include <algorithm>
#include <QStringList>

ZemErrCodesBase *ZemErrCodesBase::GetInstance()
{
    static ZemErrCodesBase texts;
    return &texts;
}

LogMessage::Type LogTypeOf(ZemResErr::Severity severity)
{
    switch (severity) {
    case ZemResErr::Debug:
        return LogMessage::Debug;
    case ZemResErr::Info:
        return LogMessage::Info;
    case ZemResErr::Warning:
        return LogMessage::Warning;
    case ZemResErr::Error:
        return LogMessage::Error;
    case ZemResErr::Critical:
        return LogMessage::CriticalError;
    }
    return LogMessage::Info;
}

ZemRes &ZemRes::operator=(const ZemRes &other) { return *this = ZemRes(other); }

void ZemRes::AddErr(int code, const QString &message, ZemResErr::Severity severity, bool handled,
                    bool showDialog)
{
    if (code != 0)
        AddErr(ZemResErr(code, message, severity, handled, showDialog));
}

void ZemRes::AddErr(const ZemResErr &entry)
{
    if (!entries)
        entries = std::make_unique<QList<ZemResErr>>();
    entries->append(entry);
}

void ZemRes::AddErr(const QString &message, ZemResErr::Severity severity, bool showDialog)
{
    AddErr(ZemResErr(0, message, severity, false, showDialog));
}

void ZemRes::AddErr(int code)
{
    const QString text = ZemErrCodesBase::GetInstance()->Text(code, "Unkown error.");
    const QString digits = QString("%1").arg(quint32(code), 8, 16, QChar('0'));
    AddErr(code, QString("%1 (ERROR : 0x%2)").arg(text, digits), ZemResErr::Error, false, false);
}

ZemRes &ZemRes::operator+=(const ZemRes &other)
{
    AddErrs(other);
    showDialog = other.showDialog;
    return *this;
}

ZemRes &ZemRes::AddErrs(const ZemRes &other)
{
    const qsizetype count = other.ErrCount(); // a result may be added to itself
    for (qsizetype i = 0; i < count; ++i)
        AddErr(ZemResErr(other.ErrAt(i)));
    return *this;
}

void ZemRes::AddIfError(const ZemRes &other)
{
    if (other.HasError())
        AddErrs(other);
}

bool ZemRes::HasError() const
{
    return entries && std::any_of(entries->cbegin(), entries->cend(), std::mem_fn(&ZemResErr::IsError));
}

QString ZemRes::getErrMsgs(bool setHandled, LogMessage::Type *type, bool *showDialog)
{
    QString text;
    QList<int> reportedCodes;
    int worst = 0;
    bool anyDialog = false;
    for (qsizetype i = 0; i < ErrCount(); ++i) {
        ZemResErr &entry = (*entries)[i];
        if (entry.getHandled() || reportedCodes.contains(entry.getErr()))
            continue;
        if (!text.isEmpty())
            text += '\n';
        text += entry.getErrMsg();
        worst = std::max(worst, int(entry.getSeverity()));
        anyDialog |= entry.getShowDialog();
        entry.setHandled(setHandled);
        reportedCodes.append(entry.getErr());
    }
    if (type)
        *type = LogTypeOf(ZemResErr::Severity(worst));
    if (showDialog)
        *showDialog = *showDialog && anyDialog;
    return text;
}

QString ReasonOf(const ZemRes &result)
{
    QStringList texts;
    for (qsizetype i = 0; i < result.ErrCount() && result.HasError(); ++i)
        texts += result.ErrAt(i).getErrMsg();
    texts.removeDuplicates();
    return texts.join('\n');
}

void ReportErrors(ZemRes &result, const std::function<void(const QString &, LogMessage::Type, bool)> &log)
{
    if (!result.HasError())
        return;
    LogMessage::Type type = LogMessage::Info;
    bool showDialog = result.getShowDialog();
    const QString text = result.getErrMsgs(true, &type, &showDialog);
    if (!text.isEmpty())
        log(text, type, showDialog);
}
