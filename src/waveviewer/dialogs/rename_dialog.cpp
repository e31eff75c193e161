#include "waveviewer/dialogs/rename_dialog.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

RenameDialog::RenameDialog(QWidget *parent)
    : QDialog(parent), label(new QLabel(this)), lineEdit(new QLineEdit(this)), action(new QPushButton(this))
{
    setObjectName("RenameDialog");
    setMinimumWidth(500);
    label->setObjectName("label");
    lineEdit->setObjectName("lineEdit");
    action->setObjectName("action_pushButton");
    action->setAutoDefault(false);
    action->hide();
    auto *buttonBox = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, this);
    buttonBox->setObjectName("buttonBox");

    auto *buttons = new QHBoxLayout;
    buttons->addWidget(action);
    buttons->addStretch();
    buttons->addWidget(buttonBox);
    auto *page = new QVBoxLayout(this);
    page->addWidget(label);
    page->addWidget(lineEdit);
    page->addLayout(buttons);

    connect(buttonBox, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttonBox, &QDialogButtonBox::rejected, this, &QDialog::reject);
    connect(action, &QPushButton::clicked, this, [this] {
        emit ActionClicked();
        reject();
    });
}

void RenameDialog::setLabelText(const QString &text) { label->setText(text); }

void RenameDialog::setTextValue(const QString &text)
{
    lineEdit->setText(text);
    lineEdit->selectAll();
}

QString RenameDialog::textValue() const { return lineEdit->text(); }

void RenameDialog::setActionText(const QString &text) { action->setText(text); }

void RenameDialog::setActionVisible(bool visible) { action->setVisible(visible); }

void RenameDialog::showEvent(QShowEvent *event)
{
    QDialog::showEvent(event);
    for (const QWidget *window : QApplication::topLevelWidgets())
        if (window->objectName() == "MainWindow")
            move(window->geometry().center() - rect().center());
}
