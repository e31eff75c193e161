/*
 * Checks the database in the build folder and the Python and Tcl scripts under tools/fpga_db. The
 * tests read an archive into a fresh FpgaDb and compare known parts, pins and banks, except for
 * one that only wants a file left alone. The scripts run through Run, which fails the test when
 * they fail.
 */
#include "foundation/tests/standins/run_tool.h"
#include "foundation/tests/standins/test_files.h"
#include "fpga/catalogue/fpga_db.h"

#include <QTemporaryDir>
#include <QTest>

class DeviceDataTest : public QObject
{
    Q_OBJECT

private slots:
    void BuildKnowsTheBallsOfEachPart()
    {
        FpgaDb db;
        ReadArchive(db, InBuild("ZembrelDashboard/Resources/Fpga.db"));
        const FpgaFamily *kintex = db.FindFamily("Kintex-7");
        QVERIFY(kintex);
        QCOMPARE(kintex->SpeedGrades("ffg900"), QStringList({"-1", "-2", "-2L", "-3"}));
        QCOMPARE(kintex->Part("xc7k325t", "ffg900", "-2"), QString("xc7k325tffg900-2"));

        const Fpga *part = kintex->FindFpgaByPartName("xc7k325tffg900-2");
        QCOMPARE(part->TileType(), QString("GTX"));
        QCOMPARE(part->QuadBanks(), QStringList({"115", "116", "117", "118"}));
        QCOMPARE(part->FindQuad("115")->GetPin(0, 0, 0)->Location(), QString("Y2"));
        QCOMPARE(part->MgtTypeFromPinLocation("Y2"), QString("GTX"));
        QCOMPARE(part->NonMgtPins().size(), 500); // as many as the part has for its user
    }

    void BuildFilesEveryTransceiverPin()
    {
        FpgaDb db;
        ReadArchive(db, InBuild("ZembrelDashboard/Resources/Fpga.db"));
        for (const auto &family : db.Families()) {
            for (const Fpga *part : family->Fpgas()) {
                // Each part has its own pin file, so an empty list means that the file is missing,
                // broken or without pins.
                QVERIFY2(!part->Pins().empty(), qPrintable(part->Part()));
                for (const FpgaQuad &quad : part->Quads()) {
                    // Four lanes with two directions, two reference clocks, two legs of each; some aren't
                    // bonded.
                    QVERIFY2(quad.Pins().size() <= 20, qPrintable(part->Part() + ' ' + quad.QuadIndex()));
                    // GetPin returns the first match, so a second pin with the same type, index
                    // and polarity would get the other one back and fail here.
                    for (const FpgaPinMgt *pin : quad.Pins())
                        QCOMPARE(quad.GetPin(pin->MgtPinType(), pin->MgtPinIndex(), pin->Polarity()), pin);
                }
            }
        }
    }

    void BuildKeepsTheDatabaseOfSomebodyElse()
    {
        const QString path = folder.filePath("Fpga.db");
        QFile file(path);
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write("mine");
        // Closed first, so that the script finds the bytes on disk.
        file.close();
        // The path already holds a file that isn't a database. The script has to succeed and still
        // leave it as it is.
        Run("python3", {InProject("tools/fpga_db/make_fpga_db.py"), "/usr/share/kicad/symbols", path});
        QVERIFY(file.open(QIODevice::ReadOnly));
        QCOMPARE(file.readAll(), QByteArray("mine"));
    }

    void VendorToolWritesWhatItHasInstalled()
    {
        const QString output = Run("tclsh", {InProject("src/fpga/catalogue/tests/vendor_tool.tcl"),
                                             InProject("tools/fpga_db/export_fpga_db.tcl")});
        QVERIFY(output.contains("no device data")); // of the part that can't be opened
        FpgaDb db;
        // Run hands this folder to the tool, and the archive is expected in it.
        ReadArchive(db, folder.filePath("Fpga.db"));
        QCOMPARE(db.Families().size(), 3);

        const Fpga *kintex = db.FindFamily("Kintex-7")->FindFpgaByPartName("xc7k70tfbg676-2L");
        QVERIFY(kintex);
        QCOMPARE(kintex->SpeedGrade(), QString("-2L"));
        QCOMPARE(kintex->FindQuad("115")->GetPin(1, 0, 1)->Location(), QString("G3"));
        QCOMPARE(kintex->FindQuad("115")->GetPin(2, 0, 0)->Location(), QString("D6"));
        QCOMPARE(kintex->NonMgtPins().size(), 1);
        QCOMPARE(kintex->SlrForBank("115"), QString());

        const Fpga *virtex = db.FindFamily("Virtex-7")->Fpgas().first();
        QCOMPARE(virtex->QuadBanks(), QStringList("113"));
        QCOMPARE(virtex->SlrsForBanks({"113", "300"}), QStringList({"SLR0", "SLR1"}));

        const Fpga *versal = db.FindFamily("Versal AI Core")->Fpgas().first();
        QCOMPARE(versal->TileType(), QString("GTY"));
        QCOMPARE(versal->FindQuad("103")->GetPin(0, 3, 1)->Location(), QString("AB46"));
        QCOMPARE(versal->FindQuad("103")->GetPin(2, 1, 0)->Location(), QString("AC39"));
    }

private:
    static void ReadArchive(FpgaDb &db, const QString &archive)
    {
        // Only the folder of the archive counts. For "a/Fpga.db" the index is
        // "a/FpgaDb/FpgaDb.xml", and XmlReader looks for Fpga.db one folder above the index, which
        // leads back to the archive.
        db.ReadFpgaDb(QFileInfo(archive).path() + "/FpgaDb/FpgaDb.xml");
    }

    QString Run(const QString &program, const QStringList &arguments)
    {
        const ToolRun run = RunTool(program, arguments, folder.path());
        // QFAIL ends in a bare return, which can't stand in a function with a result. qFail only
        // records the failure, so the caller goes on with the output.
        if (!run.succeeded)
            QTest::qFail(qPrintable(run.output), __FILE__, __LINE__);
        return run.output;
    }

    // Made once for the test object and not for each test, so a file that one test leaves is still
    // there for the next.
    QTemporaryDir folder;
};

QTEST_GUILESS_MAIN(DeviceDataTest)
#include "device_data_test.moc"
