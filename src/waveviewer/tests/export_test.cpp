#include "capturetypes/tests/standins/vantel_stand_in.h"
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/exchange/copy_vantel_files.h"
#include "waveviewer/exchange/ex_im_file_intf_vcd.h"
#include "waveviewer/exchange/export_sdf.h"
#include "waveviewer/model/waves_cfg.h"
#include "waveviewer/tests/small_dump.h"

#include <QDir>
#include <QProcess>
#include <QRegularExpression>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QThread>

/// An appliance that notes what it is asked to export, and streams its files in chunks of a few bytes.
class ExportingAppliance : public VantelStandIn
{
public:
    ZemRes SdfExport(const QString &database, const QString &destination, ExportRangeType rangeType,
                     const QString &ranges, ExportSignals signalChoice, const QList<int> &signalIds,
                     ExportFileFormat format, ExportRadix radix, bool *) override
    {
        QStringList ids;
        for (const int id : signalIds)
            ids.append(QString::number(id));
        request = QStringList{database,
                              destination,
                              QString::number(int(rangeType)),
                              ranges,
                              QString::number(int(signalChoice)),
                              ids.join(','),
                              QString::number(int(format)),
                              QString::number(int(radix))};
        emit SdfExportProgress(100);
        return answer;
    }
    ZemRes StreamFile(const QString &path, const ChunkReceiver &receive) override
    {
        streamed.append(path);
        const QByteArray content = files.value(path);
        for (qsizetype i = 0; i < content.size() && !stopped; i += 4) {
            const QByteArray chunk = qCompress(content.mid(i, 4)).mid(4); // without the length that Qt adds
            receive(path == broken ? QByteArrayView("no stream") : QByteArrayView(chunk),
                    int(std::min(i + 4, content.size()) * 100 / content.size()), i + 4 >= content.size());
        }
        return files.contains(path) && !stopped ? ZemRes() : Refusal();
    }
    ZemRes StreamFileAbort() override
    {
        stopped = true;
        return {};
    }

    QStringList request;
    ZemRes answer;
    QStringList streamed;
    QString broken;
    bool stopped = false;
};

class ExportTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { WorkFor::SetBoxes(false); }
    void init();
    void TakesOffKnownSuffixesOnly();
    void ReadsRanges_data();
    void ReadsRanges();
    void WritesValues_data();
    void WritesValues();
    void WritesHeaders();
    void NamesThePeriod_data();
    void NamesThePeriod();
    void PythonReadsEveryLine();
    void KeepsTheOldFileUntilTheNewOneIsComplete_data();
    void KeepsTheOldFileUntilTheNewOneIsComplete();
    void TwoUnderOneNameDontMix();
    void EndsAnAbortedDumpWhereItStopped();
    void HearsAnEarlyAbort();
    void RefusesAnotherDatabase_data();
    void RefusesAnotherDatabase();
    void TakesTheDatabaseThatIsBeingLoaded();
    void RefusesSamplesThatAreNotThere_data();
    void RefusesSamplesThatAreNotThere();
    void AsksTheAppliance();
    void ReportsWhatTheApplianceAnswers_data();
    void ReportsWhatTheApplianceAnswers();
    void Downloads_data();
    void Downloads();

private:
    /// The result of the job, and what it wrote.
    int Export(const ExportCfg &cfg, QByteArray *content = nullptr);
    /// The small database lies on the appliance.
    void OpenRemote();

    std::unique_ptr<QTemporaryDir> folder;
    std::unique_ptr<ExportingAppliance> appliance;
    SdfIntf sdfIntf;
    WavesCfg wavesCfg{&sdfIntf};
    ExportCfg all; // of the small dump
};

void ExportTest::init()
{
    sdfIntf.Close();
    folder = std::make_unique<QTemporaryDir>();
    appliance = std::make_unique<ExportingAppliance>();
    QVERIFY(OpenDump(sdfIntf, smallDump, folder->filePath("small.sdf")));
    all = ExportCfg();
    all.ranges = {ExRange(0, 9)};
    all.outputFolder = folder->path();
    all.fileName = "run.final.txt";
}

int ExportTest::Export(const ExportCfg &cfg, QByteArray *content)
{
    bool aborted = true;
    const int result = ExportSdf::New(&sdfIntf, &wavesCfg, cfg)->Exec(aborted);
    if (aborted)
        return -100;
    if (content)
        *content = Content(cfg.outputFolder + "/run.final" +
                           (cfg.fileFormat == ExportFileFormat::Vcd ? ".vcd" : ".csv"));
    return result;
}

void ExportTest::TakesOffKnownSuffixesOnly()
{
    const std::pair<QString, QString> names[] = {
        {"run", "run.csv"},        {"run.1", "run.1.csv"}, {"run.2.txt", "run.2.csv"},
        {"run.CSV", "run.csv"},    {"run.vcd", "run.csv"}, {"run.csv.sdf", "run.csv"},
        {"in/run.1", "run.1.csv"},
    };
    for (const auto &[name, file] : names)
        QCOMPARE(ExImFileIntf::ExportFileName("/out", name, ExportFileFormat::Csv), "/out/" + file);
}

void ExportTest::ReadsRanges_data()
{
    QTest::addColumn<int>("captureWidth");
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("ranges");

    const auto row = [](const char *text, const char *ranges, int captureWidth = -1) {
        QTest::addRow("%s of %d", text, captureWidth) << captureWidth << text << ranges;
    };
    row("5", "5");
    row("7-3", "3..7");
    row("3-7-9", "3..7");
    row("5-", "0..5");
    row("", "0");
    row("15-30,10-20", "10..20 21..30");
    row("1-10,3-4,5", "1..10");
    row("1,2,4,4,6-9,10", "1 2 4 6..9 10");
    row("5-5,5", "5..5");
    row("5-9,5", "5..9");
    row("0-10,5-20,8-25", "0..10 11..20 21..25");
    row("2", "1000..1999", 1000);
    row("3,1", "0..999 2000..2999", 1000);
    row("1-2,2", "0..1999", 1000);
    row("1,2", "0", 0);
    row("0", "-1000", 1000);
    row("1-9223372036854775807", "0..9223372036854775806", 1000);
}

void ExportTest::ReadsRanges()
{
    QFETCH(int, captureWidth);
    QFETCH(QString, text);
    ExRangeParser parser;
    parser.setCaptureWidth(captureWidth);
    parser.setRange(text);
    QStringList ranges;
    for (const ExRange &range : parser.getRanges())
        ranges.append(range.SingleValue() ? QString::number(range.getStart())
                                          : QString("%1..%2").arg(range.getStart()).arg(range.getStop()));
    QTEST(ranges.join(' '), "ranges");
}

void ExportTest::WritesValues_data()
{
    QTest::addColumn<ExportFileFormat>("format");
    QTest::addColumn<ExportRadix>("radix");
    QTest::addColumn<QList<ExRange>>("ranges");
    QTest::addColumn<QByteArray>("values"); // what follows the header
    using enum ExportFileFormat;
    using enum ExportRadix;
    const QList whole{ExRange(0, 9)};

    QTest::newRow("every sample") << Csv << Hexadecimal << whole
                                  << QByteArray(
                                         "0,0,00a5,x\n1,0,00a5,x\n2,1,00a5,x\n3,0,00a5,09\n4,0,00a5,09\n"
                                         "5,0,00a5,09\n6,0,0ffe,09\n7,0,0ffe,09\n8,0,0ffe,09\n9,1,0ffe,09\n");
    QTest::newRow("transitions") << CsvTransitions << Hexadecimal << whole
                                 << QByteArray(
                                        "0,0,00a5,x\n2,1,00a5,x\n3,0,00a5,09\n6,0,0ffe,09\n9,1,0ffe,09\n");
    QTest::newRow("binary") << CsvTransitions << Binary << QList{ExRange(2, 3)}
                            << QByteArray("0,1,000010100101,xxxx\n1,0,000010100101,1001\n");
    QTest::newRow("unsigned") << CsvTransitions << Unsigned << QList{ExRange(2, 6)}
                              << QByteArray("0,1,165,\n1,0,165,9\n4,0,4094,9\n");
    QTest::newRow("two's complement") << CsvTransitions << TwosComplement << QList{ExRange(2, 6)}
                                      << QByteArray("0,-1,165,\n1,0,165,-7\n4,0,-2,-7\n");
    QTest::newRow("sign bit") << CsvTransitions << SignBit << QList{ExRange(2, 6)}
                              << QByteArray("0,1,165,\n1,0,165,-1\n4,0,-2046,-1\n");
    QTest::newRow("several ranges") << Csv << Hexadecimal << QList{ExRange(1), ExRange(5, 7)}
                                    << QByteArray("0,0,00a5,x\n1,0,00a5,09\n2,0,0ffe,09\n3,0,0ffe,09\n");
    QTest::newRow("dump") << Vcd << Hexadecimal << QList{ExRange(0, 8)}
                          << QByteArray("$dumpvars\n0a\nb000010100101 b\nbxxxx c\n$end\n\n#2\n1a\n#3\n0a\n"
                                        "b1001 c\n#6\nb111111111110 b\n#8\n");
    QTest::newRow("dump of several ranges")
        << Vcd << Hexadecimal << QList{ExRange(1), ExRange(4, 6)}
        << QByteArray("$dumpvars\n0a\nb000010100101 b\nbxxxx c\n$end\n\n#1\n0a\nb000010100101 b\nb1001 c\n"
                      "#3\nb111111111110 b\n");
    QTest::newRow("dump of one sample") << Vcd << Hexadecimal << QList{ExRange(9)}
                                        << QByteArray("$dumpvars\n1a\nb111111111110 b\nb1001 c\n$end\n\n");
}

void ExportTest::WritesValues()
{
    QFETCH(ExportFileFormat, format);
    QFETCH(ExportRadix, radix);
    QFETCH(QList<ExRange>, ranges);
    all.fileFormat = format;
    all.radix = radix;
    all.ranges = ranges;
    QByteArray content;
    QCOMPARE(Export(all, &content), 0);
    QTEST(content.mid(content.indexOf("\n\n") + 2), "values");
}

void ExportTest::WritesHeaders()
{
    QByteArray content;
    QCOMPARE(Export(all, &content), 0);
    QCOMPARE(content.left(content.indexOf("\n\n")),
             "# Sample Nr,/top/bit,/top/bus,/top/late\n# -,1,12,4\n# -,hex,hex,hex");

    // Enough signals for a code of two letters, and each only once.
    QByteArray dump = "$scope module top $end\n";
    for (int i = 0; i < 28; ++i)
        dump += "$var wire 1 s" + QByteArray::number(i) + " n" + QByteArray::number(i) + " $end\n";
    dump += "$upscope $end\n$enddefinitions $end\n#0\n0s0\n#5\n";
    QVERIFY(OpenDump(sdfIntf, dump, folder->filePath("many.sdf")));
    int busId = 0;
    QCOMPARE(sdfIntf.CreateBus({1, 2}, busId, "low bits", nullptr, nullptr), 0);
    QCOMPARE(sdfIntf.ReloadSource(), 0);
    all.ranges = {ExRange(0)};
    all.fileFormat = ExportFileFormat::Vcd;
    all.signalIds = QList<quint32>{};
    for (const SignalInfo *signal : sdfIntf.GetSignalInfoList())
        *all.signalIds << signal->getId() << signal->getId();
    QCOMPARE(Export(all, &content), 0);
    const QByteArrayList lines = content.split('\n');
    QVERIFY(QRegularExpression(R"(^\$date \d{4}/\d+/\d+ \d\d:\d\d:\d\d \$end$)").match(lines[0]).hasMatch());
    QCOMPARE(lines.mid(1, 3), QByteArrayList({"$version ZEMBREL Analyzer $end", "$timescale 1ps $end",
                                              "$scope module DUT $end"}));
    QCOMPARE(lines.mid(29, 6),
             QByteArrayList({"$var wire 1 z /top/n25 $end", "$var wire 1 ba /top/n26 $end",
                             "$var wire 1 bb /top/n27 $end", "$var wire 2 bc low_bits [1:0] $end",
                             "$upscope $end", "$enddefinitions $end"}));
}

void ExportTest::NamesThePeriod_data()
{
    QTest::addColumn<quint64>("hertz");
    QTest::addColumn<QString>("period");
    const std::pair<quint64, const char *> cases[] = {
        {0, "1ps"},
        {1'000'000, "1us"},
        {100'000'000, "10ns"},
        {125'000'000, "8ns"},
        {150'000'000, "6666ps"},
        {1'000'000'000, "1ns"},
        {3'000'000'000, "333333fs"},
        {10'000'000'000, "100ps"},
    };
    for (const auto &[hertz, period] : cases)
        QTest::addRow("%llu", hertz) << hertz << period;
}

void ExportTest::NamesThePeriod()
{
    QFETCH(quint64, hertz);
    QTEST(ExImFileIntfVcd::FreqToTimescale(hertz), "period");
}

/// Two counters, one that steps at every sample and one at every tenth, over more samples than a block holds.
void ExportTest::PythonReadsEveryLine()
{
    constexpr int samples = 150'000;
    QByteArray dump = "$scope module top $end\n$var wire 16 f fast $end\n$var wire 16 s slow $end\n"
                      "$upscope $end\n$enddefinitions $end\n";
    for (int i = 0; i < samples; ++i) {
        dump += '#' + QByteArray::number(i) + "\nb" + QByteArray::number(i % 65536, 2) + " f\n";
        if (i % 10 == 0)
            dump += 'b' + QByteArray::number(i / 10, 2) + " s\n";
    }
    QVERIFY(OpenDump(sdfIntf, dump, folder->filePath("counters.sdf")));
    all.ranges = {ExRange(0, samples - 1)};
    all.radix = ExportRadix::Unsigned;
    QCOMPARE(Export(all), 0);

    const QString check = R"(
import csv, sys
with open(sys.argv[1], newline="") as table:
    lines = [line for line in csv.reader(table) if line and not line[0].startswith("#")]
wrong = [line for n, line in enumerate(lines) if line != [str(n), str(n % 65536), str(n // 10)]]
sys.exit(len(lines) != int(sys.argv[2]) or len(wrong) > 0)
)";
    QCOMPARE(QProcess::execute("python3",
                               {"-c", check, folder->filePath("run.final.csv"), QString::number(samples)}),
             0);
}

void ExportTest::KeepsTheOldFileUntilTheNewOneIsComplete_data()
{
    QTest::addColumn<bool>("oldFile");
    QTest::addColumn<bool>("abort");
    QTest::addColumn<int>("result");
    QTest::newRow("aborted") << false << true << 0;
    QTest::newRow("aborted over an old file") << true << true << 0;
    QTest::newRow("full disk") << false << false << int(0x80000001);
    QTest::newRow("full disk over an old file") << true << false << int(0x80000001);
}

void ExportTest::KeepsTheOldFileUntilTheNewOneIsComplete()
{
    QFETCH(bool, oldFile);
    QFETCH(bool, abort);
    const QString path = folder->filePath("run.final.csv");
    if (oldFile)
        WriteFile(path, "old");
    WriteFile(path + ".part", "the user's own");
    const std::unique_ptr<ExportSdf> job = ExportSdf::New(&sdfIntf, &wavesCfg, all);
    if (abort) // as soon as a line is written
        connect(job.get(), &ExportSdf::Progress, job.get(), &ExportSdf::Abort, Qt::DirectConnection);
    bool aborted = !abort;
    {
        const SmallDisk disk(abort ? 1 << 20 : 100);
        QTEST(job->Exec(aborted), "result");
    }
    QCOMPARE(aborted, abort);
    QVERIFY(!oldFile || Content(path) == "old");
    QCOMPARE(Content(oldFile ? folder->filePath("run.final_aborted.csv") : path),
             abort ? "# Sample Nr,/top/bit,/top/bus,/top/late\n# -,1,12,4\n# -,hex,hex,hex\n\n0,0,00a5,x\n"
                   : "no such file");
    QCOMPARE(Content(path + ".part"), "the user's own");
    QCOMPARE(QDir(folder->path()).entryList({"run.final*"}).size(), 1 + oldFile + abort);
}

/// The second one begins and ends while the first one is at work.
void ExportTest::TwoUnderOneNameDontMix()
{
    QByteArray alone;
    QCOMPARE(Export(all, &alone), 0);
    const std::unique_ptr<ExportSdf> first = ExportSdf::New(&sdfIntf, &wavesCfg, all);
    all.radix = ExportRadix::Binary;
    const std::unique_ptr<ExportSdf> second = ExportSdf::New(&sdfIntf, &wavesCfg, all);
    bool aborted = false;
    std::optional<int> resultOfSecond;
    const auto runSecond = [&] {
        if (!resultOfSecond)
            resultOfSecond = second->Exec(aborted);
    };
    connect(first.get(), &ExportSdf::Progress, first.get(), runSecond, Qt::DirectConnection);
    QCOMPARE(first->Exec(aborted), 0);
    QCOMPARE(resultOfSecond, 0);
    QCOMPARE(Content(folder->filePath("run.final.csv")), alone);
}

/// A last time line would tell that nothing changes until then.
void ExportTest::EndsAnAbortedDumpWhereItStopped()
{
    all.fileFormat = ExportFileFormat::Vcd;
    const std::unique_ptr<ExportSdf> job = ExportSdf::New(&sdfIntf, &wavesCfg, all);
    connect(job.get(), &ExportSdf::Progress, job.get(), &ExportSdf::Abort, Qt::DirectConnection);
    bool aborted = false;
    QCOMPARE(job->Exec(aborted), 0);
    QVERIFY(Content(folder->filePath("run.final.vcd")).endsWith("bxxxx c\n$end\n\n"));
}

void ExportTest::HearsAnEarlyAbort()
{
    const std::unique_ptr<ExportSdf> job = ExportSdf::New(&sdfIntf, &wavesCfg, all);
    job->Abort();
    bool aborted = false;
    QCOMPARE(job->Exec(aborted), 0);
    QVERIFY(aborted);
}

void ExportTest::RefusesAnotherDatabase_data()
{
    QTest::addColumn<QByteArray>("other");
    QTest::addColumn<QString>("name");
    QTest::addColumn<int>("result");
    const QByteArray narrow =
        QByteArray(smallDump).replace("wire 12 b", "wire 2 b").replace("b10100101 b", "b10 b");
    QTest::newRow("other widths") << narrow << "small.sdf" << -1;
    QTest::newRow("other names") << QByteArray(smallDump).replace("late", "soon") << "small.sdf" << -1;
    QTest::newRow("fewer samples") << smallDump.left(smallDump.indexOf("#6")) << "small.sdf" << -1;
    QTest::newRow("another file") << smallDump << "other.sdf" << -1;
    QTest::newRow("the same, opened again") << smallDump << "small.sdf" << 0;
}

/// One that comes while the user is asked whether to overwrite a file.
void ExportTest::RefusesAnotherDatabase()
{
    QFETCH(QByteArray, other);
    QFETCH(QString, name);
    QFETCH(int, result);
    const std::unique_ptr<ExportSdf> job = ExportSdf::New(&sdfIntf, &wavesCfg, all);
    QVERIFY(OpenDump(sdfIntf, other, folder->filePath(name)));
    bool aborted = false;
    QCOMPARE(job->Exec(aborted), result);
    QCOMPARE(QFile::exists(folder->filePath("run.final.csv")), result == 0);
}

void ExportTest::TakesTheDatabaseThatIsBeingLoaded()
{
    OpenRemote();
    const HandOver loading;
    const std::unique_ptr<QThread> loader(QThread::create([&] {
        const SdfAccess held(&sdfIntf);
        loading.MarkDone();
        QThread::msleep(50); // the export begins meanwhile
        auto local = std::make_unique<SdfFileLocal>();
        local->setFileName(folder->filePath("small.sdf"));
        sdfIntf.SetSource(std::move(local));
    }));
    loader->start();
    loading.Wait();
    QByteArray content;
    QCOMPARE(Export(all, &content), 0);
    QVERIFY(loader->wait());
    QVERIFY(content.startsWith("# Sample Nr,/top/bit")); // not left to the appliance
}

void ExportTest::RefusesSamplesThatAreNotThere_data()
{
    QTest::addColumn<QString>("samples");
    QTest::addColumn<bool>("there");
    QTest::newRow("all") << "0-9" << true;
    QTest::newRow("one too many") << "0-10" << false;
    QTest::newRow("the first of several") << "12,3" << false;
    QTest::newRow("capture 0") << "capture 0" << false;
}

void ExportTest::RefusesSamplesThatAreNotThere()
{
    QFETCH(QString, samples);
    ExRangeParser parser;
    if (samples.startsWith("capture"))
        parser.setCaptureWidth(5);
    parser.setRange(samples.split(' ').last());
    all.ranges = parser.getRanges();
    const QSignalSpy messages(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel);
    const bool there = ExportSdf::New(&sdfIntf, &wavesCfg, all)->CheckRanges();
    QTEST(there, "there");
    QCOMPARE(messages.isEmpty(), there);
}

void ExportTest::OpenRemote()
{
    appliance->files["/data/small.sdf"] = Content(folder->filePath("small.sdf"));
    auto source = std::make_unique<SdfFileRemote>();
    source->setFileName("/data/small.sdf");
    source->setVantelIntf(appliance.get());
    QCOMPARE(sdfIntf.SetSource(std::move(source)), 0);
}

void ExportTest::AsksTheAppliance()
{
    OpenRemote();
    all.fileFormat = ExportFileFormat::CsvTransitions;
    const auto request = [&](const ExportCfg &cfg) {
        const std::unique_ptr<ExportSdf> job = ExportSdf::New(&sdfIntf, &wavesCfg, cfg);
        bool aborted = false;
        return job->Exec(aborted) == 0 ? appliance->request.mid(2).join(' ') : QString();
    };
    QCOMPARE(request(all), "0 0-9 0 1,2,3 1 1");
    all.allSamples = false;
    all.ranges = {ExRange(2, 4), ExRange(7)};
    all.signalChoice = ExportSignals::Selected;
    all.signalIds = {3, 99};
    QCOMPARE(request(all), "3 2-4,7 2 3 1 1");
    QCOMPARE(appliance->request.first(2),
             QStringList({"/data/small.sdf", folder->path() + "/run.final.csv"}));
}

void ExportTest::ReportsWhatTheApplianceAnswers_data()
{
    QTest::addColumn<QList<int>>("codes");
    QTest::addColumn<int>("severity");
    QTest::addColumn<int>("result");
    QTest::newRow("success") << QList<int>{} << 0 << 0;
    QTest::newRow("a remark") << QList{5} << int(ZemResErr::Info) << 0;
    QTest::newRow("a warning") << QList{int(0x90090004)} << int(ZemResErr::Warning) << int(0x90090004);
    QTest::newRow("the last code") << QList{5, 6} << int(ZemResErr::Error) << 6;
}

void ExportTest::ReportsWhatTheApplianceAnswers()
{
    OpenRemote();
    QFETCH(QList<int>, codes);
    QFETCH(int, severity);
    for (const int code : codes)
        appliance->answer.AddErr(code, "answer", ZemResErr::Severity(severity), false, true);
    QTEST(Export(all), "result");

    appliance->answer.getErrMsgs(true); // whoever asks for the reason gets one that is logged already
    const std::unique_ptr<ExportSdf> job = ExportSdf::New(&sdfIntf, &wavesCfg, all);
    bool aborted = false;
    const int result = job->Exec(aborted);
    QCOMPARE(job->Problem().isEmpty(), result == 0);
}

void ExportTest::Downloads_data()
{
    QTest::addColumn<QString>("fault");
    QTest::addColumn<int>("result");
    QTest::addColumn<QStringList>("streamed");
    const QStringList all{"/data/run.1.rawd", "/data/run.1.rawi", "/data/run.1.rawt"};
    QTest::newRow("all") << "" << 0 << all;
    QTest::newRow("missing") << "missing" << -1 << all.first(2);
    QTest::newRow("not compressed") << "broken" << -1 << all.first(2);
    QTest::newRow("full disk") << "full" << -1 << all.first(1);
    QTest::newRow("aborted") << "aborted" << 0 << all.first(1);
    QTest::newRow("aborted by somebody else") << "cut off" << -1 << all.first(1);
}

void ExportTest::Downloads()
{
    QFETCH(QString, fault);
    const QByteArray content(50'000, 'x');
    for (const char *suffix : {"rawd", "rawi", "rawt"})
        appliance->files[QString("/data/run.1.") + suffix] = content;
    if (fault == "missing")
        appliance->files.remove("/data/run.1.rawi");
    if (fault == "broken")
        appliance->broken = "/data/run.1.rawi";
    WriteFile(folder->filePath("run.1.rawd"), "old");

    SdfFileRemote database;
    database.setVantelIntf(appliance.get());
    CopyVantelFiles job(database, CopyVantelFiles::RawFiles("/data/run.1.sdf", folder->path()));
    if (fault == "aborted")
        connect(&job, &CopyVantelFiles::Progress, &job, &CopyVantelFiles::Abort, Qt::DirectConnection);
    if (fault == "cut off")
        connect(
            &job, &CopyVantelFiles::Progress, &job, [&] { appliance->StreamFileAbort(); },
            Qt::DirectConnection);
    std::atomic<int> completions = 0; // each would hide the way to abort
    connect(
        &job, &CopyVantelFiles::Progress, &job, [&](double percent) { completions += percent == 100; },
        Qt::DirectConnection);
    {
        const SmallDisk disk(fault == "full" ? 40'000 : 1 << 20);
        QTEST(job.Exec(), "result");
    }
    QTEST(appliance->streamed, "streamed");
    const QStringList files = QDir(folder->path()).entryList({"run.1*"});
    if (fault.isEmpty()) {
        QCOMPARE(files, QStringList({"run.1.rawd", "run.1.rawi", "run.1.rawt"}));
        QCOMPARE(Content(folder->filePath("run.1.rawd")), content);
        QCOMPARE(completions, 1);
    } else {
        QCOMPARE(files, QStringList("run.1.rawd"));
        QCOMPARE(Content(folder->filePath("run.1.rawd")), "old");
    }
}

QTEST_MAIN(ExportTest)
#include "export_test.moc"
