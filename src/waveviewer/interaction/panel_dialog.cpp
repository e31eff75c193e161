#include "waveviewer/interaction/panel_dialog.h"

#include "foundation/post_work.h"
#include "foundation/widgets/delete_when_closed.h"
#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/display/wave_panel.h"

void ContinueLater(WavePanel *panel, std::function<void()> work)
{
    emit panel->UserActionEvent(new UserActionContinue(std::move(work)));
}

void ShowDialog(WavePanel *panel, std::function<QDialog *()> make)
{
    const auto show = [panel, make = std::move(make)] {
        QDialog *dialog = make();
        DeleteWhenClosed(dialog);
        // Whatever a dialog does when the user closes it, it doesn't do now.
        QObject::connect(panel, &WavePanel::DataBaseCloses, dialog,
                         [dialog] { dialog->QDialog::done(QDialog::Rejected); });
        dialog->open();
    };
    QMetaObject::invokeMethod(panel, show, Qt::QueuedConnection); // the caller may hold the refresh lock
}

void ShowMessage(WavePanel *panel, QMessageBox::Icon icon, const QString &title, const QString &text)
{
    const auto show = [=] {
        icon == QMessageBox::Critical ? ZemMsgBox::critical(panel, title, text)
                                      : ZemMsgBox::information(panel, title, text);
    };
    PostWork(panel, show); // for the user who has asked
}
