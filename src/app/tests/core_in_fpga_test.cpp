#include "app/core_in_fpga.h"
#include "config/captureunits/remap_update_cfg.h"

#include <QTest>

/// A core is a letter, with the number of its ECO: "A", "A1".
static CoreInFpga::CoreId Core(const QString &text)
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
        const QString inserted = "is:A sent found:A is:B ";
        const QString restored = "is:A sent found:A restored:B ";
        const struct {
            const char *name;
            QString archives, events, follows;
        } cases[] = {
            {"fits", "A", "is:A sent found:A", "valid"},
            {"other core", "A", "is:A sent found:B", "other IP"},
            {"other core, archived", "A B", "is:A sent found:B", "other IP, take B"},
            {"other ECO", "A", "is:A2 sent found:A5", "other ECO"},
            {"other ECO, archived", "A A5", "is:A2 sent found:A5", "other ECO, take A5"},
            {"too old for an ECO", "", "is:A2 sent old:A", "no ECOs"},
            {"too old, before an ECO", "A", "is:A sent old:A", "valid"},
            {"a server with its own opinion", "A", "is:A sent denied:A", "other IP"},

            {"edited for the next one", "A", "is:A sent found:A edited", "valid, take A"},
            {"a unit is to go", "", "is:A edited archived sent found:A reduced", "valid, take A"},
            {"restored with other nets", "A", "is:A sent found:A edited restored:A", "valid"},

            {"unknown ECO", "A", "is:A sent found:A1", "valid, warn"},
            {"ECO, archived", "A A1", "is:A sent found:A1", "valid, take A1"},
            {"from before the ECO, restored", "A A1", undone, "valid, warn"},
            {"until the next bitstream", "A A1", undone + "down found:A1", "valid, take A1"},

            // The FPGA keeps core A until the bitstream with the next one is loaded.
            {"inserted", "A B", inserted, "other IP, take A"},
            {"taken up", "A B", inserted + "is:A", "valid"},
            {"not archived", "B", inserted, "other IP, send"},
            {"not archived, asked", "B", inserted + "sent found:A", "other IP"},
            {"board off", "A B", inserted + "down", "no core, send"},
            {"board on again", "A B", inserted + "down found:A", "other IP, take A"},
            {"bitstream loaded", "A B", inserted + "down found:B", "valid, send"},
            {"and sent", "A B", inserted + "down found:B sent found:B", "valid"},

            {"restored", "A B", restored, "other IP"},
            {"reported again", "A B", restored + "found:A", "other IP, take A"},
            {"restored, not archived", "B", restored + "found:A", "other IP"},
            {"its bitstream loaded", "A B", restored + "down found:B", "valid, send"},
        };
        for (const auto &[name, archives, events, follows] : cases)
            QTest::newRow(name) << archives << events << follows;
    }
    void SaysWhatFollows()
    {
        QFETCH(QString, archives);
        QFETCH(QString, events);
        for (const QString &core : archives.split(' ', Qt::SkipEmptyParts)) {
            Be(core);
            project.Archives()->SetMaxArchives(5);
            project.MakeArchive(true);
        }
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
    void Be(const QString &core)
    {
        project.CoreInsertion()->SetUuid(Core(core).uuid);
        project.CoreInsertion()->SetEcoId(Core(core).ecoId);
    }
    void Tell(const QString &event, const QString &core)
    {
        if (event == "is" || event == "restored")
            Be(core);
        if (event == "restored")
            fpga->ProjectIsChosen();
        if (event == "edited")
            project.CoreInsertion()->CaptureUnits()->AddCaptureUnit(true)->DataGroupByIndex(0)->AddRuvir(
                RemapUpdateCfg::MakeSignal(*project.ProbesDictionary(), {"net"}));
        if (event == "archived")
            project.MakeArchive(true);
        if (event == "reduced") {
            CfgDBCaptureUnits &units = *project.CoreInsertion()->CaptureUnits();
            units.RemoveCaptureUnit(units.CaptureUnitByIndex(0));
        }
        if (event == "down")
            fpga->LinkIsDown();
        if (event == "sent") {
            sent = project.CoreInsertion()->Uuid();
            fpga->ProjectIsSent();
        }
        if (event == "found" || event == "old" || event == "denied") {
            const auto [uuid, ecoId] = Core(core);
            fpga->IsReported({uuid.toString(QUuid::WithoutBraces), ecoId, event != "old", sent,
                              uuid == sent && event != "denied"});
        }
    }
    QString WhatFollows() const
    {
        const QString mismatch = fpga->Mismatch();
        QStringList all = {fpga->IsValid()                           ? "valid"
                           : mismatch.isEmpty()                      ? "no core"
                           : mismatch.contains("detected IP")        ? "other IP"
                           : mismatch.contains("detected ECO Id")    ? "other ECO"
                           : mismatch.contains("not ECO compatible") ? "no ECOs"
                                                                     : mismatch};
        for (const QString core : {"A", "A1", "A5", "B", "C"}) {
            const MainAppCfgArchive *const archive = fpga->BetterArchive();
            if (archive && archive->CoreInsertion()->Uuid() == Core(core).uuid &&
                archive->CoreInsertion()->EcoId() == Core(core).ecoId)
                all += "take " + core;
        }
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
