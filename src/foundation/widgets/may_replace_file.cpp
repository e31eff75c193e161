#include "foundation/widgets/may_replace_file.h"

#include "foundation/widgets/zem_msg_box.h"

#include <QFileInfo>

bool MayReplaceFile(const QString &fileName, QWidget *parent)
{
    return !QFileInfo::exists(fileName) ||
           ZemMsgBox::question(parent, QObject::tr("File Already Exists"),
                               QObject::tr("File \"%1\" already exists.\n").arg(fileName) +
                                   QObject::tr("Press 'Yes' to continue, 'No' to cancel.")) == ZemMsgBox::Yes;
}
