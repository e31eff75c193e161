#pragma once

#include "foundation/post_work.h"
#include "insertion/progress/step_list.h"
#include "vendortool/steps/ip_insert_base.h"

/// What a job reports from its threads reaches the rows of its page, and leaves through the page's signal
/// Log.
template <class Page>
void ConnectJobReports(IpInsertBase *job, StepList *rows, Page *page)
{
    ConnectPosted(job, &IpInsertBase::ProgressUpdate, rows, &StepList::ProgressUpdate);
    ConnectPosted(job, &IpInsertBase::StatusUpdate, rows, &StepList::StatusUpdate);
    ConnectPosted(job, &IpInsertBase::SetStatusMessage, rows, &StepList::SetStatusMessage);
    ConnectPosted(job, &IpInsertBase::Log, page, &Page::Log);
}
