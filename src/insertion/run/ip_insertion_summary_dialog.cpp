#include "insertion/run/ip_insertion_summary_dialog.h"

#include "foundation/settings/app_persistent_settings.h"
#include "foundation/work_for.h"
#include "insertion/form_parts.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QPushButton>

namespace
{
constexpr char showKey[] = "IpInsertion/ShowSummary";
constexpr char title[] = "ZEMBREL Core Kalvion";

QString MakeText(const IpInsertionSummaryDialog::Plan &plan)
{
    QString steps = "   <li>Synthesize the ZEMBREL IP.</li>";
    QString notes;
    if (plan.insertion) {
        steps += "   <li>Insert the ZEMBREL IP into the target FPGA design loaded in Vivado.</li>";
        if (plan.implementation)
            steps += "   <li>Run the chosen implementation</li>";
        else
            notes += "<li>Design implementation is not selected. You will have to run it manually.</li>";
        if (plan.bitstream)
            steps += "   <li>Generate the bitstream.</li>";
        else
            notes += "   <li>Bistream generation is not selected. You will have to run it manually.</li>";
    }
    return QString("<p><strong>%1 will now:</strong></p><ul>%2</ul>").arg(title, steps) +
           (notes.isEmpty() ? QString() : "<p><strong>Note:</strong></p><ul>" + notes + "</ul>");
}
} // namespace

IpInsertionSummaryDialog::IpInsertionSummaryDialog(const Plan &plan, QWidget *parent) : QDialog(parent)
{
    setObjectName("IpInsertionSummaryDialog");
    setWindowTitle(title);
    setWindowIcon(QIcon(":/images/ZembrelRuvir-PC-Icon.png"));
    auto *icon = Named<QLabel>("icon_label", this);
    icon->setPixmap(QIcon(":/images/info.png").pixmap(48));
    auto *text = Named<QLabel>("text_label", this, MakeText(plan));
    text->setTextFormat(Qt::RichText);
    auto *never = Named<QCheckBox>("checkBox", this, tr("Don't show again"));
    auto *ok = Named<QPushButton>("ok_pushButton", this, tr("OK"));
    ok->setMinimumWidth(80);
    ok->setFocus();

    auto *grid = new QGridLayout(this);
    grid->setSpacing(14);
    grid->addWidget(icon, 0, 0, Qt::AlignTop);
    grid->addWidget(text, 0, 1, 1, 2);
    grid->addWidget(never, 1, 1);
    grid->addWidget(ok, 1, 2, Qt::AlignRight);

    connect(ok, &QPushButton::clicked, this, &QDialog::accept);
    connect(never, &QCheckBox::clicked, this,
            [](bool checked) { AppPersistentSettings().setValue(showKey, !checked); });
}

int IpInsertionSummaryDialog::exec()
{
    const bool wanted = AppPersistentSettings().value(showKey, true).toBool();
    if (wanted && WorkFor::CanTell())
        return QDialog::exec();
    return !wanted || WorkFor::GoesOnUnasked() ? Accepted : Rejected;
}
