#include "config/current_project.h"

#include <QSignalSpy>
#include <QTest>

/// What becomes of a project's state when an archive takes its place.
class ArchivesTest : public QObject
{
    Q_OBJECT

private slots:
    void EachStateIsFoundAgain()
    {
        Be('x', 0);
        project.Cfg()->MakeArchive(true);
        Be('y', 5);
        QVERIFY(Restore("x0+"));
        QCOMPARE(List(), "x0+ Replaced:y5");
        QCOMPARE(Archives().MaxArchives(), 5u);

        // The next state of a core takes the place of the former.
        Be('x', 7);
        QVERIFY(Restore("Replaced:y5"));
        QCOMPARE(List(), "x0+ Replaced:y5 Replaced:x7+");
        QCOMPARE(TakenUp('x'), "Replaced:x7+");
        QCOMPARE(TakenUp('y'), ""); // nothing says that it is in the design
        Be('y', 6);
        QVERIFY(Restore("Replaced:x7+"));
        QCOMPARE(List(), "x0+ Replaced:x7+ Replaced:y6");

        // What is there already isn't kept twice, but the core's last state comes last.
        QVERIFY(Restore("x0+"));
        QCOMPARE(List(), "x0+ Replaced:x7+ Replaced:y6");
        QVERIFY(Restore("Replaced:y6"));
        QCOMPARE(List(), "Replaced:x7+ Replaced:y6 x0+");
        QCOMPARE(TakenUp('x'), "x0+");

        // The one that is restored stays.
        Be('x', 8);
        QVERIFY(Restore("Replaced:x7+"));
        QCOMPARE(List(), "Replaced:x7+ Replaced:y6 x0+ Replaced:x8+");

        // Edited after the insertion: another core, though with the same UUID.
        project.Cfg()->CoreInsertion()->CaptureUnits()->AddCaptureUnit(true);
        Archives().SetMaxArchives(4);
        QVERIFY(Restore("x0+"));
        QCOMPARE(List(), "Replaced:x7+ Replaced:y6 x0+ Replaced:x8+ Replaced:x7");
        QCOMPARE(Archives().MaxArchives(), 5u);
        QCOMPARE(TakenUp('x'), "Replaced:x8+");
    }

    void TellsBeforeAndAfter()
    {
        project.Cfg()->MakeArchive(true);
        const MainAppCfgArchive copy = *Archives().Archive(0);
        QSignalSpy before(&project, &CurrentProject::AboutToBeReplaced);
        QSignalSpy after(&project, &CurrentProject::Replaced);
        QVERIFY(!project.RestoreArchive(&copy)); // equal, but not of the list
        QCOMPARE(before.size() + after.size(), 0);
        QVERIFY(project.RestoreArchive(Archives().Archive(0)));
        QCOMPARE(before.size(), 1);
        QCOMPARE(after.size(), 1);
    }

private:
    MainAppCfgArchives &Archives() { return *project.Cfg()->Archives(); }
    static QUuid Core(char letter) { return QUuid::createUuidV5({}, QByteArray(1, letter)); }
    CfgDBCaptureControlSettings &Capture(const CfgDBDesignDebugging &debugging) const
    {
        return *debugging.CaptureUnitSettingsByIndex(0)->CaptureControlSettings();
    }

    /// Has this core and this trigger.
    void Be(char core, int delay)
    {
        project.Cfg()->CoreInsertion()->SetUuid(Core(core));
        Capture(*project.Cfg()->DesignDebugging()).SetTriggerDelay(delay);
    }
    /// Core and trigger, such as "Replaced:x7+"; the plus is for an inserted one.
    QString Text(const MainAppCfgArchive &archive) const
    {
        return archive.Name() + (archive.Name().isEmpty() ? "" : ":") +
               (archive.CoreInsertion()->Uuid() == Core('x') ? 'x' : 'y') +
               QString::number(Capture(*archive.DesignDebugging()).TriggerDelay()) +
               (archive.Implemented() ? "+" : "");
    }
    QString List()
    {
        QStringList texts;
        for (int i = 0; i < Archives().NrOfArchives(); ++i)
            texts += Text(*Archives().Archive(i));
        return texts.join(' ');
    }
    QString TakenUp(char core)
    {
        const MainAppCfgArchive *archive = Archives().Archive(project.Cfg()->GetArchiveIndex(Core(core), 0));
        return archive ? Text(*archive) : QString();
    }
    bool Restore(const QString &text)
    {
        return project.RestoreArchive(Archives().Archive(
            Archives().IndexOf([&](const MainAppCfgArchive &archive) { return Text(archive) == text; })));
    }

    CurrentProject project;
};

QTEST_GUILESS_MAIN(ArchivesTest)
#include "archives_test.moc"
