#pragma once

#include <functional>
#include <memory>
#include <QString>
#include <thread>

/// A question that the program asks somebody by itself, so that nobody waits. Its owner, in the GUI thread,
/// has one question open: a newer one, or letting go of the project that it is about, cuts the calls of the
/// older off and drops its answer.
class OwnQuestion
{
public:
    using TakeAnswer = std::function<void()>;

    ~OwnQuestion();

    /// The question works on copies, in a thread of its own. What it returns is called in the GUI thread.
    void Ask(const std::function<TakeAnswer()> &question);
    void LetGo();

    /// For who needs the answer now: waits as for a job until it has been taken; not at all while no question
    /// is open. False after "Abort", and when the question was let go meanwhile.
    bool WaitForAnswer(const QString &peer);

private:
    struct Question;

    void CutOff();

    std::shared_ptr<Question> newest;
    int timesLetGo = 0;
    std::jthread thread; // of the newest; it begins when the one before has ended
};
