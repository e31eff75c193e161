/*
 * Tests the device database from its files up to the questions asked of families, parts and pins.
 * Before each test, a new folder gets an index and the pin files of two parts, and a new FpgaDb is
 * made that has read nothing yet, so a test can change the files first. Parts read their pins only
 * when asked, and some tests depend on which question comes first.
 */
#include "foundation/files/zip_archive.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/tests/standins/test_files.h"
#include "fpga/catalogue/fpga_db.h"
#include "fpga/catalogue/xml_reader.h"

#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <thread>

namespace
{

// The -2 part stands before the -1 parts. Lists of packages and grades come out sorted all the
// same, while a search by the beginning of a name finds the first part in this order.
const QByteArray sampleIndex = R"(
<Database>
  <Family Name="virtexuplus"><Part Device="xcvu3p" Package="ffvc1517" SpeedGrade="-1" Part="xcvu3p-ffvc1517-1-e"/></Family>
  <Family Name="Spartan-7 - Automotive"><Part Part="xa7s50"/></Family>
  <Family Name="kintexu"/>
  <Family Name="kintexuplus"/>
  <Family Name="kintexues2"/>
  <Family Name="kintex7">
    <Part Device="xc7k70t" Package="fbg676" SpeedGrade="-2" TileType="GTX" Part="xc7k70tfbg676-2"/>
    <Part Device="xc7k70t" Package="fbg676" SpeedGrade="-1" TileType="GTX" Part="xc7k70tfbg676-1"/>
    <Part Device="xc7k70t" Package="fbg484" SpeedGrade="-1" TileType="GTX" Part="xc7k70tfbg484-1"/>
  </Family>
  <Family Name="brandnew"/>
</Database>)";

// Two quads, the pins of the first out of order, one of its lanes and a reference clock missing.
const QByteArray pins = R"(
<Part>
  <Pin Name="MGTHTXP1_9" Location="B1" Bank="9" SLR="SLR0" Polarity="0" MgtPinIndex="1" MgtPinType="0"/>
  <Pin Name="IO_L1P_13" Location="A1" Bank="13" SLR="SLR1" IoType="HR" Polarity="1"/>
  <Pin Name="MGTHTXN0_9" Location="B2" Bank="9" SLR="SLR0" Polarity="1" MgtPinIndex="0" MgtPinType="0"/>
  <Pin Name="MGTREFCLK1P_9" Location="B3" Bank="9" SLR="SLR0" Polarity="0" MgtPinIndex="1" MgtPinType="2"/>
  <Pin Name="GTYP_TXP0_225" Location="C1" Bank="225" SLR="SLR0" Polarity="0" MgtPinIndex="9999999999" MgtPinType=""/>
  <Pin Name="GTM_TXP0_300" Location="D1" Bank="300" MgtPinType="0"/>
  <Pin Name="IO_25_14" Location="A2" Bank="14"/>
</Part>)";

QStringList Names(const FpgaDb &db)
{
    QStringList names;
    for (const auto &family : db.Families())
        names.append(family->Name());
    return names;
}

} // namespace

class FpgaDbTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        folder = std::make_unique<QTemporaryDir>();
        indexFile = folder->filePath("FpgaDb/FpgaDb.xml");
        WriteFile(indexFile, sampleIndex);
        // The index also has xc7k70tfbg484-1, which gets no pin file; ReportsMissingPinsOnce needs
        // that.
        WriteFile(PinFile("xc7k70tfbg676-1"), pins);
        WriteFile(PinFile("xcvu3p-ffvc1517-1-e"), pins);
        db = std::make_unique<FpgaDb>();
    }

    void ListsFamiliesByTheNamesItShows()
    {
        db->ReadFpgaDb(indexFile);
        // Sorted by character code: a space comes before "+" and "-", and capitals before small
        // letters, so "brandnew" is last. Spartan-7 is absent because the reader skips it.
        QCOMPARE(Names(*db), QStringList({"Kintex UltraScale", "Kintex UltraScale ES2", "Kintex UltraScale+",
                                          "Kintex-7", "Virtex UltraScale+", "brandnew"}));
        QVERIFY(db->FindFamily("kintexu"));
        QCOMPARE(db->FindFamily("kintexu"), db->FindFamily("Kintex UltraScale"));
        QVERIFY(db->FindFamily("brandnew"));
        QVERIFY(!db->FindFamily("KINTEXU"));
    }

    void FindsParts()
    {
        db->ReadFpgaDb(indexFile);
        const FpgaFamily *kintex = db->FindFamily("Kintex-7");
        QVERIFY(kintex);
        QCOMPARE(kintex->Packages(), QStringList({"fbg484", "fbg676"}));
        QCOMPARE(kintex->SpeedGrades("fbg676"), QStringList({"-1", "-2"}));
        QCOMPARE(kintex->Parts("fbg676", ""), QStringList({"xc7k70tfbg676-1", "xc7k70tfbg676-2"}));
        QCOMPARE(kintex->Fpgas().size(), 3);
        QCOMPARE(kintex->Part("xc7k70t", "fbg676", "-1"), QString("xc7k70tfbg676-1"));
        QCOMPARE(kintex->Part("xc7k70t", "fbg676", ""), QString());

        QCOMPARE(db->FindFamilyByPartName("XC7K70TFBG484-1"), kintex);
        // Without the flag only a whole part name counts. With it the beginning of one will do,
        // but a text that goes on behind the name finds nothing.
        QVERIFY(!db->FindFamilyByPartName("xc7k70t"));
        QCOMPARE(db->FindFamilyByPartName("XC7K70T", true), kintex);
        // All three parts begin like this; the first in the index wins, not the first by name.
        QCOMPARE(kintex->FindFpgaByPartName("XC7K70T", true)->Part(), QString("xc7k70tfbg676-2"));
        QVERIFY(!kintex->FindFpgaByPartName("xc7k70tfbg676-2-and-more", true));
    }

    void GroupsTransceiverPinsIntoQuads()
    {
        db->ReadFpgaDb(indexFile);
        const Fpga *part = db->FindFamily("Kintex-7")->FindFpgaByPartName("xc7k70tfbg676-1");
        QCOMPARE(part->SlrForBank("9"), QString()); // asks for what is there, reads nothing
        QVERIFY(!part->FpgaPinFromPinLocation("B1"));

        // The first question that reads the pin file. Banks are sorted as text, so "225" comes
        // before "9".
        QCOMPARE(part->QuadBanks(), QStringList({"225", "9"}));
        QVERIFY(!part->FindQuad("13"));
        const FpgaQuad *quad = part->FindQuad("9");
        QVERIFY(quad);
        QCOMPARE(quad->GetPin(2, 1, 0)->Location(), QString("B3"));
        QVERIFY(!quad->GetPin(0, 3, 0));

        const QList<const FpgaPinMgt *> lanes = part->MgtPins("9");
        QCOMPARE(lanes.size(), 3);
        QCOMPARE(lanes.first()->Location(), QString("B2"));
        // 9999999999 doesn't fit an int, and toInt gives 0 for it. The pin's type is empty, but
        // the attribute is there, so it still counts as a transceiver pin.
        QCOMPARE(part->MgtPins("225").first()->MgtPinIndex(), 0);
        QVERIFY(part->MgtPins("13").isEmpty());

        QCOMPARE(part->NonMgtPins().size(), 2);
        QCOMPARE(part->NonMgtPins().first()->Location(), QString("A1"));
        // Bank 14 has no SLR and "none" has no pins, so both drop out. Banks 9 and 225 each give
        // SLR0, and the double stays.
        QCOMPARE(part->SlrsForBanks({"9", "14", "225", "13", "none"}), QStringList({"SLR0", "SLR0", "SLR1"}));
        // The kind comes from the pin's own name, here MGTHTXP1_9 and below GTYP_TXP0_225; the
        // part itself says GTX.
        QCOMPARE(part->MgtTypeFromPinLocation("B1"), QString("GTH"));
        QCOMPARE(part->MgtTypeFromPinLocation("C1"), QString("GTYP"));
        QCOMPARE(part->MgtTypeFromPinLocation("Z9"), QString());
    }

    void KnowsWhichPartsHaveGtmPins()
    {
        db->ReadFpgaDb(indexFile);
        // Both parts have the same pin file. The reader keeps its GTM_ pin for xcvu3p, which
        // begins with "xcv", and drops it for xc7k70t.
        QVERIFY(!db->FindFamily("Kintex-7")->FindFpgaByPartName("xc7k70tfbg676-1")->FindQuad("300"));
        QVERIFY(db->FindFamily("Virtex UltraScale+")->Fpgas().first()->FindQuad("300"));
    }

    void PrefersTheArchive()
    {
        // The elements have other names than in the sample, since the reader goes by depth and
        // attributes alone.
        const QByteArray otherIndex =
            R"(<D><F Name="artix7"><P Part="packed"/><P Part="xc7k70tfbg676-1"/></F></D>)";
        // Has to be there before ReadFpgaDb, because the reader looks for an archive when it is
        // constructed.
        QVERIFY(
            WriteZipArchive(folder->filePath("Fpga.db"), {{"FpgaDb.xml", otherIndex}, {"packed.xml", pins}}));
        db->ReadFpgaDb(indexFile);
        QCOMPARE(Names(*db), QStringList("Artix-7"));
        const FpgaFamily *artix = db->FindFamily("Artix-7");
        QCOMPARE(artix->FindFpgaByPartName("packed")->QuadBanks().size(), 2);
        // The folder has a file for this part and the archive doesn't, but the folder isn't asked
        // once there is an archive.
        QVERIFY(artix->FindFpgaByPartName("xc7k70tfbg676-1")->QuadBanks().isEmpty());
    }

    void AnswersNothingFromBrokenFiles_data()
    {
        QTest::addColumn<QByteArray>("index");
        QTest::addColumn<QByteArray>("archive");
        QTest::addColumn<quint32>("code");

        QTest::newRow("no index") << QByteArray() << QByteArray() << quint32(XmlReader::NotRead);
        QTest::newRow("index without an end")
            << sampleIndex.chopped(20) << QByteArray() << quint32(XmlReader::NotWellFormed);
        // The first root is complete, so only reading on to the end of the text finds the error.
        QTest::newRow("two roots") << sampleIndex + "<More/>" << QByteArray()
                                   << quint32(XmlReader::NotWellFormed);
        QTest::newRow("no XML") << QByteArray("text") << QByteArray() << quint32(XmlReader::NotWellFormed);
        // In the rows with an archive the index in the folder is good, so an error also shows that
        // the reader doesn't fall back on it.
        QTest::newRow("archive of garbage")
            << sampleIndex << QByteArray(1000, 'P') << quint32(XmlReader::NotRead);
        // A zip file ends with a record of at least 22 bytes that leads to its directory; a cut of
        // 30 takes it away.
        QTest::newRow("archive cut off") << sampleIndex << Archive({{"FpgaDb.xml", sampleIndex}}).chopped(30)
                                         << quint32(XmlReader::NotRead);
        QTest::newRow("archive without the index")
            << sampleIndex << Archive({{"other.xml", sampleIndex}}) << quint32(XmlReader::NotRead);
        QTest::newRow("empty entry") << sampleIndex << Archive({{"FpgaDb.xml", ""}})
                                     << quint32(XmlReader::NotRead);
    }

    void AnswersNothingFromBrokenFiles()
    {
        QFETCH(QByteArray, index);
        QFETCH(QByteArray, archive);
        QFile::remove(indexFile);
        if (!index.isEmpty())
            WriteFile(indexFile, index);
        if (!archive.isEmpty())
            WriteFile(folder->filePath("Fpga.db"), archive);

        std::vector<std::unique_ptr<FpgaFamily>> families;
        // Read calls shared_from_this for each part, which throws unless a shared_ptr owns the
        // reader.
        const ZemRes result = std::make_shared<XmlReader>(indexFile)->Read(families);
        QVERIFY(result.HasError());
        QTEST(quint32(result.ErrAt(0).getErr()), "code");
        // Families parsed before the error stay in a local list of Read, so none may show up here.
        QVERIFY(families.empty());

        // Read above only returned its error. ReadFpgaDb logs it, and the spy counts from here on.
        QSignalSpy log(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage);
        db->ReadFpgaDb(indexFile);
        QCOMPARE(log.size(), 1);
        QVERIFY(log.first().first().toString().contains(archive.isEmpty() ? "FpgaDb.xml" : "Fpga.db"));
        QVERIFY(db->Families().empty());
    }

    void ReportsMissingPinsOnce()
    {
        db->ReadFpgaDb(indexFile);
        const Fpga *part = db->FindFamily("Kintex-7")->FindFpgaByPartName("xc7k70tfbg484-1");
        QSignalSpy log(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage);
        // The first question tries the file and logs the failure; the next two add no message.
        QVERIFY(part->QuadBanks().isEmpty());
        QVERIFY(part->NonMgtPins().isEmpty());
        QVERIFY(!part->FindQuad("9"));
        QCOMPARE(log.size(), 1);
        QVERIFY(log.first().first().toString().contains(PinFile("xc7k70tfbg484-1")));

        // A failed read isn't final: once the file is there, the next question reads it.
        WriteFile(PinFile("xc7k70tfbg484-1"), pins);
        QCOMPARE(part->QuadBanks().size(), 2);
    }

    void ReadsPinsForManyThreadsAtOnce()
    {
        db->ReadFpgaDb(indexFile);
        const Fpga *part = db->FindFamily("Kintex-7")->FindFpgaByPartName("xc7k70tfbg676-1");
        std::atomic<int> found = 0;
        std::vector<std::thread> threads;
        // No pins have been read yet, so the threads meet in the first read. Each counts 3 pins of
        // bank 9 and 1 SLR, hence 8 * 4.
        for (int i = 0; i < 8; ++i)
            threads.emplace_back(
                [&] { found += int(part->MgtPins("9").size() + part->SlrsForBanks({"9"}).size()); });
        for (std::thread &thread : threads)
            thread.join();
        QCOMPARE(found, 8 * 4);
    }

private:
    QString PinFile(const QString &part) const { return folder->filePath("FpgaDb/" + part + ".xml"); }

    // Goes through a real file, which gives the rows bytes that they can cut. They are read before
    // the temporary folder is deleted.
    static QByteArray Archive(const ZipFiles &files)
    {
        const QTemporaryDir folder;
        WriteZipArchive(folder.filePath("Fpga.db"), files);
        return Content(folder.filePath("Fpga.db"));
    }

    std::unique_ptr<QTemporaryDir> folder;
    QString indexFile;
    std::unique_ptr<FpgaDb> db;
};

QTEST_GUILESS_MAIN(FpgaDbTest)
#include "fpga_db_test.moc"
