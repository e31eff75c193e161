#include "insertion/wrapper/output_checks.h"

#include "config/insertion/cfg_db_run_insertion.h"
#include "foundation/files/replace_file.h"
#include "foundation/results/message_code.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/widgets/zem_msg_box.h"
#include "vendortool/steps/instance_name.h"

#include <QDir>
#include <QSaveFile>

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
    if (!QDir(folder).exists()) {
        if (ZemMsgBox::question(nullptr, "Output Folder Doesn't Exist.",
                                QString("Output folder \"%1\" doesn't exist.\n\n"
                                        "Press Yes to create the folder and continue.\nPress No to abort.")
                                    .arg(folder)) != QMessageBox::Yes)
            return MessageCode::OutputFolderNotFound;
        if (!QDir().mkpath(folder))
            return Refuse(MessageCode::OutputFolderNotCreated, "", "Failed to create output folder.");
    }
    // A wrapper is written at once, but a core is built first, which takes long.
    if (QString reason; product == Product::Core && !TakesFiles(folder, reason))
        return Refuse(
            MessageCode::ExportedNetlistNotCreated, "Output Folder Can't Be Written.",
            QString("No files can be written to the output folder \"%1\".\n%2\n\nPlease select another one.")
                .arg(folder, reason));
    return 0;
}

int CheckProjectFileForCore()
{
    QSaveFile file(OpenProjectFile()); // changes nothing without a commit
    if (file.open(QIODevice::WriteOnly))
        return 0;
    return Refuse(
        MessageCode::ProjectNotSaved, "",
        QString("The project file has to keep the new core's UUID, but can't be written.\n%1\n%2\n\n"
                "Please save the project elsewhere first.")
            .arg(file.fileName(), file.errorString()));
}
