#pragma once

#include "waveviewer/actions/user_action.h"

#include <functional>
#include <QMessageBox>

class WavePanel;

/// What is left to do of a request, carried out in its turn by the thread that does all of the panel's work.
class UserActionContinue : public UserAction
{
public:
    explicit UserActionContinue(std::function<void()> work)
        : UserAction(FromWavePane, NoType, WorkerThread), work(std::move(work))
    {
    }
    void Run() const { work(); }
    /// Never a repeat.
    bool operator==(const UserAction &) const override { return false; }

private:
    std::function<void()> work;
};

void ContinueLater(WavePanel *panel, std::function<void()> work);

/// Makes a dialog in the GUI thread and shows it over the panel. Nobody waits for it: use ContinueLater()
/// when it is accepted. It goes when it is closed, and it closes with the database.
void ShowDialog(WavePanel *panel, std::function<QDialog *()> make);

/// Nobody waits for this one either.
void ShowMessage(WavePanel *panel, QMessageBox::Icon icon, const QString &title, const QString &text);
