#include "insertion/progress/job_form_parts.h"

#include "foundation/widgets/start_stop_button.h"
#include "insertion/form_parts.h"

#include <QBoxLayout>
#include <QGroupBox>
#include <QProgressDialog>

QPushButton *JobButton(const char *name, QWidget *parent, const QString &text)
{
    auto *button = Named<StartStopButton>(name, parent, text);
    button->setProperty("job", true);
    button->setIcon(QIcon(startJobIcon));
    return button;
}

FolderField::FolderField(const QByteArray &name, QWidget *parent)
    : row(new QWidget(parent)), text(Named<QLineEdit>(QByteArray(name + "_lineEdit"), row)),
      button(Named<QPushButton>(QByteArray(name + "_pushButton"), row, QString("...")))
{
    button->setFixedWidth(26);
    auto *layout = new QHBoxLayout(row);
    layout->setContentsMargins({});
    layout->addWidget(text);
    layout->addWidget(button);
}

QWidget *ProgressGroup(QWidget *steps)
{
    auto *group = Named<QGroupBox>("progress_groupBox", steps->parentWidget(), QObject::tr("Progress"));
    (new QVBoxLayout(group))->addWidget(steps);
    return group;
}

std::unique_ptr<QProgressDialog> ShowBusyDialog(const QString &text, QWidget *parent)
{
    auto dialog = std::make_unique<QProgressDialog>(text, QString(), 0, 0, parent);
    dialog->setWindowTitle("Zembrel Ruvir Client");
    dialog->setMinimumWidth(340);
    dialog->show();
    return dialog;
}
