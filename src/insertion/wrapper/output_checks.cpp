#include "insertion/wrapper/output_checks.h"

#include "config/insertion/cfg_db_run_insertion.h"
#include "foundation/results/message_code.h"
#include "foundation/widgets/zem_msg_box.h"
#include "vendortool/steps/instance_name.h"

#include <QDir>

namespace
{
int Refuse(int code, const QString &title, const QString &text)
{
    ZemMsgBox::critical(nullptr, title, text);
    return code;
}

QString Before(Product product)
{
    return product == Product::Core ? "before generating an IP." : "before generating the IP wrapper.";
}
} // namespace

int CheckInstanceNameFor(Product product, const CfgDBRunInsertion &options)
{
    const QString &name = options.IpInstanceName();
    if (IsValidInstanceName(name))
        return 0;
    if (!name.isEmpty())
        return Refuse(MessageCode::NoInstanceName, "Invalid Instance Name.",
                      QString("This can't be the instance name:\n%1\n\n%2").arg(name, instanceNameRule));
    return Refuse(MessageCode::NoInstanceName, "No Instance Name Specified.",
                  QString("No %1instance name defined.\nPlease specify an instance name %2")
                      .arg(product == Product::Core ? "Zembrel IP " : "", Before(product)));
}

int CheckOutputFolderFor(Product product, const CfgDBRunInsertion &options)
{
    const QString folder = options.OutputFolderAbsolute();
    if (folder.isEmpty())
        return Refuse(MessageCode::NoOutputFolder, "No Output Folder Specified.",
                      "No output folder defined.\nPlease select an output folder " + Before(product));
    if (QDir(folder).exists())
        return 0;
    if (ZemMsgBox::question(nullptr, "Output Folder Doesn't Exist.",
                            QString("Output folder \"%1\" doesn't exist.\n\n"
                                    "Press Yes to create the folder and continue.\nPress No to abort.")
                                .arg(folder)) != QMessageBox::Yes)
        return MessageCode::OutputFolderNotFound;
    return QDir().mkpath(folder)
               ? 0
               : Refuse(MessageCode::OutputFolderNotCreated, "", "Failed to create output folder.");
}
