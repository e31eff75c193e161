#include "insertion/capture/status/confirm_remove_dialog.h"

#include "insertion/form_parts.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QPushButton>

ConfirmRemoveDialog::ConfirmRemoveDialog(QWidget *parent)
    : QDialog(parent), textLabel(Named<QLabel>("text_label", this, tr("Confirm removing "))),
      autoConfirm(Named<QCheckBox>("autoConfirm_checkBox", this, tr("Don't ask again")))
{
    setObjectName("ConfirmRemoveDialog");
    setWindowTitle(tr("Confirm Remove"));
    setWindowFlag(Qt::WindowContextHelpButtonHint, false);

    auto *icon = Named<QLabel>("icon_label", this);
    icon->setPixmap(QIcon::fromTheme("dialog-question", QIcon(":/styles/question.png")).pixmap(32, 32));
    auto *yes = Named<QPushButton>("yes_pushButton", this, tr("Yes"));
    auto *no = Named<QPushButton>("no_pushButton", this, tr("No"));
    connect(yes, &QPushButton::clicked, this, &QDialog::accept);
    connect(no, &QPushButton::clicked, this, &QDialog::reject);

    auto *buttons = new QHBoxLayout;
    buttons->addStretch();
    for (QPushButton *button : {yes, no}) {
        button->setMinimumWidth(80);
        buttons->addWidget(button);
    }
    buttons->setSpacing(6);
    auto *grid = new QGridLayout(this);
    grid->setSpacing(12);
    grid->addWidget(icon, 0, 0, 2, 1, Qt::AlignTop);
    grid->addWidget(textLabel, 0, 1);
    grid->addWidget(autoConfirm, 1, 1);
    grid->addLayout(buttons, 2, 0, 1, 2);
    grid->setColumnMinimumWidth(1, 230);
    grid->setSizeConstraint(QLayout::SetFixedSize);
    yes->setFocus();
}

void ConfirmRemoveDialog::SetText(const QString &text) { textLabel->setText(text); }

QString ConfirmRemoveDialog::Text() const { return textLabel->text(); }

bool ConfirmRemoveDialog::AutoConfirm() const { return autoConfirm->isChecked(); }
