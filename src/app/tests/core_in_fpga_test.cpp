#include "app/core_in_fpga.h"

#include <QTest>

/// A core is a letter, with the number of its ECO: "A", "A1".
static CoreId Core(const QString &text)
{
    return {QUuid::createUuidV5({}, text.left(1)), quint16(text.mid(1).toInt())};
}

class CoreInFpgaTest : public QObject
{
    Q_OBJECT

private slots:
    void SaysWhatFollows_data()
    {
        QTest::addColumn<QString>("archives");
        QTest::addColumn<QString>("events"); // see Tell()
        QTest::addColumn<QString>("follows");

        const QString undone = "is:A1 sent found:A1 restored:A ";
        const QString inserted = "is:A sent found:A inserted:B ";
        const QString restored = "is:A sent found:A restored:B ";
        const struct {
            const char *name;
            QString archives, events, follows;
        } cases[] = {
            {"fits", "A", "is:A sent found:A", "A, valid"},
            {"other core", "A", "is:A sent found:B", "A, other IP"},
            {"other core, archived", "A B", "is:A sent found:B", "B, valid, send"},
            {"other ECO", "A A2", "is:A2 sent found:A5", "A2, other ECO"},
            {"other ECO, archived", "A2 A5", "is:A2 sent found:A5", "A5, valid, send"},
            {"too old for an ECO", "A2", "is:A2 sent old:A", "A2, no ECOs"},
            {"too old, before an ECO", "A", "is:A sent old:A", "A, valid"},
            {"a server with its own opinion", "A", "is:A sent denied:A", "A, other IP"},

            {"unknown ECO", "A", "is:A sent found:A1", "A, valid, warn"},
            {"ECO, archived", "A A1", "is:A sent found:A1", "A1, valid, send"},
            {"from before the ECO, restored", "A A1", undone, "A, other core"},
            {"until the next bitstream", "A A1", undone + "down found:A1", "A1, valid"},

            // The FPGA keeps core A until the bitstream with the next one is loaded.
            {"inserted", "A", inserted, "A, valid"},
            {"board off", "A", inserted + "down", "A, no core"},
            {"board on again", "A", inserted + "down found:A", "A, valid"},
            {"bitstream loaded", "A", inserted + "down found:B", "B, valid, send"},
            {"and sent", "A", inserted + "down found:B sent found:B", "B, valid"},

            {"restored", "A B", restored, "B, other core"},
            {"reported again", "A B", restored + "found:A", "A, valid"},
            {"its bitstream loaded", "A B", restored + "down found:B", "B, valid, send"},
            {"an idea for the next core, restored", "A", "is:A sent found:A idea:A", "A, valid"},
        };
        for (const auto &[name, archives, events, follows] : cases)
            QTest::newRow(name) << archives << events << follows;
    }
    void SaysWhatFollows()
    {
        QFETCH(QString, archives);
        QFETCH(QString, events);
        project.Archives()->SetMaxArchives(5);
        for (const QString &core : archives.split(' ', Qt::SkipEmptyParts))
            Insert(core);
        for (const QString &event : events.split(' ', Qt::SkipEmptyParts))
            Tell(event.section(':', 0, 0), event.section(':', 1));
        QTEST(WhatFollows(), "follows");
    }

    void TellsOfEachCoreOnce()
    {
        const auto news = [this](const char *core) {
            Tell("found", core);
            return fpga->IsNews(Core(core));
        };
        QVERIFY(news("A") && !news("A"));
        fpga->LinkIsDown();
        QVERIFY(!news("A"));
        QVERIFY(news("A1") && news("A"));
    }

    void init()
    {
        project.Reset();
        fpga.emplace(project);
        sent = {};
    }

private:
    void Insert(const QString &core)
    {
        ProjectSections built = project.Plan();
        built.coreInsertion.SetUuid(Core(core).uuid);
        built.coreInsertion.SetEcoId(Core(core).ecoId);
        project.States().IsInserted(built);
    }
    void Restore(const QString &core)
    {
        const auto [uuid, ecoId] = Core(core);
        QVERIFY(project.RestoreArchive(project.GetArchiveIndex(uuid, ecoId)));
        fpga->ProjectIsChosen();
    }
    void RestoreIdea(const QString &core)
    {
        ProjectSections idea = project.Plan();
        idea.coreInsertion.SetUuid(Core(core).uuid);
        idea.coreInsertion.CaptureUnits()->AddCaptureUnit(true);
        project.States().AddSnapshot(idea);
        QVERIFY(project.RestoreArchive(project.Archives()->NrOfArchives() - 1));
    }
    void Tell(const QString &event, const QString &core)
    {
        if (event == "idea")
            RestoreIdea(core);
        if (event == "is" || event == "restored")
            Restore(core);
        if (event == "inserted")
            Insert(core);
        if (event == "down")
            fpga->LinkIsDown();
        if (event == "sent") {
            sent = project.Debugged().coreInsertion.Uuid();
            fpga->ProjectIsSent();
        }
        if (event == "found" || event == "old" || event == "denied") {
            const auto [uuid, ecoId] = Core(core);
            fpga->IsReported({uuid.toString(QUuid::WithoutBraces), ecoId, event != "old", sent,
                              uuid == sent && event != "denied"});
            project.States().IsReported({uuid, ecoId});
        }
        if (project.States().HasCoreToFollow())
            project.FollowCoreToDebug();
    }
    QString WhatFollows()
    {
        const QString mismatch = fpga->Mismatch();
        QStringList all;
        for (const QString core : {"A", "A1", "A2", "A5", "B"}) {
            if (project.Debugged().coreInsertion.Id() == Core(core))
                all += core;
        }
        all += fpga->IsValid()                           ? "valid"
               : mismatch.isEmpty()                      ? "no core"
               : mismatch.contains("than the FPGA has")  ? "other core"
               : mismatch.contains("detected IP")        ? "other IP"
               : mismatch.contains("detected ECO Id")    ? "other ECO"
               : mismatch.contains("not ECO compatible") ? "no ECOs"
                                                         : mismatch;
        if (!fpga->UnknownEco().isEmpty())
            all += "warn";
        if (fpga->WantsProject())
            all += "send";
        return all.join(", ");
    }

    MainAppCfgDB project;
    std::optional<CoreInFpga> fpga;
    QUuid sent;
};

QTEST_GUILESS_MAIN(CoreInFpgaTest)
#include "core_in_fpga_test.moc"
