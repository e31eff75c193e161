#pragma once

#include "config/core_copy.h"
#include "config/main_app_cfg_db.h"
#include "foundation/files/replace_file.h"
#include "foundation/hand_over.h"
#include "foundation/tests/standins/test_files.h"
#include "vendortool/links/link_keys.h"
#include "vendortool/links/vivado_intf.h"

#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

/// The stand-in for the vendor tool, running as the engineer's own: a design is open, and the link script has
/// been sourced. Link the target vivado_standin for it.
class VivadoStandIn
{
public:
    /// The folder of the executable: a project's EdaToolPath.
    static QString Folder() { return InProject("tools/vivado_standin"); }
    /// A file of the example, such as "design.tcl" or "example.vpf".
    static QString Example(const QString &name) { return Folder() + "/example/" + name; }
    /// What the example's debug core is built from.
    static CoreCopy ExamplePlan()
    {
        MainAppCfgDB project;
        project.Read(Example("example.vpf"), true, false);
        return CoreCopy(project);
    }
    static QString LinkScript() { return InBuild("ZembrelDashboard/Resources/zembrel_link.tcl"); }
    /// The program's parts; that of the example is one of them.
    static QString DeviceDatabase() { return InBuild("ZembrelDashboard/Resources/FpgaDb/FpgaDb.xml"); }
    /// Tcl that each batch shell runs first, from now on. It is kept in that folder.
    static void BeginShellsWith(const QByteArray &tcl, const QTemporaryDir &folder)
    {
        WriteFile(folder.filePath("init.tcl"), tcl);
        qputenv("VIVADO_STANDIN_INIT", folder.filePath("init.tcl").toUtf8());
    }

    /// Sources the files in their order; plain names are those of the example. The Tcl of init runs first, to
    /// make the tool fail, hang or die.
    explicit VivadoStandIn(const QStringList &design = {"design.tcl"}, const QByteArray &init = {})
    {
        QStringList arguments{"-mode", "tcl", "-nojournal", "-nolog", "-notrace"};
        for (const QString &file : design + QStringList{LinkScript()})
            arguments << "-source" << (file.startsWith('/') ? file : Example(file));
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        ReplaceFile(folder.filePath("init.tcl"), init);
        environment.insert("VIVADO_STANDIN_INIT", folder.filePath("init.tcl"));
        process.setProcessEnvironment(environment);
        process.setWorkingDirectory(folder.path());
        process.setProcessChannelMode(QProcess::MergedChannels);
        process.start(Folder() + "/vivado", arguments);

        const QRegularExpression announcement("-port_nr (\\d+)\n");
        while (port == 0 && process.waitForReadyRead(60'000))
            port = announcement.match(Output()).captured(1).toInt();
        if (port == 0)
            qWarning("The stand-in serves no link (%s, exit code %d): %s", qPrintable(process.errorString()),
                     process.exitCode(), qPrintable(Output()));
    }
    ~VivadoStandIn()
    {
        QFile::remove(LinkKeys::ServerFile(port)); // while the port is still its own
        Kill();
    }

    int Port() const { return port; }
    /// A new link to it, or null. The project tells the flow.
    std::unique_ptr<VivadoIntf> Link(MainAppCfgDB *project = nullptr) const
    {
        auto link = std::make_unique<VivadoIntf>(project);
        return Link(*link) ? std::move(link) : nullptr;
    }
    bool Link(VivadoIntf &link) const
    {
        const HandOver settled; // a loaded machine may need more time than Connect() gives
        const QObject listener;
        QObject::connect(&link, &VivadoIntf::VivadoConnected, &listener,
                         [&](bool, const QString &, bool retrying) {
                             if (!retrying)
                                 settled.MarkDone();
                         });
        link.Connect({"127.0.0.1"}, port);
        if (!link.IsLinked())
            settled.WaitFor(std::chrono::seconds(60));
        return link.IsLinked();
    }

    /// Types a line into its console.
    void Type(const QByteArray &line)
    {
        process.write(line + '\n');
        process.waitForBytesWritten();
    }
    /// All that it has printed.
    QString Output() { return QString::fromUtf8(output += process.readAll()); }
    void Kill()
    {
        process.kill();
        process.waitForFinished();
    }

private:
    QTemporaryDir folder;
    QProcess process;
    QByteArray output;
    int port = 0;
};

/// The reply to a command, for comparing. A failure of the link reads as its message.
inline QString Ask(VivadoIntf &link, const QString &command)
{
    QString reply;
    return link.SendCmd(command, &reply) == 0 ? reply : link.GetLastErrorMessage();
}
