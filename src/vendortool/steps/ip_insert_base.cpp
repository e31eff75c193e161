#include "vendortool/steps/ip_insert_base.h"

#include "foundation/results/return_messages.h"

#include <condition_variable>

static QString TimeText(const QElapsedTimer &elapsed)
{
    const qint64 seconds = elapsed.isValid() ? elapsed.elapsed() / 1000 : 0;
    return QString::asprintf("%lld:%02lld:%02lld", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

/// Directly: the ticks come from another thread, and that of the owner is blocked.
void IpInsertBase::ConnectSignals(IpInsertBase *step, IpInsertBase *owner)
{
    const auto passOn = [&](auto signal) { connect(step, signal, owner, signal, Qt::DirectConnection); };
    passOn(&IpInsertBase::ProgressUpdate);
    passOn(&IpInsertBase::StatusUpdate);
    passOn(&IpInsertBase::SetStatusMessage);
    passOn(&IpInsertBase::Log);
}

void IpInsertBase::StartElapsedTimer(int step)
{
    ticker = {};
    runningStep = step;
    elapsed.start();
    emit StatusUpdate(step, TimeText(elapsed));
    ticker = std::jthread([this, step, since = elapsed](const std::stop_token &stop) {
        std::mutex mutex;
        std::unique_lock lock(mutex);
        std::condition_variable_any stopped;
        while (!stopped.wait_for(lock, stop, std::chrono::milliseconds(1000 - since.elapsed() % 1000),
                                 [&] { return stop.stop_requested(); }))
            emit StatusUpdate(step, TimeText(since));
    });
}

void IpInsertBase::StopElapsedTimer(MsgType end)
{
    ticker = {};
    const QString status = end == Done    ? tr("Done (%1)")
                           : end == Error ? tr("Error (%1)")
                                          : tr("Cancelled (%1)");
    emit StatusUpdate(runningStep, end == Skipped ? tr("Skipped") : status.arg(TimeText(elapsed)));
}

void IpInsertBase::SetStatusSkipped(int step) { emit StatusUpdate(step, tr("Skipped : used cache")); }

void IpInsertBase::BeginStep(int step)
{
    StartElapsedTimer(step);
    emit ProgressUpdate(step, Busy);
}

int IpInsertBase::EndStep(int code, bool cancelled)
{
    emit ProgressUpdate(runningStep, cancelled ? Reset : code != 0 ? Failed : Full);
    StopElapsedTimer(cancelled ? Cancelled : code != 0 ? Error : Done);
    return code;
}

void IpInsertBase::EmitLog(const QString &text, LogMessage::Type type, bool msgBox)
{
    emit Log(folder.isEmpty() ? text : QString(text).replace(folder, "."), type, msgBox);
}

int IpInsertBase::Fail(int code, bool msgBox, const QString &detail)
{
    const QString text = ReturnMessages::GetInstance()->LongMsg(code);
    EmitLog(detail.isEmpty() ? text : text + "\n\n" + detail, LogMessage::Error, msgBox);
    return code;
}
