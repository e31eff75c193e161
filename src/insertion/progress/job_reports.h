#pragma once

#include "foundation/post_work.h"
#include "insertion/progress/step_list.h"
#include "vendortool/steps/ip_insert_base.h"

/// What a job reports from its threads reaches the rows of its page, and leaves through the page's signal
/// Log.
template <class Page>
void ConnectJobReports(IpInsertBase *job, StepList *rows, Page *page)
{
    const auto relay = [job]<class... Values>(void (IpInsertBase::*signal)(Values...), auto *to, auto slot) {
        QObject::connect(job, signal, [to, slot](Values... values) {
            PostWork(to, [=] { std::invoke(slot, to, values...); });
        });
    };
    relay(&IpInsertBase::ProgressUpdate, rows, &StepList::ProgressUpdate);
    relay(&IpInsertBase::StatusUpdate, rows, &StepList::StatusUpdate);
    relay(&IpInsertBase::SetStatusMessage, rows, &StepList::SetStatusMessage);
    relay(&IpInsertBase::Log, page, &Page::Log);
}
