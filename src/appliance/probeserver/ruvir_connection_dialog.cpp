#include "appliance/probeserver/ruvir_connection_dialog.h"

#include "appliance/row_table.h"
#include "foundation/settings/app_volatile_settings.h"

#include <QFormLayout>
#include <QLabel>
#include <QPushButton>

static QLabel *LampLabel(QWidget *parent, const char *name)
{
    auto *lamp = new QLabel(parent);
    lamp->setObjectName(name);
    lamp->setFixedSize(16, 16);
    lamp->setScaledContents(true);
    return lamp;
}

RuvirConnectionDialog::RuvirConnectionDialog(bool isUsed, QWidget *parent)
    : QDialog(parent), detected_label(LampLabel(this, "detected_label")),
      used_label(LampLabel(this, "used_label")), use_pushButton(new QPushButton(this))
{
    setWindowTitle(tr("Connect Ruvir"));
    auto *lamps = new QFormLayout;
    lamps->setSpacing(10);
    lamps->addRow(detected_label, new QLabel(tr("Zembrel Ruvir detected"), this));
    lamps->addRow(used_label, new QLabel(tr("Zembrel Ruvir used"), this));

    use_pushButton->setObjectName("use_pushButton");
    use_pushButton->setMinimumWidth(80);
    connect(use_pushButton, &QPushButton::clicked, this, [this] { emit UseRuvirReq(!used); });
    auto *close = new QPushButton(tr("Close"), this);
    close->setObjectName("close_pushButton");
    close->setDefault(true);
    close->setFocus();
    connect(close, &QPushButton::clicked, this, &QDialog::accept);
    auto *buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(use_pushButton);
    buttons->addWidget(close);

    auto *rows = new QVBoxLayout(this);
    rows->addLayout(lamps);
    rows->addLayout(buttons);
    setMinimumWidth(300);
    UsbRuvirUsed(isUsed);
    UsbRuvirEvent(AppVolatileSettings::GetInstance()->Value(VolatileKeys::RuvirConnected));
}

void RuvirConnectionDialog::UsbRuvirEvent(bool attached)
{
    detected_label->setPixmap(LampPicture(GreenIf(attached)));
    detected_label->setToolTip(attached ? tr("Connected.") : tr("Disconnected."));
}

void RuvirConnectionDialog::UsbRuvirUsed(bool isUsed)
{
    used = isUsed;
    used_label->setPixmap(LampPicture(GreenIf(used)));
    used_label->setToolTip(used ? tr("Used.") : tr("Released."));
    // Also without a probe in sight: "Use" is how one tries again.
    const bool possible = used || !OpenProjectFile().isEmpty();
    use_pushButton->setText(used ? tr("Release") : tr("Use"));
    use_pushButton->setEnabled(possible);
    use_pushButton->setToolTip(possible ? QString() : tr("Open a project first."));
}
