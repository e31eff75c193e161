#include "foundation/widgets/dialog_buttons.h"

#include <QDialog>
#include <QHBoxLayout>
#include <QPushButton>

QHBoxLayout *DialogButtons(QDialog *dialog, const QString &acceptName, const QString &acceptText)
{
    auto *cancel = new QPushButton(QDialog::tr("Cancel"), dialog);
    cancel->setObjectName("cancel_pushButton");
    QObject::connect(cancel, &QPushButton::clicked, dialog, &QDialog::reject);

    auto *accept = new QPushButton(acceptText, dialog);
    accept->setObjectName(acceptName);
    accept->setDefault(true);
    accept->setFocus();
    QObject::connect(accept, &QPushButton::clicked, dialog, &QDialog::accept);

    auto *row = new QHBoxLayout;
    row->setSpacing(6); // whatever the dialog has between its rows
    row->addStretch();
    row->addWidget(cancel);
    row->addWidget(accept);
    return row;
}
