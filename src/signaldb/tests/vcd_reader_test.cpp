#include "foundation/files/replace_file.h"
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/small_memory.h"
#include "foundation/tests/standins/test_files.h"
#include "signaldb/tests/database_text.h"
#include "signaldb/vcd/vcd_reader.h"

#include <QRandomGenerator>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <sys/stat.h>
#include <thread>

class VcdReaderTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsTheFormatAsSimulatorsWriteIt_data();
    void ReadsTheFormatAsSimulatorsWriteIt();
    void NamesWhatItCannotRead_data();
    void NamesWhatItCannotRead();
    void ReadsLargeFilesInPieces_data();
    void ReadsLargeFilesInPieces();
    void FindsTheSameInPiecesOfAnySize();
    void KeepsItsMemoryWithinBounds();
    void NeedsLittleMemoryForManySignals();
    void EndsWithADatabaseOrAReason();
    void StopsWhenCancelled();
    void ReadsAPipe();
    void ReportsFilesThatCannotBeUsed();
    void ImportsDumpsOfManySimulators_data();
    void ImportsDumpsOfManySimulators();

private:
    int Import(const QByteArray &vcd, QString *message = nullptr)
    {
        QFile file(vcdFile);
        if (!file.open(QIODevice::WriteOnly) || file.write(vcd) != vcd.size())
            return -100;
        file.close();
        VcdReader reader;
        reader.SetFileNames(vcdFile, sdfFile);
        const int result = reader.Run();
        if (message)
            *message = reader.ErrorMessage();
        return result;
    }

    enum Outcome { Database, Reason, Neither };
    Outcome ImportFile() const
    {
        VcdReader reader;
        reader.SetFileNames(vcdFile, sdfFile);
        if (reader.Run() == 0)
            return Database;
        return reader.ErrorMessage().contains("memory ran out") ? Reason : Neither;
    }
    static QByteArray BusyDump(int signalCount, int steps);

    QTemporaryDir folder;
    const QString vcdFile = folder.filePath(QStringLiteral("dump.vcd"));
    const QString sdfFile = folder.filePath(QStringLiteral("dump.sdf"));
};

void VcdReaderTest::ReadsTheFormatAsSimulatorsWriteIt_data()
{
    QTest::addColumn<QByteArray>("declarations");
    QTest::addColumn<QByteArray>("values");
    QTest::addColumn<QByteArrayList>("expected");

    const QByteArray bit = "$var wire 1 ! a $end\n";
    const QByteArray byte = "$var reg 8 ! d [7:0] $end\n";
    const QByteArray none;

    QTest::newRow("names with their scopes")
        << QByteArray(
               "$var wire 1 ! x $end\n"
               "$scope module top $end\n$scope module sub $end\n$var wire 1 \" clk $end\n$upscope $end\n"
               "$var wire 1 # en $end\n$upscope $end\n$upscope $end\n$scope module $end\n$var wire 1 $ y "
               "$end\n")
        << QByteArray("#0\n1!\n1\"\n1#\n1$\n")
        << QByteArrayList{"/x: 0=1", "/top/en: 0=1", "/top/sub/clk: 0=1", "//y: 0=1"};
    QTest::newRow("one net in every scope")
        << QByteArray(
               "$scope module top $end\n$var wire 1 ! clk $end\n$var wire 4 # d $end\n$scope module u $end\n"
               "$var wire 1 ! clk $end\n$var wire 8 # wide $end\n$upscope $end\n")
        << QByteArray("#0\n0!\nb1111 #\n#5\n1!\nb10000 #\n")
        << QByteArrayList{"/top/clk: 0=0 5=1", "/top/d: 0=1111 5=0000", "/top/u/clk: 0=0 5=1",
                          "/top/u/wide: 0=00001111 5=00010000"};
    QTest::newRow("no value at all") << bit << none << QByteArrayList{"/a: 0=0"};
    QTest::newRow("one time only") << bit << QByteArray("#0\n1!\n") << QByteArrayList{"/a: 0=1"};
    QTest::newRow("first value late") << bit << QByteArray("#7\n1!\n") << QByteArrayList{"/a: 7=1"};

    QTest::newRow("unknown and open digits are 0")
        << byte
        << QByteArray("#0\nb101 !\n#1\nbz !\n#2\nb1x1 !\n#3\nbx !\n#4\n1!\n#5\nB11 !\n#6\nb111111110 !\n")
        << QByteArrayList{"/d: 0=00000101 1=00000000 2=00000101 3=00000000 4=00000001 5=00000011 6=11111110"};
    QTest::newRow("a vector for one bit")
        << bit << QByteArray("#0\nb0 !\n#1\nb1 !\n#2\nbx !\n") << QByteArrayList{"/a: 0=0 1=1 2=0"};
    QTest::newRow("a size of 0") << QByteArray("$var wire 0 ! a $end\n") << QByteArray("#0\n1!\n")
                                 << QByteArrayList{"/a: 0=1"};
    QTest::newRow("a name with its range")
        << QByteArray("$var reg 2 ! op[1:0] $end\n$var wire 1 \" d[3] $end\n")
        << QByteArray("#0\nb10 !\n1\"\n") << QByteArrayList{"/op[1:0]: 0=10", "/d[3]: 0=1"};
    QTest::newRow("codes of any length")
        << QByteArray("$var wire 1 abcdefgh a $end\n$var wire 1 abcdefghi b $end\n")
        << QByteArray("#0\n1abcdefgh\n0abcdefghi\n#1\n1abcdefghi\n")
        << QByteArrayList{"/a: 0=1", "/b: 0=0 1=1"};

    QTest::newRow("a bus declared bit by bit")
        << QByteArray("$var wire 1 ! d [0] $end\n$var wire 1 \" d [1] $end\n"
                      "$var wire 1 # d [2] $end\n$var wire 1 $ d [3] $end\n")
        << QByteArray("#0\n$dumpvars\n0!\n0\"\n0#\n0$\n$end\n#5\n1!\n#7\n1#\nb1 $\n0$\n")
        << QByteArrayList{"/d: 0=0000 5=0001 7=0101"};
    QTest::newRow("its indices begin anywhere")
        << QByteArray("$var wire 1 ! d [15] $end\n$var wire 1 \" d [8] $end\n")
        << QByteArray("#0\n1!\n0\"\n#1\n1\"\n") << QByteArrayList{"/d: 0=10 1=11"};
    QTest::newRow("buses in an array")
        << QByteArray(
               "$var wire 1 ! m [1][0] $end\n$var wire 1 \" m [1][1] $end\n$var wire 1 # m [0][0] $end\n")
        << QByteArray("#0\n0!\n1\"\n1#\n") << QByteArrayList{"/m[1]: 0=10", "/m[0]: 0=1"};
    QTest::newRow("a bit declared twice")
        << QByteArray("$var wire 1 ! d [0] $end\n$var wire 1 \" d [0] $end\n") << QByteArray("#0\n1!\n0\"\n")
        << QByteArrayList{"/d: 0=0"};

    QTest::newRow("several changes on a line")
        << QByteArray("$var wire 1 ! a $end\n$var wire 1 \" b $end\n$var wire 2 # c $end\n")
        << QByteArray("#0 0! 1\" b10 #\n#5 1! b01 # 0\"\n")
        << QByteArrayList{"/a: 0=0 5=1", "/b: 0=1 5=0", "/c: 0=10 5=01"};
    QTest::newRow("a code apart from its digit")
        << QByteArray("$var wire 1 $ a $end\n$var wire 1 # b $end\n")
        << QByteArray("#0\n1 $\n0 #\n#3\n0 $\n1 #\n") << QByteArrayList{"/a: 0=1 3=0", "/b: 0=0 3=1"};
    QTest::newRow("values behind the declarations")
        << bit << QByteArray("1!\n#4\n0!\n") << QByteArrayList{"/a: 0=1 4=0"};
    QTest::newRow("comments among the values")
        << bit << QByteArray("what is this\n#0\n1!\n$comment\n1\" #9 0!\n$end\n#4\n0!\n$comment 1! $end 1!\n")
        << QByteArrayList{"/a: 0=1"};
    QTest::newRow("keywords among the values")
        << bit << QByteArray("$dumpvars\n0!\n$end\n#3\n$dumpoff\nx!\n$end\n#4\n$dumpon\n1!\n$end\n")
        << QByteArrayList{"/a: 0=0 4=1"};

    QTest::newRow("the last value of a time counts")
        << bit << QByteArray("#0\n1!\n0!\n#5\n1!\n0!\n1!\n#5\n0!\n1!\n#6\n0!\n1!\n")
        << QByteArrayList{"/a: 0=0 5=1"};
    QTest::newRow("time never runs backwards") << QByteArray("$var wire 1 ! a $end\n$var wire 1 \" b $end\n")
                                               << QByteArray("#0\n0!\n0\"\n#100\n1!\n#50\n1\"\n")
                                               << QByteArrayList{"/a: 0=0 100=1", "/b: 0=0 100=1"};
    QTest::newRow("times with a fraction")
        << bit << QByteArray("#0.5\n0!\n#12.75\n1!\n") << QByteArrayList{"/a: 0=0 12=1"};
    QTest::newRow("the largest time") << bit << QByteArray("#0\n0!\n#72057594037927935\n1!\n")
                                      << QByteArrayList{"/a: 0=0 72057594037927935=1"};
    QTest::newRow("cut off in the last line")
        << byte << QByteArray("#0\nb1 !\n#3\nb1011") << QByteArrayList{"/d: 0=00000001"};
    QTest::newRow("without a last line end")
        << byte << QByteArray("#0\nb1 !\n#3\nb11 !") << QByteArrayList{"/d: 0=00000001 3=00000011"};
    QTest::newRow("line ends of another system")
        << bit << QByteArray("#0\r\n0!\r\n#3\r\n1!\r\n") << QByteArrayList{"/a: 0=0 3=1"};
    QTest::newRow("200 bits") << QByteArray("$var wire 200 ! w $end\n")
                              << "#0\nb1" + QByteArray(198, '0') + "1 !\n#1\nb1" + QByteArray(64, 'z') +
                                     " !\n"
                              << QByteArrayList{"/w: 0=1" + QByteArray(198, '0') +
                                                "1 1=" + QByteArray(135, '0') + '1' + QByteArray(64, '0')};
}

void VcdReaderTest::ReadsTheFormatAsSimulatorsWriteIt()
{
    QFETCH(const QByteArray, declarations);
    QFETCH(const QByteArray, values);
    QFETCH(const QByteArrayList, expected);
    QString message;
    QCOMPARE(Import("$date\n  today\n$end\n$timescale 1ns $end\n" + declarations + "$enddefinitions $end\n" +
                        values,
                    &message),
             0);
    QCOMPARE(message, QString());
    QCOMPARE(DatabaseText(sdfFile), expected);
}

void VcdReaderTest::NamesWhatItCannotRead_data()
{
    QTest::addColumn<QByteArray>("vcd");
    QTest::addColumn<QString>("message");

    const QByteArray start = "$var wire 1 ! a $end\n$enddefinitions $end\n#0\n0!\n";
    const auto message = [](const char *what, int line, const char *content) {
        return QStringLiteral("%1\nLine nr is : %2\nLine content is : %3")
            .arg(QString::fromLatin1(what), QString::number(line), QString::fromLatin1(content));
    };
    QTest::newRow("real value") << start + "#1\nr1.5 !\n"
                                << message("Real values are not supported.", 6, "r1.5 !");
    QTest::newRow("string value") << start + "sIDLE !\n"
                                  << message("String values are not supported.", 5, "sIDLE !");
    QTest::newRow("unknown code") << start + "  b101 \" \n" << message("Syntax error.", 5, "b101 \"");
    QTest::newRow("far down") << start + QByteArray(1500000, '\n') + "1\"\n"
                              << message("Syntax error.", 1500005, "1\"");
    // More than the threads take at once.
    const QByteArray much = QByteArray("#1\n1!\n#2\n0!\n").repeated(200000);
    QTest::newRow("in the middle of much")
        << start + much + "r1.5 !\n" + much << message("Real values are not supported.", 800005, "r1.5 !");
    QTest::newRow("the first of many") << start + much + "1\"\n" + (much + "r1.5 !\n").repeated(3)
                                       << message("Syntax error.", 800005, "1\"");
    QTest::newRow("time too large") << start + "#72057594037927936\n1!\n"
                                    << message("Times of 2^56 and more are not supported.", 5,
                                               "#72057594037927936");
    QTest::newRow("variable without a name")
        << QByteArray("$scope module t $end\n$var wire 1 ! $end\n$enddefinitions $end\n")
        << message("Syntax error.", 2, "$var wire 1 ! $end");
    QTest::newRow("no end of the declarations")
        << QByteArray("$var wire 1 ! a $end\n$date\n") << message("Syntax error.", 2, "$date");
    QTest::newRow("empty") << QByteArray() << message("Syntax error.", 0, "");
}

void VcdReaderTest::NamesWhatItCannotRead()
{
    QFETCH(const QByteArray, vcd);
    QFETCH(const QString, message);
    QString actual;
    QCOMPARE(Import(vcd, &actual), -1);
    QCOMPARE(actual, message);
    QVERIFY(DatabaseText(sdfFile).join().startsWith("open -"));
}

/// What a piece of the file means can depend on the pieces before it.
void VcdReaderTest::ReadsLargeFilesInPieces_data()
{
    QTest::addColumn<QByteArray>("middle");
    QTest::addColumn<QByteArray>("expected");

    const qsizetype pieces = 5 << 18; // bytes, more than the reader takes at once
    const auto repeated = [](const QByteArray &text, qsizetype length) {
        return text.repeated(length / text.size());
    };
    QTest::newRow("a comment") << "$comment\n" + repeated("#5\n1!\n", pieces) + "$end\n"
                               << QByteArray("0=0 9=1");
    QTest::newRow("one time step") << repeated("1!\n0!\n", pieces) << QByteArray("0=0 9=1");
    QTest::newRow("times that run backwards")
        << "#8\n" + repeated("#5\n1!\n", pieces) << QByteArray("0=0 8=1");
    QTest::newRow("a value apart from its code")
        << repeated("#1\n0!\n", pieces) + "1" + repeated("\n", pieces) + "!\n"
        << QByteArray("0=0 1=1");
    QTest::newRow("a very long line") << "#3\nb" + QByteArray(pieces, '1') + " !\n" << QByteArray("0=0 3=1");
}

void VcdReaderTest::ReadsLargeFilesInPieces()
{
    QFETCH(const QByteArray, middle);
    QFETCH(const QByteArray, expected);
    QCOMPARE(Import("$var wire 1 ! a $end\n$enddefinitions $end\n#0\n0!\n" + middle + "#9\n1!\n"), 0);
    QCOMPARE(DatabaseText(sdfFile), QByteArrayList{"/a: " + expected});
}

/// What a text comes to when it is read in pieces that end at these places: the entries of each signal, and
/// how far it was understood.
static QList<QList<quint64>> ReadPieces(const QByteArray &text, const QList<qsizetype> &ends,
                                        const VcdCodes &codes)
{
    constexpr size_t signalCount = 3;
    AllSignalsList changes(signalCount);
    AllSignalsList::SortMemory memory;
    VcdProgress progress;
    VcdProgress guess;
    QList<QList<quint64>> result(signalCount);
    qsizetype start = 0;
    for (const qsizetype end : ends) {
        const auto length = size_t(end - start);
        size_t room = length + VcdText::padding;
        auto piece = NewEncoderBuffer<char>(room);
        std::copy(text.begin() + start, text.begin() + end, piece.get());
        const std::string_view view(text.constData() + start, length);
        const VcdProgress guessedStart = std::exchange(guess, VcdText::Guess(view, guess));
        VcdText reader(std::move(piece), length, length, start, guessedStart, codes, progress);
        reader.FindChanges(changes);
        if (!reader.Settle(changes))
            return {{quint64(progress.error), quint64(progress.errorPosition)}};
        start = end;
        for (size_t group = 0; group < changes.GroupCount(); ++group) {
            AllSignalsList::ForEachSignal({{&changes}}, group, memory,
                                          [&](size_t signal, const SignalList &list) {
                                              for (size_t i = 2; i < 2 * list.entryCount;
                                                   ++i) // each a time and a word, the first one unused
                                                  result[qsizetype(signal)].append(list.entries[i]);
                                          });
        }
        changes.Clear();
    }
    result.append({progress.time, progress.inComment});
    return result;
}

void VcdReaderTest::FindsTheSameInPiecesOfAnySize()
{
    const QByteArrayList lines = {"#1", "#7", "#9", "#12", "0!",          "1!",   "b101 \"",   "b11", "\"",
                                  "1",  "!",  "0#", "1#",  "$comment 1!", "$end", "$dumpvars", "",    " "};
    VcdCodes codes;
    codes.Add("!", 0, 1);
    codes.Add("\"", 1, 4);
    codes.Add("#", 2, 2, 1);
    QRandomGenerator random(1);
    int understood = 0;
    for (int run = 0; run < 20000; ++run) {
        QByteArray text = "#0\n";
        QList<qsizetype> ends;
        for (int i = 0; i < 12; ++i) {
            text += lines[random.bounded(lines.size())] + '\n';
            if (random.bounded(3) == 0)
                ends.append(text.size());
        }
        ends.append(text.size());
        const QList<QList<quint64>> whole = ReadPieces(text, {text.size()}, codes);
        QVERIFY2(ReadPieces(text, ends, codes) == whole, text.constData());
        understood += whole.size() > 1;
    }
    QVERIFY(understood > 1000);
}

/// In a few bytes a dump can ask for gigabytes.
void VcdReaderTest::KeepsItsMemoryWithinBounds()
{
    const auto dump = [](int count, const std::function<QByteArray(int)> &declare, const QByteArray &change,
                         int changes) {
        QByteArray text;
        for (int i = 0; i < count; ++i)
            text += "$var wire " + declare(i) + " $end\n";
        return text + "$enddefinitions $end\n#0\n" + change.repeated(changes) + '\n';
    };
    const auto wide = [](int i) {
        return QByteArray::number(1'000'000 + i) + " ! wide" + QByteArray::number(i);
    };
    const auto bit = [](int i) { return "1 ! bus [" + QByteArray::number(i) + ']'; };
    QString message;
    QCOMPARE(Import(dump(40, wide, "0!\n1!\n", 100)), 0);
    QCOMPARE(Import(dump(2000, bit, "0!\n1!\n", 1000)), 0);
    QCOMPARE(DatabaseText(sdfFile), QByteArrayList{"/bus: 0=" + QByteArray(2000, '1')});
    QCOMPARE(Import(dump(40, wide, "0! 1! ", 500), &message), -1); // a line can't be cut into pieces
    QVERIFY(message.contains("too wide"));
    QCOMPARE(Import(dump(2000, wide, "", 0), &message), -1);
    QVERIFY(message.contains("too wide"));
}

/// All signals change in every step, and often enough for summaries.
QByteArray VcdReaderTest::BusyDump(int signalCount, int steps)
{
    QByteArray dump;
    for (int i = 0; i < signalCount; ++i)
        dump += "$var wire 32 " + QByteArray::number(i, 36) + " s" + QByteArray::number(i) + " $end\n";
    dump += "$enddefinitions $end\n";
    for (int step = 0; step < steps; ++step) {
        dump += '#' + QByteArray::number(1000 * step) + '\n';
        for (int i = 0; i < signalCount; ++i)
            dump += (step % 2 ? "b1 " : "b0 ") + QByteArray::number(i, 36) + '\n';
    }
    return dump;
}

void VcdReaderTest::NeedsLittleMemoryForManySignals()
{
    if (!canLimitMemory)
        QSKIP("The memory can't be limited here.");
    WriteFile(vcdFile, BusyDump(5000, 2100));
    QCOMPARE(RunWithMemory(1 << 30, [this] { return ImportFile(); }), int(Database));
}

void VcdReaderTest::EndsWithADatabaseOrAReason()
{
    if (!canLimitMemory)
        QSKIP("The memory can't be limited here.");
    WriteFile(vcdFile, BusyDump(2000, 300));
    QSet<int> outcomes;
    for (qint64 bytes = 512 << 20; bytes > 0; bytes = bytes * 3 / 4 - 1000000) {
        const int outcome = RunWithMemory(bytes, [this] { return ImportFile(); });
        QVERIFY2(outcome == Database || outcome == Reason, qPrintable(QString::number(bytes)));
        QCOMPARE(DatabaseText(sdfFile, 9).size() == 2000, outcome == Database);
        outcomes.insert(outcome);
    }
    QCOMPARE(outcomes.size(), 2);
}

void VcdReaderTest::StopsWhenCancelled()
{
    QFile file(vcdFile);
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write("$var wire 1 ! a $end\n$enddefinitions $end\n");
    file.write(QByteArray("#1\n1!\n#2\n0!\n").repeated(400000));
    file.close();

    // If it were killed now. Not every disk can have a file without a name.
    QFile nameless;
    const bool leavesNothing = OpenWithoutName(nameless, folder.path());
    VcdReader reader;
    reader.SetFileNames(vcdFile, sdfFile);
    connect(&reader, &VcdReader::ProgressValue, &reader, [&](quint8 percentage) {
        if (percentage < 50)
            return;
        QVERIFY(!leavesNothing || !QFile::exists(sdfFile));
        reader.Cancel();
    });
    QSignalSpy postProcessing(&reader, &VcdReader::ProgressBusy);
    QCOMPARE(reader.Run(), 0);
    QVERIFY(reader.getCanceled());
    QCOMPARE(reader.ErrorMessage(), QString());
    QCOMPARE(postProcessing.count(), 0);
    QVERIFY(DatabaseText(sdfFile).first().startsWith("open -")); // if there is one at all
}

/// It gives its dump but once, also when that is wrong.
void VcdReaderTest::ReadsAPipe()
{
    const QString pipe = folder.filePath(QStringLiteral("pipe.vcd"));
    QCOMPARE(mkfifo(qPrintable(pipe), S_IRUSR | S_IWUSR), 0);
    for (const bool isWrong : {false, true}) {
        const std::jthread simulator([&] {
            WriteFile(pipe, "$var wire 1 ! a $end\n$enddefinitions $end #0 0!\n#9\n" +
                                QByteArray(isWrong ? "r1.5 !\n" : "1!\n"));
        });
        VcdReader reader;
        reader.SetFileNames(pipe, sdfFile);
        QCOMPARE(reader.Run(), isWrong ? -1 : 0);
        QCOMPARE(reader.ErrorMessage(), isWrong ? "Real values are not supported." : "");
        QVERIFY(isWrong || DatabaseText(sdfFile) == QByteArrayList{"/a: 0=0 9=1"});
    }
}

void VcdReaderTest::ReportsFilesThatCannotBeUsed()
{
    VcdReader reader;
    const QString missing = folder.filePath(QStringLiteral("missing.vcd"));
    reader.SetFileNames(missing, sdfFile);
    QCOMPARE(reader.Run(), -1);
    QCOMPARE(reader.ErrorMessage(),
             QStringLiteral("File %1 can't be opened: No such file or directory.").arg(missing));

    QVERIFY(Import("$var wire 1 ! a $end\n$enddefinitions $end\n#0\n0!\n") == 0);
    const QString unwritable = folder.filePath(QStringLiteral("missing/dump.sdf"));
    reader.SetFileNames(vcdFile, unwritable);
    QCOMPARE(reader.Run(), -1);
    QCOMPARE(reader.ErrorMessage(),
             QStringLiteral("Failed to write file %1: No such file or directory.").arg(unwritable));

    for (const int room :
         {1000, 1025, 1050}) { // for less than the header area, the block, or the records behind it
        const SmallDisk disk(room);
        VcdReader late;
        late.SetFileNames(vcdFile, sdfFile);
        QCOMPARE(late.Run(), -1);
        QCOMPARE(late.ErrorMessage(),
                 QStringLiteral("Failed to write file %1: File too large.").arg(sdfFile));
        QVERIFY(DatabaseText(sdfFile).first().startsWith("open -"));
    }
}

void VcdReaderTest::ImportsDumpsOfManySimulators_data()
{
    QTest::addColumn<QString>("path");
    const QDir dumps(InProject("../shared/data/vcd"));
    for (const QString &name : dumps.entryList({QStringLiteral("*.vcd")}))
        QTest::newRow(qPrintable(name)) << dumps.filePath(name);
    if (dumps.isEmpty())
        QTest::newRow("none") << QString();
}

void VcdReaderTest::ImportsDumpsOfManySimulators()
{
    QFETCH(const QString, path);
    if (path.isEmpty())
        QSKIP("The dumps aren't here.");
    VcdReader reader;
    reader.SetFileNames(path, sdfFile);
    if (reader.Run() == 0) {
        const QByteArrayList text = DatabaseText(sdfFile);
        QVERIFY2(text.size() > 1 && !text.first().startsWith("open"), text.first().constData());
    } else {
        const QString message = reader.ErrorMessage();
        QVERIFY2(message.startsWith(QStringLiteral("Real values")) ||
                     message.startsWith(QStringLiteral("String values")),
                 qPrintable(message));
    }
}

QTEST_GUILESS_MAIN(VcdReaderTest)
#include "vcd_reader_test.moc"
