#include "foundation/widgets/job_wait.h"

#include "foundation/logging/user_feedback.h"
#include "foundation/widgets/circular_progress_indicator.h"
#include "foundation/work_for.h"
#include "foundation/work_stop.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QGridLayout>
#include <QLabel>
#include <QMessageBox>
#include <QPointer>
#include <QPushButton>
#include <QThread>
#include <QTime>
#include <QTimer>
#include <QWindow>

using namespace std::chrono_literals;

namespace
{

class WaitingWindow : public QDialog
{
public:
    WaitingWindow(const QString &peer, QWidget *parent) : QDialog(parent)
    {
        setObjectName("WaitingWindow");
        setWindowTitle(QGuiApplication::applicationDisplayName());
        setWindowModality(Qt::ApplicationModal);
        auto *spinner = new CircularProgressIndicator(this);
        spinner->setColor(palette().color(QPalette::WindowText));
        spinner->setFixedSize(32, 32);
        spinner->startAnimation();
        abort->setAutoDefault(false); // what was typed ahead isn't meant for it
        setFocusPolicy(Qt::StrongFocus);
        setFocus();
        connect(abort, &QPushButton::clicked, this, &QDialog::reject);

        auto *grid = new QGridLayout(this);
        grid->setSizeConstraint(QLayout::SetFixedSize);
        grid->setHorizontalSpacing(16);
        grid->setVerticalSpacing(10);
        grid->setColumnMinimumWidth(1, 280); // else the title is cut off
        grid->addWidget(spinner, 0, 0, 2, 1, Qt::AlignTop);
        auto *title = new QLabel("<b>" + tr("Waiting for %1...").arg(peer.toHtmlEscaped()) + "</b>", this);
        title->setTextFormat(Qt::RichText);
        grid->addWidget(title, 0, 1);
        grid->addWidget(time, 1, 1);
        grid->addWidget(abort, 2, 0, 1, 2, Qt::AlignRight);
    }

    void Show(qint64 elapsed, bool aborted)
    {
        const QString clock = QTime(0, 0).addMSecs(int(elapsed)).toString("hh:mm:ss");
        time->setText(aborted ? tr("Aborting...") : tr("Elapsed time: %1").arg(clock));
        abort->setEnabled(!aborted);
        show();
    }

    /// Leaves the window open until the work has ended. If it went and came back, Qt would drop a request to
    /// close the main window that fell in between.
    void reject() override { emit rejected(); }

private:
    QLabel *time = new QLabel(this);
    QPushButton *abort = new QPushButton(tr("Abort"), this);
};

/// The GUI thread waits in here for more than a second.
class LongWait : public QObject
{
public:
    LongWait(const QString &peer, const QElapsedTimer &clock, const std::function<void()> &endWork)
        : peer(peer), clock(clock), endWork(endWork), outer(std::exchange(innermost, this))
    {
        ++count;
        for (QWidget *window : QApplication::topLevelWidgets()) {
            if (window->isVisible() && !qobject_cast<QMessageBox *>(window))
                stoodBefore += window;
        }
        if (outer)
            outer->Update();
        connect(&tick, &QTimer::timeout, this, &LongWait::Update);
        // A message has opened or closed. No click may find the other windows unguarded.
        connect(qApp, &QGuiApplication::focusWindowChanged, this, &LongWait::Update, Qt::QueuedConnection);
        tick.start(100);
        Update();
    }

    ~LongWait() override
    {
        innermost = outer;
        delete window;
        if (outer)
            outer->Update();
    }

    static bool IsUnderWay() { return innermost; }
    /// Of all that there have been.
    static int Count() { return count; }
    bool Aborted() const { return aborted; }

private:
    /// The window comes and goes: it never covers a message, nor the window of a wait inside this one.
    void Update()
    {
        QWidget *const front = QApplication::activeModalWidget();
        const bool messageStands = front && front != window && !stoodBefore.contains(front);
        if (innermost == this && !messageStands) {
            if (!window) {
                window = new WaitingWindow(peer, Parent());
                connect(window, &QDialog::rejected, this, &LongWait::Abort);
            }
            window->Show(clock.elapsed(), aborted);
        } else if (window) {
            window->hide(); // not deleted: it may be the message's parent
        }
    }

    /// The engineer may be in another program.
    QWidget *Parent() const
    {
        if (QWidget *active = QApplication::activeWindow())
            return active;
        const auto main = std::ranges::find_if(stoodBefore, [](const QPointer<QWidget> &window) {
            return window && window->isVisible() && window->windowType() == Qt::Window;
        });
        return main == stoodBefore.end() ? nullptr : *main;
    }

    void Abort()
    {
        if (std::exchange(aborted, true))
            return;
        emit UserFeedback::GetInstance()->ShowLogMessage(tr("Gave up waiting for %1.").arg(peer));
        endWork();
    }

    static inline LongWait *innermost = nullptr;
    static inline int count = 0;

    const QString peer;
    const QElapsedTimer clock;
    const std::function<void()> endWork;
    LongWait *const outer;
    QList<QPointer<QWidget>> stoodBefore;
    QPointer<WaitingWindow> window; // its parent may go
    QTimer tick;
    bool aborted = false;
};

} // namespace

bool WaitForJob(const QString &peer, const HandOver &done, const std::function<void()> &endWork)
{
    const std::stop_token stop = WorkStop(); // when this is part of a job itself
    const std::stop_callback stopped(stop, endWork);
    if (!InGuiThread() || !qobject_cast<QApplication *>(QCoreApplication::instance())) {
        done.Wait();
        return !stop.stop_requested();
    }
    QElapsedTimer clock;
    clock.start();
    // A long wait inside this one has had a window of its own: what is left gets another second.
    for (int waits = -1; waits != LongWait::Count();) {
        waits = LongWait::Count();
        if (done.WaitFor(1s, LongWait::IsUnderWay() ? WaitEvents::All : WaitEvents::WithoutUserInput))
            return true;
    }
    const LongWait wait(peer, clock, endWork);
    done.Wait(WaitEvents::All);
    return !wait.Aborted();
}

bool DoJob(const QString &peer, const std::function<void()> &work)
{
    if (!InGuiThread()) {
        work();
        return !WorkStop().stop_requested();
    }
    std::stop_source stop;
    const HandOver done;
    // Not one of the pool, whose threads may all hang.
    const std::unique_ptr<QThread> thread(QThread::create([&, work = ForSameCause(work)] {
        DoStoppable(stop.get_token(), work);
        done.MarkDone();
    }));
    thread->start();
    const bool completed = WaitForJob(peer, done, [&] { stop.request_stop(); });
    thread->wait();
    return completed;
}
