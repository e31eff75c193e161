#include "appliance/memory/resize_memory_dialog.h"

#include "foundation/widgets/dialog_buttons.h"

#include <QFormLayout>
#include <QIntValidator>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

ResizeMemoryDialog::ResizeMemoryDialog(qint64 available, qint64 currentSize, QWidget *parent)
    : QDialog(parent), newSize_lineEdit(new QLineEdit(this))
{
    setWindowTitle(tr("Resize Capture Unit Memory"));
    const qint64 maximum = available + currentSize;

    auto *form = new QFormLayout;
    const auto addRow = [&](const QString &title, const char *name, const QString &text) {
        auto *label = new QLabel(text, this);
        label->setObjectName(name);
        form->addRow(title, label);
    };
    addRow(tr("Current size"), "currentSize_label", QString("%1 MBytes").arg(currentSize));
    addRow(tr("Available memory"), "availableMemory_label", QString("%1 MBytes").arg(available));
    addRow(tr("Minimum size"), "minimumSize_label", "1 MByte");
    addRow(tr("Maximum size"), "maximumSize_label", QString("%1 MByte").arg(maximum));
    newSize_lineEdit->setObjectName("newSize_lineEdit");
    newSize_lineEdit->setMinimumWidth(150);
    newSize_lineEdit->setPlaceholderText(tr("new size in MBytes"));
    newSize_lineEdit->setValidator(new QIntValidator(1, int(maximum), this));
    form->addRow(tr("New size"), newSize_lineEdit);

    auto *rows = new QVBoxLayout(this);
    rows->addLayout(form);
    rows->addStretch();
    rows->addLayout(DialogButtons(this, "apply_pushButton", tr("Apply")));
    resize(305, 195);

    auto *apply = findChild<QPushButton *>("apply_pushButton");
    apply->setEnabled(false);
    connect(newSize_lineEdit, &QLineEdit::textChanged, apply,
            [this, apply] { apply->setEnabled(newSize_lineEdit->hasAcceptableInput()); });
    newSize_lineEdit->setFocus();
}

int ResizeMemoryDialog::getNewSize() const { return newSize_lineEdit->text().toInt(); }
