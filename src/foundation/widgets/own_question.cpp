#include "foundation/widgets/own_question.h"

#include "foundation/post_work.h"
#include "foundation/widgets/job_wait.h"
#include "foundation/work_for.h"
#include "foundation/work_stop.h"

#include <QCoreApplication>

struct OwnQuestion::Question {
    std::stop_source stop; // only the GUI thread uses it, so no answer is taken after that
    HandOver over;
};

OwnQuestion::~OwnQuestion()
{
    LetGo();
    if (newest)
        newest->over.Wait(); // what it asks with may go next
}

void OwnQuestion::Ask(const std::function<TakeAnswer()> &question)
{
    CutOff();
    newest = std::make_shared<Question>();
    thread = std::jthread([before = std::move(thread), question, asked = newest]() mutable {
        before = {};
        TakeAnswer take;
        if (!asked->stop.stop_requested()) {
            const WorkFor nobody(WorkFor::Nobody);
            DoStoppable(asked->stop.get_token(), [&] { take = question(); });
        }
        PostWork(QCoreApplication::instance(), [take, asked] {
            if (take && !asked->stop.stop_requested())
                take();
            asked->over.MarkDone();
        });
    });
}

void OwnQuestion::LetGo()
{
    ++timesLetGo;
    CutOff();
}

void OwnQuestion::CutOff()
{
    if (newest)
        newest->stop.request_stop();
}

bool OwnQuestion::WaitForAnswer(const QString &peer)
{
    bool waited = false;
    const int before = timesLetGo; // a question asked after that is about another project
    while (timesLetGo == before && newest && !newest->over.IsDone()) {
        const std::shared_ptr<Question> asked = newest; // a newer one may come meanwhile
        if (!WaitForJob(peer, asked->over, [asked] { asked->stop.request_stop(); }))
            return false;
        waited = true;
    }
    return !waited || (timesLetGo == before && !newest->stop.stop_requested());
}
