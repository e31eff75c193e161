#include "eco/page/eco_tasks_dialog.h"

#include "foundation/widgets/dialog_buttons.h"

#include <QBoxLayout>
#include <QGroupBox>
#include <QTextEdit>

namespace
{

enum Level { CaptureUnit, DataGroup, Action, Probe };

void AddLine(QTextCursor &cursor, Level level, const QString &text, int pointSize)
{
    QTextBlockFormat block;
    block.setLeftMargin(50 * level);
    QTextCharFormat letters;
    letters.setFontPointSize(pointSize);
    if (!cursor.atStart())
        cursor.insertBlock();
    cursor.setBlockFormat(block);
    cursor.insertText(text, letters);
}

void WriteTasks(QTextCursor &cursor, const EcoTasks &tasks, const EcoItems &items, int pointSize)
{
    const auto addProbes = [&](const QString &action, const QList<EcoItemRuvir> &probes) {
        AddLine(cursor, Action, action, pointSize);
        for (const EcoItemRuvir &probe : probes)
            AddLine(cursor, Probe, probe.name, pointSize);
        AddLine(cursor, Probe, {}, pointSize);
    };
    if (tasks.isEmpty())
        AddLine(cursor, CaptureUnit, EcoTasksDialog::tr("No pending ECO tasks."), pointSize);
    int lastUnit = -1;
    for (const EcoDataGroupTasks &group : tasks) {
        const EcoItemCaptureUnit &unit = items.captureUnits[group.cu];
        if (std::exchange(lastUnit, group.cu) != group.cu) {
            AddLine(cursor, CaptureUnit,
                    EcoTasksDialog::tr("Capture Unit %1 (%2)").arg(group.cu + 1).arg(unit.name),
                    pointSize + 4);
            AddLine(cursor, CaptureUnit, {}, pointSize);
        }
        AddLine(
            cursor, DataGroup,
            EcoTasksDialog::tr("Data Group %1 (%2)").arg(group.dg + 1).arg(unit.dataGroups[group.dg].name),
            pointSize + 2);
        addProbes(EcoTasksDialog::tr("Disconnect probes:"), group.disconnectedProbes);
        addProbes(EcoTasksDialog::tr("Connect probes:"), group.reconnectedProbes);
    }
}

} // namespace

EcoTasksDialog::EcoTasksDialog(const EcoTasks &tasks, const EcoItems &items, QWidget *parent)
    : QDialog(parent)
{
    setObjectName("EcoTasksDialog");
    setWindowTitle(tr("Pending ECO Tasks"));
    resize(900, 650);

    auto *group = new QGroupBox(tr("Pending ECO tasks"), this);
    auto *text = new QTextEdit(group);
    text->setObjectName("textEdit");
    text->setReadOnly(true);
    text->setFocusPolicy(Qt::NoFocus);
    text->document()->setDocumentMargin(12);
    QTextCursor cursor(text->document());
    cursor.beginEditBlock();
    WriteTasks(cursor, tasks, items, fontInfo().pointSize());
    cursor.endEditBlock();
    text->moveCursor(QTextCursor::Start);
    (new QVBoxLayout(group))->addWidget(text);

    auto *column = new QVBoxLayout(this);
    column->addWidget(group);
    column->addLayout(DialogButtons(this, "apply_pushButton", tr("Apply")));
}
