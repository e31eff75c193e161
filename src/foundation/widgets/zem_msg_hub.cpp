#include "foundation/widgets/zem_msg_hub.h"

#include "foundation/widgets/zem_msg_box.h"

#include <QFile>

namespace
{

struct LineKind {
    const char *color;
    const char *name;
    QMessageBox::StandardButton (*showBox)(QWidget *, const QString &, const QString &,
                                           QMessageBox::StandardButtons, QMessageBox::StandardButton);
};

const LineKind infoLine = {"green", "Info", &ZemMsgBox::information};
const LineKind warningLine = {"blue", "Warning", &ZemMsgBox::warning};
const LineKind errorLine = {"red", "Error", &ZemMsgBox::critical};

} // namespace

ZemMsgHub::ZemMsgHub(QWidget *parent) : boxParent(parent)
{
    connect(this, &ZemMsgHub::LogToMainThread, this, &ZemMsgHub::LogMainThread, Qt::QueuedConnection);
}

ZemMsgHub *ZemMsgHub::GetInstance(QWidget *parent)
{
    static ZemMsgHub instance(parent);
    return &instance;
}

void ZemMsgHub::AppendPlainHtml(const QString &html)
{
    if (fileName.isEmpty())
        return;
    QFile file(fileName);
    if (file.open(QIODevice::Append | QIODevice::Text))
        file.write(html.toUtf8() + "<br>");
}

void ZemMsgHub::LogMainThread(QString text, quint32 type, bool msgBox)
{
    const LineKind &kind = type == LogMessage::Error     ? errorLine
                           : type == LogMessage::Warning ? warningLine
                                                         : infoLine;
    for (const QString &line : text.split('\n'))
        AppendPlainHtml(QString("<font color=\"%1\">%2 : %3</font>").arg(kind.color, kind.name, line));
    if (msgBox)
        kind.showBox(boxParent, "Undefined App", text, QMessageBox::Ok, QMessageBox::NoButton);
}
