#include "appliance/connection/project_file_widget.h"

#include <QFileDialog>
#include <QHBoxLayout>
#include <QLabel>
#include <QPointer>
#include <QPushButton>

ProjectFileWidget::ProjectFileWidget(QWidget *parent)
    : QWidget(parent), label(new QLabel(this)), select(new QPushButton(tr("select"), this))
{
    setObjectName("ProjectFileWidget");
    label->setTextFormat(Qt::PlainText);
    label->setAlignment(Qt::AlignCenter);
    label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::MinimumExpanding);
    select->setAutoDefault(false);
    connect(select, &QPushButton::clicked, this, &ProjectFileWidget::SelectClicked);

    auto *row = new QHBoxLayout(this);
    row->setSpacing(0);
    row->setContentsMargins({});
    row->addWidget(label, 1);
    row->addWidget(select);
}

void ProjectFileWidget::setSelectable(bool selectable) { select->setVisible(selectable); }

/// The end of a long path tells more than its start.
void ProjectFileWidget::setFileName(const QString &name)
{
    fileName = name;
    const int room = width() - (select->isHidden() ? 0 : select->sizeHint().width()) - 8;
    label->setText(name.isEmpty() ? "?" : fontMetrics().elidedText(name, Qt::ElideLeft, room));
    label->setToolTip(name);
}

void ProjectFileWidget::resizeEvent(QResizeEvent *) { setFileName(fileName); }

void ProjectFileWidget::SelectClicked()
{
    // The table is redrawn meanwhile: this cell may go, or come to stand for another unit.
    const QPointer<ProjectFileWidget> alive(this);
    const quint32 chosenFor = uuid;
    const QString chosen = QFileDialog::getOpenFileName(window(), tr("Open Project File"), fileName,
                                                        tr("Project files (*.vpf)") + tr(";;All files (*)"));
    if (!alive || uuid != chosenFor || chosen.isEmpty())
        return;
    setFileName(chosen);
    emit ProjectFileChanged(uuid, chosen);
}
